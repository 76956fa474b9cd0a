/*
 * Holds the level's ropes, moves and draws them in each frame, and searches them for one that a
 * hero can catch. Gathering walks the hierarchy, and ObjRopes_G::Read decides which nodes are
 * ropes. Update presses the main player's rope, releases the others and then swings those that are
 * visible; it also refreshes `hidden`, which the searches depend on. Players keep pointers into
 * the list, so they are cleared before a rope is added or removed.
 */
#include "Ropes_G.h"
#include "ActionHelper_G.h"
#include "ClassManager_Z.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "ScriptManager_G.h"
#include "States_G.h"

Ropes_G& Ropes() { return ScriptMgr().GetRopes(); }

namespace {

struct BestChoiceRope {
    // The first candidate is taken whatever its distance, because distance2 means nothing while
    // `rope` is null. After that only a strictly nearer one replaces it.
    void SetIfBetter(f32 newDistance2, const Vec3f& newPoint, ObjRopes_G* newRope) {
        if (!rope || newDistance2 < distance2) *this = {newDistance2, newPoint, newRope};
    }

    f32 distance2 = 0;
    Vec3f point = VEC3F_NULL;
    ObjRopes_G* rope = nullptr;
};

// Goes through all players, not just the main one whose rope Update presses, since each of them
// may point into the list.
void ForgetPlayersRopes() {
    for (const Player_G* player : Player_G::instances)
        if (PlayerMove_G* mover = player->GetPlayerMove()) mover->SetCurrentRope(nullptr);
}

} // namespace

// ---- Gathering

void Ropes_G::SharedDataInit(const Game_ZHdl& game) {
    if (Node_Z* root = RootOf(game)) ParseHierarchy(*root, false);
}

void Ropes_G::ParseHierarchy(Node_Z& root, bool removing) {
    for (Node_Z* node = root.GetFollowing(&root); node; node = node->GetFollowing(&root)) {
        // A node without text can't describe a rope, so it is skipped before the list is searched.
        if (!node->GetUserDefine()) continue;
        const s32 known = Find(*node);
        if (!removing) {
            if (known >= 0) return;
            Add(*node);
        } else if (known >= 0) {
            ForgetPlayersRopes();
            ropes.Remove(known);
        }
    }
}

s32 Ropes_G::Find(const Node_Z& node) const {
    for (s32 i = 0; i < ropes.GetSize(); ++i)
        if (ropes[i].node.Get() == &node) return i;
    return -1;
}

void Ropes_G::Add(Node_Z& node) {
    // Signs show the player that he can use the rope (ActionHelper_G.h). If the rope's text doesn't say where they are,
    // there is one in the middle or, on a rope longer than LongEnoughForTwo, one near each end.
    constexpr f32 LongEnoughForTwo = 0.6f, NearStart = 0.05f, Middle = 0.5f, NearEnd = 0.95f;
    ObjRopes_G rope;
    ObjRopes_G::Ratios signs;
    if (!rope.Read(node, signs)) return;

    // A length of exactly 0.6 still gets the single sign at 0.5, while a length of 2 gets signs at
    // 0.05 and 0.95.
    if (signs.IsEmpty() && rope.length > LongEnoughForTwo) signs.Add(NearStart), signs.Add(NearEnd);
    if (signs.IsEmpty()) signs.Add(Middle);
    for (const f32 ratio : signs) {
        ColRopeInfo_G place;
        // A margin of 0 measures the ratio over the full length of the rope. The sign is attached
        // to the node, so it needs the place in the node's space.
        rope.GetRopePos(ratio, place, 0);
        ActionHelper().AddActionHelper({.node = rope.node, .offset = place.localPosition, .withAction = true});
    }
    ForgetPlayersRopes();
    // Don't copy it: when the heap is full, the copy would lack some of its vertices.
    if (ropes.Add() >= 0) ropes.Last() = std::move(rope);
}

void Ropes_G::Minimize() {
    ForgetPlayersRopes();
    ropes.Flush();
}

bool Ropes_G::MarkHandles() {
    if (!LevelService_G::MarkHandles()) return false;
    for (const ObjRopes_G& rope : ropes) gData.ClassMgr->MarkHandles(rope.material);
    return true;
}

// ---- A frame

static void PressRopeOf(const PlayerMove_G& hero) {
    ObjRopes_G* rope = hero.CurrentRope;
    const bool landing = hero.CurrentState == State::LANDROPE || hero.CurrentState == State::LANDROPEJUMP;
    ColRopeInfo_G place;
    // A rope with a rigidity of 1 or more doesn't sag, so it is left out, as is one that the hero
    // is still landing on. His RopeHeight serves as the margin that keeps the place off the ends.
    if (rope && rope->rigidity < 1 && !landing && rope->GetRopePos(hero.RopePos, place, hero.RopeHeight))
        rope->PressDown(place, hero.RopeWeight);
}

void Ropes_G::Update(f32 dt) {
    const Player_G* player = MainPlayer();
    const PlayerMove_G* hero = player ? player->GetPlayerMove() : nullptr;
    // Pressing comes before the loop, so that Swing already works with this frame's weight.
    if (hero) PressRopeOf(*hero);
    for (ObjRopes_G& rope : ropes) {
        const Node_Z* node = rope.node.Get();
        rope.hidden = !node || node->HasFlag(NodeFlag::Hidden);
        if (rope.hidden) continue;
        if (hero && hero->CurrentRope != &rope) rope.LetGo();
        rope.Swing(dt);
    }
}

void Ropes_G::Draw(const DrawInfo_Z& info) {
    for (const ObjRopes_G& rope : ropes) rope.Draw(info);
}

// ---- Finding

ObjRopes_G* Ropes_G::GetNearestRopeFromPos(const Vec3f& pos, const Vec3f* dir, f32 maxDist, ROPE_TYPE kind, Vec3f* out,
                                           bool keepBest) {
    BestChoiceRope ahead, behind;
    for (ObjRopes_G& rope : ropes) {
        const Node_Z* node = rope.hidden || rope.kind != kind ? nullptr : rope.node.Get();
        if (!node) continue;
        const Sphere_Z around = node->GetWorldMatrix() * rope.sphere;
        ColRopeInfo_G place;
        // The rope's bounding sphere, brought into the world, rules out distant ropes cheaply
        // before the exact search along the vertices.
        if ((pos - around.Centre).GetNorm() > around.Radius + maxDist || !rope.GetNearestRopeInfos(pos, place))
            continue;
        const Vec3f way = place.position - pos;
        if (way.GetNorm2() > maxDist * maxDist) continue;

        // Height is ignored here. A rope exactly to the side gives 0 and counts as ahead, and so
        // does every rope when `dir` is null.
        const bool isBehind = dir && Vec3f(way.x, 0, way.z) * *dir < 0;
        (isBehind ? behind : ahead).SetIfBetter(way.GetNorm2(), place.position, &rope);
        if (!keepBest) break;
    }
    // A rope behind is used only if there is none ahead: one at distance 3 in front wins over one
    // at distance 1 behind.
    const BestChoiceRope& best = ahead.rope ? ahead : behind;
    if (best.rope && out) *out = best.point;
    return best.rope;
}

ObjRopes_G* Ropes_G::GetNearestRopeFromArrayPos(std::span<const Vec3f> path, const Vec3f* dir, f32 maxDist,
                                                ROPE_TYPE kind, Vec3f& out, bool keepBest) {
    if (path.empty()) return nullptr;
    Sphere_Z around(path[0], maxDist);
    for (const Vec3f& point : path.subspan(1)) around.Add(point);
    // The rope is chosen by its distance from the centre of a sphere around the path, not from the
    // path's points. The loop below then measures this one rope exactly.
    ObjRopes_G* rope = GetNearestRopeFromPos(around.Centre, dir, around.Radius, kind, nullptr, keepBest);
    if (!rope) return nullptr;

    f32 best = -1;
    for (const Vec3f& point : path) {
        ColRopeInfo_G place;
        // `best` also serves as the bound: -1 sets no limit for the first point, and later points
        // only look for nearer places. The eye is the path's first point.
        if (!rope->GetNearestRopeInfos(point, place, &path[0], best)) continue;
        const f32 distance2 = (place.position - point).GetNorm2();
        // The comparison is still needed, because a `best` of 0 would be read as no limit by the
        // search.
        if (best < 0 || distance2 < best) best = distance2, out = place.position;
    }
    // The sphere can be larger than maxDist, so the real distance is checked again here. By then
    // `out` may have been written, even if the answer is null.
    return best >= 0 && best <= maxDist * maxDist ? rope : nullptr;
}
