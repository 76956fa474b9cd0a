// What the messages of a cutscene's tracks mean.
#include "Game_Z.h"
#include "Language_Z.h"
#include "LodAgent_Z.h"
#include "Log_Z.h"
#include "Message_Z.h"
#include "MissionManager_G.h"
#include "Mission_Semaphore.h"
#include "NameText_Z.h"
#include "NodeTools_G.h"
#include "ParticlesAgent_Z.h"
#include "RtcScriptAgent_G.h"
#include "Rtc_Z.h"
#include "ScriptManager_G.h"
#include "Skel_Z.h"
#include "SoundManager_Z.h"
#include "SpokenLine_G.h"
#include "TrackMessage_Z.h"

namespace {

using Cmd = CMD_RTC_SCRIPT;

/// A message, with functions that read its operands.
struct Heard : RegMessage_Z {
    s32 Whole() const { return s32(value); }
    s32 Low() const { return s32(value & 0xFFFF); }
    s32 High() const { return Whole() >> 16; }
    bool IsNamed(const char* word) const { return name == Name_Z(word); }
    Node_ZHdl LowSlot() const { return agent.GetSlot(Low()); }
    Node_ZHdl HighSlot() const { return agent.GetSlot(High()); }

    /// The node that the message names. Logs a line when there is none.
    Node_ZHdl Named(bool levelFirst = true) const {
        const Node_ZHdl found = agent.RetrieveNodeRtcNode(name, levelFirst);
        if (!found.IsValid()) LogLine("cutscene %s: there is no node %s", NameText(agent.GetRtcName()), NameText(name));
        return found;
    }

    RtcScriptAgent_G& agent;
};

// ---- The forms of operands

using Operands = RtcScriptCmd_Z;

Operands Nothing(const Heard&) { return {}; }
Operands Fraction(const Heard& m) { return {.value = m.volume}; }
Operands Seconds(const Heard& m) { return {.value = f32(m.Whole())}; }
Operands Milliseconds(const Heard& m) { return {.value = f32(m.Whole()) / 1000}; }
Operands NamedNode(const Heard& m) { return {.first = m.Named()}; }
Operands OneSlot(const Heard& m) { return {.first = m.LowSlot()}; }
Operands TwoSlots(const Heard& m) { return {.first = m.LowSlot(), .second = m.HighSlot(), .value = m.volume}; }
Operands Animation(const Heard& m) { return {.first = m.LowSlot(), .value = f32(m.High())}; }
Operands Placing(const Heard& m) { return {.first = m.Named(), .second = m.agent.GetSlot(m.Whole())}; }
Operands Way(const Heard& m) { return {.first = m.Named(), .second = m.LowSlot(), .value = f32(m.High()) / 100}; }
Operands Effect(const Heard& m) { return {.value = m.volume, .number = m.Low()}; }
Operands TimedText(const Heard& m) { return {.text = TT(m.High()), .value = f32(m.Low()) / 1000, .number = m.High()}; }
Operands OwnLine(const Heard& m) { return {.first = m.node, .value = m.volume, .number = m.Whole()}; }

Operands Line(const Heard& m) {
    if (m.name.IsNull() && m.node.IsValid()) return OwnLine(m);
    return {.first = m.Named(false), .value = m.volume, .number = m.Whole()};
}

Operands Facing(const Heard& m) {
    if (m.IsNamed("CAMERA")) return {.first = m.LowSlot(), .text = "CAMERA"};
    return {.first = m.LowSlot(), .second = m.HighSlot()};
}

Operands Shot(const Heard& m) {
    constexpr f32 Near = 0, Usual = 1, Far = 2;
    const f32 size = m.IsNamed("NEAR") ? Near : m.IsNamed("FAR") ? Far : Usual;
    return {.first = m.LowSlot(), .second = m.HighSlot(), .value = size};
}

Operands GameShot(const Heard& m) {
    constexpr f32 Pursuit = 3;
    return {.first = m.LowSlot(), .value = m.IsNamed("PURSUIT") ? Pursuit : f32(m.Low())};
}
/// The value is 1 for fades that leave the black bars as they are.
Operands Fading(const Heard& m) { return {.value = m.Whole() >= s32(RtcFade::FromWhite) ? 1.0f : 0.0f}; }

// ---- The messages that are commands

/// When the command of a message runs. The cutscene has a list of commands, which run one after the other.
enum Timing {
    Listed,    ///< when its turn in the list comes
    AtItsTime, ///< as soon as the message comes; but messages at time 0 join the list
    NeverListed
};

struct Meaning {
    s32 id;
    Cmd command;
    Operands (*operands)(const Heard&);
    Timing timing = Listed;
    bool needsActor = false;              ///< ignored when the actor doesn't exist
    bool (*applies)(u32 value) = nullptr; ///< for a message with several meanings: whether its value means this one
};

template <auto... Values>
bool IsOneOf(u32 value) {
    return ((value == u32(Values)) || ...);
}

using enum RtcFade;
constexpr Meaning Meanings[] = {
    {TrackMessage::Dialog, Cmd::PlayDialog, OwnLine, NeverListed},
    {RtcMessage::Orient, Cmd::OrientNodes, Facing},
    {RtcMessage::HideNode, Cmd::HideNode, NamedNode, AtItsTime},
    {RtcMessage::UnHideNode, Cmd::UnHideNode, NamedNode, AtItsTime},
    {RtcMessage::Strips, Cmd::AddStrip, Nothing, AtItsTime, false, IsOneOf<1>},
    {RtcMessage::Strips, Cmd::RemoveStrip, Nothing, AtItsTime, false, [](u32 value) { return value != 1; }},
    {RtcMessage::CameraGame, Cmd::SetCameraGame, GameShot, AtItsTime},
    {RtcMessage::CameraChase, Cmd::SetCameraChase, Shot},
    {RtcMessage::CameraTravelling, Cmd::SetCameraTravelling, Shot},
    {RtcMessage::CameraForced, Cmd::SetCameraForced, TwoSlots},
    {RtcMessage::CameraForceTrav, Cmd::SetCameraForceTrav, TwoSlots},
    {RtcMessage::CameraFocus, Cmd::SetCameraFocus, Shot},
    {RtcMessage::CameraDialog, Cmd::SetCameraDialog, Shot},
    {RtcMessage::CameraCut, Cmd::CameraCut, Nothing},
    {RtcMessage::CameraSmooth, Cmd::CameraSmooth, Nothing},
    {RtcMessage::PlayAnim, Cmd::PlayAnim, Animation},
    {RtcMessage::Goto, Cmd::Goto, Way, Listed, true},
    {RtcMessage::SkippableUntil, Cmd::Skip, Nothing},
    {RtcMessage::ClearText, Cmd::ClearText, Nothing, AtItsTime},
    {RtcMessage::CountDown, Cmd::StartCountDown, Seconds},
    {RtcMessage::DepthOfField, Cmd::SetDof, Fraction, AtItsTime},
    {RtcMessage::EndOfScript, Cmd::End, Nothing},
    {RtcMessage::Fade, Cmd::FadeToWhite, Fading, AtItsTime, false, IsOneOf<ToWhite>},
    {RtcMessage::Fade, Cmd::FadeFromWhite, Fading, AtItsTime, false, IsOneOf<FromWhite>},
    {RtcMessage::Fade, Cmd::FadeToBlack, Fading, AtItsTime, false,
     IsOneOf<ToBlack, ToBlackBetweenStrips, ThroughBlack>},
    {RtcMessage::Fade, Cmd::FadeFromBlack, Fading, AtItsTime, false,
     IsOneOf<FromBlack, FromBlackBetweenStrips, ThroughBlack>},
    {RtcMessage::Wait, Cmd::Wait, Milliseconds},
    {RtcMessage::Text, Cmd::SetText, TimedText},
    {RtcMessage::WaitAnim, Cmd::WaitAnim, Animation},
    {RtcMessage::Dialog, Cmd::PlayDialog, Line, AtItsTime, true},
    {RtcMessage::PlaceActor, Cmd::PosPerso, Placing, AtItsTime, true},
    {RtcMessage::PlaceVehicle, Cmd::PosVehicule, Placing, AtItsTime, true},
    {RtcMessage::WaitGoto, Cmd::WaitGoto, OneSlot},
    {RtcMessage::StartKeyFrame, Cmd::StartKeyFrame, OneSlot},
    {RtcMessage::Effect, Cmd::StartRtcFX, Effect},
    {RtcMessage::AnimSmoothing, Cmd::ChangeSmoothAnim, Fraction},
    {RtcMessage::Sound, Cmd::PlaySound, Fraction},
    {RtcMessage::UnHideAllCreatures, Cmd::UnHideAllCreatures, Nothing, AtItsTime},
};

void Obey(const Meaning& meaning, const Heard& heard, bool skipping) {
    constexpr f32 VeryStart = 0.001f;
    RtcScriptCmd_Z command = meaning.operands(heard);
    if (meaning.needsActor && !command.first.IsValid()) return;
    const bool isListed = meaning.timing == Listed || (meaning.timing == AtItsTime && heard.time <= VeryStart);
    command.type = isListed ? meaning.command : Cmd::Immediate;
    if (isListed)
        heard.agent.PushCommand(command);
    else
        STC_CommandFunction[s32(meaning.command)](command, heard.agent, skipping);
}

// ---- The other messages

void SwitchPreferredOmnis(const Game_Z* game, bool on) {
    constexpr u32 NeverSwitched = 0x4000000;
    NodeArray lamps;
    if (const World_Z* world = game ? game->GetWorld().Get() : nullptr) world->GetNodesByObjectType(lamps, OMNI_Z);
    for (const Node_ZHdl& node : lamps)
        if (Object_Z& lamp = *node.Get()->GetObject();
            lamp.HasFlag(ObjectFlag::Preferred) && !lamp.HasFlag(NeverSwitched))
            on ? lamp.EnableFlag(ObjectFlag::SwitchedOn) : lamp.DisableFlag(ObjectFlag::SwitchedOn);
}

bool Shows(const Node_Z* node, const Name_Z& object) { return !object.IsNull() && ModelOf(node) == object; }

} // namespace

void RtcScriptAgent_G::GlobalTrackMessage(RegMessage_Z& message, bool skipping) {
    const Heard heard{message, *this};
    switch (message.id) {
    case TrackMessage::DialogAhead: gData.SoundMgr->LoadStreamSound(SpokenLine(heard.Whole())); break;
    case RtcMessage::SetSlot:
        if (message.value >= u32(RtcMessage::NbSlots))
            return LogLine("cutscene %s: there is no slot %u", NameText(GetRtcName()), message.value);
        slots[message.value] = heard.Named();
        break;
    case RtcMessage::NotSkippable: isSkippable = false; break;
    case RtcMessage::OmnisOff:
    case RtcMessage::OmnisOn: SwitchPreferredOmnis(GetGame().Get(), message.id == RtcMessage::OmnisOn); break;
    default:
        for (const Meaning& meaning : Meanings)
            if (meaning.id == message.id && (!meaning.applies || meaning.applies(message.value)))
                Obey(meaning, heard, skipping);
    }
}

void RtcScriptAgent_G::NodeMessage(RegMessage_Z& message, bool skipping) {
    switch (message.id) {
    case RtcMessage::Ignored: break;
    case RtcMessage::StartParticles:
        StartParticles(message, &ParticlesAgent_Z::Replay);
        FlushMessage(RtcMessage::StartParticles);
        break;
    case RtcMessage::ResetParticles: StartParticles(message, &ParticlesAgent_Z::Reset); break;
    case RtcMessage::PauseParticles:
        if (ParticlesAgent_Z* effect = GetParticles(message)) {
            effect->DisableFlag(AgentFlag::KeptBySuspend);
            effect->EnableFlag(AgentFlag::StaysSuspended);
            effect->Pause();
        }
        break;
    case RtcMessage::SemaphoreRunner:
    case RtcMessage::SemaphoreCamera:
    case RtcMessage::SemaphoreFace:
    case RtcMessage::SemaphoreIdle:
        if (auto* mission = Missions().GetActive<Mission_Semaphore>()) mission->RtcMessageOnNode(message);
        break;
    default: GlobalTrackMessage(message, skipping);
    }
}

Node_ZHdl RtcScriptAgent_G::RetrieveNodeRtcNode(const Name_Z& name, bool levelFirst) const {
    const Node_ZHdl ofLevel = ScriptMgr().RetrieveNode(name);
    if (levelFirst && ofLevel.IsValid()) return ofLevel;
    // Search the cutscene's nodes by the names in its list, because a copied node doesn't keep its name.
    for (s32 i = 0; GetRtc().IsValid() && i < GetNbNode(); ++i)
        if (GetRtc().Get()->nodes[i].sourceName == name || Shows(GetNode(i).Get(), name)) return GetNode(i);
    if (ofLevel.IsValid()) return ofLevel;

    const Game_Z* game = GetGame().Get();
    for (s32 slot = 0; game && slot < game->GetNbPlayers(); ++slot)
        if (const Agent_Z* hero = game->GetPlayer(slot).Get(); hero && Shows(hero->GetNode().Get(), name))
            return hero->GetNode();
    return {};
}

// ---- Particles

/// Starts the particles that the animations of the actors ask for.
void RtcScriptAgent_G::RtcParticlesEfx() {
    for (; Message(RtcMessage::StartParticles); FlushMessage(RtcMessage::StartParticles))
        StartParticles(GetMessage(), &ParticlesAgent_Z::Replay);
}

void RtcScriptAgent_G::StartParticles(const RegMessage_Z& message, void (ParticlesAgent_Z::*start)()) {
    ParticlesAgent_Z* effect = GetParticles(message);
    if (!effect) return;
    Skel_Z* skeleton = message.skeleton.Get();
    effect->EnableFlag(AgentFlag::KeptBySuspend);
    effect->DisableFlag(AgentFlag::StaysSuspended);
    effect->Follow(message.node.Get(), skeleton, skeleton && message.bone ? skeleton->GetNodeIndex(message.bone) : -1);
    (effect->*start)();
}

ParticlesAgent_Z* RtcScriptAgent_G::GetParticles(const RegMessage_Z& message) {
    for (const Particles& known : particles)
        if (ParticlesAgent_Z* effect = known.agent.Get();
            effect && known.node == message.node && known.skeleton == message.skeleton && known.bone == message.bone &&
            effect->GetParticlesName() == message.name)
            return effect;

    Game_Z* game = GetGame().Get();
    if (!game) return nullptr;
    const ParticlesAgent_ZHdl created(
        game->CreateAgentForSystemObject(message.name, Name_Z("ParticlesAgent_Z"), NodeFlag::Collides));
    if (created.IsValid()) particles.Add({message.node, message.skeleton, message.bone, created});
    return created.Get();
}

void RtcScriptAgent_G::RemoveAllParticles() {
    if (Game_Z* game = GetGame().Get())
        for (const Particles& known : particles) game->DeleteAgentOfSystemObject(Agent_ZHdl(known.agent));
    particles.Empty();
}
