/// An emitter of Game_SoundMgr: an invisible node that follows an agent and plays its sounds. Their pitch is higher
/// while the agent approaches the hero, and lower while it moves away.
#pragma once

#include "Agent_Z.h"

class ObjectMove_Z;

class IT_SOUND : public Agent_Z {
    AGENT_Z(IT_SOUND, Agent_Z);

public:
    IT_SOUND() { EnableFlag(AgentFlag::Sounds); }
    void Init() override;
    void UseNode(const Node_ZHdl& newNode) override;
    /// Stops following its agent. Its sounds fade as usual.
    void Reset() override;

    void PlaySoundWithAgent(const Agent_ZHdl& agent, s32 sound, f32 volume, f32 pitch, bool fadeIn, bool restart,
                            f32 newRange);
    /// Moves to the agent's position, at most once in a frame.
    void UpdateAgent(const Agent_Z* agent);
    /// Updates the sounds and the position. False in the frame in which the last sound ends.
    bool UpdateDT(f32 dt);

    bool IsFree() const { return entries.IsEmpty(); }
    bool IsSoundWithAgent(const Agent_Z* agent) const { return agent && agent == followed.Get(); }
    /// Sets the distance beyond which it can't be heard.
    void SetPortee(f32 newRange);
    f32 GetPortee() const { return range; }

private:
    struct Entry {
        s32 sound;
        f32 volume = 1, pitch = 1; ///< as last requested
        f32 idleTime = 0;          ///< seconds since the last request
        f32 fadeIn = 1;
        f32 volumeSent = -1, pitchSent = -1;
    };
    /// How it has moved with the agent that it follows.
    struct Motion {
        Vec3f velocity = VEC3F_NULL;
        f32 doppler = 1; ///< a factor of the pitch
        f32 timeSinceUpdate = 0;
        bool updated = false; ///< in this frame
        bool hasPrevious = false;
    };

    void Detach();
    void UpdateSoundParams(Entry& entry);
    void Move(f32 dt);
    const ObjectMove_Z* GetListener() const;
    void UpdateDoppler(f32 dt);
    void PlaceNode();

    DynArray_Z<Entry, 8> entries;
    Agent_ZHdl followed;
    f32 range = 0;
    Vec3f position = VEC3F_NULL, previous = VEC3F_NULL;
    Motion motion;
    f32 ownPitch = 1, ownVolume = 1; ///< random factors, so that things don't all sound alike
};
