/*
 * Starts, ends and draws a cutscene whose nodes InitRtc has bound. Start rewinds the actors,
 * clears the state of the last run, shows the first camera unless the game's camera is kept, and
 * makes the player active. EndPlayRtc plays whatever is left and sets `ended`, which Update and
 * CutTo test. Draw puts the overlay on the viewport first, then the bars.
 */
#include "RtcPlayer_Z.h"
#include "Globals_Z.h"
#include "Renderer_Z.h"
#include "RtcAgent_Z.h"

void RtcPlayer_Z::Init() {
    ManipulatorDraw_Z::Init();
    SetGroup(GroupAnimation);
    overlay.EnableRenderFlag(RenderFlag::ClampU | RenderFlag::ClampV);
}

bool RtcPlayer_Z::MarkHandles() {
    if (!ManipulatorDraw_Z::MarkHandles()) return false;
    for (const Actor& actor : actors) MarkLink(actor.player), MarkLink(actor.animation);
    // The copies belong to the cutscene. The level's nodes don't, so they are left out.
    for (const BoundNode& bound : nodes)
        if (!bound.existing) MarkLink(bound.node);
    MarkLink(cutscene);
    return true;
}

// ---- Start and end

void RtcPlayer_Z::Start(const Game_ZHdl&) {
    for (const Actor& actor : actors)
        if (PlayAnim_Z* player = actor.player.Get()) {
            player->SetAnim(actor.animation, 0, false, 0);
            player->RewindLayers();
        }

    // Comes before CutTo, which does nothing while `ended` is set.
    ended = false;
    loop = {};
    ignoresLoops = false;
    keepsCamera = agent.IsValid() && agent.Get()->HasFlag(AgentFlag::KeepsCamera);
    const Rtc_Z* rtc = cutscene.Get();
    if (!keepsCamera && rtc && !rtc->cameraTracks.IsEmpty()) CutTo(rtc->cameraTracks[0].nodeIndex);

    bands.Remove();
    overlay.SetBitmap({});
    time = 0;
    Update(0);
    MarkNodes(true);
    ActivateRtc();
}

void RtcPlayer_Z::EndPlayRtc() {
    const Rtc_Z* rtc = cutscene.Get();
    if (!rtc) return;
    // Skipping at 12 of 20 seconds plays the span from 12 to 20. After a normal end `time` is
    // already 20, so nothing is played twice.
    previousTime = std::exchange(time, duration);
    if (previousTime < duration) UpdateRange(*rtc, true);
    MarkNodes(false);
    // Set only after the rest has been played, so that its cuts still count. From now on CutTo
    // leaves the viewport alone.
    ended = true;
    camera = -1;
}

void RtcPlayer_Z::Reset() {
    if (!cutscene.IsValid()) return;
    MarkNodes(false);
    DeactivateRtc();
}

void RtcPlayer_Z::AfterInit() {
    if (cutscene.IsValid()) Deactivate();
}

void RtcPlayer_Z::ActivateRtc() {
    if (GetViewport()) VpRegister(viewport);
    Activate();
}

void RtcPlayer_Z::DeactivateRtc() {
    if (GetViewport()) VpUnRegister();
    Deactivate();
}

// ---- Drawing

Viewport_Z* RtcPlayer_Z::GetViewport() const {
    return viewport >= 0 && viewport < Renderer_Z::NbViewports ? &gData.MainRdr->GetViewport(viewport) : nullptr;
}

void RtcPlayer_Z::Draw(const Viewport_Z* shown) {
    if (overlay.GetBitmap(0).IsValid()) {
        Renderer_Z& renderer = *shown->GetRenderer();
        renderer.SetActiveMaterial(&overlay);
        renderer.Draw2DQuad(VEC2F_NULL, {f32(shown->GetSizeX()), f32(shown->GetSizeY())}, VEC2F_NULL, VEC2F_ONE,
                            COLOR_WHITE, COLOR_WHITE, 1);
    }
    bands.Draw(*shown);
}
