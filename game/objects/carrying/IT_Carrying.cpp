#include "IT_Carrying.h"
#include "ActionHelper_G.h"
#include "Anim_G.h"
#include "ClassManager_Z.h"
#include "Creatures_G.h"
#include "Flags_G.h"
#include "IT_Break.h"
#include "IT_CarryingMove.h"
#include "Keywords_G.h"
#include "OverlapTests.h"
#include "PlayerMove_G.h"
#include "ReturnToStart_G.h"
#include "ScriptManager_G.h"
#include "ThingTools_G.h"

namespace {

constexpr f32 FallGravity = -5;
/// How high a thing's marker (ActionHelper_G.h) is above the thing. If the thing has a sphere MAGNET, the marker is
/// there instead.
constexpr f32 MarkerHeight = 0.1f;

using Info = UserDefineInfo_G;

template <u32 Option>
void Allow(Info& info, const EditorLine&) {
    info.options |= Option;
}

void ReadChili(Info& info, const EditorLine& line) {
    info.options |= CarryKind::Chili;
    if (line.Has(2)) info.blastRadius = line.Number(2); // the first number does nothing
}

constexpr Keyword<Info> CarryWords[] = {
    {"WALK", Allow<CarryKind::Walk>},
    {"LIGHT", Allow<CarryKind::Light>},
    {"STOLEN", Allow<CarryKind::Stolen>},
    {"HIDE", Allow<CarryKind::Cover>},
    {"SMALL", Allow<CarryKind::Small>},
    {"SHIELD", Allow<CarryKind::Shield>},
    {"BATON", Allow<CarryKind::Stick>},
    {"FLY", Allow<CarryKind::Glider>},
    {"ANYDIRECTION", Allow<CarryKind::AnyDirection>},
    {"CHILI", ReadChili},
    {"TT", [](Info& info, const EditorLine& line) { info.textId = line.Int(1); }, Takes::Text},
};
constexpr Keyword<f32> GliderWords[] = {
    {"FLYCOEFGRAVITY", [](f32& factor, const EditorLine& line) { factor = line.Number(1); }, Takes::Number},
};

void HideDirectSons(const Node_Z& node) {
    for (Node_Z* son = node.GetHeadSon(); son; son = son->GetNext()) son->Hide(false);
}

} // namespace

void IT_Carrying::TellWords(WordList_G& words) {
    IT_Break::TellWords(words);
    words.Add(CarryWords);
    words.Add(GliderWords);
}

// ---- All things that can be carried

bool IT_Carrying::CollisionWithPlayer(PlayerMove_G& player) {
    const Vec3f waist = player.GetPos() + VEC3F_UP * (0.5f * player.Agent->GetPersoHeight());
    for (IT_Carrying* thing : instances) {
        if (!thing->CanBeTaken()) continue;
        if (thing->GetNode() == player.GroundNode) return false;
        if (!thing->IsReached(waist, player.GetPlayerPP(Slot::PickUpReach))) continue;
        player.CarryCandidate = Agent_ZHdl(thing->GetHandle());
        return true;
    }
    return false;
}

bool IT_Carrying::CanBeTaken() const {
    const Node_Z* own = GetNode().Get();
    if (!IsShown(own) || !own->HasFlag(NodeFlag::Collides) || GetCarrier()) return false;
    return !own->GetObjectDatas() || own->GetObjectDatas()->GetDfltColor().a >= 1;
}

/// Whether it is within reach, in whatever direction the creature looks.
bool IT_Carrying::IsReached(const Vec3f& from, f32 reach) const {
    const Sphere_Z grip(GetNode().Get()->GetWorldMatrix() * actionSphere.Centre,
                        actionSphere.Radius * info.radiusFactor);
    Vec3f towards = grip.Centre - from;
    towards.CHNormalize();
    return SegmentVsSphere(Segment_Z::Along(from, towards, reach), grip);
}

IT_Carrying* IT_Carrying::GetNearestCarrying(const Vec3f& point) { return NearestOf(instances, point); }

IT_Carrying* IT_Carrying::GetFirstActiveCarrying(const Name_Z& object) {
    for (IT_Carrying* thing : instances) {
        const Object_Z* model = thing->IsHidden() ? nullptr : thing->GetNode().Get()->GetObject();
        if (model && model->GetName() == object) return thing;
    }
    return nullptr;
}

IT_Carrying* IT_Carrying::CarriedBy(const ObjectThrow_Z& mover) {
    const ObjectThrow_Z* load = mover.GetCarried().Get();
    return load ? AgentCast<IT_Carrying>(load->GetAgent().Get()) : nullptr;
}

void IT_Carrying::ResetAll() {
    for (IT_Carrying* thing : instances) thing->Reset();
}

// ---- Lifecycle

IT_Carrying::IT_Carrying() {
    DisableFlag(AgentFlag::ThrownMover);
    EnableKind(AgentKind::Carryable);
}

void IT_Carrying::Init() {
    Throwable_Z::Init();
    NewObjectMove("IT_CarryingMove");
}

IT_CarryingMove* IT_Carrying::GetMover() const { return static_cast<IT_CarryingMove*>(GetObjectMove().Get()); }

void IT_Carrying::RegisterWithGame(const Game_ZHdl& newGame) {
    Throwable_Z::RegisterWithGame(newGame);
    Node_Z* own = GetNode().Get();
    if (!own || !GetMover()) return;
    if (Sphere_Z body; !GetMover()->GetSphere(body, BodySphere))
        return LogLine("Node %s: nobody can carry it without the sphere DURL", own->GetDebugName());

    AddToStaticList(*own);
    MarkForVision(*own, GetObjectText(own));
    actionSphere = IT_Break::ComputeActionSphere(*own, true);
    actionSphere.Centre = own->GetInverseWorldMatrix() * actionSphere.Centre;
    const SphereCol_Z* magnet = IT_Break::FindNamedSphere(*own, Name_Z("MAGNET"));
    magnetPoint = magnet ? magnet->Shape.Centre : VEC3F_NULL;
    ActionHelper().AddActionHelper({.node = GetNode(),
                                    .offset = magnetPoint != VEC3F_NULL ? magnetPoint : VEC3F_UP * MarkerHeight,
                                    .withAction = true});
    ChooseTurning();
}

void IT_Carrying::AddToStaticList(Node_Z& own) {
    if (instances.Contains(this)) return;
    HideDirectSons(own);
    IT_Break::GetActionFlags(own, info);
    ReadAllKeywords(own, CarryWords, info);
    ReadAllKeywords(own, GliderWords, flyCoefGravity);
    instances.Add(this);
}

void IT_Carrying::ChooseTurning() {
    if (IsOfKind(CarryKind::AnyDirection)) GetMover()->DisableFlag(MoverFlag::TurnsWithHand);
}

void IT_Carrying::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    if (IT_CarryingMove* moving = GetMover()) moving->SetCarrier({});
    Throwable_Z::UnRegisterFromGame(oldGame);
}

void IT_Carrying::Reset() {
    Throwable_Z::Reset();
    Node_Z* own = GetNode().Get();
    if (!own || !GetMover()) return;
    // Keep the mover's list of volumes. Without it, the thing would enter them again, or leave without telling them.
    const ObjectMove_Z::VolumeMemory volumes = GetMover()->GetVolumeMemory();
    GetMover()->Reset();
    GetMover()->GetVolumeMemory() = volumes;
    GiveBack();
    ClearOff(*own);
    HideDirectSons(*own);

    // The thing may have vanished, or its fuse may be burning. Undo what that has changed.
    DisableFlag(AgentFlag::KeptBySuspend);
    SetThingPresent(*GetMover(), true);
    SetBlack(false);
    blinkTime = 0;
    ChooseTurning();
}

bool IT_Carrying::IsHidden() const { return !IsShown(GetNode().Get()); }

bool IT_Carrying::GetMagnetPoint(Vec3f& point) const {
    const Node_Z* own = GetNode().Get();
    if (!own || magnetPoint == VEC3F_NULL) return false;
    point = own->GetWorldMatrix() * magnetPoint;
    return true;
}

// ---- Being carried

ObjectThrow_Z* IT_Carrying::GetCarrier() const { return GetMover() ? GetMover()->GetCarrier().Get() : nullptr; }

CreaturesMove_G* IT_Carrying::GetCarryingCreature() const {
    const Creatures_G* creature = GetCarrier() ? AgentCast<Creatures_G>(GetCarrier()->GetAgent().Get()) : nullptr;
    return creature ? creature->GetMover() : nullptr;
}

bool IT_Carrying::IsCarriedByPlayer() const {
    const CreaturesMove_G* carrier = GetCarryingCreature();
    return carrier && carrier->AsPlayer();
}

bool IT_Carrying::IsUnderWay() const { return GetCarrier() || (GetMover() && !IsHidden() && GetMover()->IsInFlight()); }

void IT_Carrying::CarryObject(CreaturesMove_G* carrier) {
    Node_Z* own = GetNode().Get();
    if (!carrier || !own || !GetMover()) return;
    carrier->SetCarrying(ObjectThrow_ZHdl(GetObjectMove()));
    SetAnim(Anim::ThingCarried, 0);
    if (IsOfKind(CarryKind::Stick)) own->DisableFlag(NodeFlag::Collides);
    ShowMarkerOf(GetNode().Get(), false);
    if (info.textId > 0)
        ScriptManager_G::DisplayObjectTextInfo(gData.ClassMgr->GetClassName(GetHandle()), info.textId,
                                               ScriptMgr().CarryingTextInfos);
    RefreshVolumes();
    CheckCarryingSons(own->GetParent());
}

void IT_Carrying::CheckCarryingSons(Node_Z* newParent) {
    const Node_Z* own = GetNode().Get();
    for (Node_Z* next = own ? own->GetHeadSon() : nullptr; Node_Z* son = next;) {
        next = son->GetNext();
        if (Agent_Z* agent = son->GetAgent().Get()) {
            agent->Restore();
            if (IT_Carrying* thing = AgentCast<IT_Carrying>(agent)) thing->RestartObject(newParent);
        }
        GetMover()->ChangeLink(Node_ZHdl(son->GetHandle()), newParent, true);
    }
}

/// Called when somebody takes the thing on which this one lies. This one then hops, and falls.
void IT_Carrying::RestartObject(Node_Z* newParent) {
    if (!GetMover()) return;
    CheckCarryingSons(newParent);
    GetMover()->UnLinkThrow({.gravity = FallGravity, .floorFactor = 0, .velocity = VEC3F_UP});
    Restore();
}

void IT_Carrying::StopCarryObject(bool thrown, bool hide) {
    CreaturesMove_G* carrier = GetCarryingCreature();
    if (!carrier) return;
    IT_CarryingMove& moving = *GetMover();
    if (!IsAway()) {
        if (IsOfKind(CarryKind::Stick)) moving.EnableNodeFlag(NodeFlag::Collides);
        Launch(*carrier, thrown, hide || IsOfKind(CarryKind::Glider));
    }
    moving.SetCarrier({});
    carrier->SetOwnerNoCollision(GetObjectMove());
    moving.SetOwnerNoCollision(ObjectMove_ZHdl(carrier->GetHandle()));
    RefreshVolumes();
}

void IT_Carrying::Launch(CreaturesMove_G& carrier, bool thrown, bool hide) {
    constexpr f32 Fuse = 5, TossSpeed = 0.65f, TossAngle = -0.7853982f; // seconds; units a second; 45 degrees upwards
    IT_CarryingMove& moving = *GetMover();
    ObjectMoveData_Z toss = GetThrowParameters();
    toss.gravity = FallGravity;
    toss.speed = TossSpeed;
    toss.angle = thrown ? TossAngle : 0;
    carrier.ThrowCarrying(toss);
    ShowMarkerOf(GetNode().Get(), true);
    SetAnim(Anim::ThingReleased, 0);

    if (hide) {
        HideToRespawn(IsOfKind(CarryKind::Glider), IsOfKind(CarryKind::Glider));
        blinkTime = 0;
    } else if (IsOfKind(CarryKind::Chili) && !moving.IsLit()) {
        moving.Light(Fuse);
        blinkTime = Fuse;
    }
    moving.BeginFlight();
    Restore();
}

void IT_Carrying::RefreshVolumes() {
    if (const World_Z* world = GetMover()->GetWorld()) GetMover()->UpdateCollisionVolume(*world);
}
