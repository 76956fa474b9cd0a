/// Cutscenes of the current level that a mission loads ahead, to play them again and again without a wait. All of it
/// queues console lines, and does nothing between levels.
#pragma once

#include "DynArray_Z.h"
#include "String_Z.h"

class RtcAgent_Z;

class PreloadedRtcs_G {
public:
    /// One that is asked for twice is loaded once; an empty name is none.
    void Load(const char* name);
    /// Whether each has its agent, or cutscenes are left out.
    bool AreLoaded() const;
    /// It stays loaded at its end. `father`: the node on which it stands.
    static void Start(const char* name, const char* father = "");
    /// For one that was started in another way.
    static void Keep(const char* name);
    /// Null until it is loaded.
    static RtcAgent_Z* FindAgent(const char* name);
    void ShutAll();

private:
    DynArray_Z<String_Z<16>> names;
};
