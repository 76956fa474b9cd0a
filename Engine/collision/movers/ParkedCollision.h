/// Takes a node out of collision for a while, for example so that a mover's queries don't find its own node.
#pragma once

#include "Node_Z.h"

/// Takes a node out of collision until UnparkCollision. Does nothing for null.
inline void ParkCollision(Node_Z* node) {
    if (!node) return;
    if (node->HasFlag(NodeFlag::Collides)) node->EnableFlag(NodeFlag::ParkedCollision);
    node->DisableFlag(NodeFlag::Collides);
}

/// Puts a node back into collision if ParkCollision has taken it out.
inline void UnparkCollision(Node_Z* node) {
    if (!node) return;
    if (node->HasFlag(NodeFlag::ParkedCollision)) node->EnableFlag(NodeFlag::Collides);
    node->DisableFlag(NodeFlag::ParkedCollision);
}

/// Takes a node out of collision until the end of a block. A node that was already parked stays parked.
class ParkedCollision_Z {
public:
    explicit ParkedCollision_Z(Node_Z* node) : parked(node && node->HasFlag(NodeFlag::Collides) ? node : nullptr) {
        ParkCollision(parked);
    }
    ~ParkedCollision_Z() { UnparkCollision(parked); }
    ParkedCollision_Z(const ParkedCollision_Z&) = delete;
    ParkedCollision_Z& operator=(const ParkedCollision_Z&) = delete;

private:
    Node_Z* parked;
};
