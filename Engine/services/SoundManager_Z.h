/// Plays sounds, streams and music. This one is silent; the console's own derives from it.
#pragma once

#include "Memory_Z.h"

class SoundManager_Z : public HeapObject_Z {
public:
    virtual ~SoundManager_Z() = default;
    virtual bool Init() { return true; }
    virtual void Shut() {}
    virtual void CloseFrame() {}
    virtual void Update(f32 dt) {}
    virtual void MarkHandles() {}
    virtual void Minimize() {}
    /// The archive of spoken lines; it changes with the language.
    virtual void OpenStreamBF(const char* folder) {}
    virtual void CloseStreamBF() {}
    /// What plays, for the statistics on the screen.
    virtual const char* GetUsedTrackString() { return ""; }
    // To build: sounds, tracks and streams.
};
