/// A springboard.
#pragma once

#include "Math_Z.h"

class Node_Z;

class IT_Bumper {
public:
    /// Whether the node is one that throws him back as he lands on it: no fall hurts there.
    static bool ThrowsBackAtOnce(const Node_Z* node) { return false; }
    static IT_Bumper* GetNearestBumper(const Vec3f& point) { return nullptr; }
    bool GetMagnetPos(Vec3f& point) const { return false; }
    // To build: the springboard; those of the kinds BUMPER_IMMEDIAT and BUMPER_IMMEDIAT_NOLINK throw back at once.
};
