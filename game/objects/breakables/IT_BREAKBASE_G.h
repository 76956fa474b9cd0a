/// A thing that turns into something else on msg_transform, but only once until it is reset. In a level, an animation
/// sends this message with "note 0.2 says 191" (sample/levels/shed/loft.corner). The thing's texts say how it changes:
///
///     STARTANIM node     starts the animation of that node of the level; there can be several such lines
///     HIDESONS           hides its child nodes
///     REPLACE item       hides it, and puts a thing from the libraries in its place
///     EXPLOFX effect     plays particles
///     DAMAGE [factor]    makes a blast that pushes rigid bodies away
///
/// The lines OBJECT, NUMBER and DELAY do nothing that the player could see: see GenerateObject.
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
    /// Despite its name, this creates nothing. It handles a tick: with the line OBJECT, there are NUMBER ticks (usually
    /// 1), DELAY seconds apart (usually 0.2). Each tick draws two random numbers. Without them, all later random
    /// numbers would change.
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
