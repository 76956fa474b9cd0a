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
    /// Of the agents of volumes.
    static bool IsVolumeClass(const std::string& name);

private:
    const Globals outside;
    void* heap = nullptr; ///< unless the program has one
};
