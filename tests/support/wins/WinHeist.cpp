/*
 * Plays the heist by walking between two fixed spots in the hall and handing each station to its
 * own player.
 */
#include "WinHeist.h"
#include "ActiveMissions_G.h"
#include "ScriptManager_G.h"
#include "WinGallery.h"
#include "WinPanels.h"

// In the hall, before the two bays
constexpr Vec3f BeforeCat(4.35f, 0, -1.1f), BeforeGallery(0.7f, 0, -1.1f);

bool EnterHeist(LevelPlay& play, Hero& nib) {
    nib.SteerTo("MISSION_HEIST1");
    if (!play.Until(MenuPlayer::IsOpen)) return false;
    nib.LetGo();
    MenuPlayer menu(play);
    // Each menu must close before the next is awaited, or the old one would count as the new one.
    for (const char* answer : {"Yes", "Continue"})
        if (!menu.UntilOpen() || !menu.Choose(answer) || !play.Until([] { return !MenuPlayer::IsOpen(); }))
            return false;
    return play.Until(nib.Stands()) && IsMissionActive(MISSION_TYPE::HEIST);
}

bool WinHeistGallery(LevelPlay& play, Hero& nib) {
    return nib.WalkAlong({BeforeCat, BeforeGallery}) && WinGallery(play, nib);
}

// The heist must be won as soon as the panel is; there is no further wait.
bool WinHeistStrongbox(LevelPlay& play, Hero& nib) {
    return nib.WalkAlong({BeforeGallery, BeforeCat + Vec3f(0.6f, 0, 0)}) && WinControlPanel(play, nib) &&
           ScriptMgr().GetMission("STUDY", "MISSION_HEIST1")->IsWon();
}
