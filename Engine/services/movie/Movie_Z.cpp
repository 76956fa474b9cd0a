/*
 * Keeps the list of movies and passes pausing, skipping, retrying and shutting down on to them.
 * Play creates a manipulator, lists it and opens it; when the movie ends, its Stop calls
 * RemoveManip, which may happen while ForEachMovie is still going through the list. The list holds
 * handles, so a movie's object is looked up and checked before use.
 */
#include "Movie_Z.h"
#include "ClassManager_Z.h"
#include "Console_Z.h"
#include "Globals_Z.h"
#include "Paths_Z.h"
#include "Renderer_Z.h"

static bool PlayMovie() {
    if (gData.Cons->GetNbParam() < 2) return false;
    gData.MovieMgr->Play(gData.Cons->GetParamStr(1), 0);
    return true;
}

template <class Action>
void Movie_Z::ForEachMovie(Action action) {
    for (s32 i = 0; i < movies.GetSize();) {
        const MovieManipulator_ZHdl handle = movies[i];
        if (MovieManipulator_Z* movie = handle.Get()) action(*movie);
        // Steps on only if the same movie still has this place. When the first of two movies
        // removes itself, the other moves to index 0 and i stays 0, so it isn't passed over.
        if (i < movies.GetSize() && movies[i] == handle) ++i;
    }
}

bool Movie_Z::Init() {
    gData.Cons->AddCommand("PlayMOVie", PlayMovie, " MovieName");
    return true;
}

void Movie_Z::Shut() {
    ForEachMovie([](MovieManipulator_Z& movie) { movie.Stop(false); });
}

void Movie_Z::MarkHandles() {
    ForEachMovie([](MovieManipulator_Z& movie) { movie.MarkHandles(); });
}

bool Movie_Z::Play(const char* path, u32 flags) {
    if (gData.HasProgramFlag(ProgramFlag::DisableMovie)) return false;
    const MovieManipulator_ZHdl handle(
        gData.ClassMgr->NewObject(Name_Z("MovieManipulator_Z"), Name_Z(SplitPath_Z(path).name)));
    MovieManipulator_Z* movie = handle.Get();
    if (!movie) return true;
    // Add it to the list before opening it: a movie that can't be played removes itself.
    if (movies.Add(handle) < 0) return true;
    movie->SetGroup(GroupMovie);
    // Must come before Open: if that fails, RemoveManip undoes the registration and activation,
    // and doing them afterwards would leave an ended movie active.
    movie->VpRegister(Renderer_Z::FullScreen);
    movie->Activate();
    movie->Open(path, flags);
    return true;
}

void Movie_Z::Pause(bool on) {
    ForEachMovie([on](MovieManipulator_Z& movie) { movie.Pause(on); });
}

void Movie_Z::Skip(f32 fadeLength) {
    ForEachMovie([fadeLength](MovieManipulator_Z& movie) { movie.Skip(fadeLength); });
}

void Movie_Z::Retry() {
    ForEachMovie([](MovieManipulator_Z& movie) { movie.Retry(); });
}

void Movie_Z::RemoveManip(const MovieManipulator_ZHdl& handle) {
    // Goes backwards, so that a removal doesn't shift the entries still to be checked.
    for (s32 i = movies.GetSize() - 1; i >= 0; --i)
        if (movies[i] == handle) movies.Remove(i);
    if (MovieManipulator_Z* movie = handle.Get()) {
        movie->VpUnRegister();
        movie->Deactivate();
    }
}

FileError_Z Movie_Z::GetLastError() const {
    for (const MovieManipulator_ZHdl& handle : movies)
        if (const MovieManipulator_Z* movie = handle.Get(); movie && movie->GetError() != DiscOk)
            return movie->GetError();
    return DiscOk;
}

MovieManipulator_ZHdl Movie_Z::GetMovie(const char* name) const {
    for (s32 i = movies.GetSize() - 1; i >= 0; --i) {
        const MovieManipulator_Z* movie = movies[i].Get();
        // A movie whose first opening met a disc error is found by name, but doesn't count as
        // playing.
        if (movie && (name ? movie->GetName() == Name_Z(name) : movie->IsPlaying())) return movies[i];
    }
    return {};
}
