/// A level that a test writes itself. It takes the place of the sample's level SHED: the sample's scripts already
/// declare that level and its missions, so the game can play it.
///     OwnShed shed;
///     shed.Write("sample/pictures/all.txt", "picture CARD 4 4\n  fill #D2A268\n");
///     shed.Build("level SHED\n...");
///     LevelPlay play("MENU02");
///     shed.Replace(); // replaces the level on the current disc
#pragma once

#include "DiscBuilder.h"
#include "TemporaryFolder.h"
#include "host_settings.h"
#include <gmock/gmock.h>

struct OwnShed : TemporaryFolder {
    /// Builds the level. Call it before the play starts, because the builder uses the program's heap. `script` holds
    /// commands that declare the classes, texts and so on to which the level refers.
    void Build(const std::string& level, const std::string& script = "") const {
        Write("sample/font.txt", "font BIG_FONT\nletters i\n#\n.\n#\n#\n#\n#\n#\n.\n.\n");
        Write("sample/levels/shed.scene", level);
        Write("sample/disc/user.tsc", script + "OpenBF WORLD\\SHED\n");
        std::vector<std::string> notes;
        EXPECT_THAT(BuildDisc(path / "sample", path / "disc", notes), testing::IsEmpty());
    }
    void Replace(const char* file = "WORLD/SHED.DGC") const {
        const std::filesystem::path played = hostSettings().disc / file;
        std::filesystem::remove(played);
        std::filesystem::copy(path / "disc" / file, played);
    }
};
