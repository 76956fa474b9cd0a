// Adding players to a game, placing and removing them.
#include "ABC_ScriptManager.h"
#include "CameraAgent_Z.h"
#include "Game_Z.h"
#include "Globals_Z.h"
#include "LodAgent_Z.h"
#include "Log_Z.h"
#include "ParkedCollision.h"
#include "QueryMasks.h"
#include "SystemDatas_Z.h"
#include "Trigo_Z.h"

// An unknown slot gives a reference to one shared empty slot, so callers can read its handles
// without a check of their own. It is static because the reference must outlive the call.
const Game_Z::Slot& Game_Z::GetSlot(s32 slot) const {
    static constexpr Slot None;
    return slot >= 0 && slot < slots.GetSize() ? slots[slot] : None;
}

/// Adds a copy of the character as a child of the level's root. Null when there is no such character.
Node_Z* Game_Z::AddPlayerBody(s32 slot, const Name_Z& character) const {
    Node_Z* original = gData.SystemDatas->GetObjectByName(character).Get();
    const World_Z* level = world.Get();
    Node_Z* root = level ? level->GetRoot().Get() : nullptr;
    if (!original || !root) return nullptr;

    // The character in the library stays as it is and can serve several players. The copy is named
    // after its slot, counted from one: slot 0 becomes PLAYER01.
    const Node_ZHdl body = original->CloneTree();
    Node_Z* node = body.Get();
    if (!node) return nullptr;
    String_Z<16> bodyName;
    bodyName.Sprintf("PLAYER%02d", slot + 1);
    node->SetName(Name_Z(bodyName), false);
    root->AddSon(body, false);
    root->Update();
    return node;
}

bool Game_Z::AddGamePlayer(s32 index, const Name_Z& character, s32 team) {
    // A slot counts as taken while it has a valid mover. RemoveGamePlayer clears the mover, which
    // makes the slot free for another player.
    if (index < 0 || index >= slots.GetSize() || slots[index].mover.IsValid()) return false;
    Node_Z* node = AddPlayerBody(index, character);
    if (!node) return false;
    const Node_ZHdl body(node->GetHandle());

    // A character without an agent class of his own gets a plain LodAgent_Z, which plays no animations.
    Slot& slot = slots[index];
    slot.player = gData.ScriptMgr->NewAgentOf<LodAgent_Z>(character);
    const bool hasOwnClass = slot.player.IsValid();
    if (!hasOwnClass) slot.player = gData.ScriptMgr->NewAgentOf<LodAgent_Z>(Name_Z("LodAgent_Z"));
    LodAgent_Z* player = slot.player.Get();
    if (!player) {
        // The body already hangs in the level, so it has to be removed again when nobody can
        // control it.
        node->Remove(true, false);
        return false;
    }
    if (!hasOwnClass) player->DisableFlag(AgentFlag::CharacterMover | AgentFlag::Animated);
    player->UseNode(body);
    // Only a player with a class of his own gets the ids for player, team and input. For a plain
    // agent the mover and the animation player are declared here, by hand.
    if (hasOwnClass) {
        player->SetPlayerId(index);
        player->SetTeamId(team);
        player->SetInputId(index);
    } else {
        DeclarePlayerManipulators(index, player->GetPlayer(), player->GetLodMove());
    }

    // If the level doesn't have this start, use the usual one. Otherwise the player would stay at his position in the
    // library, perhaps without ground below him.
    if (!SetPlayerLocated(index, index + 1) && m_AddStartBaseName[0]) {
        LogLine("The level has no node Plot%d%s", index + 1, m_AddStartBaseName);
        PutOnPlot(index, index + 1, UsualBase, "");
    }
    player->RegisterWithGame(Game_ZHdl(GetHandle())); // a player with a class of his own declares his mover here
    // Read the mover only now, because registering may have filled it in. Mover and camera are
    // then made known to each other; either can be missing, and the player is still added.
    LodMove_Z* mover = slot.mover.Get();
    CameraAgent_Z* camera = slot.cameraAgent.Get();
    if (mover) {
        mover->SetNodeObject(body);
        mover->SetCameraAgent(slot.cameraAgent);
    }
    if (camera) camera->SetLodMove(slot.mover);
    return true;
}

bool Game_Z::SetPlayerLocated(s32 slot, s32 plotNumber, s32 base) {
    return PutOnPlot(slot, plotNumber, base, m_AddStartBaseName);
}

// Puts the player on a plot, turned towards a base. False, with nothing moved, when the world, the
// mover or the plot is missing; AddGamePlayer uses this answer to try the usual start.
bool Game_Z::PutOnPlot(s32 slot, s32 plotNumber, s32 base, const char* startBase) {
    const World_Z* level = world.Get();
    const LodAgent_Z* player = GetPlayer(slot).Get();
    LodMove_Z* mover = player ? player->GetLodMove().Get() : nullptr;
    if (!level || !mover) return false;
    String_Z<300> plotName, baseName;
    // With plot 2, base 3 and the added name "_N", the nodes are "Plot2_N" and "Start_Base3_N".
    // The usual base has no number: "Start_Base_N".
    plotName.Sprintf("Plot%d%s", plotNumber, startBase);
    baseName.StrCpy("Start_Base");
    if (base != UsualBase) baseName.SprintfCat("%d", base);
    baseName.StrCat(startBase);
    const Node_Z* plot = level->GetNodeByName(Name_Z(plotName)).Get();
    if (!plot) return false;

    constexpr f32 AbovePlot = 0.05f, SearchUp = 0.15f, SearchDown = 10;
    const Vec3f position = plot->GetWorldTranslation() + VEC3F_UP * AbovePlot;
    // If the level has no such base, the player keeps the direction that he has.
    Quat rotation = mover->GetRot();
    if (const Node_Z* faced = level->GetNodeByName(Name_Z(baseName)).Get()) {
        const Vec3f way = faced->GetWorldTranslation() - position;
        // Only x and z count, so the player stays upright even if the base is higher or lower. A
        // base 4 units away along x alone gives O_Atan2(4, 0), a quarter turn.
        rotation = Quat(O_Atan2(way.x, way.z), VEC3F_UP);
    }
    // The position is already 0.05 above the plot, so the search for ground reaches from 0.2 above
    // the plot to 9.95 below it.
    mover->SetAtGroundAndRot(world, position, rotation, SearchUp, SearchDown);
    mover->SetNodeObject(Node_ZHdl(mover->GetNode()));
    return true;
}

void Game_Z::RemoveGamePlayer(s32 index) {
    if (index < 0 || index >= slots.GetSize()) return;
    // Comes before the test for a player, so the camera of an empty slot is suspended as well.
    DeactivatePlayer(index);
    Slot& slot = slots[index];
    if (!slot.player.IsValid()) return;
    slot.mover = {};
    // The camera must let go of the mover before the agent is deleted. The camera itself stays in
    // the slot for the next player.
    if (CameraAgent_Z* camera = slot.cameraAgent.Get()) camera->SetLodMove({});
    DeleteAgentOfSystemObject(slot.player);
}

// Gives player and camera the viewport that belongs to the slot now, which is -1 while the game is
// inactive. The camera gets it before it is restored, so it doesn't wake with an old one.
void Game_Z::ActivatePlayer(s32 slot) {
    if (LodAgent_Z* player = GetPlayer(slot).Get()) {
        player->Restore();
        player->SetViewportId(GetViewportOf(slot));
    }
    if (CameraAgent_Z* camera = GetCameraAgent(slot).Get()) {
        camera->SetViewport(GetViewportOf(slot));
        camera->Restore();
    }
}

void Game_Z::DeactivatePlayer(s32 slot) {
    if (LodAgent_Z* player = GetPlayer(slot).Get()) player->Suspend();
    if (CameraAgent_Z* camera = GetCameraAgent(slot).Get()) camera->Suspend();
}

s32 Game_Z::GetPlayerId(const Agent_ZHdl& agent) const {
    // An invalid handle would equal the handle of an empty slot, so it is ruled out first.
    for (s32 i = 0; i < slots.GetSize(); ++i)
        if (agent.IsValid() && slots[i].player == agent) return i;
    return -1;
}

// When the answer is false, `position` is left as it was.
bool Game_Z::GetPlayerPos(Vec3f& position, s32 slot) const {
    const LodAgent_Z* player = GetPlayer(slot).Get();
    const Node_Z* node = player ? player->GetNode().Get() : nullptr;
    if (!node) return false;
    position = node->GetWorldTranslation();
    return true;
}

void Game_Z::SetPersoCameraPos(s32 slot) {
    const World_Z* level = world.Get();
    LodMove_Z* mover = GetPlayerMove(slot).Get();
    const Node_Z* camera = GetCameraNode(slot).Get();
    Node_Z* moved = mover ? mover->GetNode().Get() : nullptr;
    if (!level || !camera || !moved) return;
    constexpr f32 Ahead = 3, Above = 5, Depth = 50;
    const Vec3f front = camera->GetWorldMatrix().Row(2);
    ColLineResult_Z ground;
    // The line starts 3 units in front of the camera and 5 above it, and goes down 50. For a
    // camera at height 10 that is from about 15 to -35, if it looks level. If it meets no ground,
    // the player stays where he is.
    const Vec3f from = camera->GetWorldTranslation() + front * Ahead + VEC3F_UP * Above;
    // Lives until the end of the method and so covers the search, in which the line should find
    // the ground and not the player's own body.
    const ParkedCollision_Z parked(moved);
    if (level->GetCollisionLines(Segment_Z::Along(from, VEC3F_DOWN, Depth), ground, GroundQuery))
        mover->ResetPosAndRot(Vec3f(ground.Point), mover->GetRot());
}
