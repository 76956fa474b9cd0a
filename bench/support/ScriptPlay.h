/// The whole program with a small disc: a start-up script, the memory card's pictures and, if one is given, the archive
/// LEVEL.
#pragma once

#include "Play.h"

struct ScriptDisc : TemporaryFolder {
    ScriptDisc(const std::string& script, const std::string& archive) {
        Write("USER.TSC", script);
        for (const char* name : {"ICON.TPL", "OPENING.BNR"}) // the memory card's pictures
            std::filesystem::create_symlink(std::filesystem::path(SAMPLE_DISC) / name, path / name);
        if (!archive.empty()) Write("LEVEL.DGC", archive);
    }
};

struct ScriptPlay : private ScriptDisc, Play {
    explicit ScriptPlay(const std::string& script = "// nothing\n", const std::string& archive = "")
        : ScriptDisc(script, archive), Play(path) {}
};
