#include "LevelAgent_G.h"
#include "AutoCompletion_G.h"
#include "ClassManager_Z.h"
#include "Collision_Z.h"
#include "Console_Z.h"
#include "CutsceneLines_G.h"
#include "DVXGameMgr_G.h"
#include "DebugSwitches_G.h"
#include "GameLogicAgent_G.h"
#include "GameManager_Z.h"
#include "GlobalInGameDatas_G.h"
#include "IT_Condition.h"
#include "LevelData_G.h"
#include "LevelManipulator_G.h"
#include "Message_G.h"
#include "MissionManager_G.h"
#include "MissionTools_G.h"
#include "Movie_Z.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "ProgramControl_Z.h"
#include "RtcAgent_Z.h"
#include "RtcPlayer_Z.h"
#include "RtcScriptAgent_G.h"
#include "ScreenFade_G.h"
#include "ScriptManager_G.h"
#include "States_G.h"
#include <algorithm>

LevelAgent_G& LevelAgent() { return ScriptMgr().GetLevelAgent(); }

namespace {

constexpr char MenuLevelCode[] = "MENU02";
constexpr f32 SettleTime = 0.25f; ///< seconds after a level's start in which the player can't act
constexpr f32 FadeInTimeAfterRtc = 0.4f;

/// Holds the fade until the cutscene starts, or for `AtMost` seconds if it doesn't.
void BlockFadeForCutscene() {
    constexpr f32 AtMost = 5; // seconds
    GlobalInGameDatas_G* hud = Hud();
    GameLogicAgent_G* logic = ScriptMgr().GetGameLogicAgent();
    if (!hud || !logic) return;
    hud->SetBlockFader(true);
    logic->ActivateBehavior(&LogicAgent_G::BlockedFaderBhv);
    ScriptMgr().SendTimed(msg_unblock_fader, logic, AtMost);
}

/// Turns a hero who continues beside a wall, so that the camera has room behind him and he doesn't face the wall. If he
/// can't have both, the camera's room is more important.
Quat TurnedFromWall(const World_Z& world, const Vec3f& feet, const Quat& front) {
    constexpr f32 Breast = 0.1f, Room = 0.6f, Turns[] = {0, Pi / 2, -Pi / 2, Pi};
    constexpr ColMasks Sight{ColKind::Patches | ColKind::Walls | ColKind::Mesh | ColKind::Lod | ColKind::BoneBoxes |
                                 ColKind::BoneSpheres | PrimitiveFlag::StopsCamera,
                             0},
        Walls = Sight.Without(ColKind::Lod | ColKind::BoneBoxes | ColKind::BoneSpheres); // figures don't count as walls
    const auto isFree = [&](const Quat& rotation, const Vec3f& way, ColMasks what) {
        ColLineResult_Z hit;
        return !world.GetCollisionLines(Segment_Z::Along(feet + VEC3F_UP * Breast, rotation * way, Room), hit, what);
    };
    for (const bool seesHisWay : {true, false})
        for (const f32 turn : Turns)
            if (const Quat turned = front * Quat(turn, VEC3F_UP);
                isFree(turned, VEC3F_BACK, Sight) && (!seesHisWay || isFree(turned, VEC3F_FRONT, Walls)))
                return turned;
    return front;
}

/// Whether a cutscene keeps the player from acting. A cutscene does so as soon as it is loaded, even before it starts,
/// unless the level says that the player stays active in it.
bool DoesCutsceneHoldPlayer(const Game_Z& game) {
    const LevelData_G* level = CurrentLevel();
    for (s32 slot = 0; slot < game.GetNbRtc(); ++slot) {
        const RtcAgent_Z* agent = game.GetRtc(slot).Get();
        if (!agent || !agent->GetPlayer().IsValid()) continue;
        const LevelRtc* cutscene = level ? level->GetRtc(agent->GetRtcName()) : nullptr;
        if (!cutscene || cutscene->kind == LevelRtc::InGame) return true;
    }
    return false;
}

} // namespace

bool LevelAgent_G::WaitingLines::Add(const char* line) {
    String_Z<256>* place = std::ranges::find_if(lines, &String_Z<256>::IsEmpty);
    return place != std::end(lines) && place->StrCpy(line);
}

void LevelAgent_G::WaitingLines::PushAll() {
    for (String_Z<256>& line : lines) {
        if (!line.IsEmpty()) gData.Cons->PushCommand(line);
        line.Empty();
    }
}

void LevelAgent_G::Init() {
    Agent_Z::Init();
    manipulator = gData.ClassMgr->NewObject("LevelManipulator_G");
    if (!manipulator.IsValid()) FatalError("LevelManipulator_G");
    GetLevelManipulator().Activate();
}

LevelManipulator_G& LevelAgent_G::GetLevelManipulator() const {
    return *static_cast<LevelManipulator_G*>(manipulator.Get());
}

void LevelAgent_G::Reset() {
    fadeOnRegister = fadeAtActivation = false;
    wakingPlace.reset();
}

bool LevelAgent_G::MarkHandles() {
    if (!Agent_Z::MarkHandles()) return false;
    gData.ClassMgr->MarkHandles(manipulator);
    return true;
}

// ---- Leaving

void LevelAgent_G::SetNextLevel(s32 index, const char* cutscene) {
    nextLevel = index;
    nextRtc.StrCpy(cutscene);
}

void LevelAgent_G::SetLaunchRTC(const char* cutscene, const char* fatherDummy) {
    launchRtc.StrCpy(cutscene);
    launchRtcFather.StrCpy(fatherDummy);
}

void LevelAgent_G::LaunchCurrent(s32 index) {
    const LevelData_G* level = ScriptMgr().GetLevelData(index);
    if (!level) return;
    if (GlobalInGameDatas_G* hud = Hud()) hud->SetFadeHold(BaseInGameDatas_G::HoldForEver);
    PushLine("PlayLevel %s", level->BigFileName.Get());
}

bool LevelAgent_G::BackToMenu() { return ScriptMgr().PlayLevel(MenuLevelCode) && PushLine("UnPauseFade"); }

void LevelAgent_G::BhvToLevel() {
    if (Message(msg_launch_level)) LaunchCurrent(TruncToS32(GetMessageParam() + 0.5f));
}

void LevelAgent_G::BhvChangeLevel() {
    if (!Message(msg_change_level)) return;
    ProgramUnPause();
    if (const LevelData_G* level = ScriptMgr().GetLevelData(nextLevel))
        RunLine("PlayLevel %s %s NONE %s", level->BigFileName.Get(), characterName.Get(), nextRtc.Get());
    nextRtc.Empty();
}

void LevelAgent_G::BhvToMenu() {
    if (Message(msg_to_menu)) BackToMenu();
}

// ---- Events: a cutscene ends, a level starts

void LevelAgent_G::RtcShut() {
    if (pendingLaunch >= 0) LaunchCurrent(std::exchange(pendingLaunch, -1));
    const GlobalInGameDatas_G* hud = Hud();
    const bool isDark = hud && hud->GetFadeState() != FADE::None && hud->GetFadeState() != FADE::FromBlack;
    if (std::exchange(fadeAfterRtc, false) && isDark) FadeIn(FadeInTimeAfterRtc);
}

void LevelAgent_G::GameActivated() {
    if (!movie.IsEmpty()) RunLine("ChoosePlayMovie %s", movie.Get());
    movie.Empty();

    const LevelData_G* level = CurrentLevel();
    AutoCompletion_G::GetMemoryStats();
    timeInLevel = 0;

    if (level && !launchRtc.IsEmpty()) EXT_NoStackLoadAndPlayRtc(launchRtc, level->LevelName, launchRtcFather, true);
    // A player who comes from the menus must not see the level before its cutscene.
    if (fadeAtActivation && !launchRtc.IsEmpty() && !gDebug.CheatNoRtc) BlockFadeForCutscene();
    SetLaunchRTC(nullptr, nullptr);
    if (std::exchange(fadeAtActivation, false)) FadeIn(UsualFadeTime);
}

void LevelAgent_G::BeginInBlack() {
    BlackOut();
    fadeOnRegister = fadeAtActivation = false;
}

void LevelAgent_G::RegisterPlayer() {
    if (!keepBlackScreen && std::exchange(fadeOnRegister, false)) FadeIn(UsualFadeTime);
}

// ---- Where a saved game continues

void LevelAgent_G::WakeAt(const HeroPlace_G& place) {
    wakingPlace = place;
    CopyText(Game_Z::m_AddStartBaseName, place.startBase);
}

void LevelAgent_G::LetHimWake() {
    if (std::exchange(isLevelSet, true)) return; // set up already: the level's game was only deactivated for a while
    const Game_Z* game = gData.GameMgr->GetGame(0);
    const World_Z* world = game ? game->GetWorld().Get() : nullptr;
    Node_Z* root = world ? world->GetRoot().Get() : nullptr;
    const auto waking = std::exchange(wakingPlace, std::nullopt);
    if (!root) return;
    // Apply the level's conditions first: they may show or hide the ground on which he continues, for example a bridge.
    Conditions().CheckOneCondition({});
    root->Update();

    Player_G* hero = MainPlayer();
    if (PlayerMove_G* mover = hero ? hero->GetPlayerMove() : nullptr) {
        const bool isHere = waking && waking->level == ScriptMgr().GetLevelDataId(CurrentLevel());
        if (const auto feet = isHere ? mover->FindFirmPlace(waking->position) : std::nullopt) {
            mover->PutAt(*feet, TurnedFromWall(*world, *feet, waking->rotation));
            mover->Stealth.StartGraceTime();
            ResetHeroCamera();
            wakesWhereHeWas = true;
        }
        hero->SetLastCheckPointPosAndRot(mover->GetPos(), mover->GetRot());
        Profile().NoteFirmPlace(mover->GetPos(), mover->GetRot());
    }

    for (s32 slot = 0; slot < game->GetNbPlayers(); ++slot)
        if (LodMove_Z* mover = game->GetPlayerMove(slot).Get()) mover->UpdateCollisionVolume(*world);
    wakesWhereHeWas = false;
}

void LevelAgent_G::AddTime(f32 dt) {
    if (!ScriptMgr().IsPaused()) timeInLevel += dt;
    ClearForgottenBlack(dt);
}

/// Fades in a screen that has stayed black for too long. A heist leaves it black for the chase that follows, but not
/// every disc has such a chase.
void LevelAgent_G::ClearForgottenBlack(f32 dt) {
    constexpr f32 Patience = 2;
    const GlobalInGameDatas_G* hud = Hud();
    const bool isForgotten = keepBlackScreen && hud && hud->GetFadeState() == FADE::Black && MainPlayer() &&
                             gData.Cons->NbPushedCommand() == 0 && !ScriptMgr().IsPaused() &&
                             !gData.MovieMgr->IsPlaying() && !RtcScriptAgent_G::IsPlayingRtc;
    timeInBlack = isForgotten ? timeInBlack + dt : 0;
    if (timeInBlack < Patience) return;
    keepBlackScreen = false;
    FadeIn(UsualFadeTime);
}

bool LevelAgent_G::PlayerInteractionsFreezed() const {
    const Game_Z* game = gData.GameMgr->GetGame(0);
    if (!game || timeInLevel < SettleTime || Missions().AreInteractionsFrozen() || ScriptMgr().IsPaused()) return true;
    const Player_G* player = MainPlayer();
    if (!player || gData.MovieMgr->IsPlaying() || player->IsInState(SP_NOCONTROL)) return true;
    const GlobalInGameDatas_G* hud = Hud();
    if (hud && !keepBlackScreen && (hud->GetFadeState() != FADE::None || hud->GetFadeHold() > 0)) return true;
    if (hud && hud->GetStripState() != STRIP::None) return true;
    return gData.ClassMgr->IsAsynchChecking() || DoesCutsceneHoldPlayer(*game);
}
