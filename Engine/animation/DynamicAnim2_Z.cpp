#include "DynamicAnim2_Z.h"
#include "Node_Z.h"
#include "Skel_Z.h"
#include "Trigo_Z.h"
#include "UserDefine_Z.h"
#include <algorithm>
#include <charconv>
#include <string_view>
#include <strings.h>

constexpr f32 Tiny = 1e-6f;
constexpr f32 Negligible = 0.001f;   ///< a smaller parent tension or speed counts as 0
constexpr f32 NoDirection = 0.0001f; ///< a shorter vector has no direction

// The forces on the tip of a swinging bone, which has a mass of 1. Each of them except gravity is multiplied by a
// setting in the bone's text: "DYN_TENSION 100" means 1.
constexpr f32 Gravity = 9.81f;
/// Stiffness and MoveStiffness are forces per unit of distance. Stiffness pulls the tip to its rest position relative
/// to the parent bone, and also keeps the bone's length. MoveStiffness pulls the tip to where the bone pointed at the
/// start of the update.
constexpr f32 Stiffness = 2000;
constexpr f32 MoveStiffness = 200;
constexpr f32 WindForce = 50;
/// Radians a second: how fast the wind turns, and the rhythm of its slow and of its quick gusts.
constexpr f32 WindTurn = 0.25f, SlowGusts = 0.66f, QuickGusts = 4;
constexpr f32 TipDrag = 50, FigureDrag = 100; ///< the force at a speed of one unit a second
constexpr f32 FastestDragged = 100;           ///< bone lengths a second; above this, the drag stays the same
/// The tips swing as if the node moved only this fraction of its real distance. The setting "DYN_MVRATIO" multiplies
/// it.
constexpr f32 WayPart = 0.25f;
/// Seconds. A sub-step lasts at most LongStep or, with long chains of bones, ShortStep. A frame shorter than NoStep is
/// skipped.
constexpr f32 LongStep = 0.05f, ShortStep = 0.012f, NoStep = 0.0001f;

// ---- The settings in the bones' texts

template <class Visit>
static void ForEachLine(const BoneNode_Z& bone, Visit visit) {
    UserDefine_Z* text = bone.GetUserDefine();
    if (!text) return;
    u32 length;
    for (const char* line = text->GetFirstCommand(length); line; line = text->GetNextCommand(length))
        visit(std::string_view(line, length));
}

static bool BeginsWith(std::string_view line, std::string_view word) {
    return line.size() >= word.size() && strncasecmp(line.data(), word.data(), word.size()) == 0;
}

/// The number at the start of the text; 0 when it is negative or missing.
static s32 NumberIn(std::string_view text) {
    text.remove_prefix(Min(text.find_first_not_of(" \t+"), text.size()));
    s32 number = 0;
    std::from_chars(text.begin(), text.end(), number);
    return Max(number, 0);
}

DynamicAnim2_Z::Settings DynamicAnim2_Z::Settings::Of(const BoneNode_Z& bone) {
    struct Keyword {
        std::string_view word;
        f32 Settings::*setting;
        s32 most = INT32_MAX;
        f32 one = 100;
    };
    static constexpr Keyword Keywords[] = {
        {"DYN_XFILTER", &Settings::xFilter, 100},
        {"DYN_YFILTER", &Settings::yFilter, 100},
        {"DYN_ZFILTER", &Settings::zFilter, 100},
        {"DYN_TENSION", &Settings::tension},
        {"DYN_MOVETENSION", &Settings::moveTension},
        {"DYN_PARENTTENSION", &Settings::parentTension},
        {"DYN_VCOL", &Settings::groundDistance, INT32_MAX, 1000},
        {"DYN_WINDPOW", &Settings::windPower},
        {"DYN_EXTPOW", &Settings::externalPower},
        {"DYN_MVRATIO", &Settings::movementRatio},
        {"DYN_VISCOSITY", &Settings::viscosity, 100},
    };
    Settings settings;
    ForEachLine(bone, [&](std::string_view line) {
        for (const auto& [word, setting, most, one] : Keywords)
            if (BeginsWith(line, word)) settings.*setting = f32(Min(NumberIn(line.substr(word.size())), most)) / one;
        if (BeginsWith(line, "DYN_STATICROTATION")) settings.staticRotation = true;
    });
    return settings;
}

bool DynamicAnim2_Z::IsNodeDynamic(const BoneNode_Z* bone, s32 id) {
    if (!bone) return false;
    bool isDynamic = id >= BoneId::FirstDynamic && id <= BoneId::LastDynamic;
    ForEachLine(*bone, [&](std::string_view line) { isDynamic |= BeginsWith(line, "DYNAMICON"); });
    return isDynamic;
}

bool DynamicAnim2_Z::IsSkelDynamic(const Skel_Z* skel) {
    for (s32 id = 0; skel && id < skel->GetNbBones(); ++id)
        if (IsNodeDynamic(skel->GetBoneNode(id), id)) return true;
    return false;
}

// ---- Setting up

DynamicAnim2_Z::NodeDesc_Z DynamicAnim2_Z::Describe(const Skel_Z& skel, s32 id) {
    const BoneNode_Z& bone = *skel.GetBoneNode(id);
    const BoneNode_Z* rest = skel.GetOrgBoneNode(id);
    NodeDesc_Z desc;
    desc.id = id;
    desc.settings = Settings::Of(bone);
    // A bone without a child is assumed to be as long as its parent.
    desc.tip = (bone.GetHeadSon() ? *bone.GetHeadSon() : bone).GetTranslation();
    desc.length = desc.tip.GetNorm();
    desc.restRotation = (rest ? *rest : bone).GetRotation();
    desc.restDirection = desc.restRotation * (desc.length > Tiny ? desc.tip / desc.length : desc.tip);
    desc.lastRotation = bone.GetRotation();
    desc.lastRotation.Normalize();
    desc.restTip = desc.lastRotation * desc.tip;
    return desc;
}

void DynamicAnim2_Z::SetSkel(const Skel_ZHdl& newSkeleton) {
    skeleton = newSkeleton;
    nodes.Flush();
    resetPending = false;
    Reset();
    const Skel_Z* skel = skeleton.Get();
    if (!skel || !skel->GetRoot()) return;

    // Parents come first in this order. The root is left out, because a bone swings relative to its parent.
    const BoneNode_Z* root = skel->GetRoot();
    for (const BoneNode_Z* bone = root->GetFollowing(root); bone; bone = bone->GetFollowing(root))
        if (const s32 id = skel->GetNodeIndex(bone); id >= 0 && IsNodeDynamic(bone, id)) nodes.Add(Describe(*skel, id));
    if (nodes.IsEmpty()) return;
    LinkParents(*skel);

    f32 ratios = 0;
    for (const NodeDesc_Z& desc : nodes) ratios += desc.settings.movementRatio;
    wayPart = WayPart * ratios / f32(nodes.GetSize());
}

/// Finds the parent of each dynamic bone, and chooses the step length: a chain of three or more dynamic bones is stable
/// only with short steps.
void DynamicAnim2_Z::LinkParents(const Skel_Z& skel) {
    stepLength = LongStep;
    for (NodeDesc_Z& desc : nodes) {
        const BoneNode_Z* parent = skel.GetBoneNode(desc.id)->GetParent();
        const NodeDesc_Z* above = std::ranges::find(nodes, skel.GetNodeIndex(parent), &NodeDesc_Z::id);
        desc.parent = above == nodes.end() ? -1 : s32(above - nodes.begin());
        s32 depth = 1;
        for (; parent; parent = parent->GetParent()) depth += IsNodeDynamic(parent, skel.GetNodeIndex(parent));
        if (depth >= 3) stepLength = ShortStep;
    }
}

void DynamicAnim2_Z::Reset() {
    for (NodeDesc_Z& desc : nodes) desc.initialised = false;
    windClock = 0;
    started = false;
    nodeVelocity = groundNormal = VEC3F_NULL;
}

// ---- Forces from outside

void DynamicAnim2_Z::AddConicForce(const ConicForce_Z& force) {
    if (IsActive()) conicForces.Add(force);
}

void DynamicAnim2_Z::AddSphericForce(const SphericForce_Z& force) {
    if (IsActive()) sphericForces.Add(force);
}

Vec3f ConicForce_Z::At(const Vec3f& point) const {
    const f32 distance = (origin - point).GetNorm();
    if (distance <= Tiny || distance >= fullDistance + range) return VEC3F_NULL;
    const Vec3f towards = (origin - point) / distance;
    const f32 cosine = towards * direction;
    if (cosine <= limitCosine) return VEC3F_NULL;
    f32 weight = 1;
    if (distance > fullDistance && range - fullDistance > Tiny)
        weight = (distance - fullDistance) / (range - fullDistance);
    if (cosine < fullCosine && fullCosine - limitCosine > Tiny)
        weight *= (cosine - limitCosine) / (fullCosine - limitCosine);
    return towards * (strength * weight);
}

Vec3f SphericForce_Z::At(const Vec3f& point) const {
    const Vec3f away = point - sphere.Centre;
    const f32 distance = away.GetNorm();
    if (distance <= Tiny || distance >= sphere.Radius) return VEC3F_NULL;
    return away * (2 * power * (sphere.Radius - distance) / (sphere.Radius * distance));
}

// ---- The step

static f32 WithinOneTurn(f32 angle) {
    constexpr f32 Turn = 2 * Pi;
    return angle - Turn * std::floor(angle / Turn);
}

void DynamicAnim2_Z::Update(f32 dt) {
    Skel_Z* skel = skeleton.Get();
    Node_Z* carrier = node.Get();
    if (dt < NoStep || !skel || !carrier || nodes.IsEmpty()) return;
    if (skel->GetRoot()->HasBoneFlag(BoneFlag::HoldsDynamics)) {
        resetPending = true;
        return;
    }
    if (std::exchange(resetPending, false)) Reset();
    FollowNode(carrier->GetWorldTranslation(), dt);

    windClock += dt;
    Vec2f heading;
    O_SinCos(heading, WithinOneTurn(WindTurn * windClock));
    const s32 nbSteps = Max(1, TruncToS32(std::ceil(dt / stepLength)));
    Step step{*carrier, carrier->GetWorldMatrix(), Vec3f(heading.x, 0, heading.y) * WindForce, dt / f32(nbSteps)};
    step.motion.SetRow(3, step.motion.GetTranslation() * wayPart);

    for (NodeDesc_Z& desc : nodes) {
        const BoneNode_Z& bone = *skel->GetBoneNode(desc.id);
        desc.rigidTip = step.motion * (bone.GetWorldMatrix() * desc.tip);
        // Springs that are too stiff for the step can make the position infinite. In that case, start again.
        if (!desc.initialised || !std::isfinite(desc.position.GetNorm2()))
            desc.position = desc.rigidTip, desc.velocity = VEC3F_NULL;
        desc.initialised = bone.HasBoneFlag(BoneFlag::DynamicOn);
    }
    for (s32 i = 0; i < nbSteps; ++i)
        for (NodeDesc_Z& desc : nodes) {
            if (!desc.initialised) continue;
            BoneNode_Z* bone = skel->GetBoneNode(desc.id);
            UpdateNode(desc, *bone, step);
            skel->Update(bone, false);
        }
    conicForces.Empty();
    sphericForces.Empty();
}

void DynamicAnim2_Z::FollowNode(const Vec3f& position, f32 dt) {
    constexpr f32 FastestWalk = 20; // units a second; a node that is faster has been teleported
    nodeVelocity = started ? (position - nodePosition) / dt : VEC3F_NULL;
    nodePosition = position;
    started = true;
    if (nodeVelocity.GetNorm() > FastestWalk) Reset();
}

void DynamicAnim2_Z::UpdateNode(NodeDesc_Z& desc, BoneNode_Z& bone, const Step& step) {
    if (desc.settings.staticRotation) return bone.SetRotation(bone.GetParent()->GetWorldRotation().Conjugate());
    desc.velocity += SumForces(desc, bone, step) * step.length;
    desc.position += desc.velocity * step.length;
    if (const f32 lowest = desc.settings.groundDistance; lowest >= 0) {
        const f32 height = (desc.position - nodePosition * wayPart) * groundNormal;
        if (height < lowest) desc.position += groundNormal * (lowest - height);
    }
    Aim(desc, bone, step);
    bone.SetRotation(desc.lastRotation);
}

Vec3f DynamicAnim2_Z::SumForces(const NodeDesc_Z& desc, const BoneNode_Z& bone, const Step& step) const {
    const Settings& settings = desc.settings;
    const Vec3f& position = desc.position;
    Vec3f force(0, -Gravity, 0);
    if (settings.windPower > 0) {
        const f32 gust = 0.5f + 0.5f * O_Sin(WithinOneTurn(SlowGusts * windClock)) +
                         0.5f * O_Sin(WithinOneTurn(QuickGusts * windClock + position.x + position.z));
        force += step.wind * (settings.windPower * gust);
    }

    const Vec3f origin = bone.GetWorldTranslation();
    const Vec3f target = step.motion * (origin + bone.GetParent()->GetWorldRotation() * desc.restTip);
    force += (target - position) * (Stiffness * settings.tension);
    force += (desc.rigidTip - position) * (MoveStiffness * settings.moveTension);
    if (settings.parentTension > Negligible) {
        const Vec3f arm = position - (desc.parent >= 0 ? nodes[desc.parent].position : step.motion * origin);
        if (const f32 length = arm.GetNorm(); length > Tiny)
            force += arm * ((desc.length / length - 1) * Stiffness * settings.parentTension);
    }

    const Vec3f tipInWorld = step.node.GetWorldMatrix() * (bone.GetWorldMatrix() * desc.tip);
    for (const ConicForce_Z& conic : conicForces) force += conic.At(tipInWorld) * settings.externalPower;
    for (const SphericForce_Z& spheric : sphericForces) force += spheric.At(tipInWorld) * settings.externalPower;

    // Air drag on the tip, and twice as much for the movement of the whole figure.
    const auto drag = [&](const Vec3f& velocity) {
        const f32 speed = velocity.GetNorm();
        return speed > Negligible ? velocity * (settings.viscosity * Min(speed, FastestDragged * desc.length) / speed)
                                  : VEC3F_NULL;
    };
    const Vec3f carried = nodeVelocity * wayPart;
    return force - drag(desc.velocity - carried) * TipDrag - drag(carried) * FigureDrag;
}

/// Sets `lastRotation` so that the bone points at its tip. If no rotation can be computed, for example because the tip
/// is at the bone's start, `lastRotation` stays as it is.
void DynamicAnim2_Z::Aim(NodeDesc_Z& desc, const BoneNode_Z& bone, const Step& step) {
    const Vec3f inSkeleton =
        step.node.GetInverseRotationMatrix() * (desc.position - step.motion * bone.GetWorldTranslation());
    const Vec3f toTip = bone.GetParent()->GetWorldRotation().Conjugate() * inSkeleton;
    if (toTip.GetNorm() < NoDirection) return;
    const Vec3f halfway = desc.restDirection + toTip / toTip.GetNorm();
    if (halfway.GetNorm() < NoDirection) return;

    const Vec3f free = desc.restDirection ^ (halfway / halfway.GetNorm());
    const Vec3f axis(free.x * desc.settings.xFilter, free.y * desc.settings.yFilter, free.z * desc.settings.zFilter);
    const f32 w2 = 1 - axis.GetNorm2();
    if (!(w2 > 0 && w2 < 1)) return;
    desc.lastRotation = Quat(axis.x, axis.y, axis.z, std::sqrt(w2)) * desc.restRotation;
    desc.lastRotation.Normalize();
}
