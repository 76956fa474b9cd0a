/// The agent of a thing that is a rigid body. It reads the thing's text into the body, adds the body to the physics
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
    static constexpr Words_G LastWords{{{"HIDESONS"}}}; ///< words in the thing's text that only matter when it explodes

    /// The things that are in a game and awake, and all stones, even sleeping ones. Nothing reads this list.
    static inline constinit InstanceList<IT_DYNBASE_G> instances;

    IT_DYNBASE_G();
    ~IT_DYNBASE_G() override { instances.Remove(this); }
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void Reset() override;
    void Sleep() override;
    void WakeUp() override;

    /// Null when the subclass has made none, and after the thing has left its game.
    PhysicObj_G* GetBody() const;

    // ---- The points in the world from which a thing could shoot: its bones 1 and 2. Without bone 1, the first point
    // is a unit in front of bone 0. Nothing uses them yet.
    virtual std::optional<Vec3f> GetShootOrigin1() const;
    virtual std::optional<Vec3f> GetShootOrigin2() const;

    // ---- Called by the physics. Sound 0 stands for the default sound. No class overrides the virtual functions yet.
    virtual void PlayParticles() {}
    virtual s32 GetImpactSound() const { return 0; }
    virtual s32 GetImpactSoundOnCreature() const { return 0; }
    /// Replaces the thing with the item that its text names. False when there is none.
    bool ReplaceObject(bool instant);
    /// Moves the replacement to the body's position. The replacement can be seen, but doesn't collide.
    void UpdateReplaceObject();
    /// Fades the replacement in, and then the thing itself out.
    void UpdateReplaceObjectTransp(f32 dt);

private:
    void InterpCommands();
    void LetReplacementGo();
    Node_Z* GetReplacementNode() const;

    Agent_ZHdl replacement;
    /// During a fade, `fadeTime` runs from 0 to FadeDuration. `shownFadeTime` tells whether it still changes.
    f32 fadeTime = -1, shownFadeTime = -1;
};
