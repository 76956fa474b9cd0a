// A springboard sinks under the hero, throws him, and he lands. `CurrentBumper` is that springboard. When it leaves the
// level, or is hidden before it has thrown him, he falls.
#include "Springboards_G.h"
#include "AirSteps_G.h"
#include "IT_Bumper.h"
#include "LinkMoves_G.h"
#include "NodeTools_G.h"
#include "StateTools_G.h"

namespace {

constexpr f32 LinkTime = 0.1f; ///< maximum duration of his move to his place on the board, in seconds
// The shortest press still gives a tenth of the full height and length, so a charged board never
// throws him by zero.
constexpr f32 LeastCharge = 0.1f;

/// Null when the board has gone.
IT_Bumper* Board(const PlayerMove_G* c) {
    IT_Bumper* board = c->CurrentBumper.Get();
    return board && board->GetNode().IsValid() ? board : nullptr;
}

// Such a board needs no button in PST_Tools_IsBumperOK. The same test decides in
// PST_Func_BumpersJump whether a hard landing can hurt him.
bool TakesHimUnasked(const IT_Bumper& board) { return IT_Bumper::ThrowsBackAtOnce(board.GetNode().Get()); }

// Changes `CurrentBumper` only when a board is found. A failed search must keep the old handle,
// because the jump that is still running reads it again in the next frame.
bool FindBoard(PlayerMove_G* c, const PCommand_Z& command) {
    const IT_Bumper* board = PST_Tools_IsBumperOK(c, command);
    if (board) c->CurrentBumper = Handle_Z<IT_Bumper>(board->GetHandle());
    return board != nullptr;
}

bool CheckNextBoard(PlayerMove_G* c, const PCommand_Z& command) {
    return FindBoard(c, command) && c->Request(State::BUMPERSLINK);
}

/// Starts a smooth move to the place where the board holds the hero. False when the board has no such place.
bool PST_Tools_LinkPersoOnBumper(PlayerMove_G* c, const IT_Bumper& board, bool takeSpeed = false) {
    Vec3f position;
    Quat rotation;
    if (!board.GetLinkInfos(position, rotation)) return false;
    PST_ToolsInitSmoothPos(c, position, takeSpeed);
    return true;
}

// Clears the speed, so it has to run before TakeOff or ThrowAt, which start the throw.
void Enter(PlayerMove_G* c, s32 anim) {
    InitAirborneState(c);
    c->SetTotalSpeed(VEC3F_NULL);
    PST_TOOLS_SetAnim(c, anim);
}

// Returns false so that a state can return it directly when it is being left. BUMPERSEJECT and
// BUMPERSJUMP set the support again when they are entered.
bool LeaveBoard(PlayerMove_G* c) {
    c->SetSupportNode({});
    return false;
}

/// Throws the hero to the target, or straight up if the target is gone.
void ThrowAt(PlayerMove_G* c, const IT_Bumper::Throw& aim) {
    // The target's place is read once, at the moment of the throw. Without a target he is thrown
    // to his own position, which makes the jump vertical.
    const Node_Z* target = aim.target.Get();
    PST_TOOLS_DynamicJumpGoto(c, target ? target->GetWorldTranslation() : c->GetPos(), aim.height,
                              aim.speedFactor * c->GetRunSpeed());
}

void TakeOff(PlayerMove_G* c, const IT_Bumper& board) {
    if (board.GetBumperKind() == BumperKind::Catapult) {
        c->WantGroupDialog(Name_Z("RATAPULT_USE"));
        return ThrowAt(c, board.GetEjection());
    }
    // Only a charged board reads `BumperCharge`; the others throw with full force. Height and
    // length grow with the charge, speed only with its root, because a lower jump is also shorter
    // in time. A charge of 0.25 gives a quarter of the height and length at half the speed. A
    // charge of 0.04 is raised to 0.1.
    const f32 charge = board.GetBumperKind() == BumperKind::Charged ? Max(c->BumperCharge, LeastCharge) : 1.0f;
    PST_TOOLS_DynamicJump(c, charge * c->GetPlayerPP(Slot::BumperJumpHeight),
                          charge * c->GetPlayerPP(Slot::BumperJumpLength),
                          std::sqrt(charge) * c->GetPlayerPP(Slot::BumperJumpSpeed) * c->GetRunSpeed());
}

bool CheckLandingOver(PlayerMove_G* c, s32 landing) {
    // He is held still in every frame of the landing, not just in the last one.
    c->SetTotalSpeed(VEC3F_NULL);
    return HasAnimEnded(c, landing) && c->Request(State::WAIT);
}

} // namespace

IT_Bumper* PST_Tools_IsBumperOK(const PlayerMove_G* c, const PCommand_Z& command) {
    IT_Bumper* board = c->IsOnGround() ? IT_Bumper::Of(c->GroundNode.Get()) : nullptr;
    if (!board || board->GetBumperKind() == BumperKind::Disabled) return nullptr;
    // The button only has to be held, not newly pressed, so a hero who runs onto a board with the
    // button down is taken too.
    return TakesHimUnasked(*board) || command.Buttons[Button::Context].Pressed ? board : nullptr;
}

void CatchSpringboard(PlayerMove_G* c, const PCommand_Z& command) {
    // Relies on the springboard states standing together in State, from BUMPERSLINK to
    // BUMPERSCANCEL. They are left out because FindBoard would overwrite the handle that they use;
    // they look for the next board themselves after landing.
    const bool isOnOne = c->CurrentState >= State::BUMPERSLINK && c->CurrentState <= State::BUMPERSCANCEL;
    if (!c->Agent->HasBumper() || isOnOne || c->IsInState(SP_NOCATCH)) return;
    if (FindBoard(c, command)) c->ForceCurrentState(State::BUMPERSLINK);
}

bool PST_Func_BumpersLink(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return LeaveBoard(c);
    IT_Bumper* board = Board(c);
    if (!IsShown(board)) return c->Request(State::FALL);
    const BumperKind kind = board->GetBumperKind();
    if (c->StateEntered) {
        c->down = VEC3F_DOWN;
        // An instant board doesn't sink: it springs at once, and BUMPERSJUMP does the rest of the
        // setup, including Enter.
        if (kind == BumperKind::Instant) {
            board->StartEjection();
            return c->Request(State::BUMPERSJUMP);
        }
        c->SetSupportNode(board->GetNode());
        // StateFlag: the board has a place for him.
        c->StateFlag = PST_Tools_LinkPersoOnBumper(c, *board, true);
        // This comes after the link above, because Enter sets the speed to zero and the link is
        // asked to take his speed along.
        Enter(c, kind == BumperKind::Plain ? Anim::BumperFly : Anim::BumperCharge);
        board->StartCompression();
    }
    // The board sinks while he moves to his place, so the goal is set anew after each step, for
    // the next frame.
    if (c->StateFlag) PST_Tools_SmoothPos(c, LinkTime);
    PST_Tools_LinkPersoOnBumper(c, *board);

    const f32 compression = board->GetCompressionDuration();
    if (kind != BumperKind::Charged) {
        // Boards without a charge throw him as soon as they are fully compressed, whatever the
        // buttons do.
        if (c->TimeInState > compression) return c->Request(State::BUMPERSEJECT);
    } else if (!command.Buttons[Button::Context].Pressed) {
        // The charge is the share of the compression time for which he held the button. With a
        // compression of 0.8 seconds, letting go after 0.2 gives 0.25, and any time from 0.8 on
        // gives 1. A duration of zero also gives 1, without a division.
        c->BumperCharge = c->TimeInState < compression ? c->TimeInState / compression : 1.0f;
        return c->Request(State::BUMPERSEJECT);
    }
    return CheckCaughtInChase(c);
}

bool PST_Func_BumpersEject(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return LeaveBoard(c);
    IT_Bumper* board = Board(c);
    if (!IsShown(board)) return c->Request(State::FALL);
    if (c->StateEntered) {
        c->SetSupportNode(board->GetNode());
        Enter(c, Anim::BumperEject);
        board->StartEjection();
    }
    // He rides the rising board: his place is read again in each frame until the board reports
    // that it has thrown him.
    if (PST_Tools_LinkPersoOnBumper(c, *board)) PST_Tools_SmoothPos(c, LinkTime);
    return board->IsPlayerEjected() ? c->Request(State::BUMPERSJUMP) : CheckCaughtInChase(c);
}

bool PST_Func_BumpersJump(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    // Cleared on entry and on leaving, so that neither this jump nor the next state starts with an
    // old value.
    if (c->StateLeaving || c->StateEntered) c->JumpDescending = false;
    if (c->StateLeaving) return LeaveBoard(c);
    const IT_Bumper* board = Board(c);
    // Here the board only has to exist. A hidden one is fine, since it has already thrown him.
    if (!board) return c->Request(State::FALL);
    if (c->StateEntered) {
        Enter(c, Anim::BumperFly);
        c->SetSupportNode(board->GetNode());
        // The top starts at the height of the take-off, not at that of an earlier jump.
        c->JumpTopHeight = c->Position.y;
        TakeOff(c, *board);
    }
    WatchJumpTop(c);
    // On the way up, he passes through the board, because it springs up behind him. Once he comes down, he collides
    // with it again.
    WatchDescent(c);
    if (c->JumpDescending) c->SetSupportNode({});
    if (CheckPole(c, command)) return true;
    PST_TOOLS_UpdateDynamicJumpSpeed(c, dt, board->GetBumperKind() == BumperKind::Catapult, false, false);

    // The animation tells the phase: BumperFly is the flight, and after it he has landed. The
    // player can cut the landing short with another board, a jump or a run; otherwise he waits for
    // its end.
    if (c->CurrentAnim != Anim::BumperFly) {
        if (CheckNextBoard(c, command) || CheckJump(c, command)) return true;
        if (c->RunForce != VEC3F_NULL) return c->Request(State::RUN);
        if (CheckLandingOver(c, Anim::BumperLand)) return true;
    } else if (TouchesDown(c)) {
        // Only after a board that takes him unasked can a deep fall end in IMPACTFALL. After the
        // others he lands normally from any height.
        if (TakesHimUnasked(*board) && PST_DoesImpactHeight(c)) return c->Request(State::IMPACTFALL);
        SoundLanding(c);
        PST_TOOLS_SetAnim(c, Anim::BumperLand);
    }
    return CheckCaughtInChase(c);
}

bool PST_Func_BumpersCancel(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving || c->StateEntered) c->JumpDescending = false;
    // No support node to clear here, as this state doesn't set one.
    if (c->StateLeaving) return false;
    if (c->StateEntered) {
        IT_Bumper* board = Board(c);
        // The board is needed only on entry, to start its movement and to get the throw. If it
        // goes later, the flight continues.
        if (!board) return c->Request(State::FALL);
        Enter(c, Anim::BumperCancel);
        board->StartCancel();
        ThrowAt(c, board->GetCancel());
    }
    PST_TOOLS_UpdateDynamicJumpSpeed(c, dt, true, false, false);
    if (c->CurrentAnim == Anim::BumperCancel) {
        if (TouchesDown(c)) PST_TOOLS_SetAnim(c, Anim::BumperCancelLand);
    } else if (CheckNextBoard(c, command) || CheckLandingOver(c, Anim::BumperCancelLand)) {
        return true;
    }
    WatchDescent(c);
    return CheckCaughtInChase(c);
}
