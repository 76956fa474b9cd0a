/// Plays sounds, streams and music. This one is silent; the console's own derives from it.
#pragma once

#include "ClassNameResManager_Z.h"

class Node_Z;

class SoundManager_Z : public ClassNameResManager_Z {
public:
    virtual bool Init() { return true; }
    virtual void CloseFrame() {}
    virtual void Update(f32 dt) {}
    /// The archive of spoken lines; it changes with the language.
    virtual void OpenStreamBF(const char* folder) {}
    virtual void CloseStreamBF() {}
    /// What plays, for the statistics on the screen.
    virtual const char* GetUsedTrackString() { return ""; }
    /// `onlyLooping`: the others play to their end.
    virtual void StopSoundOnNode(const Handle_Z<Node_Z>& node, bool onlyLooping) {}
    // To build: sounds, tracks and streams.
};
