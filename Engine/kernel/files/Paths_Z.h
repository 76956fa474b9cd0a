/// Data-base paths: "DB:" stands for the data folder and '>' parts the folders, whatever the system.
///     DB:>WORLD>ATTIC.DGC
#pragma once

#include "String_Z.h"

/// To a system path with backslashes.
void PathKDBToSys(const char* db, char* out, size_t capacity);
void PathSysToDB(const char* sys, char* out, size_t capacity);
/// The file's copy in the application folder, its folders flattened into the name. False: use the file itself.
bool PathKDBToApp(const char* db, String_Z<256>& out, bool update);

/// The parts of a path; each may be empty.
struct SplitPath_Z {
    explicit SplitPath_Z(const char* path);
    char drive[8]; ///< up to and with the ':'
    char dir[256]; ///< up to and with the last backslash
    char name[256];
    char ext[64]; ///< from the last '.'
};

/// Resolves a relative folder against a base that ends in a backslash.
void GetAbsoluteFromPath(const char* path, char* out, size_t capacity, const char* base);
