/*
 * Reacts to players in a volume with texts, animations, movies, cutscenes and switches. Inside
 * checks whether the volume may react, notes the player in `served` and gives the text; then it
 * fires, or starts a check for the action button that repeats itself by message. Both ways end in
 * ActivateVolume, which empties `served` and, unless the volume is ALWAYS_ACTIVE, hides it and
 * adds it to the shared list `happened`. After a reset, MoveAllAgain uses that list to bring back
 * what the fired volumes had moved.
 */
#include "EvenementVolAgent_G.h"
#include "ActiveMissions_G.h"
#include "BaseInGameDatas_G.h"
#include "CollisionVol_Z.h"
#include "Console_Z.h"
#include "CutsceneLines_G.h"
#include "IT_Switch.h"
#include "Keywords_G.h"
#include "Language_Z.h"
#include "LevelAgent_G.h"
#include "LevelData_G.h"
#include "MavironMove.h"
#include "Message_G.h"
#include "MissionManager_G.h"
#include "MissionTools_G.h"
#include "Player_G.h"
#include "ScriptManager_G.h"
#include "SoundManager_Z.h"
#include "SpokenLine_G.h"
#include "Visitors_G.h"
#include <algorithm>

namespace {

enum FloatParam : s32 { TextParam, FacingParam, SpokenParam };

/// The direction in which the node faces by its own rotation. Rotations of its parents don't count.
Vec3f LocalFrontOf(const Node_Z& node) { return node.GetRotation() * VEC3F_FRONT; }

// Siblings are linked forwards only, so this searches from the parent's first child. A first
// child, or a node without a parent, gives false and so has nothing to wait for.
bool IsPreviousBrotherShown(const Node_Z& node) {
    for (const Node_Z* brother = node.GetParent() ? node.GetParent()->GetHeadSon() : nullptr; brother;
         brother = brother->GetNext())
        if (brother->GetNext() == &node) return !brother->HasFlag(NodeFlag::Hidden);
    return false;
}

bool ActsOn(const PlayerMove_G& player, const Node_Z& place) {
    constexpr f32 LeastCosine = 0.2f;
    Vec3f towards = place.GetWorldTranslation() - player.GetPos();
    towards.CHNormalize();
    // Both vectors have length 1, so their product is the cosine of the angle between them. Above
    // 0.2, the player may look up to about 78 degrees away from the volume's middle.
    return player.LastCommand.Buttons[Button::Context].Pressed &&
           (player.GetRot() * VEC3F_FRONT) * towards > LeastCosine;
}

void LetCompanionSay(s32 text) {
    MavironMove* companion = ScriptMgr().IsMavironAvailable() ? ScriptMgr().GetMavironMove() : nullptr;
    const Player_G* hero = MainPlayer();
    // While the companion is already active, a new line is dropped and not kept for later.
    if (!companion || companion->IsMavironActive() || !hero) return;
    const auto line = SpokenLine(text);
    gData.SoundMgr->PlayStreamSound(line, PlayFlag::FromItsPlace, hero->GetNode());
    companion->SetMavironActivFlag(true);
    companion->FadeOut(gData.SoundMgr->GetStreamSoundDuration(line));
}

/// Lines that take effect when the volume fires.
constexpr Words_G ActionWords({{"PLAYMPEG", Takes::Movie}, {"PLAYRTC", Takes::Cutscene}});

void PlayCutscene(const EditorLine& line) {
    const LevelData_G* level = CurrentLevel();
    const LevelRtc* cutscene = level ? level->GetRtc(line.Name(1)) : nullptr;
    // A name that the current level doesn't know is ignored without a log line.
    if (!cutscene) return;
    EXT_NoStackLoadAndPlayRtc(cutscene->Name, level->LevelName, line.Word(2), true);
}

} // namespace

struct EvenementVolAgent_G::TextWords {
    using Event = EvenementVolAgent_G;
    using Line = const EditorLine&;

    // Taking the field as a template argument gives each option its own plain function, so a new
    // on/off word needs only a field and a row in Options.
    template <bool Event::*Option>
    static void SwitchOn(Event& event, Line) {
        event.*Option = true;
    }
    static void SetMission(Event& event, Line line) {
        event.onlyWhen = ScriptMgr().GetMission(line.Word(1), line.Word(2));
        // With an unknown mission, onlyWhen stays null, and Inside then applies no mission
        // condition.
        if (!event.onlyWhen && ScriptMgr().GetNbLevels() > 0) // a script without levels has no missions, either
            LogLine("%s: there is no mission %s %s", event.GetNode().Get()->GetDebugName(), line.Word(1), line.Word(2));
    }
    static constexpr Keyword<Event> Options[] = {
        {"ACTIVE_IF_PREVIOUS_DONE", SwitchOn<&Event::activeIfPreviousDone>},
        {"ACTION_DANS_VOLUME", SwitchOn<&Event::actionInVolume>},
        {"ALWAYS_ACTIVE", SwitchOn<&Event::alwaysActive>},
        {"SWITCH_MODE", SwitchOn<&Event::switchMode>},
        {"INGAME_TEXT_NO_MAVIRON", SwitchOn<&Event::textWithoutCompanion>},
        {"INGAME_TEXT_ASIDE", SwitchOn<&Event::textAside>},
        {"ONLYWHENMISSION", SetMission, Takes::MissionOf},
    };
};

void EvenementVolAgent_G::TellWords(WordList_G& words) {
    words.Add(TextWords::Options);
    words.Add(ActionWords);
}

// Leaves `done` as it is. This shows fired volumes again too, so MoveAllAgain has to run
// afterwards to hide them.
void EvenementVolAgent_G::Reset() {
    VolumeDelayedStart_G::Reset();
    served.Flush();
    if (Node_Z* place = GetNode().Get()) place->UnHide(false);
}

void EvenementVolAgent_G::RegisterWithGame(const Game_ZHdl& newGame) {
    VolumeDelayedStart_G::RegisterWithGame(newGame);
    if (const Node_Z* place = GetNode().Get()) ReadKeywords(*place, place->GetUserDefine(), TextWords::Options, *this);
}

void EvenementVolAgent_G::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    happened.Remove(this);
    VolumeDelayedStart_G::UnRegisterFromGame(oldGame);
}

/// This doesn't flip the volumes' switches again, because a reset leaves them as they are.
void EvenementVolAgent_G::MoveAllAgain() {
    for (EvenementVolAgent_G* event : happened) {
        if (CollisionVol_Z* volume = event->GetVolume()) volume->PlayAnimsThrough();
        if (Node_Z* place = event->GetNode().Get()) place->Hide(false);
    }
}

// With true, this doesn't add the volume to `happened`, so MoveAllAgain won't play the animations
// of a volume that never fired.
void EvenementVolAgent_G::SetDone(bool hasFired) {
    done = hasFired;
    if (!done) happened.Remove(this);
}

Node_Z* EvenementVolAgent_G::GetSwitchNode() const {
    Node_Z* place = GetNode().Get();
    return place ? place->GetByName(Name_Z("SWITCH"), false).Get() : nullptr;
}

void EvenementVolAgent_G::DelayedEntering(const Agent_ZHdl& agent) {
    // Inside doesn't test `done` itself, so this is what keeps a finished volume from reacting to
    // a new entry.
    if (!done) Inside(agent);
}

void EvenementVolAgent_G::Inside(const Agent_ZHdl& agent) {
    const Player_G* player = PlayerOf(agent);
    const Node_Z* place = GetNode().Get();
    if (!player || !place) return;
    if ((onlyWhen && !IsMissionActive(*onlyWhen)) || Missions().EvenementVolAgentForbidden(*this)) return;
    // Runs backwards, so that a removal doesn't disturb the entries still to be checked.
    for (s32 i = served.GetSize() - 1; i >= 0; --i)
        if (!served[i].IsValid()) served.Remove(i);
    if (served.Contains(agent) >= 0) return;
    // He is noted even if nothing fires below. If the previous sibling is still shown, he stays in
    // the list and normally has to leave and come back for another try.
    served.Add(agent);

    // Whether the player gets the text, the movie and the cutscene. If he continues a game inside an ALWAYS_ACTIVE
    // volume, he doesn't get them again. The volume's animations still start, for example to open a gate for him.
    const bool withStory = !alwaysActive || !LevelAgent().WakesWhereHeWas();
    if (withStory) GiveText(*player);
    if (actionInVolume) {
        // Makes the next check count a button that is down as a new press.
        isPressed = false;
        ActivateBehavior(&EvenementVolAgent_G::BhvCheckActionDansVolume);
        Send(msg_check_action, this);
    } else if (!activeIfPreviousDone || !IsPreviousBrotherShown(*place)) {
        ActivateVolume(withStory);
    }
}

void EvenementVolAgent_G::Exiting(const Agent_ZHdl& agent) {
    VolumeDelayedStart_G::Exiting(agent);
    // Once removed, he counts as new when he comes in again.
    if (const s32 index = served.Contains(agent); index >= 0) served.Remove(index);
}

void EvenementVolAgent_G::GiveText(const Agent_Z& player) const {
    // Rounds to the nearest number: 11.9999 becomes 12, where cutting off alone would give 11. An
    // unset 0 stays 0 and means no text.
    const s32 text = TruncToS32(GetFloatParam(TextParam) + 0.5f);
    const Node_Z* body = player.GetNode().Get();
    if (text <= 0 || !body) return;
    // The product is above 0 only if the two directions are less than 90 degrees apart. A player
    // at a right angle gets no text.
    if (GetFloatParam(FacingParam) > 1e-6f && LocalFrontOf(*GetNode().Get()) * LocalFrontOf(*body) <= 0) return;

    // The companion comes first, so the two text options have no effect when float 2 is 1.
    if (GetFloatParam(SpokenParam) == 1)
        LetCompanionSay(text);
    else if (textWithoutCompanion || textAside)
        PushLine("AddInGameTextInfos %d %f%s", text, BaseInGameDatas_G::GetReadingTime(TT(text)),
                 textAside ? " ASIDE" : "");
    else
        PushTextInfos(text);
}

void EvenementVolAgent_G::BhvCheckActionDansVolume() {
    // Each run sends the message for the next one as long as a player is in `served`. Otherwise
    // the behaviour switches itself off, and Inside starts it again at the next entry.
    if (!Message(msg_check_action)) return;
    const Node_Z* place = GetNode().Get();
    const auto acts = [&](const Agent_ZHdl& agent) {
        const PlayerMove_G* player = PlayerMoveOf(agent);
        return player && IsVisitorOf(agent, GetNode()) && ActsOn(*player, *place);
    };
    // Stores the new state and returns the old one. Checks that find up, down, down, up, down fire
    // at the second and the fifth. The state is shared, so a second player's press doesn't fire
    // while the first still holds the button. Testing `place` first also keeps `acts` from using a
    // null node.
    const bool wasPressed = std::exchange(isPressed, place && std::ranges::any_of(served, acts));
    // While console lines wait, the cutscene of the last press may still be loading. It mustn't play twice.
    const bool isBusy = alwaysActive && gData.Cons->NbPushedCommand() > 0;
    if (isPressed && !wasPressed && !isBusy) {
        // Must be a copy made before firing, because ActivateVolume empties the list.
        const DynArray_Z<Agent_ZHdl> visitors = served;
        ActivateVolume(true);
        // Firing has emptied the list. Put the players back, so that they can fire the volume again without leaving it
        // first.
        if (alwaysActive) served = visitors;
    }
    if (place && std::ranges::any_of(served, PlayerMoveOf))
        Send(msg_check_action, this);
    else
        DeactivateBehavior(&EvenementVolAgent_G::BhvCheckActionDansVolume);
}

void EvenementVolAgent_G::ActivateVolume(bool withStory) {
    StartAnims();
    if (withStory) CheckUserDefine();
    // `done` stops later entries, and `happened` lets MoveAllAgain repeat the movement after a
    // reset. An ALWAYS_ACTIVE volume gets neither, so it can fire again.
    if (!alwaysActive) {
        GetNode().Get()->Hide(false);
        done = true;
        happened.Add(this);
    }
    served.Flush();

    // A missing SWITCH node is passed over silently. Only a node of that name that isn't a switch
    // is logged.
    const Node_Z* lever = switchMode ? GetSwitchNode() : nullptr;
    if (!lever) return;
    if (IT_Switch* known = AgentOf<IT_Switch>(lever))
        known->SwitchAction();
    else
        LogLine("%s: its SWITCH isn't a switch", GetNode().Get()->GetDebugName());
}

void EvenementVolAgent_G::CheckUserDefine() const {
    for (const EditorLine& line : EditorLines(GetNode().Get()->GetUserDefine())) {
        // Lines take effect in the order of the text, and one volume can have both kinds.
        if (line.Is(ActionWords["PLAYMPEG"])) RunLine("ChoosePlayMovie %s", line.Word(1));
        if (line.Is(ActionWords["PLAYRTC"])) PlayCutscene(line);
    }
}
