/// The agent of a thing that is a rigid body. It reads the thing's text into the body, enters that in the physics
/// world, and shows the replacement of a thing that has exploded. A subclass makes the body in its Init.
#pragma once

#include "BaseAgent_G.h"
#include "InstanceList.h"
#include "Words_G.h"
#include <optional>

class PhysicObj_G;

class IT_DYNBASE_G : public BaseAgent_G {
    AGENT_Z(IT_DYNBASE_G, BaseAgent_G);

public:
    static void TellWords(WordList_G& words);
    static constexpr Words_G LastWords{{{"HIDESONS"}}}; ///< asked for when it explodes

    /// Those that are in a game and not in the pool of items.
    static inline constinit InstanceList<IT_DYNBASE_G> instances; ///< those that are awake; only kept

    IT_DYNBASE_G();
    ~IT_DYNBASE_G() override { instances.Remove(this); }
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void Reset() override;
    void Sleep() override;
    void WakeUp() override;

    /// Null for this class itself, and once it has left its game.
    PhysicObj_G* GetBody() const;

    // ---- Where it shoots from, in the world: its bones 1 and 2. For the first, a step before bone 0 will do.
    virtual std::optional<Vec3f> GetShootOrigin1() const;
    virtual std::optional<Vec3f> GetShootOrigin2() const;

    // ---- What its body asks. A sound of 0 is the usual one. No item answers otherwise today.
    virtual void PlayParticles() {}
    virtual s32 GetImpactSound() const { return 0; }
    virtual s32 GetImpactSoundOnCreature() const { return 0; }
    /// Shows the item that its text names in its place. False when there is none.
    bool ReplaceObject(bool instant);
    /// The replacement is only a picture that follows the body.
    void UpdateReplaceObject();
    /// It appears, and then the thing itself fades.
    void UpdateReplaceObjectTransp(f32 dt);

private:
    void InterpCommands();
    void LetReplacementGo();
    Node_Z* GetReplacementNode() const;

    Agent_ZHdl replacement;
    f32 fadeTime = -1, shownFadeTime = -1; ///< seconds
};
