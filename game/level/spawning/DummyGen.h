/// A place in the level where an agent from the pool of items appears, usually only while the camera sees the place.
#pragma once

#include "Agent_Z.h"
#include "Words_G.h"

class Camera_Z;

enum class DUMMY_STATES : s32 { Unchanged, Waiting, Out, Finished };

struct CameraInfos {
    const Camera_Z& camera;
    Vec3f direction; ///< the direction in which the camera looks
};

class DummyGen : public HeapObject_Z {
public:
    /// The words for the place in its node's text. The text can also have words for the agent that appears there.
    static constexpr Words_G Words{{
        {"GEN_NMY", Takes::Name},
        {"NB", Takes::Number},
        {"FORCED"},
        {"DISTAPPEAR", Takes::Number},
        {"DISTANCEALWAYSVISIBLE", Takes::Number},
        {"RESPAWNTIME", Takes::Number},
        {"DONTSAVE"},
        {"SNDRANGE", Takes::Number},
    }};

    DummyGen(const DummyGen&) = delete;
    virtual ~DummyGen() = default;

    /// Null once its part of the level has been removed.
    const Node_ZHdl& GetNode() const { return node; }
    /// Null while no agent is out.
    const Agent_ZHdl& GetAgent() const { return agent; }
    const Name_Z& GetKind() const { return kindName; }
    DUMMY_STATES GetState() const { return state; }
    const Vec3f& GetNextPosition() const { return nextPosition; }
    void ForgetNode() { node = {}; }

    /// Whether its agent may appear at `point`, or stay there: usually if the camera would see it there. The lower the
    /// `score`, the sooner the agent should appear.
    bool PointVisibleInFrustrum(const Vec3f& point, const CameraInfos& view, f32& score) const;
    /// Gives the agent back to the pool. The dummy's state doesn't change.
    void UnRegister();

    u32 id = 0; ///< given by the mission that made it; 0 for the level's own

protected:
    DummyGen(Node_Z& place, const Name_Z& kind);
    /// Whether its agent must stay for the moment, even where the camera doesn't see it.
    virtual bool DummyTemporarlyForced() const = 0;
    /// Takes an agent from the pool and gives it the text of this dummy. False when the pool has none.
    bool Borrow();
    void PutNextAt(const Node_Z& place);
    /// The node in the libraries from which agents of its kind are made; null when there is none.
    Node_Z* FindKind() const;

    Node_ZHdl node;
    Agent_ZHdl agent;
    Name_Z kindName;
    DUMMY_STATES state = DUMMY_STATES::Waiting;
    Vec3f nextPosition = VEC3F_NULL;
    Quat nextRotation = QUAT_NULL;
    f32 radius = 1;
    // Squared distances from the eye; not used if `forced`. Beyond the first, no agent appears. Within the second, one
    // appears even where the camera doesn't see it.
    f32 appearDist2 = 100, alwaysVisibleDist2 = 4;
    bool forced = false; ///< its agent appears and stays even where the camera doesn't see it

private:
    bool IsInView(const Vec3f& point, f32 depth, const Camera_Z& camera) const;
};
