/// Plays through the game by itself.
#pragma once

class AutoCompletion_G {
public:
    static void GetMemoryStats() {}
    // To build: the play and what it measures.
};
