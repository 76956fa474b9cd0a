/// Who plays with what. Each player has one pad: the controller of a port, or the keyboard.
///
/// - Who takes part and has none gets the first free one that he touches, wherever it is plugged in. So does he whose
///   controller is pulled out. What he holds at that moment is no answer to anything.
/// - The keyboard stands in for a controller: who sits at it may take up a free one at any time, and who holds one may
///   change to a free keyboard.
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
    bool lost = false;    ///< it was pulled out, and no pause has told him yet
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

    /// For a number that is no player's: a record that counts for nothing.
    playerPadInfo& GetPlayer(s32 player);
    /// -1 without one.
    s32 GetPlayerPad(s32 player) { return GetPlayer(player).pad; }
    /// For `GetAction`; without a pad nothing is ever pressed.
    s32 GetPlayerContext(s32 player) { return GetPlayer(player).context; }
    /// Himself, or while he has no pad another who has one: nobody else could leave what waits for him.
    s32 GetStandIn(s32 player);
    /// It is plugged in, and nobody's.
    bool IsFree(s32 pad) const;
    /// What who has none is asked to touch, while another plays; his name goes in.
    Phrase GetRequest() const;

private:
    bool IsTouched(s32 pad) const;
    void TakePad(s32 player);
    void GivePad(s32 pad);
    void NameButtons(f32 dt);

    playerPadInfo players[NbPlayers];
    playerPadInfo nobody;
    f32 turn = 0; ///< seconds: see NameButtons
};

/// The one of the whole run.
PaddleChecker_G& PaddleChecker();
