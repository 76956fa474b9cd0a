/// The commands and classes of the program itself. While this object exists, `gData.Cons` and `gData.ClassMgr` know
/// them as in the game, so the builder can tell which words the game understands.
#pragma once

#include "Globals_Z.h"
#include <string>
#include <vector>

class KnownWords {
public:
    KnownWords();
    ~KnownWords();
    KnownWords(const KnownWords&) = delete;
    KnownWords& operator=(const KnownWords&) = delete;

    static bool IsCommand(const std::string& word);
    static std::vector<std::string> GetCommands();
    /// Checks a line of a script, and answers what is wrong with it, in the words of the game's log; empty when nothing
    /// is. Only commands that declare levels, missions, classes and the like really run, because later lines may use
    /// the names. For other commands, at most the number of words is checked.
    static std::string Try(const std::string& line);
    static bool IsClass(const std::string& name);
    /// Whether the class is `base` or derived from it.
    static bool IsA(const std::string& name, const char* base);
    /// Whether the class is one for the agents of volumes.
    static bool IsVolumeClass(const std::string& name) { return IsA(name, "VolumeAgent_Z"); }

private:
    const Globals outside;
    void* heap = nullptr; ///< the memory that this object allocates for the program's heap; null if there already is a
                          ///< heap
};
