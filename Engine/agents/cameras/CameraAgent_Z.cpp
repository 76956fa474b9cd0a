/*
 * Ties a camera manipulator and a set of particle effects to the life of one agent. Init makes the
 * manipulator; RegisterWithGame hands it the game and then creates the effects, which
 * UnRegisterFromGame deletes again. Suspend and Restore switch the manipulator and the effects
 * together, and the message that a cutscene has started leads to Suspend through
 * CameraAgentSuspend. The manipulator and each effect are held by handle and can be gone, so they
 * are tested before each call into them.
 */
#include "CameraAgent_Z.h"
#include "ClassManager_Z.h"
#include "Game_Z.h"
#include "Globals_Z.h"
#include "RtcAgent_Z.h"
#include "SystemDatas_Z.h"

constexpr u32 HiddenInAll = ObjectDataFlag::HiddenInViewport * 0b1111; ///< a bit for each viewport

void CameraAgent_Z::Init() {
    Agent_Z::Init();
    if (HasFlag(AgentFlag::Camera)) camera = CameraEngine_ZHdl(gData.ClassMgr->NewObject("CameraEngineZone_Z"));
}

void CameraAgent_Z::RegisterWithGame(const Game_ZHdl& newGame) {
    Agent_Z::RegisterWithGame(newGame);
    CameraEngine_Z* engine = camera.Get();
    Game_Z* game = newGame.Get();
    // Without a manipulator the agent gets no particles either.
    if (!engine || !game) return;
    engine->SetGame(newGame);
    CreateEffects(*game);
}

/// Creates the particles in front of the camera. They stay hidden until Restore shows and plays them.
void CameraAgent_Z::CreateEffects(Game_Z& played) {
    constexpr s32 MaxEffects = 4;
    for (s32 i = 0; i < MaxEffects; ++i) {
        String_Z<16> effectName;
        effectName.Sprintf("FX_VP_%d", i);
        const Name_Z effect(effectName);
        // A missing effect is skipped and doesn't end the search: FX_VP_2 is still found when
        // there is no FX_VP_1.
        if (!gData.SystemDatas->GetObjectByName(effect, PARTICLES_Z).IsValid()) continue;
        const ParticlesAgent_ZHdl handle(
            played.CreateAgentForSystemObject(effect, Name_Z("ParticlesAgent_Z"), NodeFlag::Collides));
        ParticlesAgent_Z* agent = handle.Get();
        if (!agent) continue;
        effects.Add(handle);
        // Suspend comes before KeptBySuspend is set. FxSuspend keeps to the same order by clearing
        // that flag first.
        agent->Suspend();
        agent->EnableFlag(AgentFlag::KeptBySuspend | AgentFlag::StaysSuspended);
        if (World_Z* world = played.GetWorld().Get()) world->NoFrustrumClipping(agent->GetNode());
        if (Node_Z* node = agent->GetNode().Get()) node->Hide(false);
    }
}

void CameraAgent_Z::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    Agent_Z::UnRegisterFromGame(oldGame);
    if (Game_Z* game = oldGame.Get())
        for (const ParticlesAgent_ZHdl& effect : effects) game->DeleteAgentOfSystemObject(effect);
    // The handles are dropped even when the game is already gone, so that registering again starts
    // with an empty list.
    effects.Flush();
}

void CameraAgent_Z::Suspend() {
    if (HasFlag(AgentFlag::KeptBySuspend)) return;
    if (CameraEngine_Z* engine = camera.Get()) engine->Deactivate();
    FxSuspend(Visible::Hide);
    Deactivate();
}

void CameraAgent_Z::Restore() {
    if (HasFlag(AgentFlag::StaysSuspended)) return;
    if (CameraEngine_Z* engine = camera.Get()) engine->Activate();
    for (const ParticlesAgent_ZHdl& effect : effects) {
        ParticlesAgent_Z* agent = effect.Get();
        if (!agent) continue;
        agent->EnableFlag(AgentFlag::KeptBySuspend);
        // The flag has to go before the call of Restore: an agent that still has StaysSuspended is
        // meant to ignore it, as this class does above.
        agent->DisableFlag(AgentFlag::StaysSuspended);
        agent->Restore();
        agent->Resume();
        Node_Z* node = agent->GetNode().Get();
        if (!node) continue;
        // Hides the node in all four viewports, then shows it in the camera's own: for viewport 2,
        // bits 0 to 3 are set and bit 2 is cleared again. At -1 the shift would be undefined, so
        // the bits are left alone.
        if (ObjectDatas_Z* data = node->GetObjectDatas(); data && viewport >= 0) {
            data->EnableFlag(HiddenInAll);
            data->DisableFlag(u32(ObjectDataFlag::HiddenInViewport) << viewport);
        }
        node->UnHide(false);
    }
    Activate();
}

void CameraAgent_Z::Reset() {
    if (CameraEngine_Z* engine = camera.Get()) engine->Reset();
}

bool CameraAgent_Z::MarkHandles() {
    if (!Agent_Z::MarkHandles()) return false;
    for (const ParticlesAgent_ZHdl& effect : effects) gData.ClassMgr->MarkHandles(effect);
    gData.ClassMgr->MarkHandles(camera);
    return true;
}

void CameraAgent_Z::SetViewport(s32 index) {
    // The particles' viewport bits are not touched here; they follow the new index at the next
    // Restore.
    viewport = index;
    if (CameraEngine_Z* engine = camera.Get()) engine->SetViewport(index);
}

void CameraAgent_Z::SetLodMove(const LodMove_ZHdl& mover) {
    if (CameraEngine_Z* engine = camera.Get()) engine->SetLodMove(mover);
}

void CameraAgent_Z::InterpMessage(s32 id, f32 param) {
    if (CameraEngine_Z* engine = camera.Get()) engine->InterpMessage(id, param);
}

void CameraAgent_Z::CameraAgentSuspend() {
    // The message's parameter is the number of the viewport, sent as a float. If the sender is no
    // longer there, the camera is suspended all the same.
    if (!Message(msg_rtc_started) || TruncToS32(GetMessageParam()) != viewport) return;
    const auto* cutscene = AgentCast<RtcAgent_Z>(ABC_AgentHdl(GetMessageSender()).Get());
    if (cutscene && (cutscene->HasFlag(AgentFlag::KeepsCamera) || !cutscene->IsUnderWay())) return;
    Suspend();
}

// ---- The particles in front of the camera

void CameraAgent_Z::FxSuspend(Visible visible) {
    for (const ParticlesAgent_ZHdl& effect : effects) {
        ParticlesAgent_Z* agent = effect.Get();
        if (!agent) continue;
        agent->EnableFlag(AgentFlag::StaysSuspended);
        agent->DisableFlag(AgentFlag::KeptBySuspend);
        agent->Suspend();
        // With Visible::Keep the effect is suspended but its node isn't hidden.
        if (Node_Z* node = agent->GetNode().Get(); node && visible == Visible::Hide) node->Hide(false);
    }
}

void CameraAgent_Z::FxPause() {
    for (const ParticlesAgent_ZHdl& effect : effects)
        if (ParticlesAgent_Z* agent = effect.Get()) agent->Pause();
}

void CameraAgent_Z::FxResume() {
    for (const ParticlesAgent_ZHdl& effect : effects)
        if (ParticlesAgent_Z* agent = effect.Get()) agent->Resume();
}
