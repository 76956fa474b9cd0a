#include "RtcScriptAgent_G.h"
#include "AnimTools_G.h"
#include "CameraAgent_Z.h"
#include "CameraMove_G.h"
#include "ClassManager_Z.h"
#include "Console_Z.h"
#include "CreaturesMove_G.h"
#include "DVXGameMgr_G.h"
#include "GameManager_Z.h"
#include "GlobalInGameDatas_G.h"
#include "HitTests_G.h"
#include "LevelAgent_G.h"
#include "LevelData_G.h"
#include "LogicAgent_G.h"
#include "Message_G.h"
#include "MissionManager_G.h"
#include "Mission_Chase.h"
#include "MusicManager_G.h"
#include "NodeTools_G.h"
#include "Player_G.h"
#include "Renderer_Z.h"
#include "RtcScripted_G.h"
#include "ScreenFade_G.h"
#include "ScriptManager_G.h"
#include "SoundManager_Z.h"
#include "VibrationManager_C.h"
#include <algorithm>

namespace {

// The distance up to which the picture should be sharp. The renderer ignores it.
constexpr f32 DepthInCutscene = 60, DepthInGame = 50;

void BlurDistance() {
    gData.MainRdr->EnableEffectFlag(EffectFlag::DepthOfField);
    gData.MainRdr->SetDOF_Depth(DepthInCutscene);
}

/// Whether the cutscene's script fades the screen in before it fades it out.
bool FadesInByItself(const RtcPlayer_Z& cutscene) {
    using enum RtcFade;
    const auto first = [&](RtcFade fade) {
        Message_Z pattern;
        pattern.id = RtcMessage::Fade;
        pattern.value = u32(fade);
        RegMessage_Z found;
        const bool comes = cutscene.GetMsg(0, cutscene.GetMaxTime(), pattern, found);
        return comes ? found.time : cutscene.GetMaxTime() + 1;
    };
    return Min(first(FromBlack), first(FromBlackBetweenStrips)) <
           std::min({first(ToBlack), first(ToBlackBetweenStrips), first(ThroughBlack), cutscene.GetMaxTime() + 1});
}

/// Fades the screen in for a cutscene that doesn't do it itself, if the game has planned to fade it in: with
/// `fadeAfterRtc` or a queued console line. That fade could come too late, and nobody would see the cutscene.
void FadeInIfNeeded(GlobalInGameDatas_G& hud, const RtcPlayer_Z& cutscene) {
    hud.SetBlockFader(false);
    if (FadesInByItself(cutscene)) return;
    const bool isToFadeIn = LevelAgent().fadeAfterRtc || gData.Cons->IsCommand(Name_Z("StartFadeFromBlack"));
    if (isToFadeIn && hud.GetFadeState() == FADE::Black) hud.StartFadeFromBlack(UsualFadeTime);
}

/// Stops the music of a cutscene that is skipped or abandoned. After any other cutscene, the music can play to its end.
void EndTune() {
    if (MusicManager_G& music = MusicMgr(); music.IsPlayingRtcMusic()) music.SkipRtcMusic();
}

void HideSubtitle() {
    if (GlobalInGameDatas_G* hud = Hud()) hud->StopDialog();
}

void InitGameForRTC(const Game_ZHdl& game) {
    if (LogicAgent_G* logic = ScriptMgr().GetLogicAgent(game)) logic->FlushEveryMessage(msg_rtc_ended);
    BlurDistance();
    gData.MainRdr->DisableEffectFlag(EffectFlag::ScreenDistortion);
}

CreaturesMove_G* PlayerMover(const Game_Z& game, s32 slot) {
    const Player_G* player = AgentCast<Player_G>(game.GetPlayer(slot).Get());
    return player ? player->GetMover() : nullptr;
}

void StopActing(CreaturesMove_G* mover) {
    if (!mover->UpdateFastPtrs()) return;
    PST_TOOLS_StopAllAnims(mover);
    PST_TOOLS_SetAnim(mover, Anim::None);
}

void PauseCreature(const Node_Z& node, CreaturesMove_G& mover, bool pause) {
    RtcAgent_Z::ShowFinest(&node, pause);
    if (pause) return mover.StartMissionNonInteractiveState();
    StopActing(&mover);
    if (!node.HasFlag(NodeFlag::Hidden)) mover.StartMissionInteractiveState();
}

/// Whether the end of a cutscene leaves the player alone, because he is dying, or because he is off the ground and the
/// cutscene hasn't held him.
bool GoesOn(const CreaturesMove_G& mover, bool wasHeld) {
    // In these states, he counts as off the ground even if he touches it, such as the bottom of a pool.
    constexpr State Airborne[] = {State::FALL, State::DASHFALL, State::FLY, State::TELEPORTFALL, State::IMPACTWATER};
    const bool isInTheAir = !mover.IsOnGround() || mover.IsInState(SP_JUMP | SP_ONPOINTJUMP) ||
                            std::ranges::count(Airborne, mover.CurrentState) > 0;
    const bool waits = mover.CurrentState == State::WAITRTC || mover.CurrentState == State::DEATHEND;
    return IsDying(mover) || (!wasHeld && !waits && isInTheAir);
}

/// Whether the player's state goes on, because no other one has been requested.
bool KeepsState(const CreaturesMove_G& mover) { return mover.CurrentState == mover.RunningState; }

void PausePlayer(Player_G& player, bool pause, bool isHeld) {
    player.UnHideCreature();
    CreaturesMove_G* mover = player.GetMover();
    if (!mover) return;
    if (pause) {
        player.HidePlayerInterface();
        return mover->StartMissionNonInteractiveState();
    }
    player.ShowPlayerInterface();
    RtcAgent_Z::ShowFinest(player.GetNode().Get(), false);
    if (!isHeld || IsDying(*mover)) return;
    mover->StartMissionInteractiveState();
    if (!KeepsState(*mover)) StopActing(mover);
}

template <class Holds>
RtcScriptAgent_G* FindCutscene(Holds holds) {
    for (s32 i = 0; RtcScriptAgent_G* agent = ScriptMgr().GetRtcScriptAgent(i); ++i)
        if (holds(*agent)) return agent;
    return nullptr;
}

} // namespace

// ---- Which cutscenes are playing

RtcScriptAgent_G* RtcScriptAgent_G::GetPlaying() {
    return FindCutscene([](const RtcScriptAgent_G& agent) { return agent.phase == Phase::Playing; });
}

RtcScriptAgent_G* RtcScriptAgent_G::GetWaitingFor(const Node_ZHdl& actor) {
    return FindCutscene([&](const RtcScriptAgent_G& agent) {
        const RtcScriptCmd_Z* awaited = agent.GetCurrent(CMD_RTC_SCRIPT::WaitAnim);
        return agent.phase == Phase::Playing && awaited && awaited->first == actor;
    });
}

bool RtcScriptAgent_G::IsPlayingAMaxRtc() {
    return FindCutscene(
        [](const RtcScriptAgent_G& agent) { return agent.phase == Phase::Playing && agent.IsRtcMax(); });
}

bool RtcScriptAgent_G::IsPlayingANonInteractiveRtc() {
    return FindCutscene(
        [](const RtcScriptAgent_G& agent) { return agent.phase != Phase::Idle && agent.HoldsPlayers(); });
}

const RtcScriptAgent_G* RtcScriptAgent_G::GetOtherHolder() const {
    return FindCutscene([this](const RtcScriptAgent_G& agent) {
        return &agent != this && agent.phase != Phase::Idle && agent.HoldsPlayers();
    });
}

RtcScripted_G* RtcScriptAgent_G::GetScripted() const { return static_cast<RtcScripted_G*>(GetPlayer().Get()); }

const LevelRtc* RtcScriptAgent_G::GetListed() const {
    const LevelData_G* level = CurrentLevel();
    return level ? level->GetRtc(GetRtcName()) : nullptr;
}

static bool HasMessage(const RtcPlayer_Z* own, s32 id, f32 from) {
    Message_Z pattern;
    pattern.id = id;
    RegMessage_Z found;
    return own && own->GetMsg(from, own->GetMaxTime(), pattern, found);
}

bool RtcScriptAgent_G::IsRtcMax() const { return !HasMessage(GetScripted(), RtcMessage::EndOfScript, 0); }

bool RtcScriptAgent_G::HasSkipMessageFromNow() const {
    return HasMessage(GetScripted(), RtcMessage::SkippableUntil, GetCurTime());
}

// ---- Lifecycle

RtcScriptAgent_G::~RtcScriptAgent_G() {
    if (phase == Phase::Idle) return;
    IsPlayingRtc = IsRtcReallyStarted = false;
    if (HoldsPlayers() && gData.Cons) gData.Cons->Release(ConsoleFlag::WaitCutscene);
}

void RtcScriptAgent_G::Init() {
    RtcAgent_Z::Init();
    SetPlayer(RtcPlayer_ZHdl(gData.ClassMgr->NewObject(Name_Z("RtcScripted_G"), Name_Z("RtcScripted_G"))));
    if (RtcScripted_G* own = GetScripted()) own->Owner = Handle_Z<RtcScriptAgent_G>(GetHandle());
}

void RtcScriptAgent_G::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    RemoveAllParticles();
    RtcAgent_Z::UnRegisterFromGame(oldGame);
}

void RtcScriptAgent_G::Reset() {
    End();
    RtcAgent_Z::Reset();
}

void RtcScriptAgent_G::Shut() {
    ShutAtEnd = false;
    End();
    RtcAgent_Z::Shut();
}

// ---- Starting

void RtcScriptAgent_G::Start(s32 onViewport) {
    // Seconds. If a line is spoken in the first `FirstLines` seconds, the cutscene starts `TimeToReadThem` later, so
    // that the line can be loaded from the disc.
    constexpr f32 FirstLines = 2, TimeToReadThem = 0.4f;
    const Game_Z* game = GetGame().Get();
    if (!game || !GetScripted() || IsUnderWay()) return;
    Creatures_G::NoteHiddenBeforeRtc(GetPlaying() != nullptr);
    viewport = onViewport;
    IsPlayingRtc = true;
    phase = Phase::Preloading;
    hadViewport = game->IsActive();
    // Set this now: the game's camera reads it before the first lines have been loaded.
    if (GetRtc().IsValid() && GetRtc().Get()->cameraTracks.IsEmpty()) EnableFlag(AgentFlag::KeepsCamera);

    const LevelRtc* listed = GetListed();
    mode = listed ? listed->kind : LevelRtc::InGame;
    collectsSlowly = listed && listed->CheckHandles;

    gData.MainRdr->DisableEffectFlag(EffectFlag::RadialBlur);
    ScriptMgr().DeleteOmniForFX();
    BlurDistance();
    if (CameraMove_G* camera = CameraMove_G::Of(game)) camera->CAM_RTC_Reset();

    if (HoldsPlayers()) gData.Cons->EnableFlag(ConsoleFlag::WaitCutscene);
    for (s32 slot = 0; HoldsPlayers() && slot < game->GetNbPlayers(); ++slot)
        if (CreaturesMove_G* mover = PlayerMover(*game, slot)) mover->StartMissionNonInteractiveState();

    if (!GetScripted()->LoadDlg(GetRtc(), RtcAgent_ZHdl(GetHandle()), FirstLines)) return DelayedStart();
    ActivateBehavior(&RtcScriptAgent_G::RtcWaitPreLoad);
    ScriptMgr().SendTimed(msg_rtc_preloaded, this, TimeToReadThem);
}

void RtcScriptAgent_G::RtcWaitPreLoad() {
    if (!Message(msg_rtc_preloaded)) return;
    DeactivateBehavior(&RtcScriptAgent_G::RtcWaitPreLoad);
    if (phase == Phase::Preloading && GetGame().IsValid()) DelayedStart();
}

void RtcScriptAgent_G::DelayedStart() {
    constexpr f32 FirstStep = 0.001f;
    ScriptManager_G& scripts = ScriptMgr();
    Game_Z& game = *GetGame().Get();
    RtcScripted_G& own = *GetScripted();
    IsRtcReallyStarted = true;
    phase = Phase::Playing;

    // Prepare the game for the cutscene.
    if (HoldsPlayers()) gData.TimeFactor = 1;
    scripts.GetDVXGameMgr().SetFadeVolume(1);
    if (!hadViewport) gData.GameMgr->ActivateGame(gData.GameMgr->GetGameId(GetGame()));
    scripts.GetVibrationMgr().StopAllVibrations();
    const LevelRtc* listed = GetListed();
    scripts.GetMusicMgr().StartRtcMusic(listed ? listed->Tune.Get() : "");
    if (Player_G* player = scripts.GetMainPlayer()) player->StopLoopingSounds();
    InitGameForRTC(GetGame());
    if (!HasFlag(AgentFlag::CutsceneReady)) Bind(game);
    if (GlobalInGameDatas_G* hud = scripts.GetInGameDatas()) FadeInIfNeeded(*hud, own);
    ChooseCamera(game);

    // The first update reads the commands at time 0.
    commands.Empty();
    ActivateCategory(cat_running_rtc);
    own.Start(GetGame());
    own.Update(FirstStep);
    if (phase != Phase::Playing) return; // the cutscene has already ended

    if (HoldsPlayers()) PauseProtagonist(true);
    own.RemoveAllGotoPlayer();
    currentCommand = -1;
    isSkipping = false;
    scripts.GetMissionManager().RtcStarted(GetRtcName());
    InterpNextCommand(false);
}

void RtcScriptAgent_G::Bind(const Game_Z& game) {
    const World_Z* world = game.GetWorld().Get();
    const Node_ZHdl father =
        world && !dummyRtcStart.IsEmpty() ? world->GetNodeByName(Name_Z(dummyRtcStart)) : Node_ZHdl();
    dummyRtcStart.Empty();
    GetScripted()->InitRtc(game.GetWorld(), GetRtc(), RtcAgent_ZHdl(GetHandle()), father, viewport);
    EnableFlag(AgentFlag::CutsceneReady);
}

void RtcScriptAgent_G::ChooseCamera(Game_Z& game) {
    constexpr u32 PlaysAlong = 0x20; // marks a cutscene that leaves the player active; no code asks a cutscene for it
    // A script that holds the players and has an EndOfScript is always filmed by the game's camera.
    if (HoldsPlayers() ? !IsRtcMax() : !PlayerMover(game, 0)) return;
    if (mode == LevelRtc::PlayerActive) {
        EnableFlag(AgentFlag::KeepsCamera);
        game.RestoreVpCamera(viewport);
        EnableKind(PlaysAlong);
    } else if (!HasFlag(AgentFlag::KeepsCamera)) { // the cutscene has its own camera; its end restores the game's
        game.SuspendVpCamera(viewport);
    }
}

void RtcScriptAgent_G::PauseProtagonist(bool pause) {
    for (const Node_ZHdl& handle : std::span(slots).subspan(1)) {
        const Node_Z* node = handle.Get();
        const Creatures_G* creature = AgentOf<Creatures_G>(node);
        if (creature && !creature->IsPlayer() && creature->GetMover())
            PauseCreature(*node, *creature->GetMover(), pause);
    }

    Game_Z* game = GetGame().Get();
    if (!game || GetOtherHolder()) return;
    if (Player_G* player = AgentCast<Player_G>(game->GetPlayer(0).Get())) PausePlayer(*player, pause, HoldsPlayers());
}

// ---- The list

const RtcScriptCmd_Z* RtcScriptAgent_G::GetCurrent(CMD_RTC_SCRIPT type) const {
    const bool listed = u32(currentCommand) < u32(commands.GetSize());
    return listed && commands[currentCommand].type == type ? &commands[currentCommand] : nullptr;
}

void RtcScriptAgent_G::InterpNextCommand(bool toTheEnd) {
    if (phase == Phase::Idle || commands.IsEmpty()) return;
    if (GetCurrent(CMD_RTC_SCRIPT::PlayDialog)) HideSubtitle();
    while (++currentCommand < commands.GetSize()) {
        const RtcScriptCmd_Z command = commands[currentCommand];
        const bool goesOn = Run(command);
        if (toTheEnd) continue;
        if (command.type == CMD_RTC_SCRIPT::End) return End();
        if (isSkipping ? !goesOn : command.IsBlocking()) return;
    }
}

void RtcScriptAgent_G::CheckNextCommand() {
    if (FlushEveryMessage(msg_rtc_continue)) InterpNextCommand(false);
}

void RtcScriptAgent_G::CheckEndOfGoto() {
    RtcScripted_G* own = GetScripted();
    const RtcScriptCmd_Z* awaited = GetCurrent(CMD_RTC_SCRIPT::WaitGoto);
    // Skip messages about other actors, and old ones about this actor's last arrival.
    for (; own && awaited && Message(msg_rtc_goto_ended); FlushMessage(msg_rtc_goto_ended)) {
        const CreaturesMove_GHdl walker = own->GetGotoPlayer(TruncToS32(GetMessageParam()));
        if (!RtcScripted_G::HasArrived(walker) || walker.Get()->GetNode() != awaited->first) continue;
        walker.Get()->StartMissionNonInteractiveState();
        own->RemoveGotoPlayer(walker);
        DeactivateBehavior(&RtcScriptAgent_G::CheckEndOfGoto);
        return InterpNextCommand(false);
    }
}

// ---- Skipping

void RtcScriptAgent_G::CheckSkipText() {
    if (FlushEveryMessage(msg_rtc_skip_text)) SkipText();
}

void RtcScriptAgent_G::SkipText() {
    if (!GetCurrent(CMD_RTC_SCRIPT::SetText)) return;
    ScriptMgr().FlushTimedMessagesTo(this, msg_rtc_continue);
    FlushEveryMessage(msg_rtc_continue);
    InterpNextCommand(false);
}

void RtcScriptAgent_G::CheckSkipRtc() {
    if (FlushEveryMessage(msg_rtc_skip)) SkipRtc();
}

void RtcScriptAgent_G::SkipRtc() {
    const Game_Z* game = GetGame().Get();
    RtcScripted_G* own = GetScripted();
    if (!game || !own || game->GetNbPlayers() == 0 || phase != Phase::Playing || !isSkippable) return;
    own->EndPlayRtc();
    own->AfterInit();
    own->DeactivateRtc();
    isSkipping = true;
    if (CameraMove_G* camera = CameraMove_G::Of(game)) camera->SendCAMCommand(CameraCommand::Cut);
    gData.SoundMgr->StopStreamSound(nullptr);
    EndTune();
    if (Player_G* player = MainPlayer()) player->LatchButtons(); // otherwise the press would also make him jump
    FinishGotos();

    if (!commands.IsEmpty() && currentCommand < commands.GetSize()) {
        currentCommand = Max(currentCommand, 0);
        if (commands.Last().type != CMD_RTC_SCRIPT::End) {
            Run(commands[currentCommand]);
            InterpNextCommand(false);
        }
    }
    End();
}

/// If an actor is still on his way to a mark, puts him there at once, unless he has been placed somewhere else since.
void RtcScriptAgent_G::FinishGotos() {
    RtcScripted_G& own = *GetScripted();
    for (s32 i = 0; i < own.GetNbGotoPlayers(); ++i) {
        CreaturesMove_G* walker = own.GetGotoPlayer(i).Get();
        for (s32 earlier = Min(currentCommand, commands.GetSize()) - 1; walker && earlier >= 0; --earlier) {
            const RtcScriptCmd_Z& command = commands[earlier];
            if (command.first != walker->GetNode()) continue;
            if (command.type == CMD_RTC_SCRIPT::PosPerso) break;
            if (command.type != CMD_RTC_SCRIPT::Goto) continue;
            walker->StartMissionNonInteractiveState();
            DeactivateBehavior(&RtcScriptAgent_G::CheckEndOfGoto);
            Run(command);
            break;
        }
    }
    own.RemoveAllGotoPlayer();
}

// ---- Ending

void RtcScriptAgent_G::End() {
    if (phase == Phase::Idle || phase == Phase::Ending) return;
    const RtcScriptAgent_G* holder = GetOtherHolder();
    if (std::exchange(phase, Phase::Ending) == Phase::Playing) {
        if (currentCommand < commands.GetSize() - 1) InterpNextCommand(true);
        const bool keepsCamera = HasFlag(AgentFlag::KeepsCamera);
        if (holder && !holder->HasFlag(AgentFlag::KeepsCamera)) EnableFlag(AgentFlag::KeepsCamera);
        RtcAgent_Z::End();
        if (!keepsCamera) DisableFlag(AgentFlag::KeepsCamera);
        if (!holder) Creatures_G::HideAllCreaturesForRtc(false);
        PauseProtagonist(false);
    }
    StopPlaying();
    if (HoldsPlayers()) LogicAgent_G::SetPace();

    if (const Game_Z* game = GetGame().Get()) {
        if (!holder) ReleasePlayers(*game);
        if (!hadViewport) gData.GameMgr->DeactivateGame(gData.GameMgr->GetGameId(GetGame()));
        if (ShutAtEnd) PushShut(*game);
    }
    Missions().RtcShut(GetRtcName());
    if (!holder) LevelAgent().RtcShut();
}

void RtcScriptAgent_G::Abandon() {
    if (phase == Phase::Idle) return;
    StopPlaying();
    EndTune();
    if (GlobalInGameDatas_G* hud = Hud(); hud && hud->GetStripState() != STRIP::None) hud->StartStripOff(0, 0);
}

/// Stops the cutscene and removes its particles. Also ends the speech and releases the console, unless another cutscene
/// holds the players. Creatures, music and the black bars stay as they are.
void RtcScriptAgent_G::StopPlaying() {
    phase = Phase::Idle;
    commands.Empty();
    RemoveAllParticles();
    if (RtcScripted_G* own = GetScripted()) own->DeactivateRtc();
    if (!GetOtherHolder()) GiveBack();
    DeactivateAllBehaviors();
    FlushAllMessages(true);
}

void RtcScriptAgent_G::GiveBack() {
    IsPlayingRtc = IsRtcReallyStarted = false;
    gData.Cons->Release(ConsoleFlag::WaitCutscene);
    gData.Cons->DisableFlag(ConsoleFlag::WaitRtcEnd);
    ScriptMgr().DeleteOmniForFX();
    gData.SoundMgr->StopStreamSound(nullptr);
    HideSubtitle();
    if (Hud()) Hud()->OfferSkip(0);
    gData.MainRdr->SetDOF_Depth(DepthInGame);
    gData.MainRdr->DisableEffectFlag(EffectFlag::DepthOfField);
}

void RtcScriptAgent_G::ReleasePlayers(const Game_Z& game) const {
    Mission_Chase* chase = Missions().GetActive<Mission_Chase>();
    for (s32 slot = 0; slot < game.GetNbPlayers(); ++slot) {
        const bool isLeftAlone = chase ? std::exchange(chase->HeroDied, false) : mode == LevelRtc::PlayerActive;
        Player_G* player = AgentCast<Player_G>(game.GetPlayer(slot).Get());
        if (CreaturesMove_G* mover = player ? player->GetMover() : nullptr) {
            if (!IsShown(player)) player->UnHideCreature();            // the cutscene may have hidden him
            if (!player->IsIAControlled()) mover->ResetCommandStack(); // the orders end with the cutscene
            if (!isLeftAlone && !GoesOn(*mover, HoldsPlayers())) mover->StartMissionInteractiveState();
            // Some states last until their animation ends, or wait for its marks.
            if (KeepsState(*mover) && mover->UpdateFastPtrs()) ResumeAnim(mover);
        }
        if (CameraAgent_Z* camera = game.GetCameraAgent(slot).Get(); camera && !HasFlag(AgentFlag::KeepsCamera))
            camera->Reset();
    }
}

/// Queues two console lines ahead of all others: the first removes the cutscene (ShutRtc), and the second deletes the
/// objects that are no longer used.
void RtcScriptAgent_G::PushShut(const Game_Z& game) const {
    for (s32 slot = 0; slot < game.GetNbRtc(); ++slot) {
        if (game.GetRtc(slot).Get() != this) continue;
        PushLineFirst(collectsSlowly ? "AsynchCheckHandles" : "CheckHandles");
        PushLineFirst("ShutRtc %s %d", game.GetGameName(), slot + 1);
    }
}
