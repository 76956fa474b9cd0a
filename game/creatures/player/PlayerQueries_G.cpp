/*
 * Looks up the first player and the parts of the level afresh on each call and keeps nothing in
 * between. Each lookup goes through pointers that may be null and passes the lack on as null,
 * false or an empty list. The two stream zone functions test the same parts, and the caller owns
 * the list that HasStreamZoneStateChanged compares with.
 */
#include "PlayerQueries_G.h"
#include "Camera_Z.h"
#include "GameManager_Z.h"
#include "Game_Z.h"
#include "Globals_Z.h"
#include "Player_G.h"

namespace {

const Node_Z* PlayerNode() {
    const Player_G* player = Player_G::GetIndAgent(0);
    return player ? player->GetNode().Get() : nullptr;
}

std::span<const SubWorldData_Z> PartsOfLevel() {
    const Game_Z* game = gData.GameMgr->GetGame(0);
    World_Z* world = game ? game->GetWorld().Get() : nullptr;
    // With no parts, IsInActiveStreamZone answers true and HasStreamZoneStateChanged leaves its
    // list alone.
    if (!world) return {};
    return world->GetSubLevels();
}

bool IsZone(const SubWorldData_Z& part) { return part.kind == SubWorldData_Z::SubLevel; }
bool Holds(const SubWorldData_Z& part, const Vec3f& point) { return part.range.Inside({point.x, point.z}); }

} // namespace

PlayerMove_G* GetHeroMover() {
    const Player_G* player = Player_G::GetIndAgent(0);
    return player ? player->GetPlayerMove() : nullptr;
}

bool GetPlayerPos(Vec3f& out) {
    const Node_Z* node = PlayerNode();
    if (node) out = node->GetWorldTranslation();
    return node != nullptr;
}

bool GetPlayerFront(Vec3f& out) {
    const Node_Z* node = PlayerNode();
    if (node) out = node->GetWorldRotation() * VEC3F_FRONT;
    return node != nullptr;
}

Camera_Z* GetPlayerCamera() {
    const Player_G* player = Player_G::GetIndAgent(0);
    const Game_Z* game = player ? player->GetGame().Get() : nullptr;
    return game ? Camera_Z::Of(game->GetCameraNode(player->GetPlayerId()).Get()) : nullptr;
}

bool IsInActiveStreamZone(const Vec3f& point) {
    // The first zone that holds the point decides, even if a later one overlaps it.
    for (const SubWorldData_Z& part : PartsOfLevel())
        if (IsZone(part) && Holds(part, point)) return part.state & SubWorldData_Z::Present;
    return true;
}

bool HasStreamZoneStateChanged(const Vec3f& point, DynArray_Z<u16>& inside) {
    const std::span<const SubWorldData_Z> parts = PartsOfLevel();
    bool changed = false;
    for (size_t i = 0; i < parts.size(); ++i) {
        const bool belongs = (parts[i].state & SubWorldData_Z::Present) && Holds(parts[i], point);
        const s32 listed = inside.Contains(u16(i));
        // `listed` is a position in `inside`, negative if absent. If the list is [2] and the point
        // moves from part 2 to the loaded part 5, 2 is removed and 5 added.
        if (!IsZone(parts[i]) || belongs == (listed >= 0)) continue;
        if (belongs)
            inside.Add(u16(i));
        else
            inside.Remove(listed);
        changed = true;
    }
    return changed;
}
