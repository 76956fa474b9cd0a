// The clock of a cutscene, and all that happens in one step.
#include "Globals_Z.h"
#include "Lod_Z.h"
#include "Log_Z.h"
#include "NameText_Z.h"
#include "Omni_Z.h"
#include "ParkedCollision.h"
#include "RtcAgent_Z.h"
#include "RtcPlayer_Z.h"
#include "SoundManager_Z.h"
#include "TrackMessage_Z.h"
#include "TrackPlayback.h"
#include "Viewport_Z.h"
#include "World_Z.h"

namespace {
/// The messages of a track that belong to one step.
struct SpanMessages : MessageList_Z {
    static constexpr s32 Room = 1024;

    SpanMessages() : MessageList_Z{storage, Room} {}
    SpanMessages(const SpanMessages&) = delete;
    /// Returns the messages and empties the list. The returned ones are valid until the next ones are added.
    std::span<RegMessage_Z> Take() { return {storage, size_t(std::exchange(count, 0))}; }

    RegMessage_Z storage[Room];
};

// Unlike the sounds of other animations, those of a cutscene keep their own volume and end without a fade.
void PlaySound(const RegMessage_Z& message) {
    if (IsLeftOutByChance(message)) return;
    if (const Sound_ZHdl sound = SoundOf(message); !sound.IsNull())
        gData.SoundMgr->PlaySound(sound, message.extra, message.node);
}

void StopSound(const RegMessage_Z& message) {
    if (const Sound_ZHdl sound = SoundOf(message); !sound.IsNull()) gData.SoundMgr->StopSound(sound, message.node);
}

/// Gives a node the light and fog of the ground below it, and puts its shadow there. Does nothing if its object has no
/// levels of detail.
void Ground(const World_Z& world, Node_Z& node, f32 blendTime) {
    constexpr f32 AboveNode = 0.5f, AboveShadow = 0.1f, Depth = 30;
    LodData_Z* data = LodData_Z::Of(&node);
    if (!data) return;
    node.DisableFlag(NodeFlag::CastsShadow);
    data->DisableFlag(ObjectDataFlag::Mirrored);

    const ParkedCollision_Z parked(&node);
    ColLineResult_Z ground, shadowed;
    if (!world.FindGround(node.GetWorldTranslation(), AboveNode, Depth, ground)) return;
    if (!data->SetLightingData(&node, ground.Node, blendTime)) return;
    node.SetHFog(ground.Node->GetHFog());

    Sphere_Z shadow;
    if (!Lod_Z::Of(&node)->GetWorldShadowSphere(&node, shadow)) return;
    if (!world.FindGround(shadow.Centre, AboveShadow, Depth, shadowed)) return;
    data->SetShadowData(&node, shadow.Centre, shadowed, shadow.Radius);
    if (shadowed.Flags & PrimitiveFlag::Mirror) data->EnableFlag(ObjectDataFlag::Mirrored);
}
} // namespace

// ---- The clock

void RtcPlayer_Z::Update(f32 dt) {
    const f32 step = dt * speed;
    if (!(step > 0)) return;
    previousTime = time;
    time += step;

    if (const Rtc_Z* rtc = cutscene.Get()) {
        LoadDlg(cutscene, agent, step);
        constexpr s32 MaxJumps = 256; // so that loop markers that are almost at the same time can't stop the game
        for (s32 jumps = 0; !ignoresLoops && jumps < MaxJumps && PassLoopMarkers(*rtc);) ++jumps;
        if (ended) return; // a message before the loop's end has ended the cutscene
        time = Min(time, duration);
        UpdateRange(*rtc, false);
    }
    if (time >= duration && agent.IsValid() && !ended) agent.Get()->End();
}

bool RtcPlayer_Z::Loop::Repeats(u32 value) {
    if (!counting)
        passesLeft = u16(value), counting = true;
    else if (--passesLeft == 0)
        inside = counting = false;
    return counting;
}

bool RtcPlayer_Z::PassLoopMarkers(const Rtc_Z& rtc) {
    SpanMessages found;
    rtc.messages.GetValue(previousTime, Min(time, duration), duration, found);
    for (const RegMessage_Z& marker : found.Take()) {
        if (marker.id == TrackMessage::LoopStart && !loop.inside) loop = {.start = marker.time, .inside = true};
        // An end marker at the start of a loop belongs to the previous loop.
        if (marker.id != TrackMessage::LoopEnd || marker.time <= loop.start || !loop.Repeats(marker.value)) continue;

        const f32 overshoot = time - marker.time;
        time = marker.time;
        UpdateRange(rtc, false);
        if (ended) return false;
        previousTime = loop.start;
        time = loop.start + overshoot;
        for (const Actor& actor : actors)
            if (PlayAnim_Z* player = actor.player.Get()) player->SetCurTime(loop.start);
        return true;
    }
    return false;
}

// ---- Tracks

/// Plays the tracks from previousTime to `time`. `ending`: the rest of the cutscene is being skipped.
/// The agent may end the cutscene when it gets one of the messages.
void RtcPlayer_Z::UpdateRange(const Rtc_Z& rtc, bool ending) {
    const f32 from = previousTime, to = time;
    for (const AnimationCamera_Z& track : rtc.cameraTracks)
        if (Camera_Z* lens = GetCamera(track)) track.UpdateFrame(to, *lens);
    for (const Actor& actor : actors)
        if (PlayAnim_Z* player = actor.player.Get()) player->Update(to - from);
    for (const AnimationOmni_Z& track : rtc.omniTracks)
        if (Omni_Z* light = Omni_Z::Of(GetNode(track.nodeIndex).Get())) track.UpdateFrame(to, *light);

    SpanMessages found;
    for (const RtcAnimationNode_Z& track : rtc.nodeTracks) {
        const Node_ZHdl node = GetNode(track.nodeIndex);
        if (!node.IsValid()) continue;
        track.UpdateFrame(from, to, duration, *node.Get(), found);
        for (RegMessage_Z& message : found.Take()) {
            message.node = node;
            InterpNodeMessage(message, ending);
        }
    }
    UpdateWorld(rtc);
    UpdateLod(to - from);

    rtc.messages.GetValue(from, to, duration, found);
    for (RegMessage_Z& message : found.Take()) InterpGlobalMessage(rtc, message, ending);
}

void RtcPlayer_Z::UpdateLod(f32) {
    constexpr f32 FirstBlend = 0.2f;
    if (!cutscene.IsValid() || !world.IsValid()) return;
    for (const RtcAnimationNode_Z& track : cutscene.Get()->nodeTracks)
        if (Node_Z* node = GetNode(track.nodeIndex).Get())
            Ground(*world.Get(), *node, time == 0 ? FirstBlend : time - previousTime);
}

// ---- Messages

void RtcPlayer_Z::InterpNodeMessage(RegMessage_Z& message, bool ending) {
    Node_Z& node = *message.node.Get();
    switch (message.id) {
    case TrackMessage::Hide: node.Hide(false); break;
    case TrackMessage::Show: node.UnHide(false); break;
    case TrackMessage::StartSound:
        if (!ending) PlaySound(message);
        break;
    case TrackMessage::StopSound: StopSound(message); break;
    case TrackMessage::ShadowOn:
        if (LodData_Z* data = LodData_Z::Of(&node)) data->DisableFlag(ObjectDataFlag::NoShadow);
        break;
    case TrackMessage::ShadowOff:
        if (LodData_Z* data = LodData_Z::Of(&node)) data->EnableFlag(ObjectDataFlag::NoShadow);
        break;
    default:
        if (RtcAgent_Z* owner = agent.Get()) owner->NodeMessage(message, ending);
    }
}

void RtcPlayer_Z::InterpGlobalMessage(const Rtc_Z& rtc, RegMessage_Z& message, bool ending) {
    switch (message.id) {
    case TrackMessage::StartSound:
        if (!ending) PlaySound(message);
        break;
    case TrackMessage::Overlay: overlay.SetBitmap(Bitmap_ZHdl(FindResource(message.link, LinkKind<Bitmap_Z>()))); break;
    case TrackMessage::OverlayOff: overlay.SetBitmap({}); break;
    case TrackMessage::Cut: CutTo(rtc.GetCameraByName(message.name)); break;
    case TrackMessage::BandsIn: bands.MoveIn(message.value, GetViewport() ? GetViewport()->GetSizeY() : 0); break;
    case TrackMessage::BandsOut: bands.MoveOut(message.value); break;
    case TrackMessage::BandsColor: bands.SetColor(message.value); break;
    case TrackMessage::OcclusionOn: gData.ProgramFlags |= ProgramFlag::Occluder; break;
    case TrackMessage::OcclusionOff: gData.ProgramFlags &= ~ProgramFlag::Occluder; break;
    default:
        if (RtcAgent_Z* owner = agent.Get()) owner->GlobalTrackMessage(message, ending);
    }
}

/// Shows the camera of this node, unless the cutscene is seen through the game's camera. If the node has no camera,
/// nothing changes.
void RtcPlayer_Z::CutTo(s32 index) {
    if (ended) return; // the viewport belongs to the game again
    if (!Camera_Z::Of(GetNode(index).Get()))
        return LogLine("cutscene %s: a cut to a camera that isn't there", NameText(cutscene.Get()->GetName()));
    camera = index;
    if (Viewport_Z* shown = GetViewport(); shown && !keepsCamera) shown->SetCamera(GetNode(index));
}

bool RtcPlayer_Z::GetMsg(f32 from, f32 to, const Message_Z& pattern, RegMessage_Z& out) const {
    return cutscene.IsValid() && cutscene.Get()->messages.Get(from, to, duration, pattern, out);
}

bool RtcPlayer_Z::LoadDlg(const Rtc_ZHdl& handle, const RtcAgent_ZHdl& listener, f32 step) {
    const Rtc_Z* rtc = handle.Get();
    if (!rtc || !listener.IsValid() || dialogTime >= rtc->duration) return false;
    const f32 from = dialogTime, to = dialogTime = Min(from + step, rtc->duration);

    SpanMessages found;
    bool any = false;
    const auto announce = [&](const KeyframerMessage_Z& track, void (RtcAgent_Z::*hear)(RegMessage_Z&, bool)) {
        track.GetValue(from, to, rtc->duration, found, TrackMessage::Dialog);
        for (RegMessage_Z& line : found.Take()) {
            line.id = TrackMessage::DialogAhead;
            (listener.Get()->*hear)(line, false);
            any = true;
        }
    };
    announce(rtc->messages, &RtcAgent_Z::GlobalTrackMessage);
    for (const RtcAnimationNode_Z& track : rtc->nodeTracks) announce(track.messages, &RtcAgent_Z::NodeMessage);
    return any;
}
