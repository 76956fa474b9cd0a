/*
 * Gives a creature its friend behaviors, lists it in `instances` while it is registered with a
 * game, and turns the text of its node into commands for its mover. GetCommandsFromUserdefine
 * passes each line to AddOrder, which compares it with the words in OrderWords and adds the
 * matching command. Reset empties the mover's command stack, so the text has to be read again
 * afterwards.
 */
#include "Friends_G.h"
#include "CreaturesMove_G.h"
#include "DummyGen.h"
#include "EditorText_G.h"
#include "Message_G.h"
#include "Random_Z.h"
#include "World_Z.h"

namespace {
constexpr f32 ActiveDistance = 50; ///< nearer to a camera than this, a friend is active even when no camera sees it
constexpr f32 DefaultPace = 0.4f, ArrivalRadius = 0.5f, FleeRadius = 3.5f, DefaultScatter = 4;

/// The pace of an order, which its text gives in percent.
f32 PaceOf(const EditorLine& line) { return line.Int(2) != 0 ? f32(line.Int(2)) / 100 : DefaultPace; }

// Picks the point once, when the order is read, so a target that moves later is not followed. An
// unknown node drops the order.
void GoNear(CreaturesMove_G& mover, const EditorLine& line) {
    const World_Z* world = mover.GetWorld();
    const Node_Z* target = world ? world->GetNodeByName(line.Name(1)).Get() : nullptr;
    if (!target) return;
    // A 0 in the text means no scatter here, while a pace of 0 means the default. With scatter 4
    // and Random() at 0.75, the point shifts by 1 along that axis.
    const f32 scatter = line.Has(3) ? line.Number(3) : DefaultScatter;
    Vec3f point = target->GetWorldTranslation();
    point.x += (Random() - 0.5f) * scatter;
    point.z += (Random() - 0.5f) * scatter;
    mover.PCom_GOTOABSPOS(false, point, PaceOf(line), ArrivalRadius);
}

constexpr Words_G OrderWords({
    {"GOTONODERAND", Takes::Node},
    {"GOTONODE", Takes::Node},
    {"FOLLOWSPLINE", Takes::Spline},
    {"AVOIDNODE", Takes::Name},
    {"WAITFOR", Takes::Number},
    {"RESTART"},
    {"FS_CONST", Takes::Spline},
});

void AddOrder(CreaturesMove_G& mover, const EditorLine& line) {
    const auto is = [&](const Word_G& word) { return line.Is(word); };
    if (is(OrderWords["GOTONODERAND"])) GoNear(mover, line);
    if (is(OrderWords["GOTONODE"])) mover.PCom_GOTONODE(false, line.Word(1), PaceOf(line), ArrivalRadius);
    // Both spline orders use DefaultPace; no percentage is read from their text.
    if (is(OrderWords["FOLLOWSPLINE"])) mover.PCom_FOLLOWSPLINE(false, line.Word(1), DefaultPace, line.Number(3));
    if (is(OrderWords["AVOIDNODE"]))
        mover.PCom_AVOIDNODE(false, line.Word(1), PaceOf(line), FleeRadius, line.Number(3));
    if (is(OrderWords["WAITFOR"])) mover.PCom_WAITFOR(false, line.Number(1));
    if (is(OrderWords["RESTART"])) mover.PCom_RESTART(false);
    if (is(OrderWords["FS_CONST"])) mover.PCom_FS_CONST(false, line.Word(1), DefaultPace, 0);
}
} // namespace

void Friends_G::TellWords(WordList_G& words) {
    words.Add(DummyGen::Words);
    words.Add(OrderWords);
}

void Friends_G::Init() {
    minActiveDistance = ActiveDistance * ActiveDistance;
    Creatures_G::Init();
    UseFriendBehaviors();
}

void Friends_G::Reset() {
    Creatures_G::Reset();
    UseFriendBehaviors();
    if (CreaturesMove_G* mover = GetMover()) mover->ResetCommandStack();
}

void Friends_G::UseFriendBehaviors() {
    // Start from nothing, so that Init and Reset leave the same set, whatever was active before.
    DeactivateAllBehaviors();
    ActivateCategory(cat_default);
    ActivateBehavior(&Friends_G::CheckContextualSound);
}

void Friends_G::RegisterWithGame(const Game_ZHdl& newGame) {
    instances.Add(this);
    Creatures_G::RegisterWithGame(newGame);
}

void Friends_G::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    instances.Remove(this);
    Creatures_G::UnRegisterFromGame(oldGame);
}

void Friends_G::GetCommandsFromUserdefine() {
    CreaturesMove_G* mover = GetMover();
    const Node_Z* body = GetNode().Get();
    if (!mover || !body) return;
    for (const EditorLine& line : EditorLines(body->GetUserDefine())) AddOrder(*mover, line);
    // Runs after the text has been read, even if that held no orders. Enemies_G adds its respawn
    // or patrol command here.
    CheckDefaultCommand();
}

void Friends_G::CheckContextualSound() {
    CreaturesMove_G* mover = GetMover();
    if (!mover) return;
    if (Message(msg_anim_context_sound1))
        mover->EventFlags |= CreatureEvent::ContextSound1;
    else if (Message(msg_anim_context_sound2))
        mover->EventFlags |= CreatureEvent::ContextSound2;
}
