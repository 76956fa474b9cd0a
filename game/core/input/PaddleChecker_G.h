/// Decides which pad each player uses. A player has one pad: the controller in a port, or the keyboard.
///
/// - Only something new counts as a touch: a button that is pressed, or a stick that leaves its rest position. A stick
///   that is already pushed when its controller is plugged in doesn't count.
/// - A player who needs a pad gets the first free one that is touched, in any port. This includes a player whose
///   controller was pulled out. Menus ignore the press that gets him the pad.
/// - A player who plays alone can change to the keyboard by touching it, and from the keyboard to any free controller.
///   In the main menu he can also change from one controller to another.
/// - When there are several players, the one at the keyboard can change to a free controller, and only he can change
///   back. While none of them uses the keyboard, its pause key still works, for the first player.
/// - Just after a touch on a player's controller, touches on free pads don't count. Each press may arrive twice: some
///   launchers add a virtual twin to a controller, and some desktops turn its buttons into keys. The pause key of a
///   keyboard that nobody uses still counts, until keys have arrived in this way several times. Whoever then presses it
///   at another moment makes it count again.
/// - A player can't change while he holds a button or stick of his own pad. So nobody stops the running hero by leaning
///   on the keyboard. There are two exceptions: a pad on which nothing new has been touched for ten seconds, because it
///   may be a controller that lies on its own stick; and a pad that the player has just changed to, because the touch
///   that made him change may still be held.
/// - When a player who already has a pad changes to another by pressing a button, the game or menu reads that press,
///   too. A menu ignores it if something is held on his old pad: the held stick may have moved the selection, and the
///   press would confirm the wrong line.
///
/// Code that reads a player's input, including the menus, asks this class for the player's context. Players are
/// numbered from 0.
#pragma once

#include "InputPlatForm_Z.h"
#include "Manipulator_Z.h"
#include "Phrase.h"

struct playerPadInfo {
    s32 pad = -1;         ///< a device of the input service; -1 for none
    s32 context = -1;     ///< the action context that reads the pad for him
    bool wanted = false;  ///< he takes part, so he needs a pad
    bool touched = false; ///< he has used the pad
    bool lost = false;    ///< a pad that he had used was pulled out, and no menu has told him yet
    f32 holdsFor = 0;     ///< seconds for which a held button or stick still keeps him from changing
};

class PaddleChecker_G : public Manipulator_Z {
public:
    static constexpr s32 NbPlayers = 4, NbPads = InputPlatForm_Z::NbPads;

    PaddleChecker_G() : Manipulator_Z(GroupMenu) {}
    void Update(f32 dt) override;

    /// For a start without menus: gives the first two ports to the first two players. Only the first player takes part.
    void SetBasicInputs();
    /// Sets whether a player takes part. If he doesn't, he loses his pad.
    void SetPlayerWanted(s32 player, bool wanted);
    /// Lets a player who plays alone change to any free pad at the next update. The main menu calls it.
    void LetAnybodyChoose() { mayAnybodyChoose = true; }

    /// The player's record. If there is no such player, an empty record that nobody uses.
    playerPadInfo& GetPlayer(s32 player);
    /// -1 when the player has no pad.
    s32 GetPlayerPad(s32 player) { return GetPlayer(player).pad; }
    /// The context for `GetAction`. Without a pad nothing is ever pressed in it.
    s32 GetPlayerContext(s32 player) { return GetPlayer(player).context; }
    /// Whether the game must pause although the player doesn't ask for it: he has lost his pad or closed the window,
    /// the window doesn't have the focus, or he is the first of several players and somebody has pressed pause on the
    /// keyboard, which none of them uses.
    bool MustPause(s32 player);
    /// Whether somebody has just pressed these buttons together on the keyboard, in a game for several players, none of
    /// whom uses it.
    bool IsSpareKeyboardPressed(u32 buttons) const;
    /// The player whose pad controls this player's menus: he himself or, while he has no pad, another player who has
    /// one. Otherwise nobody could close a menu that waits for him.
    s32 GetStandIn(s32 player);
    /// Whether the pad is plugged in, and no player who takes part has it.
    bool IsFree(s32 pad) const;
    bool IsControllerFree() const;
    /// The first player who needs a pad, and so gets the next free one that is touched. -1 when nobody needs one.
    s32 GetWhoIsAsked() const;
    /// What the player who needs a pad is asked to do. The phrase is a format, which takes his name.
    Phrase GetRequest() const;

private:
    struct Pad {
        bool connected = false, pulledOut = false; ///< pulledOut: only in the frame in which it happens
        u32 held = 0;                              ///< InputButton, and bits for the directions of sticks
        u32 touch = 0;                             ///< the part of `held` that is new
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
    s32 keyboardPlayer = -1; ///< the player who has the keyboard, or has changed from it to a controller
    bool mayAnybodyChoose = false;
    f32 sinceTouch = 1;  ///< seconds since a player's controller was touched, or a player got a pad
    s32 nbKeyEchoes = 0; ///< how often a key of the free keyboard was pressed just after such a touch
    /// A clock that runs from 0 to 4 seconds and starts again. When one player uses the keyboard and another a
    /// controller, texts name the keys in its first half and the buttons in its second.
    f32 turn = 0;
};

/// The only instance; it exists for the whole run.
PaddleChecker_G& PaddleChecker();
