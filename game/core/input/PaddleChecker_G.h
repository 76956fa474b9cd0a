/// Who plays with what. Each player has one pad: the controller of a port, or the keyboard.
///
/// - Only something new is a touch: a button that goes down, or a stick that leaves its rest. A stick that is held when
///   its controller is plugged in touches nothing.
/// - Who takes part and has no pad gets the first free one that is touched, wherever it is plugged in. So does he whose
///   controller is pulled out. What he holds at that moment is no answer to anything.
/// - Whoever chooses in the main menu plays: there another controller may be taken up like the keyboard.
/// - The keyboard stands in for a controller. Who plays alone changes from one to the other by touching it. Of several,
///   who sits at the keyboard may put it down for a free controller, and only he takes it up again. While none of them
///   plays with it, it still pauses, for the first.
/// - Nobody changes while he holds a button or stick of his own: an elbow on the keyboard stops nobody who runs. But a
///   controller on which nothing new has been touched for ten seconds only lies on its stick. So may one that has just
///   been taken up: what it was touched with doesn't count. Who leaves his on its stick changes with a press that does
///   nothing else: in a menu the stick may have led him anywhere.
///
/// Whoever wants to know what a player presses, the menus included, asks here for his context. Players count from 0.
#pragma once

#include "InputPlatForm_Z.h"
#include "Manipulator_Z.h"
#include "Phrase.h"

struct playerPadInfo {
    s32 pad = -1;         ///< a device of the input service
    s32 context = -1;     ///< his actions
    bool wanted = false;  ///< he takes part, and needs a pad
    bool touched = false; ///< he has played with it
    bool lost = false;    ///< it was pulled out, and no menu has told him yet
    f32 holdsFor = 0;     ///< seconds for which what he holds still counts
};

class PaddleChecker_G : public Manipulator_Z {
public:
    static constexpr s32 NbPlayers = 4, NbPads = InputPlatForm_Z::NbPads;

    PaddleChecker_G() : Manipulator_Z(GroupMenu) {}
    void Update(f32 dt) override;

    /// The first two players get the first two ports, until they are asked to touch something.
    void SetBasicInputs();
    /// Who isn't wanted has nothing.
    void SetPlayerWanted(s32 player, bool wanted);
    /// The main menu says so in each frame in which somebody may choose.
    void LetAnybodyChoose() { mayAnybodyChoose = true; }

    /// For a number that is no player's: a record that counts for nothing.
    playerPadInfo& GetPlayer(s32 player);
    /// -1 without one.
    s32 GetPlayerPad(s32 player) { return GetPlayer(player).pad; }
    /// For `GetAction`; without a pad nothing is ever pressed.
    s32 GetPlayerContext(s32 player) { return GetPlayer(player).context; }
    /// Whatever he presses himself: he has lost his pad, or he is the first of several, and somebody pauses on the
    /// keyboard, with which none of them plays.
    bool MustPause(s32 player);
    /// Himself, or while he has no pad another who has one: nobody else could leave what waits for him.
    s32 GetStandIn(s32 player);
    /// It is plugged in, and nobody's.
    bool IsFree(s32 pad) const;
    bool IsControllerFree() const;
    /// The first who has none: the next free one that is touched becomes his. -1 when nobody lacks one.
    s32 GetWhoIsAsked() const;
    /// What he is asked to do; his name goes in.
    Phrase GetRequest() const;

private:
    struct Pad {
        bool connected = false, pulledOut = false; ///< the latter in this frame only
        u32 held = 0;                              ///< InputButton, and bits for the directions of sticks
        u32 touch = 0;                             ///< what of it is new
    };

    s32 CountPlayers() const;
    void ReadPad(s32 index);
    void TakePad(s32 player);
    void GivePad(s32 pad);
    s32 FindWhoChangesTo(s32 pad) const;
    void NameButtons(f32 dt);

    Pad pads[NbPads];
    playerPadInfo players[NbPlayers];
    playerPadInfo nobody;
    s32 keyboardPlayer = -1; ///< who has it, or has put it down
    bool mayAnybodyChoose = false;
    f32 turn = 0; ///< seconds: see NameButtons
};

/// The one of the whole run.
PaddleChecker_G& PaddleChecker();
