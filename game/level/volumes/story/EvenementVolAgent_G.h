/// A trigger for many purposes. A player who comes in gets a text, and then the volume fires. With ACTION_DANS_VOLUME,
/// it fires only when he presses the action button.
/// - Float 0 is the number of the text. If float 1 is above 0, only a player who faces the same way as the volume gets
///   the text. If float 2 is 1, the companion says it.
/// - Firing starts the volume's animations, and what its lines name: PLAYMPEG names a movie; PLAYRTC names a cutscene
///   and the node that the cutscene is attached to. With SWITCH_MODE, firing also flips a switch: the node SWITCH,
///   which is attached to the volume's node.
/// - After that the volume is hidden, unless it is ALWAYS_ACTIVE. Then it fires each time a player comes in, even if he
///   has only jumped out at the top and falls back in. In missions of the types RAFT and MULTI_RACE, volumes that move
///   things need this word. Without it, a gate that has closed behind the hero stays closed when the mission starts
///   again.
/// - With ACTIVE_IF_PREVIOUS_DONE, it only gives the text until the volume before it in the level has fired.
#pragma once

#include "InstanceList.h"
#include "VolumeDelayedStart_G.h"

class MissionDef_G;

class EvenementVolAgent_G : public VolumeDelayedStart_G {
    AGENT_Z(EvenementVolAgent_G, VolumeDelayedStart_G, {&EvenementVolAgent_G::BhvCheckActionDansVolume, OnDemand});

public:
    static void TellWords(WordList_G& words);
    /// Called after a reset. Volumes that fire only once stay fired. So this plays their animations to the end again,
    /// in the order in which they fired. Texts, movies and cutscenes aren't repeated.
    static void MoveAllAgain();

    ~EvenementVolAgent_G() override { happened.Remove(this); }
    void Reset() override;
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void DelayedEntering(const Agent_ZHdl& agent) override;
    void Inside(const Agent_ZHdl& agent) override;
    void Exiting(const Agent_ZHdl& agent) override;

    /// Fires when a player inside faces the volume's middle and presses the action button. With `alwaysActive`, it
    /// ignores presses while console lines wait.
    virtual void BhvCheckActionDansVolume();
    Node_Z* GetSwitchNode() const;
    /// Makes the volume count as fired, or not, without firing it.
    void SetDone(bool hasFired);

private:
    struct TextWords;
    static inline constinit InstanceList<EvenementVolAgent_G> happened; ///< volumes that have fired for good

    void GiveText(const Agent_Z& player) const;
    void ActivateVolume(bool withStory);
    void CheckUserDefine() const;

    /// Doesn't fire until the node's previous sibling is hidden. Has no effect together with `actionInVolume`.
    bool activeIfPreviousDone = false;
    bool actionInVolume = false, alwaysActive = false, switchMode = false;
    bool textWithoutCompanion = false; ///< shows the text without the companion and without a pause
    bool textAside = false;            ///< like textWithoutCompanion, but shows the text at the side of the screen
    const MissionDef_G* onlyWhen = nullptr;
    /// Players inside to whose entry the volume has already reacted. With `actionInVolume`, these can fire it. Firing
    /// empties the list.
    DynArray_Z<Agent_ZHdl> served;
    bool isPressed = false; ///< whether a player inside is pressing the action button; each press fires once
    bool done = false;
};
