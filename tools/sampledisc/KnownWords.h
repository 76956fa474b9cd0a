/// The commands and classes of the program itself, for as long as this lives: `gData.Cons` and `gData.ClassMgr` then
/// answer as they do in the game. So what the builder lets pass is what the game understands.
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
    /// What the game's log would say to this line of a script; empty when nothing. What it defines is known to the
    /// lines after it. Of a command that does something else, only the number of its words is looked at.
    static std::string Try(const std::string& line);
    static bool IsClass(const std::string& name);
    /// Whether the class is `base` or derived from it.
    static bool IsA(const std::string& name, const char* base);
    /// Of the agents of volumes.
    static bool IsVolumeClass(const std::string& name) { return IsA(name, "VolumeAgent_Z"); }

private:
    const Globals outside;
    void* heap = nullptr; ///< unless the program has one
};
