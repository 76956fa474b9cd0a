/// What friends, enemies and players have in common: a creature that can get orders from the text of its node.
#pragma once

#include "Creatures_G.h"

class WordList_G;

class Friends_G : public Creatures_G {
    AGENT_Z(Friends_G, Creatures_G, {&BaseAgent_G::CheckReset, OnDemand}, {&Friends_G::CheckContextualSound, OnDemand});

public:
    static void TellWords(WordList_G& words);

    /// All friends, enemies and players that are in a game, asleep or not.
    static inline constinit InstanceList<Friends_G> instances;

    Friends_G() { EnableKind(AgentKind::Friend); }
    ~Friends_G() override { instances.Remove(this); }
    void Init() override;
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    /// Also deletes its orders.
    void Reset() override;

    /// Reads its orders from the text of its node. A friend adds them to those that it has already.
    virtual void GetCommandsFromUserdefine();
    virtual void CheckContextualSound();

protected:
    const char* GetMoverClass() const override { return "FriendsMove_G"; }

private:
    void UseFriendBehaviors();
};
