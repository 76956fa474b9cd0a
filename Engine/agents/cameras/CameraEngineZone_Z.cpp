/*
 * Moves a camera each frame from one of three sources: a running capture, the camera zone around
 * the followed mover, or the zone at the origin when there is no mover. Follow looks up the zone,
 * lets it compute a view, and either glides towards that view or jumps to it. A null `target`
 * means that nothing has been looked at yet, which forces a jump. `target`, `look`,
 * `positionOffset` and the blend state last from frame to frame, and Reset clears them for a fresh
 * start.
 */
#include "CameraEngineZone_Z.h"
#include "ABC_Message_Engine.h"
#include "CameraZone_Z.h"
#include "Camera_Z.h"
#include "Game_Z.h"
#include "Trigo_Z.h"

/// How fast the camera adjusts to the player. Each value is a `base` for Damp: a greater one is faster.
constexpr f32 ClimbDamp = 1.1f, LookDamp = 1.1f, TargetDamp = 1.2f, OffsetDamp = 1.5f;

void CameraEngineZone_Z::Reset() {
    // True means that there is nothing to switch off, so this cancels a request that
    // SwitchTriggersOff hasn't handled yet.
    if (LodMove_Z* mover = GetLodMove().Get()) mover->oppositeTriggerKept = mover->pointTriggerKept = true;
    target = VEC3F_NULL;
    look = FirstLook;
    positionOffset = VEC3F_NULL;
    blending = false;
    firstUpdate = true;
}

void CameraEngineZone_Z::InterpMessage(s32 id, f32 param) {
    switch (id) {
    case msg_capture_0:
    case msg_capture_1:
    // The subtraction needs the three ids to be consecutive: msg_capture_2 gives 2. The same holds
    // for the msg_capture_param ids.
    case msg_capture_2: return CaptureStart(id - msg_capture_0);
    case msg_capture_end: return CaptureEnd();
    case msg_capture_param_0:
    case msg_capture_param_1:
    case msg_capture_param_2: return CaptureParams(id - msg_capture_param_0, param);
    // The next update that finds a zone then jumps to its view instead of gliding there.
    case msg_camera_target_clear: target = VEC3F_NULL;
    }
}

void CameraEngineZone_Z::Update(f32 dt) {
    Node_Z* node = GetCameraNode().Get();
    World_Z* world = GetWorld().Get();
    Camera_Z* lens = Camera_Z::Of(node);
    if (!world || !lens) return;

    // A capture takes precedence over the mover. Follow calls UpdateFX itself once the node is
    // placed, so only the other two branches do it here.
    if (IsCapturing()) {
        CaptureDo(dt);
        UpdateFX(dt);
    } else if (LodMove_Z* mover = GetLodMove().Get()) {
        Follow(*world, *mover, *node, *lens, dt);
    } else {
        ShowStart(*world, *node, *lens);
        UpdateFX(dt);
    }
}

void CameraEngineZone_Z::CaptureDo(f32 dt) {
    const World_Z* world = GetWorld().Get();
    if (!world || !capture.Update(*world, GetCameraNode().Get(), dt)) CaptureEnd();
}

void CameraEngineZone_Z::CaptureEnd() {
    const Game_Z* played = IsCapturing() ? GetGame().Get() : nullptr;
    capture.End(played ? played->GetGameName() : nullptr);
}

/// Used when there is nobody to follow. Places the camera as the zone at the level's origin says; without such a zone
/// it doesn't move.
void CameraEngineZone_Z::ShowStart(const World_Z& world, Node_Z& node, Camera_Z& lens) const {
    CameraZoneData_Z zone;
    CameraZoneInterpolData_Z view;
    if (!world.GetCameraZone(VEC3F_NULL, zone, -1)) return;
    const CameraZone_Z* zones = zone.object.Get();
    if (!zones || !zones->GetCameraZoneInterpol(VEC3F_NULL, VEC3F_NULL, zone, view)) return;
    lens.SetTarget(view.lookAt);
    lens.SetFov(view.fov);
    lens.SetFarClip(view.far);
    node.SetTranslation(view.position);
    node.Changed();
    node.Update();
}

/// When the player's mover asks for it, switches off triggers of the camera zone that the mover names
/// (LodMove_Z::GetCameraNodeDisable). They stay off until CameraZone_Z::Reset.
void CameraEngineZone_Z::SwitchTriggersOff(const World_Z& world, LodMove_Z& mover) {
    if (mover.oppositeTriggerKept && mover.pointTriggerKept) return;
    const Node_Z* place = mover.GetCameraNodeDisable().Get();
    CameraZoneData_Z zone;
    if (place && world.GetCameraZone(place->GetWorldTranslation(), zone, mover.GetCameraId())) {
        if (CameraZone_Z* zones = zone.object.Get())
            for (s32 i = 0; i < zone.nbSets; ++i) {
                if (!mover.pointTriggerKept) zones->EnableTriggerFlag(zone.indices[i], TriggerFlag::AtPointOff);
                if (!mover.oppositeTriggerKept) zones->EnableTriggerFlag(zone.indices[i], TriggerFlag::OppositeOff);
            }
        // Follow now eases the camera to the changed view, as it would otherwise jump there at
        // once.
        blending = true;
        blendTime = 0;
    }
    // The request counts as handled even if no zone was found, so it isn't tried again each frame.
    mover.oppositeTriggerKept = mover.pointTriggerKept = true;
}

/// The point beside `place` that the camera looks at. It turns with the player.
Vec3f CameraEngineZone_Z::LookBeside(const Vec3f& place, const LodMove_Z& mover, f32 dt) {
    if (firstUpdate)
        look = mover.cameraLook;
    else
        Damp(look, mover.cameraLook, LookDamp, dt);
    const Node_Z* player = mover.GetNode().Get();
    const Vec3f front = player ? player->GetWorldMatrix().MulWithoutTrans(VEC3F_FRONT) : VEC3F_FRONT;
    // Only the heading is used, so the offset doesn't tilt when the player does. A front along +z
    // gives the angle 0, one along +x a quarter turn.
    return place + Quat(O_Atan2(front.x, front.z), VEC3F_UP) * look;
}

/// Moves the camera to its new place, slowly at first, then faster and faster.
Vec3f CameraEngineZone_Z::BlendIn(const Vec3f& from, const Vec3f& to, f32 dt) {
    constexpr f32 Duration = 2.5f, FirstDamp = 1.01f, LastDamp = 8;
    // The base grows with the square of the elapsed part. After 1.25 s the part is 0.5 and the
    // base 1.01 + 0.25 * 6.99, about 2.76; from 2.5 s on it is 8. The call that reaches this end
    // also clears `blending`.
    const f32 part = Min(blendTime / Duration, 1.0f);
    blending = part < 1;
    blendTime += dt;
    Vec3f position = from;
    Damp(position, to, FirstDamp + part * part * (LastDamp - FirstDamp), dt);
    return position;
}

void CameraEngineZone_Z::Follow(World_Z& world, LodMove_Z& mover, Node_Z& node, Camera_Z& lens, f32 dt) {
    SwitchTriggersOff(world, mover);

    const Vec3f place = mover.GetPos() + mover.seat + mover.climb;
    // `place` has already been computed with the old value, so the damping shows from the next
    // frame on.
    Damp(mover.climb, VEC3F_NULL, ClimbDamp, dt);

    Vec3f position = node.GetTranslation();
    CameraZoneData_Z zone;
    // Without a zone, position and target stay as they were, but the steps after this block still
    // run.
    const CameraZone_Z* zones = world.GetCameraZone(place, zone, mover.GetCameraId()) ? zone.object.Get() : nullptr;
    if (zones) {
        CameraZoneInterpolData_Z view;
        if (!zones->GetCameraZoneInterpol(place, LookBeside(place, mover, dt), zone, view)) return;
        // The first view after a Reset is taken at once, and so is each view of a zone that
        // doesn't follow.
        const bool glides = view.follows && target != VEC3F_NULL;
        if (glides) {
            Damp(positionOffset, mover.cameraPosition, OffsetDamp, dt);
            view.position += positionOffset;
        }
        // Outside of a blend the position isn't damped as a whole; only `positionOffset` and
        // `target` are.
        position = glides && blending ? BlendIn(position, view.position, dt) : view.position;
        if (glides)
            Damp(target, view.lookAt, TargetDamp, dt);
        else
            target = view.lookAt;
        lens.SetFov(view.fov);
        lens.SetFarClip(view.far);
    }

    CameraGameColl(world, target, position, dt);
    // A null target means that no zone has supplied one yet, so the lens keeps what it has.
    if (target != VEC3F_NULL) lens.SetTarget(target);
    node.SetTranslation(position);
    node.Changed();
    // Not reached when the zone yields no view, so the next call of LookBeside still takes the
    // mover's value undamped.
    firstUpdate = false;
    node.Update();
    UpdateFX(dt);
}
