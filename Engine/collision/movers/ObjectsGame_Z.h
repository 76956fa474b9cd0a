/// The registry of a game: whatever moves in it takes its step here, once per frame. What comes or goes while a step
/// runs is entered afterwards, in group Clip.
#pragma once

#include "ObjectGame_Z.h"

class ObjectsGame_Z : public ObjectGame_Z {
public:
    ObjectsGame_Z() : ObjectGame_Z(GroupGameObjects) {}
    void Reset() override;
    // Whoever is in a volume then is told to be inside.
    void ActionOnActivate() override;
    void ActionOnDeactivate() override;
    void Update(f32 dt) override;

    /// Movers of lower groups step first, and in a group the latest.
    void AddGameObject(const ObjectMove_ZHdl& mover) override;
    /// The mover stops, too.
    void RemoveGameObject(const ObjectMove_ZHdl& mover) override;
    /// A player's mover is never held still, however far it is.
    void AddGamePlayerObject(const ObjectMove_ZHdl& mover);
    /// Enters what came and went during the steps.
    void UpdateBuffer();

    void AddGameNode(const Node_ZHdl& node) {}
    void RemoveGameNode(const Node_ZHdl& node) {}
    void AddGamePlayAnim(const PlayAnim_ZHdl& player) {}
    void RemoveGamePlayAnim(const PlayAnim_ZHdl& player) {}
    void AddGamePlayParticles(const PlayParticles_ZHdl& player) {}
    void RemoveGamePlayParticles(const PlayParticles_ZHdl& player) {}
    // To build: the lists of animations, particles and nodes; contacts between skeletons; a zone that is filled once
    // for all queries of a mover, and movers that collide without moving.

private:
    struct Change {
        ObjectMove_ZHdl mover;
        bool comes;
    };
    void UpdateObject(f32 dt);
    void FindVolumes(ObjectMove_Z& mover) const;

    DynArray_Z<ObjectMove_ZHdl, 16> movers; ///< the highest group comes first
    DynArray_Z<Change, 16> changes;         ///< in the order in which they were asked for
    bool updating = false;
};

/// Holds still what no player can see.
class ObjectsGameClip_Z : public ObjectGame_Z {
public:
    ObjectsGameClip_Z() : ObjectGame_Z(GroupClip) {}
    void Update(f32 dt) override;
    void SetObjectsGame(const Handle_Z<ObjectsGame_Z>& objects) { registry = objects; }
    // To build: switching objects on and off by their distance.

private:
    Handle_Z<ObjectsGame_Z> registry;
};
