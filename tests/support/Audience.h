/// Conditions for Play::Until about what the player sees of a cutscene.
#pragma once

#include "CameraMove_G.h"
#include "Console_Z.h"
#include "GlobalInGameDatas_G.h"
#include "NibPlay.h"
#include "Renderer_Z.h"
#include "Restage.h"
#include "RtcScriptAgent_G.h"
#include "ScriptManager_G.h"

inline bool Runs() { return RtcScriptAgent_G::IsRtcReallyStarted; }
inline bool IsOver() { return !RtcScriptAgent_G::IsPlayingRtc; }
inline auto Shows(const char* name) {
    return [=] { return Runs() && RtcScriptAgent_G::GetPlaying()->GetRtcName() == Name_Z(name); };
}
inline auto Says(const char* words) {
    return [=] { return Hud()->GetSubtitle() && std::strstr(Hud()->GetSubtitle(), words); };
}

/// Expects that the screen, the camera, the console and the controller belong to the player again.
inline void ExpectHandedBack(Play& play, Hero& nib) {
    nib.LetGo();
    ASSERT_TRUE(play.Until(nib.Stands())) << nib;
    EXPECT_TRUE(play.Until([] { return Hud()->GetStripState() == STRIP::None; }, Play::FramesIn(1.2f)));
    EXPECT_EQ(Hud()->GetFadeState(), FADE::None);
    EXPECT_EQ(Hud()->GetSubtitle(), nullptr);
    EXPECT_EQ(ScriptMgr().GetRtcScriptAgent(), nullptr);
    EXPECT_FALSE(gData.Cons->IsFlagEnable(ConsoleFlag::Wait));
    const Game_Z* game = nib.Agent().GetGame().Get();
    EXPECT_EQ(CameraMove_G::Of(game)->GetMode(), CameraCommand::BackToGame);
    EXPECT_EQ(gData.MainRdr->GetViewport(0).GetCamera(), game->GetCameraNode(0));
    play.Frames(5); // after a skipped cutscene, buttons do nothing for a few frames
    nib.Press(Pad::A);
    EXPECT_TRUE(play.Until(nib.IsIn(State::JUMP), 10)) << nib;
}
