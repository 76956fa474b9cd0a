// A creature's lifecycle, and the first half of its frame.
#include "CreaturesMove_G.h"
#include "Anim_G.h"
#include "Bones_G.h"
#include "Flags_G.h"
#include "Game_SoundMgr.h"
#include "Game_Z.h"
#include "LightVolAnimatedAgent_Z.h"
#include "MotionTools_G.h"
#include "PlayAnim_Z.h"
#include "Player_G.h"
#include "Random_Z.h"
#include "Renderer_Z.h"
#include "ScriptManager_G.h"
#include "States_G.h"

// ---- Lifecycle

void CreaturesMove_G::Init() {
    LodMove_Z::Init();
    SetGroup(GroupCreature);
    clingBones[0] = Bone::RightForearm;
    clingBones[1] = Bone::LeftForearm;
    InitVariables();
}

// The variables start anew even when the agent or the node is missing. What follows needs both.
void CreaturesMove_G::Reset() {
    LodMove_Z::Reset();
    InitVariables();
    if (!UpdateFastPtrs()) return;

    Node->UnHide(false);
    // Undoes what ManageMaxSkelToDraw does to a creature that is too far away: it suspends the
    // creature with StaysSuspended set, and hides it.
    Agent->DisableFlag(AgentFlag::KeptBySuspend | AgentFlag::StaysSuspended);
    Agent->Restore();
    if (ObjectDatas_Z* data = Node->GetObjectDatas()) data->SetDfltColor({1, 1, 1, 1});
    SetDrawn(true);
    Agent->StopSoundOnNode(GetNode());
}

static_assert(StoppedAnim == Anim::Stopped && NoAnim == Anim::None);

void CreaturesMove_G::InitVariables() {
    constexpr f32 FollowsGroundWithin = 0.02f;
    // CreatureOrders isn't in this list. The orders outlast a reset, and ReStartCommandStack below
    // begins them again from the first.
    StartAnew<CreatureMachine, CreatureScratch, CreatureSpeeds, CreatureFacing, CreaturePlace, CreatureGround,
              CreatureJump, CreatureSlide, CreatureFate, CreatureAnimation, CreatureDetail>(*this);
    EnableFlag(MoverFlag::Hits | MoverFlag::Depth | MoverFlag::Collects);
    stickDistance = FollowsGroundWithin;
    groundNormal = VEC3F_UP;
    speed = linkSpeed = VEC3F_NULL;
    ReStartCommandStack();
    StaticAnim = StaticWaitAnim = Anim::None;
    SetReflexLimitAngle(UsualReflexLimit);
}

void CreaturesMove_G::SetNodeObject(const Node_ZHdl& moved) {
    LodMove_Z::SetNodeObject(moved);
    UpdateFastPtrs();
}

// Agent and Node are plain pointers taken from handles, so they are fetched again before each use
// in a new frame. Agent is also null when the agent isn't a Creatures_G.
bool CreaturesMove_G::UpdateFastPtrs() {
    Agent = AgentCast<Creatures_G>(GetAgent().Get());
    Node = GetNode().Get();
    isSkel = Node && Node->GetObject() && Node->GetObject()->HasFlag(ObjectFlag::Skinned);
    return Agent && Node;
}

// Needs Node. It hides the object's data, not the node: NodeFlag::Hidden stays as it is, and that
// is the flag that makes Update_Master stop early.
void CreaturesMove_G::SetDrawn(bool drawn) {
    ObjectDatas_Z* data = Node->GetObjectDatas();
    if (data) drawn ? data->DisableFlag(ObjectDataFlag::Hidden) : data->EnableFlag(ObjectDataFlag::Hidden);
}

// ---- Who it is

f32 CreaturesMove_G::GetPlayerPP(Slot slot) const { return Agent ? Agent->Tuning(slot) : 0; }

Vec3f CreaturesMove_G::GetCameraPosition() const {
    const Player_G* first = Player_G::GetIndAgent(0);
    // As an unsigned number, a negative id becomes huge (-1 turns into 4294967295), so this one
    // comparison rejects ids on both sides of the range.
    if (!first || u32(first->GetViewportId()) >= u32(Renderer_Z::NbViewports)) return VEC3F_NULL;
    const Node_Z* camera = gData.MainRdr->GetViewport(first->GetViewportId()).GetCamera().Get();
    return camera ? camera->GetWorldTranslation() : VEC3F_NULL;
}

// ---- A frame

void CreaturesMove_G::Update(f32 dt) {
    if (!ScriptMgr().IsPaused()) Update_Master(dt);
}

void CreaturesMove_G::Update_Master(f32 dt) {
    if (!UpdateFastPtrs()) return;
    Position = Node->GetWorldTranslation();
    // Comes before the check for a hidden node, so the state times also run while the creature is
    // hidden. The timers in UpdateTimers don't.
    CountStateTimes(dt);
    if (!CollisionActive) CollisionOn();
    if (Node->HasFlag(NodeFlag::Hidden)) {
        DisableFlag(AllWork);
        // The states don't run while it is hidden, so the last speed would otherwise stay set.
        SetTotalSpeed(VEC3F_NULL);
        SetRunForce(VEC3F_NULL);
        return;
    }

    CommandMove = VEC3F_NULL;
    UpdateTimers(dt);
    PCommand_Z command;
    if (!BeginFrame(dt, command)) return;
    if (Game_SoundMgr* sounds = GameSoundMgr()) sounds->UpdateAgent(GetAgent());

    // With nothing to stand on, and a state that needs ground, Act is left out: no state runs, but
    // the rest of the frame does.
    if (UpdateMovingObjectParams(dt)) Act(dt, command);
    LimitTotalSpeed();
    // Only now, after the collision setup and the state have had their chance to read the events
    // of this frame.
    EventFlags &= CreatureEvent::Lasting;
    MoveNodeFromAnim(dt);
    EndFrame(dt);

    // The next step sets these again.
    GroundNode = {};
    // While this is set, UpdateCollisionSphereFlag ignores further walls, so the next step could
    // not report its own.
    WallHitThisFrame = false;
}

bool CreaturesMove_G::BeginFrame(f32 dt, PCommand_Z& command) {
    SetAnimationPeriod();
    return true;
}

void CreaturesMove_G::Act(f32 dt, PCommand_Z& command) {
    ReadPad(dt, command);
    DoCommand(dt, command);
}

void CreaturesMove_G::UpdateTimers(f32 dt) {
    StartledTime = IsInState(SP_STARTLED) ? StartledTime + dt : 0;
    WatchTime += dt;
    // The time stands still during NOTICE, and runs down in the other states. These countdowns
    // don't stop at 0.
    if (CurrentState != State::NOTICE) NoticeTime -= dt;
    NoticeDelay -= dt;
    GloatTime -= dt;
}

void CreaturesMove_G::ReadPad(f32 dt, PCommand_Z& command) {
    // The pad of a dead creature isn't filled here, but it still goes through UpdateCommand, so
    // that the buttons are compared with the last pad.
    if (!Dead) GetCurrentCommand(dt, command);
    UpdateCommand(command, dt);
}

// The answer doesn't matter: without an order, the pad simply stays as it was.
void CreaturesMove_G::GetCurrentCommand(f32 dt, PCommand_Z& command) { GetMachineCommand(dt, command); }

void CreaturesMove_G::UpdateCommand(PCommand_Z& command, f32 dt) {
    // Has to come before LastCommand is overwritten, because each button is compared with its
    // state in the last pad.
    for (s32 i = 0; i < Button::Count; ++i) command.Buttons[i].Follow(LastCommand.Buttons[i], dt);
    LastCommand = command;
}

void CreaturesMove_G::DoCommand(f32 dt, PCommand_Z& command) {
    ComputeRunForce(dt, command);
    ManageStates(dt, command);
    // Added after the state has run, because a state that sets the speed would overwrite it. The
    // vertical part is left out: ground that moves by (1, 2, 0) adds (1, 0, 0).
    if (HasFlag(MoverFlag::TakesGroundSpeed)) SetTotalSpeed(TotalSpeed + Vec3f(linkSpeed.x, 0, linkSpeed.z));
}

// ---- Saving work on creatures that are far away

void CreaturesMove_G::SetAnimationPeriod() {
    PlayAnim_Z* player = Agent->GetPlayer().Get();
    if (!player) return;
    const Game_Z* game = Agent->GetGame().Get();
    const Node_Z* camera = game ? game->GetCameraNode(0).Get() : nullptr;
    player->SetUpdatePeriod(GetAnimPeriod(camera, GetPos()));
}

void CreaturesMove_G::UpdateLOD() {
    constexpr f32 NearWithin = 10, EffectsWithin = 15;
    const bool drawn = Node->HasFlag(NodeFlag::Drawn);
    const f32 distance = (GetCameraPosition() - Position).GetNorm();
    // A drawn creature at a distance of 9 is near and has effects; at 12, it only has effects; at
    // 20, neither. One that isn't drawn has neither at any distance.
    LodNear = drawn && distance < NearWithin ? Near : 0;
    NoEffects = !(drawn && distance < EffectsWithin);
}

// Fetches the pointers itself, since it also runs while the creature is suspended and can't rely
// on an Update before it.
void CreaturesMove_G::PermanentUpdate(f32 dt) {
    if (UpdateFastPtrs()) ManageMaxSkelToDraw(dt);
}

void CreaturesMove_G::ManageMaxSkelToDraw(f32 dt) {
    constexpr s32 MaxDrawn = 20;
    // The creature is drawn while it is among the MaxDrawn nearest to the hero. This is checked again after a random
    // number of ticks, so that not all creatures are checked in the same frame.
    constexpr f32 Tick = 0.1f; // seconds
    constexpr s32 MostTicksMore = 10;
    SkelDrawTimer -= dt;
    if (SkelDrawTimer >= 0) return;
    // A random number of 3 gives 0.1 + 0.1 * 3 = 0.4 seconds until the next check.
    SkelDrawTimer = Tick + Tick * f32(Alea(0, MostTicksMore));

    const bool close = PST_TOOLS_IsCloseEnemyNb(this, MaxDrawn);
    SetDrawn(close);
    if (close) {
        // This only lifts the flag. Unlike Reset, it doesn't call Restore.
        Agent->DisableFlag(AgentFlag::StaysSuspended);
        return;
    }
    // Both flags are changed before Suspend, so that they already hold when it runs.
    Agent->DisableFlag(AgentFlag::KeptBySuspend);
    Agent->EnableFlag(AgentFlag::StaysSuspended);
    Agent->Suspend();
}
