// How guards and other figures look for the hero, and where they hold him.
#include "BoneIds.h"
#include "CollisionVol_Z.h"
#include "DetectVolumeAgent_G.h"
#include "GuardAgent_G.h"
#include "IT_Carrying.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "Skel_Z.h"
#include "World_Z.h"

namespace {

constexpr ColMasks Opaque = {
    ColKind::Patches | ColKind::Mesh | ColKind::LodBoxes | ColKind::LodSpheres | PrimitiveFlag::Solid, 0};

// Finds the world position of a named sphere on the figure's skeleton. Empty if there is no
// skeleton, no such sphere, or no bone that carries it.
std::optional<Vec3f> FindSphere(const Node_Z& figure, const Name_Z& name) {
    const Skel_Z* skeleton = Skel_Z::Of(&figure);
    s32 index = 0;
    const SphereColBone_Z* sphere = skeleton ? skeleton->ItSphere(index, name) : nullptr;
    if (!sphere || !sphere->Bone) return {};
    // The bone's matrix is relative to the figure, so the centre goes from the bone to the figure
    // and then to the world.
    return figure.GetWorldMatrix() * (sphere->Bone->GetWorldMatrix() * sphere->Shape.Centre);
}

bool IsInPlainView(const World_Z& world, const Vec3f& eye, const Vec3f& point, const PlayerMove_G& player) {
    ColLineResult_Z hit;
    if (!world.GetCollisionLines(Segment_Z(eye, point), hit, Opaque)) return true;
    const IT_Carrying* load = AgentOf<IT_Carrying>(hit.Node);
    // The hero himself and a thing that he carries don't hide him, although the line hits them.
    return hit.Node == player.GetNode().Get() || (load && load->IsCarriedByPlayer());
}

} // namespace

std::optional<GuardAgent_G::Gaze> GuardAgent_G::GetGaze(const Node_Z& figure) {
    static constexpr Name_Z Eyes("YEUX"), Nape("NUQUE");
    const std::optional<Vec3f> eye = FindSphere(figure, Eyes), nape = FindSphere(figure, Nape);
    if (!eye || !nape) return {};
    // Points from the nape to the eyes. The height is dropped, because InSight compares directions
    // on the ground only.
    Vec3f direction(eye->x - nape->x, 0, eye->z - nape->z);
    direction.CNormalize();
    return Gaze{*eye, direction};
}

// Answers the cosine of the angle between the gaze and the way to the target, seen from above;
// `direction` must be a unit vector. A target 3 ahead and 4 to the side is 5 away and gives 0.6. A
// target that is behind, to the side at a right angle, or out of range gives 0.
f32 GuardAgent_G::InSight(const Vec3f& target, const Vec3f& origin, const Vec3f& direction, f32 distance) {
    const Vec3f way(target.x - origin.x, 0, target.z - origin.z);
    const f32 length2 = way.GetNorm2();
    // The lower bound avoids a division by zero when the target is at the origin.
    return length2 < distance * distance && length2 > 1e-6f ? Max(direction * way, 0.0f) / std::sqrt(length2) : 0;
}

bool GuardAgent_G::TestEyeCollision(Node_Z& looker, const Vec3f& eye, const PlayerMove_G& player) {
    constexpr f32 Head = 0.8f, Legs = 0.3f; // heights above the hero's feet, as fractions of his height
    const World_Z* world = player.GetWorld();
    const Player_G* hero = player.GetPlayer();
    if (!world || !hero) return false;
    const bool collides = looker.HasFlag(NodeFlag::Collides);
    // The line starts at the looker's eye, so his own body could block it. His flag is restored
    // below, but only if it was set before.
    looker.DisableFlag(NodeFlag::Collides);
    const Vec3f feet = player.GetPos(), height = VEC3F_UP * hero->GetPersoHeight();
    // Both points must be visible: for a height of 2, those at 1.6 and 0.6 above the feet. Cover
    // that hides only the legs is therefore enough to hide the hero.
    const bool seen = IsInPlainView(*world, eye, feet + height * Head, player) &&
                      IsInPlainView(*world, eye, feet + height * Legs, player);
    if (collides) looker.EnableFlag(NodeFlag::Collides);
    return seen;
}

// A figure without a detection volume isn't limited to an area, so the answer is true for it.
bool GuardAgent_G::CanSee(const Node_Z* node) {
    const DetectVolumeAgent_G* watched = DetectVolumeAgent_G::Of(node);
    return !watched || watched->IsPlayerInside();
}

MaterialAnim_ZHdl GuardAgent_G::GetVolumeMaterial(const Node_Z* node, s32 index) {
    const DetectVolumeAgent_G* watched = DetectVolumeAgent_G::Of(node);
    const CollisionVol_Z* volume = watched ? watched->GetVolume() : nullptr;
    return volume ? volume->GetMatAnim(index) : MaterialAnim_ZHdl();
}

// Gives the place of the link bone in the world. When it answers false, position and rotation are
// left unchanged, so the caller must check the answer.
bool GuardAgent_G::GetLinkPosAndRot(Vec3f& position, Quat& rotation, const Node_ZHdl& figure) {
    const Node_Z* node = figure.Get();
    const Skel_Z* skeleton = node && node->GetAgent().IsValid() ? Skel_Z::Of(node) : nullptr;
    const BoneNode_Z* hand = skeleton ? skeleton->GetBoneNode(BoneId::Link) : nullptr;
    if (!hand) return false;
    // As in FindSphere, the bone's transform is relative to the figure and needs the figure's own
    // in front of it.
    position = node->GetWorldMatrix() * hand->GetWorldTranslation();
    rotation = node->GetWorldRotation() * hand->GetWorldRotation();
    return true;
}
