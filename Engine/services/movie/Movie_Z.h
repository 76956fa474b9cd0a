/// Plays full-screen movies: starts a MovieManipulator_Z for each, and answers for all of them.
///
/// - Scripts wait while a movie is open.
/// - A movie that is missing or damaged ends at once, with a line in the log.
/// - A movie that the drive interrupts stays listed with its error, until Retry takes it up where it was.
#pragma once

#include "MovieManipulator_Z.h"

class Movie_Z : public HeapObject_Z {
public:
    virtual ~Movie_Z() = default;
    virtual bool Init();
    virtual void Shut();
    void MarkHandles();

    /// `path`: without extension. `flags`: MovieFlag. False only while ProgramFlag::DisableMovie is set.
    bool Play(const char* path, u32 flags);
    void Pause(bool on);
    /// Fades to black and ends.
    void Skip(f32 fadeLength);
    void Retry();
    /// For a movie that has ended.
    void RemoveManip(const MovieManipulator_ZHdl& movie);

    bool IsPlaying() const { return !GetMovie(nullptr).IsNull(); }
    /// What the disc said to the first movie that couldn't go on.
    DiscState_Z GetLastError() const;
    /// The last one of that file name, or without a name the last that plays; null when there is none.
    MovieManipulator_ZHdl GetMovie(const char* name) const;

private:
    /// A movie may leave the list during its turn.
    template <class Action>
    void ForEachMovie(Action action);

    DynArray_Z<MovieManipulator_ZHdl> movies;
};
