/*
 * Takes a player's figure through joining, resetting, suspending and leaving a game, and links it
 * to its controller, HUD, menus, health and messages. RegisterWithGame makes the HUD and announces
 * him to the level and the missions, and UnRegisterFromGame takes him out of `instances` and off
 * the screen. Movement is left to his PlayerMove_G: the Check functions turn messages into flags
 * or a state on it, or pass them on to the game's logic agent. HUD and mover are looked up at each
 * use and may be null.
 */
#include "Player_G.h"
#include "Anim_G.h"
#include "Bones_G.h"
#include "CInputDef_G.h"
#include "CameraAgent_Z.h"
#include "Carry_G.h"
#include "ClassManager_Z.h"
#include "DebugSwitches_G.h"
#include "GameLogicAgent_G.h"
#include "Game_Z.h"
#include "GlobalInGameDatas_G.h"
#include "InGameCreatures_G.h"
#include "InGamePlayer_G.h"
#include "LevelAgent_G.h"
#include "LevelData_G.h"
#include "Lod_Z.h"
#include "Log_Z.h"
#include "MavironMove.h"
#include "Message_G.h"
#include "MissionManager_G.h"
#include "PaddleChecker_G.h"
#include "PlayerMove_G.h"
#include "ScreenFade_G.h"
#include "ScriptManager_G.h"
#include "Skel_Z.h"
#include "Smell_G.h"
#include "States_G.h"
#include "VibrationManager_C.h"
#include <algorithm>
#include <cstring>

Player_G* MainPlayer(s32 slot) { return ScriptMgr().GetMainPlayer(slot); }

namespace {
/// Logs in one line what a player's figure lacks. The game uses the figure anyway.
void CheckFigure(const Player_G& player, const Node_Z& body) {
    String_Z<128> missing;
    auto need = [&](bool there, const char* what) {
        // The text so far tells whether a comma is due: its first character is zero until
        // something is missing.
        if (!there) missing.SprintfCat("%s%s", *missing.Get() ? ", " : "", what);
    };
    const Lod_Z* object = Lod_Z::Of(&body);
    const Skel_Z* skeleton = Skel_Z::Of(&body);
    s32 index = 0;
    need(object && object->ItSphere(index, Name_Z("DURL")), "the sphere DURL");
    // Only a figure with HasPelo is checked for these bones and animations. Any other needs just
    // the sphere.
    if (player.HasPelo()) {
        constexpr s32 Bones[] = {BoneId::Ground, Bone::Pelvis, Bone::Neck, Bone::Head};
        constexpr s32 Moves[] = {Anim::Idle, Anim::Walk, Anim::Run, Anim::Jump, Anim::Fall};
        need(skeleton && std::ranges::all_of(Bones, [&](s32 bone) { return skeleton->GetBoneNode(bone) != nullptr; }),
             "a bone of SOL, PELVIS, NECK and HEAD");
        need(std::ranges::all_of(Moves, [&](s32 move) { return player.GetAnimation(move).IsValid(); }),
             "an animation of 1, 7, 11, 26 and 36");
    }
    if (*missing.Get()) LogLine("The figure of player %d lacks %s", player.GetPlayerId() + 1, missing.Get());
}
} // namespace

// ---- Lifecycle

Player_G::Player_G() {
    EnableFlag(AgentFlag::IsAnimatedAgent);
    EnableKind(AgentKind::Player);
}

void Player_G::RegisterWithGame(const Game_ZHdl& newGame) {
    Friends_G::RegisterWithGame(newGame);
    Game_Z* joined = newGame.Get();
    PlayerMove_G* mover = GetPlayerMove();
    const Node_Z* body = GetNode().Get();
    // Without a game, a mover or a body he gets no HUD and isn't added to `instances`, although
    // the base class has registered him already.
    if (!joined || !mover || !body) return;
    CheckFigure(*this, *body);
    joined->DeclarePlayerManipulators(PlayerId, GetPlayer(), GetLodMove());
    mover->SetGroup(GroupPlayer);
    HideLinkedObjects();
    instances.Add(this);

    PlayerHud = gData.ClassMgr->NewObject("InGamePlayer_G");
    if (InGamePlayer_G* hud = GetPlayerHud()) {
        // Owner, index and game have to be in place before InitAfterSharedLoad, which sets up the
        // HUD.
        hud->SetOwner(Agent_ZHdl(GetHandle()));
        hud->playerIndex = PlayerId;
        hud->game = newGame;
        hud->InitAfterSharedLoad();
    }
    if (const CameraAgent_Z* cameraAgent = joined->GetCameraAgent(PlayerId).Get())
        if (CameraEngine_Z* camera = cameraAgent->GetCameraManipulator().Get()) camera->Reset();
    // Gives him a check point from the start, at the place where he joins.
    SetCheckPointHere();
    if (Object_Z* object = body->GetObject()) object->EnableFlag(ObjectFlag::DeferDraws);

    LevelAgent().RegisterPlayer();
    Missions().RegisterPlayer(*this);
    UpdateNeedToBeDrawn(); // he may have joined in the middle of a level
}

void Player_G::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    // The character that replaces him gets neither his load nor his rope, and may appear outside of his volumes.
    if (PlayerMove_G* mover = GetPlayerMove()) {
        DropLoad(mover);
        mover->HideSignsOn({});
        if (const Game_Z* left = oldGame.Get(); left && left->IsActive()) mover->LeaveVolumes();
    }
    instances.Remove(this);
    // No viewport is negative. This switches off the weapon trail as well as moving the HUD off
    // its viewport.
    ShowInViewport(-1);
    Friends_G::UnRegisterFromGame(oldGame);
    VibrationMgr().StopVibration(GetPlayerPad());
}

void Player_G::ActivateGame() {
    SetCheckPointHere();
    UpdateNeedToBeDrawn();
}

void Player_G::Reset() {
    Friends_G::Reset();
    ResetCollisionMessages();
    DeactivateBehavior(&Friends_G::CheckContextualSound);
    CameraDirection.reset();
    std::ranges::fill(RaftFlags, false);
    std::ranges::fill(PowerUpTimers, 0.0f);
    if (InGamePlayer_G* hud = GetPlayerHud()) hud->Reset();
    if (PlayerMove_G* mover = GetPlayerMove(); mover && IsIAControlled()) mover->PCom_RaceRaft(true);
    SetCheckPointHere();
}

void Player_G::Suspend() {
    Friends_G::Suspend();
    HidePlayerInterface();
    if (InGameCreatures_G* trail = GetWeaponTrail()) trail->DeactivateDatas();
}

void Player_G::Restore() {
    Friends_G::Restore();
    // If he stays suspended, the HUD and the weapon trail that Suspend switched off stay off.
    if (HasFlag(AgentFlag::StaysSuspended)) return;
    ShowPlayerInterface();
    ShowInViewport(ViewportId);
}

bool Player_G::MarkHandles() {
    // When the base class answers false, the HUD isn't marked either, and the caller gets the same
    // answer.
    if (!Friends_G::MarkHandles()) return false;
    gData.ClassMgr->MarkHandles(PlayerHud);
    return true;
}

// The cast isn't checked at run time, so the mover of a player must be a PlayerMove_G. Null stays
// null.
PlayerMove_G* Player_G::GetPlayerMove() const { return static_cast<PlayerMove_G*>(GetMover()); }

// ---- His controller

s32 Player_G::GetPlayerPad() const { return PaddleChecker().GetPlayerPad(PlayerId); }

const InputAction_Z& Player_G::GetAction(Action action) const {
    // A player under machine control reads from no device, so a controller can't steer him. The
    // leading :: is needed, since the plain name would find this method instead of the free
    // function.
    return ::GetAction(IsIAControlled() ? InputPlatForm_Z::None : PaddleChecker().GetPlayerContext(PlayerId), action);
}

// ---- His HUD

InGamePlayer_G* Player_G::GetPlayerHud() const { return Handle_Z<InGamePlayer_G>(PlayerHud).Get(); }

void Player_G::ShowPlayerInterface() {
    InGamePlayer_G* hud = GetPlayerHud();
    if (!hud) return;
    hud->HideInGameWindows(false);
    hud->ShowInGameInt(true);
    hud->ShowRadarInt(true);
    hud->ShowDiversInt(true);
}

void Player_G::HidePlayerInterface() {
    InGamePlayer_G* hud = GetPlayerHud();
    if (!hud) return;
    hud->HideInGameWindows(true);
    hud->HideAllGroups();
}

void Player_G::ActivatePlayerInterface() {
    const Node_Z* body = GetNode().Get();
    // A hidden or missing body counts as having no viewport, so the trail of an unseen player
    // isn't drawn.
    ShowInViewport(body && !body->HasFlag(NodeFlag::Hidden) ? ViewportId : -1);
}

void Player_G::ShowInViewport(s32 viewport) {
    if (InGamePlayer_G* hud = GetPlayerHud()) hud->SetViewPort(viewport);
    if (InGameCreatures_G* trail = GetWeaponTrail())
        viewport >= 0 ? trail->ActivateDatas(viewport) : trail->DeactivateDatas();
}

void Player_G::UpdateNeedToBeDrawn() {
    if (InGamePlayer_G* hud = GetPlayerHud()) hud->UpdateNeedToBeDrawn();
}

// ---- Menus

bool Player_G::IsInTheAir() const {
    const PlayerMove_G* mover = GetPlayerMove();
    return mover && (mover->IsInState(SP_JUMP) || mover->CurrentState == State::FALL);
}

bool Player_G::CallMenuPause(MENU_TYPE menu, const MenuParams* params) {
    const Game_Z* played = GetGame().Get();
    // This return leaves the looping sounds alone. A refusal further down still stops them.
    if (!played || !played->IsActive() || ScriptMgr().IsPaused()) return false;

    const GlobalInGameDatas_G* hud = Hud();
    const bool fading = hud && hud->GetFadeState() == FADE::ToBlack;
    LogicAgent_G* logic = ScriptMgr().GetLogicAgent(GetGame());
    // Opening needs a logic agent of the kind GameLogic, and no fade to black under way.
    const bool opens = !fading && logic && logic->IsKind(AgentKind::GameLogic);
    if (opens) {
        logic->PauseGame(menu, params);
        LatchButtons();
        Smell().DisableNow();
    }
    StopLoopingSounds();
    return opens;
}

void Player_G::AddTextInfos(s32 text) {
    constexpr f32 FadeTime = 0.2f;
    // The text opens for the main player, whichever player this was called on.
    if (Player_G* player = MainPlayer()) {
        if (GlobalInGameDatas_G* hud = Hud()) {
            // Comes before CallMenuPause, which opens no menu during a fade to black.
            hud->StartFadeFromBlack(FadeTime);
            hud->StartStripOff(0, CinemaStripSize);
        }
        const MenuParams params = {.text = text};
        player->CallMenuPause(MENU_TYPE::TextInfos, &params);
    }

    // The companion doesn't appear in the hero's dreams.
    const LevelData_G* level = CurrentLevel();
    // Any level name that contains DREAM in capitals counts. With no current level, the name is
    // not tested and the companion may appear.
    if (!ScriptMgr().IsMavironAvailable() || (level && std::strstr(level->LevelName.Get(), "DREAM"))) return;
    if (MavironMove* companion = ScriptMgr().GetMavironMove()) companion->SetMavironActivFlag(true);
}

void Player_G::StopLoopingSounds() {
    for (s32 sound : Sound::Loops) StopSound(sound);
    const PlayerMove_G* mover = GetPlayerMove();
    // The rolling sound belongs to the agent of the ball he rides, so it has to be stopped there
    // and not on him.
    if (const ObjectMove_Z* ball = mover ? mover->RiddenBall.Get() : nullptr)
        if (Agent_Z* agent = ball->GetAgent().Get()) agent->StopSound(Sound::BallRolls);
}

// ---- His health

bool Player_G::SetImpact(s32 damage) {
    ScriptManager_G& scripts = ScriptMgr();
    // False means that no health was taken. With more than one player, hits never cost health
    // here.
    if (scripts.GetNbPlayer() > 1 || HasFennimar() || gDebug.PlayerInvincible ||
        LevelAgent().PlayerInteractionsFreezed())
        return false;

    const Player_G* first = MainPlayer();
    if (InGamePlayer_G* hud = first ? first->GetPlayerHud() : nullptr) hud->life.TouchPage(false);
    scripts.PlayerSave.DecreaseHealth(damage);
    PlayerMove_G* mover = GetPlayerMove();
    // A hit without damage doesn't start the time in which CheckHit ignores further hits.
    if (mover && damage > 0) mover->SpareAfterHit();
    // Tests the health left after this hit, against a quarter of the maximum. With a maximum of 12
    // he asks for the dialog at 3, since 3 * 4 = 12, but not at 4. Multiplying avoids the rounding
    // of a division.
    if (mover && scripts.PlayerSave.Health * 4 <= scripts.PlayerSave.HealthMax)
        mover->WantGroupDialog(Name_Z("NRJ_LOW"));
    return true;
}

bool Player_G::CantPickUpObject(const Name_Z& object) const {
    constexpr Name_Z Healing[] = {Name_Z("IT_LIFE"), Name_Z("IT_LIFEFULL"), Name_Z("IT_LIFE_PIPE")};
    // Only these three names are refused, and only at full health. Everything else can be picked
    // up.
    return ScriptMgr().PlayerSave.IsPlayerFullHealth() && std::ranges::count(Healing, object) > 0;
}

void Player_G::SetLastCheckPointPosAndRot(const Vec3f& position, const Quat& rotation) {
    CheckPointPos = position;
    CheckPointRot = rotation;
}

void Player_G::SetCheckPointHere() {
    // Without a body the former check point stays.
    if (const Node_Z* body = GetNode().Get())
        SetLastCheckPointPosAndRot(body->GetWorldTranslation(), body->GetWorldRotation());
}

// ---- Messages

bool Player_G::GetCollisionMessageIn(s32& id) {
    id = msg_contact_in;
    return true;
}

bool Player_G::GetCollisionMessageOut(s32& id) {
    id = msg_contact_out;
    return true;
}

void Player_G::ResetCollisionMessages() {
    SetCollisionMessageContactActive(0);
    SetCollisionMessageContactPassive(0);
}

void Player_G::CheckWarpColor() {
    const bool first = Message(msg_warp_color1), second = Message(msg_warp_color2);
    // Looks for the logic agent only if the first or second message came. The third alone is
    // therefore not passed on.
    LogicAgent_G* logic = first || second ? ScriptMgr().GetLogicAgent(GetGame()) : nullptr;
    if (!logic) return;
    if (first) logic->Receive(msg_warp_color1, GetHandle(), NoParam);
    // The third goes out with the handle of its sender, the other two with his own.
    if (Message(msg_warp_color3)) logic->Receive(msg_warp_color3, GetMessageSender(), NoParam);
    if (second) logic->Receive(msg_warp_color2, GetHandle(), NoParam);
}

void Player_G::CheckAnimEvent() {
    if (!Message(msg_anim_grab)) return;
    // Sets one bit and keeps the other events already noted in EventFlags.
    if (PlayerMove_G* mover = GetPlayerMove()) mover->EventFlags |= CreatureEvent::GrabMoment;
}

void Player_G::CheckHit() {
    if (!Message(msg_bones_touch)) return;
    PlayerMove_G* mover = GetPlayerMove();
    // SetImpact starts the spared time through SpareAfterHit, so touches in quick succession don't
    // count one by one.
    if (!mover || mover->IsSpared() || LevelAgent().PlayerInteractionsFreezed()) return;
    const Agent_Z* striker = Agent_ZHdl(GetMessageSender()).Get();
    const Node_Z* place = striker ? striker->GetNode().Get() : nullptr;
    // Points from him to the striker. Without a striker's node it is null.
    mover->ImpactVector = place ? place->GetWorldTranslation() - mover->GetPos() : VEC3F_NULL;
    // A null vector has no direction to normalise, for example when the striker is unknown. His
    // own front then stands in, as if he had been hit from ahead.
    if (!mover->ImpactVector.CHNormalize()) mover->ImpactVector = mover->GetFront();
    mover->ImpactDamage = 1;
    // Comes last, so that the direction and the damage are already stored when the state changes.
    mover->SetCurrentState(State::IMPACT);
}
