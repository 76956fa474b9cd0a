/*
 * Runs a table of checks after each frame and fails the test when one of them finds a fault for
 * too long. Each check answers a text, empty when all is well, and AfterFrame counts for how many
 * frames in a row it wasn't. The checks for deaths and for a stuck hero also keep counts of their
 * own between frames.
 */
#include "Watchman.h"
#include "CameraProbes.h"
#include "Console_Z.h"
#include "EditedCamera.h"
#include "InGamePlayer_G.h"
#include "LevelAgent_G.h"
#include "MenuPlayer.h"
#include "MissionManager_G.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "Renderer_Z.h"
#include "RtcScriptAgent_G.h"
#include "ScreenPlace.h"
#include "ScriptManager_G.h"
#include "States_G.h"
#include <gtest/gtest.h>

namespace {

bool IsHeroFree() { return MainPlayer() && MainPlayer()->GetMover() && !LevelAgent().PlayerInteractionsFreezed(); }

bool IsHeldByMission() {
    const MissionTemplate_G* mission = Missions().GetHighestPriorityMission();
    return mission && mission->HoldsHero();
}

// In these states a hero who stays in place despite a pushed stick is no fault.
bool HoldsOnToSomething(const PlayerMove_G& hero) {
    return hero.CurrentState == State::GRAB || hero.IsWallClimbing() || hero.IsOnBall() ||
           hero.IsInState(SP_ROPE | SP_POLE | SP_ONPOINTJUMP | SP_RAFT | SP_CONTROLPANEL | SP_USESTICK | SP_HIT);
}

bool IsWayBarred(PlayerMove_G& hero) {
    ColSphereResults walls;
    const auto isBarredAt = [&](f32 ahead) {
        return hero.DoesPositionCollide(hero.GetPos() + hero.LastCommand.WantedMove * ahead + VEC3F_UP * 0.05f, walls);
    };
    // Try two places. The farther one may be inside the wall, where it touches no surface.
    return isBarredAt(0.05f) || isBarredAt(0.1f);
}

} // namespace

// The position of a rule here is also its position in framesBroken. The two rules without patience
// do their own counting, so their first answer already fails the test.
const Watchman::Rule Watchman::Rules[] = {{&Watchman::FindWrongPage, 9},
                                          {&Watchman::FindLineThatWaits, 60}, // the longest film is over by then
                                          {&Watchman::FindDeathWithoutEnd, 0},
                                          {&Watchman::FindCameraElsewhere, 3},
                                          {&Watchman::FindStuckHero, 0}};

void Watchman::AfterFrame() {
    // Adds the zeros in the first frame and changes nothing later.
    framesBroken.resize(std::size(Rules));
    auto broken = framesBroken.begin();
    for (const Rule& rule : Rules) {
        // Only whether the text is empty matters for the count. It goes on when the fault passes
        // from one page to another, and the failure then names the latest.
        const std::string fault = (this->*rule.look)();
        *broken = fault.empty() ? 0 : *broken + 1;
        // The comparison is exact, so an unbroken fault is reported once and not in each further
        // frame. With a patience of 3 seconds at 60 frames a second, that is its frame 181.
        if (*broken++ == Play::FramesIn(rule.patience) + 1) ADD_FAILURE() << "A fault lasts too long: " << fault;
    }
}

/// Finds a page of the HUD that is missing or in the way. Checks only the pages that are listed here.
std::string Watchman::FindWrongPage() {
    const InGamePlayer_G* hud = IsHeroFree() ? MainPlayer()->GetPlayerHud() : nullptr;
    if (!hud || !hud->IsShown(InGamePlayer_G::InGame)) return "";
    const struct {
        const char* name;
        const InterfacePage& page;
    } pages[] = {{"life", hud->life},
                 {"tutorial", hud->tutorial},
                 {"collect", hud->collect},
                 {"time count", hud->timeCount},
                 {"colony", hud->colony},
                 {"dial", hud->pushButton},
                 {"dial's power", hud->pushButtonJauge},
                 {"container", hud->container},
                 {"heist", hud->heist},
                 {"gallery", hud->shootTarget},
                 {"strongbox", hud->controlPanel},
                 {"fuse board", hud->wireConnect},
                 {"race", hud->multiRaft}};
    for (const auto& [name, page] : pages) {
        const bool isWanted = page.NeedToBeDrawn();
        if (isWanted != page.needToBeDrawn || (!isWanted && page.IsVisible()))
            return std::string("the page of the ") + name + (isWanted ? " is missing" : " is in the way");
    }
    return "";
}

std::string Watchman::FindLineThatWaits() {
    const s32 waiting = gData.Cons->NbPushedCommand();
    return waiting > 0 && !MenuPlayer::IsOpen() ? std::to_string(waiting) + " console lines wait" : "";
}

std::string Watchman::FindDeathWithoutEnd() {
    constexpr s32 Bearable = 3;
    constexpr f32 Near = 0.5f;
    // Exchanged before the first return, so that the count of lives stays current even while there
    // is no hero.
    const s32 before = std::exchange(lives, ScriptMgr().PlayerSave.Lives);
    if (!MainPlayer() || !MainPlayer()->GetMover()) return "";
    const Vec3f place = MainPlayer()->GetMover()->GetPos();
    const bool hasMoved = (place - lastDeath).HGetNorm() > Near;
    // Comes before the count below: a free hero who gets away from the place of his last death
    // starts again at zero, and his next death is the first.
    if (hasMoved && IsHeroFree()) deathsInVain = 0;
    // Only a loss of exactly one life since the last frame is a death. Other changes, such as
    // lives gained, are ignored.
    if (lives != before - 1) return "";
    lastDeath = place;
    return ++deathsInVain >= Bearable ? "the hero dies again and again in the same place" : "";
}

/// Finds out whether the camera looks past the hero, or something hides him. Checks nothing during a menu or a
/// cutscene, in zones of the level with a camera of their own, and while a mission holds the hero.
std::string Watchman::FindCameraElsewhere() {
    if (!IsHeroFree() || IsHeldByMission() || MenuPlayer::IsOpen() || RtcScriptAgent_G::IsPlayingRtc) return "";
    // A negative viewport number falls back to the first viewport.
    const Viewport_Z& view = gData.MainRdr->GetViewport(Max(MainPlayer()->GetViewportId(), 0));
    World_Z* world = view.GetWorld().Get();
    const Node_Z* eye = view.GetCamera().Get();
    const Vec3f head = CAM_GetHeadPos(MainPlayer()->GetNode());
    if (!world || !eye || CAM_EditedCamera(*world, head)) return "";
    Vec2f at;
    f32 depth;
    // The picture spans 0 to 1 in both directions, so the smaller and the larger coordinate are
    // enough to test all four edges.
    const bool isInPicture = CAM_GetPosInView(&view, head, at, depth) && Min(at.x, at.y) >= 0 && Max(at.x, at.y) <= 1;
    if (!isInPicture) return "the camera looks past the hero";
    return CameraProbes(*world).IsBlocked(head, eye->GetWorldTranslation()) ? "something hides the hero" : "";
}

std::string Watchman::FindStuckHero() {
    constexpr f32 Near = 0.1f, Pushed = 0.5f, Patience = 10; // units; fraction of a full push; seconds
    PlayerMove_G* hero = IsHeroFree() && !MenuPlayer::IsOpen() ? MainPlayer()->GetPlayerMove() : nullptr;
    if (!hero) return "";
    // Measured from the last place that was noted, not from the last frame, so slow steps add up
    // until they count as a move.
    const bool hasMoved = (hero->GetPos() - lastMoved).GetNorm() > Near;
    const bool isPushed = hero->LastCommand.Stick.GetNorm() > Pushed;
    // Whatever explains why he stands still also starts the count again from here.
    if (hasMoved || IsHeldByMission() || HoldsOnToSomething(*hero) || (isPushed && IsWayBarred(*hero))) {
        lastMoved = hero->GetPos();
        framesInVain = 0;
    } else if (isPushed) {
        // A released stick neither adds to the count nor clears it, so separate pushes in the same
        // place add up.
        ++framesInVain;
    }
    // At 60 frames a second this takes more than 600 pushed frames.
    return framesInVain > Play::FramesIn(Patience) ? "the stick is pushed, and the hero stays where he is" : "";
}
