#include "RtcScriptCmd_Z.h"
#include "Anim_G.h"
#include "Animation_Z.h"
#include "CameraMove_G.h"
#include "CameraProbes.h"
#include "Console_Z.h"
#include "CreaturesMove_G.h"
#include "DVXGameMgr_G.h"
#include "Game_Z.h"
#include "GlobalInGameDatas_G.h"
#include "Language_Z.h"
#include "Message_G.h"
#include "MissionTools_G.h"
#include "NodeTools_G.h"
#include "PaddleChecker_G.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "Renderer_Z.h"
#include "RtcScriptAgent_G.h"
#include "RtcScripted_G.h"
#include "ScreenFade_G.h"
#include "ScriptManager_G.h"
#include "SoundManager_Z.h"
#include "SpokenLine_G.h"
#include "VibrationManager_C.h"

namespace {

using Command = const RtcScriptCmd_Z&;
using Cutscene = RtcScriptAgent_G&;

template <class Agent>
Agent* ActorOf(Command command) {
    return AgentOf<Agent>(command.first.Get());
}

CreaturesMove_G* MoverOf(Command command) {
    const Creatures_G* creature = ActorOf<Creatures_G>(command);
    CreaturesMove_G* mover = creature ? creature->GetMover() : nullptr;
    return mover && mover->UpdateFastPtrs() ? mover : nullptr;
}

CameraMove_G* CameraOf(Cutscene agent) { return CameraMove_G::Of(agent.GetGame().Get()); }
bool IsAwaited(Command command) { return command.type != CMD_RTC_SCRIPT::Immediate; }
void GoOnAfter(Cutscene agent, f32 seconds) { ScriptMgr().SendTimed(msg_rtc_continue, &agent, seconds); }

bool CF_Void(Command, Cutscene, bool) { return true; }

// ---- Nodes

bool CF_HideNode(Command command, Cutscene, bool) {
    if (Creatures_G* creature = ActorOf<Creatures_G>(command)) {
        creature->HideCreature();
    } else if (Node_Z* node = command.first.Get()) {
        if (Agent_Z* actor = node->GetAgent().Get()) actor->DisableFlag(AgentFlag::KeptBySuspend);
        node->Hide(true);
    }
    return true;
}

bool CF_UnHideNode(Command command, Cutscene, bool) {
    if (Creatures_G* creature = ActorOf<Creatures_G>(command)) {
        creature->UnHideCreature();
    } else if (Node_Z* node = command.first.Get()) {
        if (Agent_Z* actor = node->GetAgent().Get()) actor->Restore();
        ShowBelow(node);
    }
    return true;
}

bool CF_UnHideAllCreatures(Command, Cutscene, bool) {
    // Show also those that were hidden before the cutscene.
    for (const Creatures_G* creature : Creatures_G::instances)
        if (Node_Z* body = creature->GetNode().Get(); body && !creature->IsPlayer()) body->UnHide(false);
    return true;
}

bool CF_StartKeyFrame(Command command, Cutscene, bool) {
    StartAnimationOf(command.first.Get());
    return true;
}

// ---- The camera

bool Film(Cutscene agent, CameraCommand order, const CAM_COMMUNICATION* with = nullptr) {
    if (CameraMove_G* camera = CameraOf(agent)) camera->SendCAMCommand(order, with);
    return true;
}

bool Frame(Cutscene agent, CameraCommand order, Command command, s32 size) {
    const CAM_COMMUNICATION with{.Focus = command.first, .TalkingTo = command.second, .ShotSize = size};
    return !command.first.IsValid() || Film(agent, order, &with);
}

template <CameraCommand Order>
bool FrameAtSize(Command command, Cutscene agent, bool) {
    return Frame(agent, Order, command, TruncToS32(command.value));
}

constexpr auto CF_SetCameraDialog = FrameAtSize<CameraCommand::Dialog>;
constexpr auto CF_SetCameraFocus = FrameAtSize<CameraCommand::Focus>;
constexpr auto CF_SetCameraTravelling = FrameAtSize<CameraCommand::Travelling>;

bool CF_SetCameraForced(Command command, Cutscene agent, bool) {
    return Frame(agent, CameraCommand::Forced, command, 1);
}

bool CF_SetCameraGame(Command command, Cutscene agent, bool) {
    const CAM_COMMUNICATION with{.TalkingTo = command.first,
                                 .ShotSize = command.value > 0 ? TruncToS32(command.value) : 1};
    return Film(agent, CameraCommand::BackToGame, &with);
}

bool CF_CameraCut(Command, Cutscene agent, bool) { return Film(agent, CameraCommand::Cut); }
bool CF_CameraSmooth(Command, Cutscene agent, bool skipping) { return skipping || Film(agent, CameraCommand::Smooth); }

// ---- Acting

bool CF_OrientNodes(Command command, Cutscene agent, bool) {
    CreaturesMove_G* mover = MoverOf(command);
    if (!mover) return true;
    if (const CameraMove_G* camera = command.text ? CameraOf(agent) : nullptr)
        mover->SetPositionToFace(camera->GetEye());
    else if (const Node_Z* other = command.second.Get())
        mover->SetPositionToFace(other->GetWorldTranslation());
    return true;
}

bool CF_PlayAnim(Command command, Cutscene agent, bool skipping) {
    AnimatedAgent_Z* actor = ActorOf<AnimatedAgent_Z>(command);
    if (!actor) return true;
    if (skipping)
        actor->SetAnim(Anim::None, 0);
    else
        actor->SetSeq(
            {.animation = agent.GetAnimation(TruncToS32(command.value)), .blendDuration = agent.AnimSmoothing}, 0);
    return true;
}

/// Continues the script, because the actor doesn't exist.
bool DontWait(Cutscene agent) {
    ScriptMgr().Send(msg_rtc_continue, &agent);
    return true;
}

bool CF_WaitAnim_B(Command command, Cutscene agent, bool skipping) {
    if (skipping) return CF_PlayAnim(command, agent, true);
    AnimatedAgent_Z* actor = ActorOf<AnimatedAgent_Z>(command);
    if (!actor) return DontWait(agent);
    const Animation_ZHdl animation = agent.GetAnimation(TruncToS32(command.value));
    Creatures_G* creature = AgentCast<Creatures_G>(actor);
    if (creature)
        creature->ActivateBehavior(&Creatures_G::CheckRtcScriptMessage);
    else // other actors send no message at the animation's end, so wait for as long as it lasts
        GoOnAfter(agent, animation.IsValid() ? animation.Get()->GetDuration() : 0);
    actor->SetAnimHdlAndMsg(animation, creature ? msg_rtc_continue : 0, 0, 0);
    return true;
}

bool CF_ChangeSmoothAnim(Command command, Cutscene agent, bool) {
    agent.AnimSmoothing = command.value < 0 ? RtcScriptAgent_G::UsualSmoothing : command.value;
    return true;
}

/// Call this before moving a creature to another place. If the cutscene hasn't held the player, he may hang from
/// something or ride on it, which would take him back.
void LetGo(CreaturesMove_G& mover) {
    PlayerMove_G* player = mover.AsPlayer();
    // The state CHECKPOINT would still take him to his checkpoint. `StateFlag` tells it that he is back already.
    if (player && player->RunningState == State::CHECKPOINT) player->StateFlag = true;
    if (!player || player->IsOnGround() || player->IsInState(SP_CONTROLPANEL)) return;
    if (!RtcScriptAgent_G::IsPlayingANonInteractiveRtc())
        player->PutAt(player->GetPos(), player->Node->GetWorldRotation());
}

bool CF_Goto(Command command, Cutscene agent, bool skipping) {
    constexpr f32 NearEnough = 0.5f, ForEver = 1e12f;
    CreaturesMove_G* mover = MoverOf(command);
    const Node_Z* mark = command.second.Get();
    if (!mover || !mark) return true;
    if (skipping) {
        LetGo(*mover);
        mover->SetMyPos(mark->GetWorldTranslation());
        ScriptMgr().Send(msg_rtc_continue, &agent);
        return false;
    }
    agent.GetScripted()->AddGotoPlayer(CreaturesMove_GHdl(mover->GetHandle()));
    mover->SetCurrentState(State::INIT);
    mover->PCom_GOTOABSPOS(true, mark->GetWorldTranslation(), command.value, NearEnough);
    mover->PCom_WAITFOR(false, ForEver);
    return true;
}

bool CF_WaitGoto_B(Command command, Cutscene agent, bool skipping) {
    const CreaturesMove_G* mover = MoverOf(command);
    if (skipping) return true;
    if (!mover) return DontWait(agent);
    agent.GetScripted()->AddGotoPlayer(CreaturesMove_GHdl(mover->GetHandle()));
    agent.ActivateBehavior(&RtcScriptAgent_G::CheckEndOfGoto);
    return true;
}

Vec3f GroundAt(const World_Z* world, Vec3f position) {
    constexpr f32 Above = 0.3f, Below = 4;
    ColLineResult_Z hit;
    if (world && world->GetCollisionLines(Segment_Z(position + VEC3F_UP * Above, position + VEC3F_DOWN * Below), hit,
                                          CameraQuery))
        position.y = hit.Point.y;
    return position;
}

void PutOnMark(Node_Z& node, CreaturesMove_G* mover, const Node_Z& mark) {
    constexpr f32 RoomForPlayer = 10;
    const World_Z* world = node.GetWorld();
    const Vec3f position = GroundAt(world, mark.GetWorldTranslation());
    if (!mover) {
        node.SetFromWorldTransRot(position, mark.GetWorldRotation());
        node.Changed();
        node.Update();
        return;
    }
    LetGo(*mover);
    mover->ClearPositionToFace();
    mover->WatchTotalSpeed = VEC3F_NULL; // otherwise the actor turns back to where he last went
    mover->SetMyPosAndRot(position, mark.GetWorldRotation());
    mover->SetTotalSpeed(VEC3F_NULL); // otherwise a jump would go on
    if (world) mover->UpdateCollisionVolume(*world);
    if (mover->AsPlayer()) Creatures_G::SetPointToAvoid(position, RoomForPlayer);
}

/// Places an actor at a mark.
bool CF_PosPerso(Command command, Cutscene agent, bool) {
    Node_Z* node = command.first.Get();
    Game_Z* game = agent.GetGame().Get();
    if (!node || !game) return true;
    if (!node->GetAgent().IsValid()) {
        const bool isBorn = game->CreateAgentForNode(node, Name_Z("Creatures_G"));
        node->UnHide(false);
        if (!isBorn) return true;
        node->GetAgent().Get()->RegisterWithGame(agent.GetGame());
    }
    if (const Node_Z* mark = command.second.Get()) PutOnMark(*node, MoverOf(command), *mark);
    // If this command isn't in the script's list, that list stops waiting and goes on.
    if (!IsAwaited(command)) ScriptMgr().Send(msg_rtc_continue, &agent);
    return true;
}

bool CF_PosVehicule_B(Command, Cutscene, bool) { return false; }

// ---- Waiting and talking

bool CF_Wait_B(Command command, Cutscene agent, bool skipping) {
    if (!skipping) GoOnAfter(agent, command.value);
    return true;
}

bool CF_SetText_B(Command command, Cutscene agent, bool skipping) {
    constexpr f32 UntilSkipped = 60, Early = 0.025f;
    if (!skipping && command.value < UntilSkipped) GoOnAfter(agent, command.value - Early);
    return true;
}

bool CF_ClearText(Command, Cutscene, bool) {
    if (Hud()) Hud()->StopDialog();
    return true;
}

bool CF_PlayDialog_B(Command command, Cutscene agent, bool skipping) {
    constexpr u32 FromTheSpeaker = 1;
    // Seconds. If the list doesn't wait for a text, the text stays at least this long, even if its speech is shorter.
    constexpr f32 LeastToRead = 1.2f;
    if (skipping) return CF_ClearText(command, agent, true);
    const char* text = TT(command.number);
    f32 seconds = BaseInGameDatas_G::GetReadingTime(text);

    const auto line = SpokenLine(command.number);
    const ABC_AgentHdl listener = IsAwaited(command) ? ABC_AgentHdl(agent.GetHandle()) : ABC_AgentHdl();
    const bool isSpoken =
        gData.SoundMgr->PlayStreamSound(line, FromTheSpeaker, command.first, nullptr, listener, msg_rtc_continue) >= 0;
    if (const f32 spoken = isSpoken ? gData.SoundMgr->GetStreamSoundDuration(line) : 0; spoken > 0) seconds = spoken;
    if (!isSpoken && IsAwaited(command)) GoOnAfter(agent, seconds);

    if (Hud() && (!isSpoken || Profile().GetSubTitles())) Hud()->StartDialog(text, Max(seconds, LeastToRead));
    return true;
}

// ---- The screen

constexpr f32 CoverTime = 0.1f, UncoverTime = 0.3f;

bool CF_AddStrip(Command, Cutscene, bool) {
    if (Hud()) Hud()->StartStripOn(CinemaStripTime, CinemaStripSize);
    return true;
}

bool CF_RemoveStrip(Command, Cutscene, bool) {
    if (Hud()) Hud()->StartStripOff(CinemaStripTime, CinemaStripSize);
    return true;
}

FadeOptions FadeOf(Command command, Cutscene agent, bool white) {
    FadeOptions options{.white = white, .betweenStrips = white || command.value == 1};
    if (IsAwaited(command)) options.agent = Agent_ZHdl(agent.GetHandle()), options.message = msg_rtc_continue;
    return options;
}

bool CF_FadeToBlack_B(Command command, Cutscene agent, bool skipping) {
    if (Hud())
        skipping ? Hud()->StartFadeToBlack(0) : Hud()->StartFadeToBlack(CoverTime, FadeOf(command, agent, false));
    return true;
}

bool CF_FadeFromBlack_B(Command command, Cutscene agent, bool skipping) {
    if (Hud())
        skipping ? Hud()->DisableFade(false) : Hud()->StartFadeFromBlack(UncoverTime, FadeOf(command, agent, false));
    return true;
}

bool CF_FadeToWhite_B(Command command, Cutscene agent, bool skipping) {
    if (Hud()) skipping ? Hud()->SetWhiteScreen() : Hud()->StartFadeToBlack(CoverTime, FadeOf(command, agent, true));
    return true;
}

/// Removes the white even when skipping, because otherwise the screen would stay white.
bool CF_FadeFromWhite_B(Command command, Cutscene agent, bool skipping) {
    if (!Hud()) return true;
    if (!skipping)
        Hud()->StartFadeFromBlack(UncoverTime, FadeOf(command, agent, true));
    else if (Hud()->GetFadeState() >= FADE::FromWhite)
        Hud()->DisableFade(false);
    return true;
}

bool CF_SetDof(Command command, Cutscene, bool) {
    constexpr f32 UsualDepth = 50;
    if (command.value < 0) {
        gData.MainRdr->DisableEffectFlag(EffectFlag::DepthOfField);
    } else {
        gData.MainRdr->EnableEffectFlag(EffectFlag::DepthOfField);
        gData.MainRdr->SetDOF_Depth(command.value > 0 ? command.value : UsualDepth);
    }
    return true;
}

bool CF_StartCountDown(Command command, Cutscene, bool) {
    if (Hud()) Hud()->StartCountdown(command.value);
    return true;
}

void RumbleFirstPlayer(const Game_Z& game, bool on) {
    if (!on) return gData.InputMgr->Vibration(PaddleChecker().GetPlayerPad(0), 0, 0);
    if (const Player_G* player = AgentCast<Player_G>(game.GetPlayer(0).Get()))
        VibrationMgr().Play(player->GetPlayerPad(), Rumble::Short);
}

void ShowGrey(f32 amount) {
    if (amount <= 0) return gData.MainRdr->DisableEffectFlag(EffectFlag::ColorFilter);
    gData.MainRdr->EnableEffectFlag(EffectFlag::ColorFilter);
    constexpr f32 Grey = 0.5f;
    gData.MainRdr->SetColorFilter({Grey, Grey, Grey, amount});
}

bool CF_StartRtcFX(Command command, Cutscene agent, bool) {
    const Game_Z* game = agent.GetGame().Get();
    if (!game || game->GetNbPlayers() == 0) return true;
    switch (RtcEffect(command.number)) {
    case RtcEffect::Shake: Film(agent, CameraCommand::Shake); break;
    case RtcEffect::Rumble: RumbleFirstPlayer(*game, command.value >= 0); break;
    case RtcEffect::Bloom: RunLine(command.value > 0 ? "ebe on" : "ebe off"); break;
    case RtcEffect::Grey: ShowGrey(command.value); break;
    }
    return true;
}

// Cutscenes can contain these commands, but they have no effect.
constexpr auto CF_SetCameraChase = CF_Void, CF_SetCameraForceTrav = CF_Void, CF_Skip = CF_Void, CF_PlaySound = CF_Void;

} // namespace

constinit RtcCommandFunction* const STC_CommandFunction[s32(CMD_RTC_SCRIPT::Count)] = {
    CF_OrientNodes,
    CF_HideNode,
    CF_UnHideNode,
    CF_SetCameraDialog,
    CF_SetCameraGame,
    CF_SetCameraChase,
    CF_SetCameraFocus,
    CF_SetCameraTravelling,
    CF_SetCameraForced,
    CF_SetCameraForceTrav,
    CF_CameraCut,
    CF_CameraSmooth,
    CF_PlayAnim,
    CF_AddStrip,
    CF_RemoveStrip,
    CF_Goto,
    CF_Skip,
    CF_SetDof,
    CF_ClearText,
    CF_StartCountDown,
    CF_StartKeyFrame,
    CF_StartRtcFX,
    CF_ChangeSmoothAnim,
    CF_PlaySound,
    CF_UnHideAllCreatures,
    CF_PosPerso,
    CF_Void,
    CF_FadeToBlack_B,
    CF_FadeFromBlack_B,
    CF_FadeToWhite_B,
    CF_FadeFromWhite_B,
    CF_Wait_B,
    CF_SetText_B,
    CF_WaitAnim_B,
    CF_PlayDialog_B,
    CF_PosVehicule_B,
    CF_WaitGoto_B,
    CF_Void,
};
