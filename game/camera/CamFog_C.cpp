/*
 * Finds a world's fog in SetGame, then keeps its box with the camera at each UpdateFog. Ray stores
 * what the place below the camera asks for in TargetColor, BaseDist, DeltaFog and LinkToCamera,
 * and Update moves the shown fog towards these values. The ray is cast only now and then, but the
 * box must follow the camera at every call, so the two steps are separate.
 */
#include "CamFog_C.h"
#include "CameraMath.h"
#include "EditorText_G.h"
#include "Game_Z.h"
#include "HFog_Z.h"
#include "QueryMasks.h"

namespace {
constexpr Words_G FogWords({{"DELTAFOG", Takes::Number}, {"LINKTOCAMERA"}});

/// Turns a box so that its height lies along `axis`.
Quat StandOn(const Vec3f& axis) {
    // The cross product is null when `axis` runs along VEC3F_FRONT, and CNormalize then fails.
    // VEC3F_UP is at right angles to such an axis, so it still gives a side.
    Vec3f side = axis ^ VEC3F_FRONT;
    if (!side.CNormalize()) side = Unit(axis ^ VEC3F_UP);
    const Vec3f front = side ^ axis;
    return Quat(Mat3x3{{{side.x, side.y, side.z}, {axis.x, axis.y, axis.z}, {front.x, front.y, front.z}}});
}
} // namespace

void CamFog_C::TellWords(WordList_G& words) { words.Add(FogWords); }

void CamFog_C::Reset() {
    FirstUpdate = true;
    Applied = false;
    Delta = RayTime = 0;
}

void CamFog_C::SetGame(const Game_ZHdl& game) {
    FogWorld = game.IsValid() ? game.Get()->GetWorld() : World_ZHdl();
    Applied = false;
    World_Z* world = FogWorld.Get();
    const Node_Z* root = world ? world->GetRoot().Get() : nullptr;
    if (!root) return;
    world->SetFog({});

    const Node_Z* node = root->GetHeadSon();
    while (node && !HFog_Z::Of(node)) node = node->GetNext();
    if (!node) return;
    FogNode = Node_ZHdl(node->GetHandle());
    GetParamFromNode(*node);
    // A fog on the node's first child gives the starting colour and depth. Without one, the moving
    // fog starts from its own.
    const HFog_Z* start = HFog_Z::Of(node->GetHeadSon());
    if (!start) start = HFog_Z::Of(node);
    TargetColor = start->GetColor();
    TargetDist = BaseDist = start->GetScale();
}

void CamFog_C::GetParamFromNode(const Node_Z& node) {
    const auto delta = EXT_Getparameter(&node, FogWords["DELTAFOG"]);
    DeltaFog = delta ? Max(delta->Number(1), 0.0f) : 0.0f;
    LinkToCamera = Says(&node, FogWords["LINKTOCAMERA"]);
}

void CamFog_C::UpdateFog(const World_ZHdl& world, const Node_ZHdl& camera, f32 dt) {
    constexpr f32 RayPeriod = 0.5f, RayAfterMoving = 2;
    if (!world.IsValid() || !camera.IsValid()) return;
    const Vec3f position = camera.Get()->GetWorldTranslation();
    RayTime -= dt;
    // A camera that has moved more than 2 units, as after a cut, doesn't wait for the half second
    // to pass.
    if (RayTime <= 0 || (position - RayPos).GetNorm() > RayAfterMoving) {
        RayPos = position;
        RayTime = RayPeriod;
        Ray(*world.Get(), position);
    }
    Update(camera, dt);
}

void CamFog_C::Ray(const World_Z& world, const Vec3f& position) {
    constexpr f32 Depth = 20;
    ColLineResult_Z ground;
    if (!world.GetCollisionLines(Segment_Z::Along(position, VEC3F_DOWN, Depth), ground, ShadowQuery)) return;
    // Climbs from the ground to the nearest ancestor with an inactive fog. Active fogs are passed
    // over, and if none fits, the values of the last place stay.
    for (const Node_Z* node = ground.Node->GetParent(); node; node = node->GetParent()) {
        const HFog_Z* fog = HFog_Z::Of(node);
        if (!fog || fog->IsActive()) continue;
        ToFog(fog->GetColor(), fog->GetScale() * node->GetScale());
        GetParamFromNode(*node);
        BaseDist = fog->GetScale();
        return;
    }
}

bool CamFog_C::ToFog(const Vec3f& color, const Vec3f& depth) {
    HFog_Z* fog = HFog_Z::Of(FogNode.Get());
    if (!fog || (color == TargetColor && depth == TargetDist)) return false;
    TargetColor = color, TargetDist = depth;
    if (!Applied) fog->SetColor(color), fog->SetScale(depth);
    Applied = true;
    return true;
}

void CamFog_C::Update(const Node_ZHdl& camera, f32 dt) {
    constexpr f32 Rate = 1.1f;
    Node_Z* node = FogNode.Get();
    HFog_Z* fog = HFog_Z::Of(node);
    const Camera_Z* lens = Camera_Z::Of(camera.Get());
    if (!fog || !lens) return;

    // Update the fog's colour, and the depth of its box.
    const f32 depth = LinkToCamera ? lens->GetFarClip() : BaseDist.x;
    const f32 behind = depth * DeltaFog;
    // The node's scale enlarges the box too, so it is divided out. With a depth of 100, a DELTAFOG
    // of 0.2 and a node scale of 2, `behind` is 20 and the result 60.
    TargetDist = VEC3F_ONE * ((depth + behind) / node->GetScale());
    fog->SetColor(FirstUpdate ? TargetColor : FastSmooth(fog->GetColor(), TargetColor, Rate, dt));
    fog->SetScale(FirstUpdate ? TargetDist : FastSmooth(fog->GetScale(), TargetDist, Rate, dt));
    Delta = FirstUpdate ? behind : FastSmooth(Delta, behind, Rate, dt);
    FirstUpdate = false;

    // The fog is thickest at the bottom of its box. So tip the box over: its top points to the camera, and its bottom
    // is the far end.
    const Vec3f eye = camera.Get()->GetWorldTranslation();
    Vec3f toEye = eye - lens->GetTarget();
    if (!toEye.CNormalize()) toEye = -lens->GetDirection();
    fog->SetRotation(node->GetWorldRotation().Conjugate() * StandOn(toEye));
    // With the same depth but a node scale of 1, Delta settles at 20 and the scale at 120, which
    // puts the box 100 units in front of the eye.
    fog->SetPosition(node->GetInverseWorldMatrix() * (eye + toEye * (Delta - fog->GetScale().x)));

    ObjectDatas_Z* data = node->GetObjectDatas();
    fog->UpdateObject(node, data);
    if (World_Z* world = FogWorld.Get(); world && data) world->SetFog(HFogData_ZHdl(data->GetHandle()));
}
