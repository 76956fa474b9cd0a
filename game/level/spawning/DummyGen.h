/// A place in the level where an agent from the pool of items appears while the camera sees the place.
#pragma once

#include "Agent_Z.h"
#include "Words_G.h"

class Camera_Z;

enum class DUMMY_STATES : s32 { Unchanged, Waiting, Out, Finished };

struct CameraInfos {
    const Camera_Z& camera;
    Vec3f direction; ///< of its view
};

class DummyGen : public HeapObject_Z {
public:
    /// The words that its node's text can have, besides those of its kind.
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
    DUMMY_STATES GetState() const { return state; }
    const Vec3f& GetNextPosition() const { return nextPosition; }
    void ForgetNode() { node = {}; }

    /// Whether something of its size would be seen at `point`. The lower the `score`, the sooner it should appear.
    bool PointVisibleInFrustrum(const Vec3f& point, const CameraInfos& view, f32& score) const;
    /// Gives its agent back to the pool, and does nothing else.
    void UnRegister();

    u32 id = 0; ///< given by the mission or cutscene that made it; 0 for the level's own

protected:
    DummyGen(Node_Z& place, const Name_Z& kind);
    /// Whether it counts as seen now, wherever it is.
    virtual bool DummyTemporarlyForced() const = 0;
    /// Takes an agent from the pool and gives it the text of this dummy. False when there is none.
    bool Borrow();
    void PutNextAt(const Node_Z& place);
    /// The node of its kind in the libraries; null when there is none.
    Node_Z* FindKind() const;

    Node_ZHdl node;
    Agent_ZHdl agent;
    Name_Z kindName;
    DUMMY_STATES state = DUMMY_STATES::Waiting;
    Vec3f nextPosition = VEC3F_NULL;
    Quat nextRotation = QUAT_NULL;
    f32 radius = 1;
    // Squared distances from the eye. Beyond the first, nothing appears. Within the second, it appears even when
    // unseen.
    f32 appearDist2 = 100, alwaysVisibleDist2 = 4;
    bool forced = false; ///< it always counts as seen

private:
    bool IsInView(const Vec3f& point, f32 depth, const Camera_Z& camera) const;
};
