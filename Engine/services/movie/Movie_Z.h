/// Plays full-screen movies. This one has none; the console's own derives from it.
#pragma once

#include "FileHdl_Z.h"
#include "Memory_Z.h"

class Movie_Z : public HeapObject_Z {
public:
    virtual ~Movie_Z() = default;
    virtual bool Init() { return true; }
    virtual void Shut() {}
    bool IsPlaying() const { return false; }
    /// What the disc said to the first movie that couldn't go on.
    DiscState_Z GetLastError() const { return DiscOk; }
    void Retry() {}
    void MarkHandles() {}
    // To build: movies.
};
