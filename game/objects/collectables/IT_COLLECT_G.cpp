/*
 * Carries collectables from their registration through being taken to being brought back, and
 * leaves their motion to a mover. A static list holds the ones that are awake in a game, and
 * entering it gives a collectable its number. A touch passes CanTakeThisCollect before the second
 * Collected hides the node and notes what was visible below it, which is what Reset shows again. A
 * save takes the same path, but without the check and the missions. SetCollectedFromSave numbers
 * the whole list afresh, so the list must be filled before it runs.
 */
#include "IT_COLLECT_G.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"
#include "IT_Break.h"
#include "IT_COLLECTMove_G.h"
#include "Keywords_G.h"
#include "LevelAgent_G.h"
#include "LevelData_G.h"
#include "MissionManager_G.h"
#include "Player_G.h"
#include "ThingTools_G.h"

// ---- All collectables

IT_COLLECT_G* IT_COLLECT_G::GetCollect(const Node_Z* node) {
    IT_COLLECT_G* item = AgentOf<IT_COLLECT_G>(node);
    // A collectable that sleeps or has left its game isn't in the list, so its node counts as one
    // without a collectable.
    return item && instances.Contains(item) ? item : nullptr;
}

s32 IT_COLLECT_G::GetIdFromCollect(const Node_Z* node) {
    const IT_COLLECT_G* item = GetCollect(node);
    return item ? item->id : -1;
}

void IT_COLLECT_G::WaitBeforeToTake(const Node_Z* node, f32 seconds, const Vec3f& start) {
    IT_COLLECT_G* item = GetCollect(node);
    IT_COLLECTMove_G* mover = item ? item->GetMover() : nullptr;
    if (!mover) return;
    mover->StartWait(seconds, start);
    mover->Activate();
    // While this is false, CanTakeThisCollect turns down both a touch and a flight to a player.
    item->takeable = false;
    item->EnableFlag(AgentFlag::KeptBySuspend);
}

void IT_COLLECT_G::ResetAllGotoPlayer(const Player_G& player) {
    for (const IT_COLLECT_G* item : instances)
        if (IT_COLLECTMove_G* mover = item->GetMover(); mover && mover->GetTargetPlayer() == &player)
            mover->SetTargetPlayer(nullptr);
}

void IT_COLLECT_G::ResetAllNotSavedCollect() {
    for (IT_COLLECT_G* item : instances)
        if (!item->needsSave) item->Reset();
}

void IT_COLLECT_G::SetCollectedFromSave(const LevelBits_G& collected) {
    nextId = 0;
    for (IT_COLLECT_G* item : instances) {
        // Those that need no save get a number too, so a number is simply the place in the list.
        // The saved bits fit only if the list has the same order as when they were written.
        item->id = nextId++;
        if (item->needsSave && collected.Get(item->id)) item->Collected(nullptr, true);
    }
}

// ---- Lifecycle

void IT_COLLECT_G::AddToStaticList() {
    // Registration and waking up both come here. Without this check, a collectable that is already
    // listed would get a second number.
    if (instances.Contains(this)) return;
    id = nextId++;
    instances.Add(this);
}

void IT_COLLECT_G::RegisterWithGame(const Game_ZHdl& newGame) {
    AddToStaticList();
    ObjectAgent_G::RegisterWithGame(newGame);
    Node_Z* own = GetNode().Get();
    if (!own) return;
    ReadTexts(*own);
    // ReadTexts must have run by now, because NOANIM clears `animated`.
    if (IT_COLLECTMove_G* mover = GetMover(); mover && animated) mover->AnimObject(0);
    if (const LevelData_G* level = CurrentLevel()) level->Advancement.RestorePosForAgent(*this);
    // Read after RestorePosForAgent, so that a place restored there becomes its home.
    home = own->GetWorldTranslation();
}

struct IT_COLLECT_G::TextWords {
    using Item = IT_COLLECT_G;
    // FARCOLLECT 3 lets it fly to a player within 3 units. Without the word, the radius stays at
    // -1 and it never flies to him.
    static constexpr Keyword<Item> OfObject[] = {
        {"NOANIM", [](Item& item, const EditorLine&) { item.animated = false; }},
        {"NEEDSAVE", [](Item& item, const EditorLine&) { item.needsSave = true; }},
        {"FARCOLLECT", [](Item& item, const EditorLine& line) { item.attractionRadius = line.Number(1); },
         Takes::Number},
    };
    static constexpr Words_G Any{{{"DONTNEEDSAVE"}}};
};

void IT_COLLECT_G::TellWords(WordList_G& words) {
    words.Add(TextWords::OfObject);
    words.Add(TextWords::Any);
    IT_Break::TellActions(words);
}

void IT_COLLECT_G::ReadTexts(Node_Z& own) {
    ReadKeywords(own, GetObjectText(&own), TextWords::OfObject, *this);
    // Tested after the keywords, so DONTNEEDSAVE wins if the texts also contain NEEDSAVE.
    if (Says(&own, TextWords::Any["DONTNEEDSAVE"])) needsSave = false;
    MarkForVision(own, GetObjectText(&own));
}

void IT_COLLECT_G::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    RemoveFromStaticList();
    ObjectAgent_G::UnRegisterFromGame(oldGame);
}

void IT_COLLECT_G::Reset() {
    if (IT_COLLECTMove_G* mover = GetMover()) mover->SetTargetPlayer(nullptr);
    Node_Z* own = GetNode().Get();
    // A flight has ended above in any case; the rest is only for one that was taken. `collected`
    // is cleared even when the node is gone.
    if (!std::exchange(collected, false) || !own) return;
    own->UnHide(false);
    for (const Node_ZHdl& gone : goneWithIt)
        if (Node_Z* below = gone.Get()) below->UnHide(false);
    goneWithIt.Flush();
}

// ---- Being taken

bool IT_COLLECT_G::CanTakeThisCollect(const Player_G* player, bool taking) {
    IT_COLLECTMove_G* mover = GetMover();
    // One that is already flying to a player isn't offered for another flight, but a touch can
    // still take it.
    if (collected || !takeable || !mover || (!taking && mover->GetTargetPlayer())) return false;
    if (!player || !player->CantPickUpObject(gData.ClassMgr->GetClassName(GetHandle()))) return true;
    // Only a touch shows the refusal. A mere question about a flight leaves its look unchanged.
    if (taking) mover->Refuse();
    return false;
}

void IT_COLLECT_G::Collected(Player_G& player) {
    if (CanTakeThisCollect(&player, true)) Collected(&player, false);
}

void IT_COLLECT_G::Collected(Player_G* player, bool fromSave) {
    Node_Z* own = GetNode().Get();
    // Frozen interactions stop a touch, but must not stop a save from removing what was collected
    // earlier.
    if (!own || (!fromSave && LevelAgent().PlayerInteractionsFreezed())) return;
    if (IT_COLLECTMove_G* mover = GetMover()) mover->SetTargetPlayer(nullptr);
    // Noted before Hide(true), while the flags still tell which nodes were visible. Nodes that
    // were hidden already are left out, so Reset doesn't reveal them.
    for (Node_Z* below = own->GetFollowing(own); below; below = below->GetFollowing(own))
        if (!below->HasFlag(NodeFlag::Hidden)) goneWithIt.Add(Node_ZHdl(below->GetHandle()));
    own->Hide(true);
    collected = true;
    DisableFlag(AgentFlag::KeptBySuspend);
    if (!fromSave) {
        // Only a real taking is reported. With a save, `player` is null and the missions must not
        // hear of the object again.
        if (LevelData_G* level = CurrentLevel()) level->Advancement.RemoveAgent(*this);
        Missions().CollectedObject(*this, player);
    }
    IT_Break::InterUserDef(*own, fromSave);
}

// ---- Its mover

IT_COLLECTMove_G* IT_COLLECT_G::GetMover() const { return static_cast<IT_COLLECTMove_G*>(GetObjectMove().Get()); }

void IT_COLLECT_G::GotoPlayer(Player_G& player) {
    if (IT_COLLECTMove_G* mover = GetMover()) mover->SetTargetPlayer(&player);
}

void IT_COLLECT_G::CollectAppear(bool atOnce) {
    if (IT_COLLECTMove_G* mover = GetMover()) mover->CollectAppear(atOnce);
}

void IT_COLLECT_G::ChangePos(const Vec3f& position) {
    home = position;
    if (IT_COLLECTMove_G* mover = GetMover()) mover->PlaceAt(position);
}

bool IT_COLLECT_G::CollectFarFormCamera() const {
    const IT_COLLECTMove_G* mover = GetMover();
    return !mover || mover->IsFarFromCamera();
}
