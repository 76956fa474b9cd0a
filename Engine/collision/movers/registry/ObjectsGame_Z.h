/// The registry of a game: its movers, skeletons, particles and other nodes with an agent.
///
/// - Once per frame, in group GameObjects, every active mover takes its step. Then each agent whose skeleton is struck
///   by another one gets a message.
/// - Later, in group Clip, things out of sight or far away are suspended, and woken when they come into view.
/// - Movers that come or go during either pass are added or removed at the start of the next clipping.
#pragma once

#include "ObjectGame_Z.h"
#include "ObjectMove_Z.h"

class Skel_Z;

class ObjectsGame_Z : public ObjectGame_Z {
public:
    ObjectsGame_Z() : ObjectGame_Z(GroupGameObjects) {}
    void Reset() override;
    // A mover that is in a volume when the game is activated counts as already inside, not as entering.
    void ActionOnActivate() override;
    void ActionOnDeactivate() override;
    void Update(f32 dt) override;

    // Nothing is added twice. Movers, animations and particles stop when they are removed.
    /// Movers of lower groups step first; within a group, the last one added steps first.
    void AddGameObject(const ObjectMove_ZHdl& mover) override;
    void RemoveGameObject(const ObjectMove_ZHdl& mover) override;
    /// Adds a player's mover. It isn't suspended, however far away it is.
    void AddGamePlayerObject(const ObjectMove_ZHdl& mover);
    /// Its index in the list, or -1.
    s32 FindGameObject(const ObjectMove_ZHdl& mover) const;
    void AddGameNode(const Node_ZHdl& node);
    void RemoveGameNode(const Node_ZHdl& node);
    void AddGamePlayAnim(const PlayAnim_ZHdl& player);
    void RemoveGamePlayAnim(const PlayAnim_ZHdl& player);
    void AddGamePlayParticles(const PlayParticles_ZHdl& player);
    void RemoveGamePlayParticles(const PlayParticles_ZHdl& player);
    /// Adds and removes the movers that came and went while the list of movers was in use.
    void UpdateBuffer();

    /// A skeleton that may touch others in this frame.
    struct Figure {
        Skel_Z* skeleton;
        Node_Z* node;
        Agent_Z* agent;
    };

private:
    friend class ObjectsGameClip_Z;
    struct Entry {
        ObjectMove_ZHdl mover;
        bool lost = false; ///< true: its position or speed is NaN or infinite, and the log says so
        ObjectMove_Z* Get() const { return mover.Get(); }
    };
    struct Change {
        ObjectMove_ZHdl mover;
        bool comes;
    };

    void UpdateObject(f32 dt);
    static void Step(Entry& entry, World_Z& world, SeadZone_Z& zone, f32 dt);
    void UpdateSkelCollision();
    void FindVolumes(ObjectMove_Z& mover) const;

    DynArray_Z<Entry, 16> movers; ///< the highest group comes first; they step from last to first
    DynArray_Z<PlayParticles_ZHdl, 16> particles;
    DynArray_Z<Node_ZHdl, 16> nodes;
    DynArray_Z<PlayAnim_ZHdl, 16> animations;
    DynArray_Z<Change, 16> changes; ///< in the order in which they were asked for
    DynArray_Z<Figure, 16> figures; ///< of the current pass
    bool busy = false;              ///< whether a pass is going through the list of movers
};

/// Suspends the agents of things that are out of sight or far away, and restores them when the things come into view.
/// Some agents stay awake near a camera even when it doesn't see them (Agent_Z::GetMinActiveDistance).
class ObjectsGameClip_Z : public ObjectGame_Z {
public:
    ObjectsGameClip_Z() : ObjectGame_Z(GroupClip) {}
    void Update(f32 dt) override;
    void SetObjectsGame(const Handle_Z<ObjectsGame_Z>& objects) { registry = objects; }

private:
    void UpdateObjectActivity(const ObjectsGame_Z& objects) const;

    Handle_Z<ObjectsGame_Z> registry;
};
