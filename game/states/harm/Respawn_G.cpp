// How the hero disappears, and comes back at his checkpoint. A death costs one life: at the end of the death cutscene,
// or at once in a level that has no place to play this cutscene.
#include "ActiveMissions_G.h"
#include "CameraAgent_Z.h"
#include "ClassManager_Z.h"
#include "Console_Z.h"
#include "CutsceneLines_G.h"
#include "Game_Z.h"
#include "GlobalInGameDatas_G.h"
#include "IT_COLLECT_G.h"
#include "IT_Condition.h"
#include "LevelAgent_G.h"
#include "LevelData_G.h"
#include "MissionManager_G.h"
#include "MissionTools_G.h"
#include "MusicManager_G.h"
#include "PlayerMove_G.h"
#include "PlayerQueries_G.h"
#include "Player_G.h"
#include "RtcScriptAgent_G.h"
#include "ScriptManager_G.h"
#include "SoundManager_Z.h"
#include "StateTools_G.h"

namespace {

constexpr const char* DeathStage = "RTC_DEATH";
// Seconds after the screen has begun to fade out: until it is black, and until the next state begins.
constexpr f32 FadeOutTime = 0.5f, GoneTime = 1;

/// Puts the collectables that are flying to the hero back at their places.
void StopCollecting(PlayerMove_G* c) {
    if (Player_G* player = AgentCast<Player_G>(c->Agent)) IT_COLLECT_G::ResetAllGotoPlayer(*player);
}

void LoseLife() {
    ScriptMgr().PlayerSave.DecreaseLife(1);
    Missions().PlayerLifeDecreased();
}

void TellConditions() { Conditions().CheckOneCondition({.event = ConditionEvent::PlayerDied}); }

/// Puts the hero back at his checkpoint. `StateFlag`: this has been done.
void PutBack(PlayerMove_G* c) {
    c->StateFlag = true;
    c->SetMyFuturePosAndRotToCheckPoint();
    c->SetTotalSpeed(VEC3F_NULL);
    const Game_Z* game = c->Agent->GetGame().Get();
    if (CameraAgent_Z* camera = game ? game->GetCameraAgent(c->GetPlayerId()).Get() : nullptr) camera->Reset();
    TellConditions();
    PST_TOOLS_SetAnim(c, Anim::Idle);
    FadeInAfterRespawn(c);
    Missions().PlayerDied(*c->Agent);
}

bool IsFading() {
    const GlobalInGameDatas_G* hud = Hud();
    return hud && hud->GetFadeState() != FADE::None && hud->GetFadeState() != FADE::Black &&
           hud->GetFadeState() != FADE::White;
}

bool CanStageDeath(const PlayerMove_G* c) {
    const World_Z* world = c->GetWorld();
    Node_Z* stage = world ? world->GetNodeByName(Name_Z(DeathStage)).Get() : nullptr;
    return stage && stage->GetByName(Name_Z("PERSO_POS"), false).IsValid() && GetPlayerCamera() && CurrentLevel();
}

const char* DeathCutscene(DeathCause cause) {
    switch (IsMissionActive(MISSION_TYPE::CHASE) ? DeathCause::CaughtByHuman : cause) {
    case DeathCause::Drowned: return "DTH_DROW";
    case DeathCause::CaughtByHuman: return "DTH_HUMA";
    case DeathCause::CaughtByDog: return "DTH_DOG";
    case DeathCause::Fall: return "DTH_FALL";
    case DeathCause::LongFall: return "DTH_LONG";
    default: return "DTH_HEAL";
    }
}

void PlayDeath(const PlayerMove_G* c) {
    gData.SoundMgr->SetMuteState(MuteMask::OneShots | MuteMask::Loops);
    MusicMgr().SetMusicZone(0);
    LevelAgent().fadeAfterRtc = false;
    if (const LevelData_G* level = CurrentLevel())
        EXT_NoStackLoadAndPlayRtc(DeathCutscene(c->DeathCause), level->LevelName.Get(), DeathStage);
}

/// Fades the screen out. A hero who has died cries out now, because the sounds fade out together with the screen.
void LeaveSight(PlayerMove_G* c) {
    FadeOutToRespawn(c, FadeOutTime);
    if (IsHeroDead()) PlaySound(c, Sound::Dying);
}

bool CheckGone(PlayerMove_G* c) {
    return c->TimeInState > GoneTime && c->Request(IsHeroDead() ? State::DEATHBLUR : State::CHECKPOINT);
}

} // namespace

bool PST_Func_TeleportFall(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) {
        SendLoadHome(c);
        // A cutscene that interrupts his fall could leave him at the bottom, so put him back now. If it has already
        // placed him somewhere else, he has no speed, and stays there.
        const bool isInterrupted = c->CurrentState == State::WAITRTC || c->CurrentState == State::INIT;
        if (isInterrupted && c->TotalSpeed != VEC3F_NULL && !Missions().CancelCheckPoint(*c->Agent)) PutBack(c);
        return false;
    }
    if (c->StateEntered) {
        NoteSetback(Setback::Skill);
        PST_TOOLS_InitNormalState(c);
        c->SetFireRunTime(0);
        LeaveSight(c);
        c->DisableFlag(MoverFlag::Clinging);
        if (c->HasEvent(CreatureEvent::FallsFromJump)) PST_TOOLS_SetAnim(c, Anim::TeleportFall);
        c->EventFlags &= ~CreatureEvent::FallsFromJump;
    }
    PST_TOOLS_UpdateJumpSpeed(c, dt);
    PST_TOOLS_ManageEffects(c, dt);
    return CheckGone(c);
}

bool PST_Func_Drown(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) {
        c->GroundFlags = 0;
        return false;
    }
    if (c->StateEntered) {
        Hurt(c, DamageByDifficulty(UsualDamage));
        c->DeathCause = DeathCause::Drowned;
        NoteSetback(Setback::Skill);
        PST_TOOLS_InitNormalState(c);
        LeaveSight(c);
        PlayEffect(c, Name_Z("Fx_plonge"));
    }
    c->SetTotalSpeed(VEC3F_NULL);
    if (!CheckGone(c)) return false;
    StopCollecting(c);
    return true;
}

bool PST_Func_CheckPoint(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    constexpr f32 ToBlack = 0.3f; // seconds until the screen is black
    bool& isBack = c->StateFlag;
    if (c->StateLeaving) {
        if (!isBack) PutBack(c);
        c->GroundFlags = 0;
        Missions().DeathRTCWillEnd();
        return false;
    }
    if (c->StateEntered) {
        DropLoad(c);
        // Some missions put the hero back themselves (CancelCheckPoint). After a teleport, they don't.
        isBack = !std::exchange(c->Agent->TeleportPending, false) && Missions().CancelCheckPoint(*c->Agent);
        if (isBack) return c->Request(State::WAIT);
        c->down = VEC3F_DOWN;
        FadeOutToRespawn(c, ToBlack);
        c->SetTotalSpeed({c->TotalSpeed.x, 0, c->TotalSpeed.z});
        c->DisableFlag(MoverFlag::Clinging);
        c->Stealth.ForgetSeen();
        c->Stealth.FlushOnSight();
        if (Player_G* first = MainPlayer()) first->UpdateNeedToBeDrawn();
    }
    if (!isBack && c->TimeInState >= ToBlack) {
        StopCollecting(c);
        PutBack(c);
    }
    return isBack && !IsFading() && c->Request(State::WAIT);
}

bool PST_Func_DeathBlur(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    constexpr f32 ToBlack = 1; // seconds until the screen is black
    bool& isFadingOut = c->StateFlag;
    if (c->StateLeaving) {
        TellConditions();
        LevelAgent().fadeAfterRtc = false;
        c->DialogToPlay = {};
        c->DialogDelay = c->DialogCooldown = 0;
        return false;
    }
    if (c->StateEntered) {
        isFadingOut = false;
        if (!c->Respawning) PlaySound(c, Sound::Dying);
        c->StopLastDialog();
    }
    c->SetTotalSpeed(VEC3F_NULL);
    if (!isFadingOut) {
        Missions().DeathRTCWillStart();
        if (RtcScriptAgent_G::IsPlayingRtc) return false;
        isFadingOut = true;
        c->TimeInState = 0;
        StopCollecting(c);
        FadeOut(ToBlack);
        if (!CanStageDeath(c)) {
            LoseLife();
            return c->Request(State::CHECKPOINT);
        }
    }
    if (c->TimeInState <= ToBlack) return false;
    PlayDeath(c);
    return c->Request(State::DEATHEND);
}

bool PST_Func_DeathEnd(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    constexpr f32 CutsceneBeginsWithin = 0.5f; // seconds
    if (c->StateLeaving) {
        Missions().DeathRTCWillEnd();
        RunLine("PlayLevelMUSIC");
        gData.SoundMgr->SetMuteState(0);
        LoseLife();
        return false;
    }
    // The state's time doesn't run while the cutscene is being loaded.
    if (gData.ClassMgr->IsBigFileOpened() || gData.Cons->NbPushedCommand() > 0) c->TimeInState = 0;
    c->SetTotalSpeed(VEC3F_NULL);
    return c->TimeInState > CutsceneBeginsWithin && !RtcScriptAgent_G::IsPlayingRtc && c->Request(State::CHECKPOINT);
}
