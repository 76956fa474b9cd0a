// How a creature reacts to messages from its animations and from the level.
#include "Anim_G.h"
#include "CameraAgent_Z.h"
#include "Carry_G.h"
#include "ClassManager_Z.h"
#include "CreaturesMove_G.h"
#include "DVXGameMgr_G.h"
#include "DebugSwitches_G.h"
#include "FootPrints_G.h"
#include "GameParticleMgr_G.h"
#include "Game_Z.h"
#include "InGameCreatures_G.h"
#include "Log_Z.h"
#include "Message_G.h"
#include "MissionVolumeAgent_G.h"
#include "ObjRopes_G.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "Random_Z.h"
#include "RtcScriptAgent_G.h"
#include "ScreenFade_G.h"
#include "ScriptManager_G.h"
#include "Skel_Z.h"
#include "States_G.h"
#include "VolumeAgent_Z.h"

namespace {
/// The bone whose animation track has sent the message. Null when the message names none, or when its skeleton is gone.
BoneNode_Z* BoneOf(const RegMessage_Z& message) { return message.skeleton.IsValid() ? message.bone : nullptr; }

/// One of three footstep sounds, at random. They are numbered from `first`.
s32 AnyOf(s32 first) { return first + Alea(0, 2); }

// The material's own sounds come first; a 0 in the table means that it has none. Then the kind of
// ground decides, and plain steps are the last resort.
s32 StepOnGround(u64 groundFlags) {
    if (const s32 first = Sound::StepsOn[u32(GroundMaterialOf(groundFlags))]) return AnyOf(first);
    if (GroundKindOf(groundFlags) == GroundKind::Sticky) return Sound::StepSticky;
    if (GroundKindOf(groundFlags) == GroundKind::Skid) return Sound::StepSkid;
    return AnyOf(Sound::Step);
}

/// The footstep sound of a creature on a rope, wall, ball or raft; -1 for any other.
s32 StepElsewhere(const CreaturesMove_G& mover) {
    // The order matters when several apply: a rope wins over a wall, a wall over a ball, a ball
    // over a raft. A rope brings its own single sound.
    if (const PlayerMove_G* player = mover.AsPlayer(); player && player->CurrentRope) return player->CurrentRope->sound;
    if (mover.IsWallClimbing()) return AnyOf(Sound::StepWall);
    if (mover.IsOnBall()) return AnyOf(Sound::StepBall);
    return mover.CurrentState == State::RAFT ? Sound::Paddle : -1;
}

/// The opacity of the footprint that it would leave here; 0 for none.
f32 PrintOpacity(const CreaturesMove_G& mover) {
    // Ground that leaves marks gives full opacity. Elsewhere a player's prints fade with
    // SurfaceTime: 2 gives 1 - 2 / 5 = 0.6, and from 5 on there are none.
    constexpr f32 DryingTime = 5;
    if (GroundMarkOf(mover.GroundFlags) == GroundMark::Marks) return 1;
    const PlayerMove_G* player = mover.AsPlayer();
    return player && player->SurfaceTime > 0 ? Max(1 - player->SurfaceTime / DryingTime, 0.0f) : 0.0f;
}
} // namespace

void Creatures_G::AnimChange() {
    if (!Message(msg_anim_added)) return;
    if (CreaturesMove_G* mover = GetMover()) mover->CurrentAnim = TruncToS32(GetMessageParam());
}

// Works once: the first hit by a throw stops the animation and switches this behaviour off, until
// Reset switches it on again.
void Creatures_G::Contact() {
    if (!Message(msg_struck_by_throw)) return;
    if (Node_Z* body = GetNode().Get()) body->EnableFlag(NodeFlag::MovesItself);
    SetAnim(Anim::None, 0);
    DeactivateBehavior(&Creatures_G::Contact);
}

void Creatures_G::NoteTrackSample() {
    if (!Starting()) return; // the sound has already been played
    // Starting over keeps the behaviour at its beginning while it waits. After the sound this no
    // longer happens, so later messages are ignored.
    if (!Message(msg_note_track_sound)) return StartOver();
    SetSound(Sound::Note);
}

void Creatures_G::CheckRtcScriptMessage() {
    // Takes all waiting messages at once, so that several in one step move the cutscene on by a
    // single command.
    if (!FlushEveryMessage(msg_rtc_continue)) return;
    // This comes first, because the next command may activate the behaviour again, to wait for the same creature.
    DeactivateBehavior(&Creatures_G::CheckRtcScriptMessage);
    if (RtcScriptAgent_G* cutscene = RtcScriptAgent_G::GetWaitingFor(GetNode())) cutscene->InterpNextCommand(false);
}

void Creatures_G::CheckStartMission() {
    // The flush comes after the name has been read. Without it, the loop would find the same
    // message again and not end.
    for (; Message(msg_anim_start_mission); FlushMessage(msg_anim_start_mission))
        MissionVolumeAgent_G::StartFromAnimation(GetMessage().name);
}

// ---- Teleports

void Creatures_G::ExecuteTeleportZone() {
    constexpr f32 FadeTime = 0.5f;
    // A teleport takes two passes. The code below moves the player and has the game stream; the
    // message that this requests brings us back here, to show him and fade in.
    if (Message(msg_teleport_streamed)) {
        if (Node_Z* body = GetNode().Get()) body->UnHide(false);
        FadeIn(FadeTime);
        return;
    }

    // The destination is the first node that is linked to the volume that sent the message.
    if (!Message(msg_teleport_execute)) return;
    const VolumeAgent_Z* volume = AgentCast<VolumeAgent_Z>(Agent_ZHdl(GetMessageSender()).Get());
    const Node_ZHdl exit = volume ? volume->GetNodeParam(0) : Node_ZHdl();
    // The exit is looked up before this, because the sender belongs to the message. The flush
    // comes before the checks, so that a teleport that can't take place isn't tried again in the
    // next step.
    FlushEveryMessage(msg_teleport_execute);
    const Player_G* player = AgentCast<Player_G>(this);
    CreaturesMove_G* mover = GetMover();
    Game_Z* played = GetGame().Get();
    if (!player || !mover || !played) return;
    if (!exit.IsValid()) {
        const Node_Z* place = volume ? volume->GetNode().Get() : nullptr;
        return LogLine("Volume %s: a teleport needs a link to where it leads", place ? place->GetDebugName() : "0");
    }
    // He lets go of his load while he is still at the entrance, so it isn't in his hands when he
    // is moved.
    DropLoad(mover);
    mover->SetCurrentState(State::INIT);
    mover->SetMyPosAndRot(exit.Get()->GetWorldTranslation(), exit.Get()->GetWorldRotation());
    mover->SetTotalSpeed(VEC3F_NULL); // a fall into an abyss ends here
    // Comes after the move, so that the camera starts afresh with the player already at the exit.
    if (CameraAgent_Z* camera = played->GetCameraAgent(player->GetPlayerId()).Get()) camera->Reset();
    played->Stream(Agent_ZHdl(GetHandle()), msg_teleport_streamed);
}

void Creatures_G::EnterTeleportZone() {
    const bool loadEnters = Message(msg_teleport_carried), enters = Message(msg_teleport_zone);
    CreaturesMove_G* mover = GetMover();
    if (!(enters || loadEnters) || !IsPlayer() || !mover) return;
    // Only msg_teleport_zone leads to a teleport. With msg_teleport_carried alone, the zone stays
    // null, and the message is merely passed on to whatever the player carries.
    const Agent_Z* zone = enters ? Agent_ZHdl(GetMessageSender()).Get() : nullptr;

    if (const ObjectThrow_Z* load = mover->GetCarried().Get()) {
        if (enters)
            DropLoad(mover);
        else
            ScriptMgr().Send(msg_teleport_carried, load->GetAgent().Get());
    }

    // The zone's first child is the destination.
    const Node_Z* volume = zone ? zone->GetNode().Get() : nullptr;
    // Doesn't move him here: DoTeleportTo stores the exit as his checkpoint and changes his state.
    // A zone without a child has no effect on his place.
    if (const Node_Z* exit = volume ? volume->GetHeadSon() : nullptr)
        DoTeleportTo(exit->GetWorldTranslation(), exit->GetWorldRotation());
}

// ---- Effects

void Creatures_G::FX_WeaponBlur() {
    if (!Message(msg_anim_trail1_on) && !Message(msg_anim_trail2_on) && !Message(msg_anim_trail1_off) &&
        !Message(msg_anim_trail2_off))
        return;
    InGameCreatures_G* trail = GetWeaponTrail();
    // The trail is made at the first of these messages, even if that one switches a trail off. Its
    // handle keeps it for later ones.
    if (!trail) {
        WeaponTrail = gData.ClassMgr->NewObject("InGameCreatures_G");
        if (!(trail = GetWeaponTrail())) return;
        trail->SetOwner(Agent_ZHdl(GetHandle()));
        trail->InitTextures();
        trail->ActivateDatas(0);
    }
    // GetMessage gives the message that Message has just found, so each pair must stay together.
    // "Off" is handled after "on": if both arrive for the same bone in one step, the bone ends up
    // null.
    if (Message(msg_anim_trail1_on)) trail->SetBone1(BoneOf(GetMessage()));
    if (Message(msg_anim_trail2_on)) trail->SetBone2(BoneOf(GetMessage()));
    if (Message(msg_anim_trail1_off)) trail->SetBone1(nullptr);
    if (Message(msg_anim_trail2_off)) trail->SetBone2(nullptr);
}

void Creatures_G::ParticlesEfx() {
    GameParticleMgr_G* particles = ParticleMgr();
    // Without a particle manager the loop doesn't start, and the messages aren't flushed here.
    for (; particles && Message(msg_anim_particle); FlushMessage(msg_anim_particle)) {
        const RegMessage_Z& message = GetMessage();
        Skel_Z* skeleton = message.skeleton.Get();
        // The bone is passed as its index in the skeleton that sent the message, or as -1 when
        // that skeleton is gone.
        particles->PlayParticle(message.name, message.node.Get(), true, nullptr,
                                skeleton ? skeleton->GetNodeIndex(message.bone) : -1, skeleton);
    }
}

void Creatures_G::CheckFootOnGround() {
    // A footstep is flushed after PlayFootstep, which still reads the foot from the message. A
    // landing uses no foot, so its message can go first.
    for (; Message(msg_anim_footstep); FlushMessage(msg_anim_footstep))
        if (!WasSentEarly()) PlayFootstep(false);
    while (FlushMessage(msg_landed)) PlayFootstep(true);
}

void Creatures_G::PlayFootstep(bool landed) {
    constexpr f32 SilentStart = 0.1f, BurningSpeed = 0.1f;
    constexpr f32 LowestPitch = 0.8f, PitchRange = 0.2f;
    const CreaturesMove_G* mover = GetMover();
    Node_Z* body = GetNode().Get();
    // Both steps and landings are silent during the first 0.1 seconds of WALK.
    if (!mover || !body || (mover->CurrentState == State::WALK && mover->TimeInState <= SilentStart)) return;

    // If Random gives 0.5, the pitch is 0.8 + 0.2 * 0.5 = 0.9.
    const f32 pitch = LowestPitch + PitchRange * Random();
    s32 sound = StepElsewhere(*mover);
    // StepElsewhere answers -1 when the creature is on none of its special surfaces. The ground
    // then chooses the sound, and only there can a step burn.
    const bool onGround = sound < 0;
    if (onGround) sound = StepOnGround(mover->GroundFlags);
    // A landing must end here: its message has already been flushed, so GetMessage below wouldn't
    // give it.
    if (landed) return SetSound(sound);

    BoneNode_Z* foot = BoneOf(GetMessage());
    if (!foot) return;
    SetSound(sound, body, foot);
    // Names the same body and foot as SetSound, so that the pitch applies to this foot's sound.
    SetSoundPitchRatio(sound, pitch, body, foot);

    const bool burns = gDebug.DebugFIRE || Profile().IsCheatActive(Cheat::OnFire);
    GameParticleMgr_G* particles = ParticleMgr();
    if (onGround && HasPelo() && burns && particles && mover->EffectiveSpeed.GetNorm() > BurningSpeed) {
        const Vec3f place = body->GetWorldMatrix() * foot->GetWorldTranslation();
        particles->PlayParticle(Name_Z("FX_ONFIRE"), body, false, &place);
    }
}

void Creatures_G::CheckFootPrintOnGround() {
    for (; Message(msg_anim_footprint); FlushMessage(msg_anim_footprint))
        if (const BoneNode_Z* foot = BoneOf(GetMessage()); foot && !WasSentEarly()) LeaveFootPrint(*foot);
}

void Creatures_G::LeaveFootPrint(const BoneNode_Z& foot) {
    constexpr f32 AboveGround = 0.01f, HalfSide = 0.016f, Lifetime = 4;
    const CreaturesMove_G* mover = GetMover();
    Node_Z* body = GetNode().Get();
    const f32 opacity = mover && body ? PrintOpacity(*mover) : 0.0f;
    // Also ends here without a mover or a body, because the opacity is then 0. The code below
    // relies on both.
    if (opacity <= 0) return;

    const Vec3f& normal = mover->GroundNormal;
    const Vec3f sole = body->GetWorldMatrix() * foot.GetWorldTranslation();
    FootPrintsPart print;
    // The product with the normal is the sole's height above the body's position, measured along
    // the normal. Taking it away puts the print on the ground plane, and AboveGround lifts it a
    // little. At a height of 0.05, the sole's position shifts by 0.01 - 0.05 = -0.04.
    print.Position = sole + normal * (AboveGround - (sole - body->GetWorldTranslation()) * normal);
    print.Alpha = print.BaseAlpha = opacity;
    print.Size = HalfSide;
    print.Lifetime = Lifetime;
    Vec3f front;
    mover->GetPersoHDir(front);
    print.Calc3DParams(normal, front);
    FootPrints().AddFootPrintsPart(print);

    // Turns the effect from the world's up to the ground's normal, so that it leans with a slope.
    const Quat tilt(VEC3F_UP, normal);
    if (GameParticleMgr_G* particles = ParticleMgr())
        particles->PlayParticleOriented(Name_Z("FX_Footprint"), body, false, &print.Position, &tilt);
}
