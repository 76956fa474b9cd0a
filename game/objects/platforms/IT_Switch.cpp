/*
 * Moves switches through their positions when a player's action hits them. CollisionWithPlayer
 * turns the action into a line and offers it to each switch in the list, and TestSwitchCollision
 * decides whether that switch reacts. SetSwitchActPosition makes each change, so position and
 * animation stay together.
 */
#include "IT_Switch.h"
#include "Anim_G.h"
#include "Game_Z.h"
#include "IT_Break.h"
#include "Keywords_G.h"
#include "OverlapTests.h"
#include "PlayerMove_G.h"
#include "ThingTools_G.h"

constexpr s32 MaxPositions = 256;

void IT_Switch::CollisionWithPlayer(u32 action, const Vec3f& offset) {
    const PlayerMove_G* player = FirstPlayerAmong(instances);
    if (!player) return;
    const Segment_Z line(player->GetPos(), player->GetPos() + offset);
    for (IT_Switch* each : instances) each->TestSwitchCollision(action, line);
}

void IT_Switch::ResetAll() {
    for (IT_Switch* each : instances) each->Reset();
}

void IT_Switch::RegisterWithGame(const Game_ZHdl& newGame) {
    AnimatedAgent_Z::RegisterWithGame(newGame);
    instances.Add(this);
    const Node_Z* own = GetNode().Get();
    if (!own) return;
    InitFromUserDefined(*own);
    // Runs after all texts are read, so SETACTPOS is limited by SETMAXPOS whichever comes first.
    SetSwitchActPosition(position);
    actionSphere = IT_Break::ComputeActionSphere(*own, false);
    mode = SwitchBy::Landing;
}

struct IT_Switch::TextWords {
    // SETMAXPOS counts positions, while `lastPosition` is an index: 3 gives 2, and 0 is raised to
    // 1 and gives 0.
    static constexpr Keyword<IT_Switch> All[] = {
        {"SETMAXPOS",
         [](IT_Switch& self, const EditorLine& line) { self.lastPosition = Clamp(line.Int(1), 1, MaxPositions) - 1; },
         Takes::Number},
        {"SETACTPOS", [](IT_Switch& self, const EditorLine& line) { self.position = line.Int(1); }, Takes::Number},
    };
};

void IT_Switch::TellWords(WordList_G& words) { words.Add(TextWords::All); }
void IT_Switch::InitFromUserDefined(const Node_Z& own) { ReadAllKeywords(own, TextWords::All, *this); }

void IT_Switch::TestSwitchCollision(u32 action, const Segment_Z& line) {
    if ((action & mode) && IsShown(GetNode().Get()) && SegmentVsSphere(line, actionSphere)) SwitchAction();
}

void IT_Switch::SetSwitchActPosition(s32 wanted) {
    position = Clamp(wanted, 0, lastPosition);
    // The animations of the positions must have consecutive ids: position 2 plays SwitchPosition +
    // 2.
    SetAnim(Anim::SwitchPosition + position, 0);
}
