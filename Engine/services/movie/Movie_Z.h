/// Plays full-screen movies. It starts a MovieManipulator_Z for each, and controls all of them together.
///
/// - Scripts wait while a movie is open.
/// - A movie that is missing or damaged ends at once, with a line in the log.
/// - When a drive error interrupts a movie, it stays listed with this error. Retry continues it where it stopped.
#pragma once

#include "MovieManipulator_Z.h"

class Movie_Z : public HeapObject_Z {
public:
    virtual ~Movie_Z() = default;
    virtual bool Init();
    virtual void Shut();
    void MarkHandles();

    /// Starts a movie. `path`: without extension. `flags`: MovieFlag. False only while ProgramFlag::DisableMovie is
    /// set.
    bool Play(const char* path, u32 flags);
    void Pause(bool on);
    /// Fades all movies to black and ends them.
    void Skip(f32 fadeLength);
    void Retry();
    /// Takes a movie that has ended off the list.
    void RemoveManip(const MovieManipulator_ZHdl& movie);

    bool IsPlaying() const { return !GetMovie(nullptr).IsNull(); }
    /// The error of the first movie that has one, or DiscOk.
    FileError_Z GetLastError() const;
    /// The last movie with that file name; without a name, the last one that is playing. Null when there is none.
    MovieManipulator_ZHdl GetMovie(const char* name) const;

private:
    /// Calls `action` for each movie; `action` may take the movie off the list.
    template <class Action>
    void ForEachMovie(Action action);

    DynArray_Z<MovieManipulator_ZHdl> movies;
};
