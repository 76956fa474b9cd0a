/*
 * Assembles a creature from its mover and, for classes that want one, a bone manipulator, then
 * takes it through registering, hiding, sleeping and coming back. Membership of `instances`
 * follows this life: RegisterWithGame and WakeUp add the creature; UnRegisterFromGame, Sleep and
 * the destructor remove it. Sleep builds on HideCreature, and WakeUp on RegenerateCreature, which
 * resets agent and mover before it shows the body. Registration also finds the block of parameters
 * from which Tuning reads.
 */
#include "Creatures_G.h"
#include "Anim_G.h"
#include "ClassManager_Z.h"
#include "CreaturesBoneManip.h"
#include "DVXGameMgr_G.h"
#include "GameParticleMgr_G.h"
#include "InGameCreatures_G.h"
#include "Parameters_Z.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "Random_Z.h"
#include "ScriptManager_G.h"
#include "Skel_Z.h"
#include "States_G.h"

// ---- Lifecycle

Creatures_G::Creatures_G() {
    DisableFlag(AgentFlag::CharacterMover | AgentFlag::IsAnimatedAgent);
    EnableFlag(AgentFlag::MixesAnimations);
    EnableKind(AgentKind::Creature);
}

Creatures_G::~Creatures_G() {
    // The list may have lost it already, through Sleep or UnRegisterFromGame. Removing it here as
    // well keeps a destroyed creature out of the list in every case.
    instances.Remove(this);
    // The manipulator may outlive its creature.
    if (CreaturesBoneManip* bones = GetBoneManip()) bones->Owner = nullptr;
}

void Creatures_G::Init() {
    BaseAgent_G::Init();
    ActivateBehavior(&Creatures_G::Contact);
    ActivateBehavior(&Creatures_G::NoteTrackSample);
    // GetMoverClass and HasBoneManipulator are virtual. The constructor couldn't ask them, because
    // a derived class's answers don't count there yet.
    NewObjectMove(GetMoverClass());
    if (HasBoneManipulator()) BoneManip = gData.ClassMgr->NewObject("CreaturesBoneManip");
    if (CreaturesBoneManip* bones = GetBoneManip()) bones->Owner = this;
}

void Creatures_G::UseNode(const Node_ZHdl& newNode) {
    // Players get an extra bone, by which the whole body leans.
    if (Skel_Z* skeleton = IsPlayer() ? Skel_Z::Of(newNode.Get()) : nullptr)
        skeleton->InsertNode(Name_Z(LeanBone), Name_Z("SOL"));
    // Comes last, so that the base class receives a skeleton that already has the extra bone.
    BaseAgent_G::UseNode(newNode);
}

void Creatures_G::RegisterWithGame(const Game_ZHdl& newGame) {
    instances.Add(this);
    if (CreaturesMove_G* mover = GetMover()) mover->SetGroup(GroupCreature);
    BaseAgent_G::RegisterWithGame(newGame);
    SetPlayerSoundRange();
    if (CreaturesBoneManip* bones = GetBoneManip()) bones->Activate();
    FindParamBase();
}

void Creatures_G::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    instances.Remove(this);
    DeleteLinkedObjects();
    RegMessage_Z allOnNode;
    // Only the node is filled in, so that the particles are chosen by node, not by name or bone.
    allOnNode.node = GetNode();
    if (GameParticleMgr_G* particles = ParticleMgr()) particles->FreeParticlesFrom(allOnNode);
    if (InGameCreatures_G* trail = GetWeaponTrail()) trail->DeactivateDatas();
    // The base class comes last, because the steps above still use the node.
    BaseAgent_G::UnRegisterFromGame(oldGame);
}

void Creatures_G::Reset() {
    BaseAgent_G::Reset();
    // Contact switches itself off after a hit, so a reset has to switch it on again.
    ActivateBehavior(&Creatures_G::Contact);
    ActivateBehavior(&Creatures_G::NoteTrackSample);
    LinkedObjectScale = 1;
    SetPlayerSoundRange();
    if (Node_Z* body = GetNode().Get()) body->UnHide(false);
}

bool Creatures_G::MarkHandles() {
    if (!BaseAgent_G::MarkHandles()) return false;
    // The creature holds these two by handle, so they have to be marked along with it.
    gData.ClassMgr->MarkHandles(BoneManip);
    gData.ClassMgr->MarkHandles(WeaponTrail);
    return true;
}

/// Sets how far a player's sounds carry: they must reach his camera.
void Creatures_G::SetPlayerSoundRange() {
    constexpr f32 FullWithin = 2, SilentFrom = 15;
    if (Node_Z* body = GetNode().Get(); body && IsPlayer()) body->SetSoundDistances(FullWithin, SilentFrom);
}

CreaturesMove_G* Creatures_G::GetMover() const { return static_cast<CreaturesMove_G*>(GetObjectMove().Get()); }

bool Creatures_G::IsInState(u32 properties) const {
    const CreaturesMove_G* mover = GetMover();
    return mover && mover->IsInState(properties);
}

CreaturesBoneManip* Creatures_G::GetBoneManip() const { return Handle_Z<CreaturesBoneManip>(BoneManip).Get(); }

InGameCreatures_G* Creatures_G::GetWeaponTrail() const { return Handle_Z<InGameCreatures_G>(WeaponTrail).Get(); }

// ---- Tuning

void Creatures_G::FindParamBase() {
    const Node_Z* body = GetNode().Get();
    const Object_Z* object = body ? body->GetObject() : nullptr;
    if (!object) return;
    // A block begins at the parameter that bears the name of the node's object. If none does,
    // ParamBase keeps its value, at first FirstParamBlock.
    for (s32 index = FirstParamBlock; index < NbParameters; ++index)
        if (GetParameterName(index) == object->GetName()) {
            ParamBase = index;
            return;
        }
}

State Creatures_G::GetStartingState() const { return State::WAIT; }
s32 Creatures_G::GetAnimationWait() const { return Anim::Idle; }

// The remainder keeps the index inside the table. If there were 10,050 parameters, base 10,040 and
// slot 12 would give 10,052, which wraps round to 2.
f32 Creatures_G::Tuning(Slot slot) const { return GetParameter((ParamBase + s32(slot)) % NbParameters); }

// ---- Being hit

void Creatures_G::SetImpactSound() {
    constexpr f32 LowestPitch = 0.9f, PitchRange = 0.1f, KeepsQuiet = 0.5f;
    auto play = [this](s32 sound) {
        SetSound(sound);
        SetSoundPitchRatio(sound, LowestPitch + PitchRange * Random());
    };
    play(Sound::Thud);
    // The thud is heard at each impact, the cry only when Random gives more than 0.5.
    if (Random() <= KeepsQuiet) return;

    // Sound::Hit is the creature's cry. If speech is set to a lower volume than effects, the cry gets that volume, too.
    play(Sound::Hit);
    const DVXGameMgr_G& settings = Profile();
    const s32 effects = settings.GetSfxVolume(), speech = settings.GetDialogVolume();
    // With speech at 40 and effects at 80, the factor is 0.5. Equal volumes skip this, so two
    // zeros don't lead to a division by zero.
    if (speech < effects) SetSoundVolumeFactor(Sound::Hit, f32(speech) / f32(effects));
}

// ---- Hiding and coming back

void Creatures_G::HideCreature() {
    DisableFlag(AgentFlag::KeptBySuspend);
    Suspend();
    Node_Z* body = GetNode().Get();
    if (!body) return;
    body->Hide(false);
    RemoveLinkedObjects();
    if (GameParticleMgr_G* particles = ParticleMgr()) particles->KillParticleOnNode(body);
}

void Creatures_G::UnHideCreature() {
    Restore();
    if (Node_Z* body = GetNode().Get()) body->UnHide(false);
    UpdateLinkedObjects();
}

void Creatures_G::RegenerateCreature() {
    Reset();
    if (CreaturesMove_G* mover = GetMover()) mover->Reset();
    Life = 1;
    NbImpacts = 1;
    if (const Node_Z* body = GetNode().Get(); body && body->GetObjectDatas())
        body->GetObjectDatas()->SetDfltColor({1, 1, 1, 1});
    // Sleep has set this flag. It is cleared before UnHideCreature calls Restore, so that the
    // creature is no longer marked to stay suspended by then.
    DisableFlag(AgentFlag::StaysSuspended);
    UnHideCreature();
    // UnHideCreature ends by updating the linked objects. Removing them has to come after it, so
    // that the creature starts without any.
    RemoveLinkedObjects();
}

void Creatures_G::Sleep() {
    EnableFlag(AgentFlag::StaysSuspended);
    HideCreature();
    DeactivateAllBehaviors();
    // From here on, loops over the list, such as the ranking and the hiding for cutscenes, pass it
    // over.
    instances.Remove(this);
}

void Creatures_G::WakeUp() {
    RegenerateCreature();
    instances.Add(this);
}

void Creatures_G::NoteHiddenBeforeRtc(bool duringAnother) {
    // Suppose a cutscene has hidden a creature that was visible before, and a second one starts
    // meanwhile. The creature is hidden now, but its note is false and `duringAnother` is true, so
    // the note stays false and the creature can be shown again. One already noted as hidden keeps
    // its note while its body is hidden.
    for (Creatures_G* creature : instances)
        if (const Node_Z* body = creature->GetNode().Get())
            creature->HiddenBeforeRtc =
                body->HasFlag(NodeFlag::Hidden) && (creature->HiddenBeforeRtc || !duringAnother);
}

void Creatures_G::HideAllCreaturesForRtc(bool hide) {
    // Must come before the loop, or the creatures that the loop hides would be noted as hidden
    // before and not shown again.
    if (hide) NoteHiddenBeforeRtc(false);
    for (const Creatures_G* creature : instances) {
        Node_Z* body = creature->GetNode().Get();
        if (!body || creature->IsPlayer() || creature->HiddenBeforeRtc) continue;
        hide ? body->Hide(false) : body->UnHide(false);
    }
}

void Creatures_G::DoTeleportTo(const Vec3f& position, const Quat& rotation) {
    Player_G* player = AgentCast<Player_G>(this);
    PlayerMove_G* mover = player ? player->GetPlayerMove() : nullptr;
    if (!mover) return;
    // The checkpoint and TeleportPending are set before the state changes, so that the new state
    // finds both.
    player->SetLastCheckPointPosAndRot(position, rotation);
    TeleportPending = true;
    // A dead player is forced into DEATHBLUR instead of CHECKPOINT, and his rope isn't touched
    // here.
    if (ScriptMgr().PlayerSave.IsPlayerDead()) return mover->ForceCurrentState(State::DEATHBLUR);
    mover->SetCurrentState(State::CHECKPOINT);
    mover->SetCurrentRope(nullptr);
}
