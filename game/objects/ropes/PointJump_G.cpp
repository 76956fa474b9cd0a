/*
 * Keeps a list of the places that heroes can land on, and finds the one nearest to a path. On
 * activation SharedDataInit walks the hierarchy; AddSpotsOf decides whether a node or the bones of
 * its model become spots, and AddPointJump stores each one and asks for an action helper there.
 * Players hold pointers into the list in CurrentPointJump, so the code that adds, removes or
 * empties clears those pointers first.
 */
#include "PointJump_G.h"
#include "ActionHelper_G.h"
#include "AnimationManager_Z.h"
#include "EditorText_G.h"
#include "Lod_Z.h"
#include "ObjRopes_G.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "ScriptManager_G.h"
#include "Skel_Z.h"

PointJump_G& PointJumps() { return ScriptMgr().GetPointJump(); }

namespace {

constexpr Name_Z SpotName("POINT_JUMP");
constexpr Words_G SpotWords({{"TESTCOLLISIONS"}});
constexpr s32 MaxBones = 10;
constexpr s32 SpringsBack = 1, GivesWay = 57; // animations of the spot's model

void ForgetPlayersSpots() {
    for (const Player_G* player : Player_G::instances)
        if (PlayerMove_G* mover = player->GetPlayerMove()) mover->CurrentPointJump = nullptr;
}

} // namespace

// The bone's translation is taken as relative to the node, so the node's matrix is applied to it.
// Without a bone, the null vector gives the node's own origin.
Vec3f ObjPointJump_G::GetPos() const {
    return node.Get()->GetWorldMatrix() * (bone ? bone->GetWorldTranslation() : VEC3F_NULL);
}

void ObjPointJump_G::PlayerJustLanded() const { SetAnim(GivesWay); }
void ObjPointJump_G::PlayerJustJump() const { SetAnim(SpringsBack); }

void ObjPointJump_G::SetAnim(s32 number) const {
    AnimatedAgent_Z* figure = bone ? AgentOf<AnimatedAgent_Z>(node.Get()) : nullptr;
    const PlayAnim_Z* player = figure ? figure->GetPlayer().Get() : nullptr;
    // Starts the animation only if layer 0 isn't playing it already, so a repeated call doesn't
    // restart it from the beginning.
    if (player && player->GetLayer(0).animation.Get() != figure->GetAnimation(number).Get()) figure->SetAnim(number, 0);
}

void PointJump_G::TellWords(WordList_G& words) { words.Add(SpotWords); }

void PointJump_G::Reset() {
    ForgetPlayersSpots();
    spots.Flush();
}

void PointJump_G::Minimize() {
    ForgetPlayersSpots();
    spots.Minimize();
}

void PointJump_G::SharedDataInit(const Game_ZHdl& game) {
    if (Node_Z* root = RootOf(game)) ParseHierarchy(*root, false);
}

void PointJump_G::ParseHierarchy(Node_Z& root, bool removing) {
    for (Node_Z* node = root.GetFollowing(&root); node; node = node->GetFollowing(&root)) {
        if (node->GetName() != SpotName) continue;
        if (!removing) {
            // This ends the whole walk, not just this node's turn, so nodes further on are not
            // looked at.
            if (Find(*node) >= 0) return;
            AddSpotsOf(*node);
            continue;
        }
        // A node with a model can have up to ten entries, one for each bone. Removing one changes
        // the list, so the search starts again until Find answers -1.
        for (s32 known = Find(*node); known >= 0; known = Find(*node)) {
            ForgetPlayersSpots();
            spots.Remove(known);
        }
    }
}

s32 PointJump_G::Find(const Node_Z& node) const {
    for (s32 i = 0; i < spots.GetSize(); ++i)
        if (spots[i].node.Get() == &node) return i;
    return -1;
}

// A node without a Lod_Z is a spot itself. One that has a Lod_Z but no skeleton to search, or none
// of the named bones, adds no spot at all.
void PointJump_G::AddSpotsOf(Node_Z& node) {
    if (!Lod_Z::Of(&node)) return AddPointJump(node, nullptr);
    const AnimatedAgent_Z* figure = AgentOf<AnimatedAgent_Z>(&node);
    const PlayAnim_Z* player = figure ? figure->GetPlayer().Get() : nullptr;
    const Skel_Z* skeleton = player ? player->GetSkel().Get() : nullptr;
    // All ten numbers are tried, so a gap does no harm: without POINT_JUMP3, POINT_JUMP4 is still
    // found.
    for (s32 n = 0; skeleton && n < MaxBones; ++n) {
        String_Z<16> name;
        name.Sprintf("POINT_JUMP%d", n);
        if (const BoneNode_Z* bone = skeleton->GetBoneNode(gData.AnimMgr->GetNodeByName(Name_Z(name.Get()))))
            AddPointJump(node, bone);
    }
}

// TESTCOLLISIONS is read from the node's text, so all bones of one node share the setting.
void PointJump_G::AddPointJump(Node_Z& node, const BoneNode_Z* bone) {
    const Node_ZHdl handle(node.GetHandle());
    ForgetPlayersSpots();
    spots.Add({handle, bone, Says(&node, SpotWords["TESTCOLLISIONS"])});
    ActionHelper().AddActionHelper({.node = handle, .bone = bone, .withAction = true});
}

const ObjPointJump_G* PointJump_G::GetNearestPointJumpFromArrayPos(const Vec3f& eye, std::span<const Vec3f> path,
                                                                   f32 maxDist) const {
    const ObjPointJump_G* best = nullptr;
    // Distances are compared as squares. With a maxDist of 2 the limit starts at 4; a spot 1.5
    // away lowers it to 2.25, and a later spot must be nearer than that. At equal distance the
    // earlier spot stays.
    f32 bestDistance2 = maxDist * maxDist;
    for (const ObjPointJump_G& spot : spots) {
        const Node_Z* node = spot.node.Get();
        if (!node || node->HasFlag(NodeFlag::Hidden)) continue;
        const Vec3f place = spot.GetPos();
        f32 distance2 = bestDistance2;
        for (const Vec3f& point : path) distance2 = Min(distance2, (place - point).GetNorm2());
        // The sight test comes last, so it runs only for a spot that would otherwise become the
        // best.
        if (distance2 >= bestDistance2 || (spot.testCollisions && IsSightBlocked(*node, eye, place))) continue;
        best = &spot;
        bestDistance2 = distance2;
    }
    return best;
}
