#include "Globals_Z.h"
#include "DataManager_Z.h"
#include "NetManager_Z.h"
#include "ProgramControl_Z.h"
#include <algorithm>

constinit Globals gData;

namespace {
/// The longest step of the game, in seconds. When a frame takes longer, the game slows down: with longer steps, fast
/// things would jump through walls.
constexpr f32 LongestStep = 1.0f / 15.0f;
constexpr f32 ShortestStep50Hz = 0.002f;
constexpr f32 ShortestStep60Hz = 1.0f / 600.0f;
} // namespace

void ProgramDefaultFlag() {
    constexpr u32 AllStages = 0xF;
    gData.MaterialStageFlags = AllStages;
    gData.ProgramFlags |= ProgramFlag::DebugMouseOff | ProgramFlag::Occluder | ProgramFlag::DoSkelDynamic;
}

static f32 ReadClock() {
    if (!gData.NetMgr) return GetAbsoluteTime();
    gData.NetMgr->FixNetTime();
    return gData.NetMgr->GetNetTime();
}

void Globals::InitTime() { LastClock = ReadClock(); }

f32 Globals::GetDeltaTime() {
    f32 now = ReadClock();
    f32 step;
    if (!BlockFrame && FixedStep != 0) {
        step = FixedStep * GetOneFrameTime();
        now = LastClock + step;
    } else {
        step = SecondsBetween(LastClock, now) * TimeFactor;
    }
    LastClock = now;
    return std::clamp(step, HasGameFlag(GameFlag::Timing50Hz) ? ShortestStep50Hz : ShortestStep60Hz, LongestStep);
}

void Globals::Minimize() {
    if (GCParticlesMgr) GCParticlesMgr->Minimize();
}
