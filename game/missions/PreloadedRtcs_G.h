/// Cutscenes of the current level that a mission loads in advance, to play them again and again without a wait. All of
/// this works through console lines, and does nothing between levels.
#pragma once

#include "DynArray_Z.h"
#include "String_Z.h"

class RtcAgent_Z;

class PreloadedRtcs_G {
public:
    /// Loads a cutscene, unless it has been asked for before. Ignores an empty name.
    void Load(const char* name);
    /// Whether all cutscenes that were passed to Load are loaded. Also true when cutscenes are switched off.
    bool AreLoaded() const;
    /// Starts a cutscene, which stays loaded at its end. `father`: the node at which it plays.
    static void Start(const char* name, const char* father = "");
    /// Makes a loaded cutscene stay loaded at its end. Start already does this for its cutscene.
    static void Keep(const char* name);
    /// Null until the cutscene is loaded, and for an empty name.
    static RtcAgent_Z* FindAgent(const char* name);
    void ShutAll();

private:
    DynArray_Z<String_Z<16>> names;
};
