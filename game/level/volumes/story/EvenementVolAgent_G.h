/// The trigger for all purposes. A player who comes in gets the text of float 0 (with float 1 only if he looks its way;
/// with float 2 at 1 the companion says it). Then it fires: its animations, PLAYMPEG movie, PLAYRTC cutscene [father],
/// with SWITCH_MODE the node SWITCH below it. Having fired it hides, unless it is ALWAYS_ACTIVE.
#pragma once

#include "InstanceList.h"
#include "VolumeDelayedStart_G.h"

class MissionDef_G;

class EvenementVolAgent_G : public VolumeDelayedStart_G {
    AGENT_Z(EvenementVolAgent_G, VolumeDelayedStart_G, {&EvenementVolAgent_G::BhvCheckActionDansVolume, OnDemand});

public:
    static void TellWords(WordList_G& words);
    /// What those have moved that happen once is moved again after a reset, in their order; nothing is told.
    static void MoveAllAgain();

    ~EvenementVolAgent_G() override { happened.Remove(this); }
    void Reset() override;
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void DelayedEntering(const Agent_ZHdl& agent) override;
    void Inside(const Agent_ZHdl& agent) override;
    void Exiting(const Agent_ZHdl& agent) override;

    /// Fires when one of those inside faces its middle and presses the action button.
    virtual void BhvCheckActionDansVolume();
    Node_Z* GetSwitchNode() const;
    /// As if it had fired, or had not.
    void SetDone(bool hasFired);

private:
    struct TextWords;
    static inline constinit InstanceList<EvenementVolAgent_G> happened; ///< for good

    void GiveText(const Agent_Z& player) const;
    void ActivateVolume(bool tells);
    void CheckUserDefine() const;

    bool activeIfPreviousDone = false; ///< only once the node before it is hidden
    bool actionInVolume = false, alwaysActive = false, switchMode = false;
    bool textWithoutCompanion = false; ///< and without a pause
    bool textAside = false;            ///< the same, where it doesn't hide what lies at his feet
    const MissionDef_G* onlyWhen = nullptr;
    DynArray_Z<Agent_ZHdl> served; ///< players inside who have had their text, until it fires
    bool isPressed = false;        ///< by one of them; each press fires it once
    bool done = false;
};
