/// Moves the companion, a ghost that circles the hero while a text is shown.
#pragma once

class Agent_Z;

class MavironMove {
public:
    /// Null for any other agent, and for none.
    static MavironMove* Of(const Agent_Z* companion) { return nullptr; }
    void SetMavironActivFlag(bool active) {}
    // To build: the companion.
};
