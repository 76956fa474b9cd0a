#include "ProGroundMgr_G.h"
#include "AnimatedAgent_Z.h"
#include "Flags_G.h"
#include "Game_Z.h"
#include "Globals_Z.h"
#include "LightVolumeAgent_G.h"
#include "Light_Z.h"
#include "LodData_Z.h"
#include "NodeTools_G.h"
#include "Renderer_Z.h"
#include "Trigo_Z.h"
#include <algorithm>

namespace {

constexpr struct {
    Name_Z name;
    u32 type;
} procedural[] = {
    {Name_Z("PROCEDURAL_1"), u32(GroundGrowth::First)},
    {Name_Z("PROCEDURAL_2"), u32(GroundGrowth::Second)},
    {Name_Z("PROCEDURAL_3"), u32(GroundGrowth::Third)},
};
constexpr s32 NbOfEachType = 128;

constexpr f32 Spacing = 1.5f, PerUnit = 2.0f / 3;
// Distances from the camera between which the tufts fade out.
constexpr f32 FadeStart = 3.375f, Range = 4.5f;

void SetAlpha(const Node_Z* node, f32 alpha) {
    if (ObjectDatas_Z* data = LookOf(node)) data->SetDfltColorAlpha(alpha);
}

} // namespace

struct ProGroundMgr_G::View {
    const World_Z& world;
    const Viewport_Z& viewport;
    Vec3f eye;

    bool Sees(const Vec3f& point) const {
        const Vec3f to = point - eye;
        return to.GetNorm2() <= Range * Range &&
               std::ranges::none_of(viewport.GetSideNormals(), [&](const Vec3f& inward) { return to * inward < -1; });
    }
    f32 AlphaAt(const Vec3f& point) const {
        return Clamp(1 - ((point - eye).GetNorm() - FadeStart) / (Range - FadeStart), 0.0f, 1.0f);
    }
};

void ProGroundMgr_G::SetGame(const Game_ZHdl& owner) {
    ObjectGame_Z::SetGame(owner);
    for (const auto& row : procedural)
        for (s32 i = 0; i < NbOfEachType; ++i)
            if (!AddLinkedObjectStack(row.name, row.type)) break;
}

bool ProGroundMgr_G::AddLinkedObjectStack(const Name_Z& name, u32 type) {
    World_Z* world = GetWorld();
    if (!world) return false;
    const Handle_Z<AnimatedAgent_Z> agent(
        GetGame().Get()->CreateAgentForSystemObject(name, Name_Z("AnimatedAgent_Z"), NodeFlag::Collides));
    if (!agent.IsValid() || objects.Add({agent, type}) < 0) return false;
    SetActive(objects.Last(), false);
    world->NoOccluderClipping(agent.Get()->GetNode());
    return true;
}

/// Shows or hides a tuft. The flags make sure that the game's own Suspend and Restore don't change that.
void ProGroundMgr_G::SetActive(ObjectLinked_Z& tuft, bool active) {
    tuft.active = active;
    CellOf(tuft.position).occupied = active;
    Node_Z* node = NodeOf(tuft.agent.Get());
    if (!node) return;
    AnimatedAgent_Z& agent = *tuft.agent.Get();
    agent.DisableFlag(AgentFlag::KeptBySuspend | AgentFlag::StaysSuspended);
    if (active) {
        if (PlayAnim_Z* player = agent.GetPlayer().Get()) player->Reset();
        node->UnHide(false);
        agent.EnableFlag(AgentFlag::KeptBySuspend);
        agent.Restore();
    } else {
        SetAlpha(node, 0);
        node->Hide(false);
        agent.EnableFlag(AgentFlag::StaysSuspended);
        agent.Suspend();
    }
}

void ProGroundMgr_G::Update(f32) {
    const World_Z* world = GetWorld();
    if (objects.IsEmpty() || !world || GetFirstViewport() < 0) return;
    const Viewport_Z& viewport = gData.MainRdr->GetViewport(GetFirstViewport());
    const Node_Z* camera = viewport.GetCamera().Get();
    if (!camera) return;
    const View view = {*world, viewport, camera->GetWorldTranslation()};

    for (ObjectLinked_Z& tuft : objects) {
        if (!tuft.active) continue;
        if (view.Sees(tuft.position))
            SetAlpha(NodeOf(tuft.agent.Get()), view.AlphaAt(tuft.position));
        else
            SetActive(tuft, false);
    }

    // The points of the grid that are near and may be in view.
    const Vec3f low = Max(viewport.GetBoxMin() - VEC3F_ONE * PerUnit, view.eye - VEC3F_ONE * Range);
    const Vec3f high = Min(viewport.GetBoxMax() + VEC3F_ONE * PerUnit, view.eye + VEC3F_ONE * Range);
    const auto line = [](f32 place) { return s64(TruncToS32(std::floor(place * PerUnit))); };
    for (s64 i = line(low.x); i <= line(high.x); ++i)
        for (s64 k = line(low.z); k <= line(high.z); ++k) Fill(view, f32(i) * Spacing, f32(k) * Spacing);
}

/// Puts a tuft near a point of the grid, if one belongs there and is missing.
void ProGroundMgr_G::Fill(const View& view, f32 x, f32 z) {
    // The offsets and the rotation depend only on the position: each takes four bits of its hash. YawStep is in
    // radians; the other values are fractions of the spacing.
    constexpr f32 YawStep = 0.41866669f, JitterStep = 0.0633f, MostJitter = 0.475f;
    const u32 hash = u32(TruncToS32(137 * x)) * 77999 + u32(TruncToS32(151 * z)) * 78007;
    const auto jitter = [](u32 bits) { return Spacing * (JitterStep * f32(bits & 15) - MostJitter); };
    const Vec3f point(x + jitter(hash), view.eye.y, z + jitter(hash >> 4));
    if ((point - view.eye).GetNorm2() > Range * Range) return;

    const GROUNDINFO& ground = GetAltAndFlags(view, point);
    if (!ground.type || ground.occupied || !view.Sees(ground.point)) return;
    for (ObjectLinked_Z& tuft : objects)
        if (!tuft.active && tuft.type == ground.type) return Place(tuft, view, ground, YawStep * f32(hash >> 8 & 15));
}

void ProGroundMgr_G::Place(ObjectLinked_Z& tuft, const View& view, const GROUNDINFO& ground, f32 yaw) {
    constexpr f32 LightRadius = 0.5f;
    tuft.position = ground.point;
    SetActive(tuft, true);
    Node_Z* node = NodeOf(tuft.agent.Get());
    if (!node) return;
    Vec2f half;
    O_SinCos(half, yaw / 2);
    node->SetFromWorldTransRot(ground.point, Quat(VEC3F_UP, ground.normal) * Quat(0, half.x, 0, half.y));
    node->Changed();
    node->Update();
    SetAlpha(node, view.AlphaAt(ground.point));

    const Agent_Z* volume = LightVolumeAgent_G::GetSmallestLightVolume(view.world, {ground.point, LightRadius}).Get();
    LightData_Z* light = volume && volume->GetNode().IsValid() ? volume->GetNode().Get()->GetLight() : nullptr;
    if (!light) return;
    if (LodData_Z* data = LodData_Z::Of(node)) data->SetLightingData(LightData_ZHdl(light->GetHandle()));
    node->SetLight(light);
}

// ---- The ground

ProGroundMgr_G::GROUNDINFO& ProGroundMgr_G::CellOf(const Vec3f& point) {
    const auto index = [](f32 place) { return TruncToS32(std::round(place * PerUnit)) & (NbCells - 1); };
    return cells[index(point.x)][index(point.z)];
}

const ProGroundMgr_G::GROUNDINFO& ProGroundMgr_G::GetAltAndFlags(const View& view, const Vec3f& point) {
    GROUNDINFO& cell = CellOf(point);
    if (cell.point.x != point.x || cell.point.z != point.z) {
        cell = {.point = point};
        cell.type = FindGround(view, cell);
    }
    return cell;
}

/// Moves the cell's point onto the ground and answers what grows there. Nothing grows on a steep slope, or where the
/// ground nearby ends, drops or changes its kind.
u32 ProGroundMgr_G::FindGround(const View& view, GROUNDINFO& cell) {
    constexpr f32 Height = 20, Margin = 0.8f, ProbeAbove = 1, ProbeLength = 1.2828f;
    // Nothing grows where the ground is too steep: where its normal's y is below LeastNormalY. Nor does anything grow
    // where the ground nearby drops too much, compared with the slope at the point. GreatestDrop is the sine of the
    // angle that is allowed, 5 degrees.
    constexpr f32 LeastNormalY = 0.5f, GreatestDrop = 0.087f;
    WorldZone_Z zone(view.world);
    ColLineResult_Z hit;
    const auto castDown = [&](const Vec3f& from, f32 length) {
        hit = {};
        return view.world.GetCollisionLines(zone, Segment_Z::Along(from, VEC3F_DOWN, length), hit,
                                            {ColKind::Patches | PrimitiveFlag::Solid, 0});
    };

    if (!castDown({cell.point.x, view.eye.y + Height, cell.point.z}, 2 * Height)) return 0;
    const u32 type = u32(hit.Flags) & GroundField::Growth;
    cell.point.y = hit.Point.y;
    cell.normal = Vec3f(hit.Normal);
    if (!type || cell.normal.y < LeastNormalY) return 0;

    for (const Vec3f& side : {VEC3F_RIGHT, VEC3F_LEFT, VEC3F_BACK, VEC3F_FRONT}) {
        if (!castDown(cell.point + side * Margin + VEC3F_UP * ProbeAbove, ProbeLength)) return 0;
        const Vec3f to = Vec3f(hit.Point) - cell.point;
        if ((hit.Flags & GroundField::Growth) != type || to * cell.normal < -GreatestDrop * to.GetNorm()) return 0;
    }
    return type;
}
