/// Paths of data files: "DB:" stands for the data folder, and '>' separates folders on every system.
///     DB:>WORLD>ATTIC.DGC
#pragma once

#include "String_Z.h"

/// Turns a path that begins with "DB:" into a system path, with backslashes.
void PathKDBToSys(const char* db, char* out, size_t capacity);
void PathSysToDB(const char* sys, char* out, size_t capacity);
/// Writes the path of the file's copy in the application folder to `out`. The copy's name contains the folders of the
/// file, separated by '#'.
/// Without an application folder, or when the system path begins with a dot, there is no copy: writes the path of the
/// file itself, and answers false.
/// `mustBeCurrent`: the caller wants the copy only if it is up to date. Without file dates, nobody can tell, so this
/// always gives the file itself, and false.
bool PathKDBToApp(const char* db, String_Z<256>& out, bool mustBeCurrent);

/// The parts of a path; each may be empty.
struct SplitPath_Z {
    explicit SplitPath_Z(const char* path);
    char drive[8]; ///< with the ':' at its end
    char dir[256]; ///< with the backslash at its end
    char name[256];
    char ext[64]; ///< with the '.' in front
};

/// Puts the folder `base` in front of a relative path, and resolves "..\". `base` has a backslash at its end.
void GetAbsoluteFromPath(const char* path, char* out, size_t capacity, const char* base);
