/*
 * Watches the movie and stream managers for disc errors. Draw works as a small state machine on
 * nextTry: negative while all is well, 0 when a try is due, above 0 while it counts down. The mute
 * state and the pause found at the first error are put back at the end.
 */
#include "PermanentDraw.h"
#include "DrawInfo_Z.h"
#include "GameTitle.h"
#include "Globals_Z.h"
#include "Language_Z.h"
#include "Movie_Z.h"
#include "ProgramControl_Z.h"
#include "Renderer_Z.h"
#include "SoundManager_Z.h"
#include "StreamManager_Z.h"

void PermanentDraw::Init() {
    ManipulatorDraw_Z::Init();
    SetGroup(GroupOverlay);
    VpRegister(Renderer_Z::FullScreen);
}

void PermanentDraw::Draw(const DrawInfo_Z& info) {
    constexpr f32 BetweenTries = 1; // seconds
    DiscState_Z error = gData.MovieMgr->GetLastError();
    if (error == DiscOk) error = gData.StreamMgr->GetError();

    if (nextTry == NoError) {
        if (error == DiscOk) return;
        savedMuteState = gData.SoundMgr->GetMuteState();
        wasPaused = ProgramPause();
        gData.SoundMgr->SetMuteState(MuteMask::All);
        // With 0, the first try follows in this same call. After it, recovery is noticed only once
        // the second has run down.
        nextTry = 0;
    }
    if (nextTry > 0) {
        nextTry = Max(nextTry - info.dt, 0.0f);
    } else if (error == DiscOk) {
        gData.SoundMgr->SetMuteState(savedMuteState);
        // A program that was paused before the error stays paused.
        if (!wasPaused) ProgramUnPause();
        nextTry = NoError;
    } else {
        if (!gData.StreamMgr->IsRetrying()) gData.StreamMgr->Retry();
        gData.MovieMgr->Retry();
        nextTry = BetweenTries;
    }
    if (error != DiscOk) DrawError(error);
}

void PermanentDraw::DrawError(DiscState_Z error) const {
    constexpr Vec2f Corner(80, 200);
    constexpr f32 Depth = 0.01f, Size = 1.5f;
    char text[256];
    FormatText(text, sizeof text, GetStringTabError(LanguageEnum_Z(GetLanguage(false)), error), GameTitle);
    gData.MainRdr->DrawString(Corner, text, Color(1, 1, 1, 1), Depth, Size);
}
