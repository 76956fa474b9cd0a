/// A springboard.
#pragma once

class Node_Z;

class IT_Bumper {
public:
    /// Whether the node is one that throws him back as he lands on it: no fall hurts there.
    static bool ThrowsBackAtOnce(const Node_Z* node) { return false; }
    // To build: the springboard; those of the kinds BUMPER_IMMEDIAT and BUMPER_IMMEDIAT_NOLINK throw back at once.
};
