/// Something that turns into something else at msg_transform, once until it is reset. Its texts say how:
///
///     STARTANIM node     that node of the level starts its animation; any number of times
///     HIDESONS           what stands below it vanishes
///     REPLACE item       it vanishes, and a thing of the libraries stands in its place
///     OBJECT name        it ticks NUMBER times, DELAY seconds apart
///     EXPLOFX effect     particles
///     DAMAGE [factor]    a blast throws bodies away
#pragma once

#include "Agent_Z.h"
#include "Flags_G.h"

class WordList_G;

class IT_BREAKBASE_G : public Agent_Z {
    AGENT_Z(IT_BREAKBASE_G, Agent_Z, &IT_BREAKBASE_G::FireInside, &IT_BREAKBASE_G::GenerateObject);

public:
    static void TellWords(WordList_G& words);

    IT_BREAKBASE_G() { EnableKind(AgentKind::Transformer | AgentKind::Flammable); }
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void Reset() override;

    virtual void FireInside();
    /// A tick makes nothing, but the random numbers that follow rest on its two.
    virtual void GenerateObject();

    s32 GetTicksLeft() const { return count; }

private:
    void TransformObject(Node_Z& own);
    void Replace(Node_Z& own, const Name_Z& item);
    void RemoveReplace(const Game_ZHdl& from);

    s32 count = 0;
    f32 delay = 0; ///< seconds between ticks
    Agent_ZHdl replacement;
};
