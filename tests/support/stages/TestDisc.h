/// A disc with a test's own files, in a drive with a virtual clock. The program writes into a folder of its own beside
/// it.
///     TestDisc disc({{"USER.TSC", "Pause"}, {"WORLD/ATTIC.DGC", bytes}});
#pragma once

#include "TemporaryFolder.h"
#include "clock.h"
#include "disc.h"
#include "host_settings.h"
#include <initializer_list>

class TestDisc {
public:
    struct File {
        const char* name;
        std::string content;
    };
    explicit TestDisc(std::initializer_list<File> files) {
        startClock(ClockMode::Virtual, 50);
        std::filesystem::create_directories(folder.path / "disc");
        std::filesystem::create_directories(folder.path / "user");
        for (const File& file : files) folder.Write(std::string("disc/") + file.name, file.content);
        hostSettings().disc = folder.path / "disc";
        hostSettings().userFolder = folder.path / "user";
        DVDInit();
    }
    ~TestDisc() { setDriveFault(DriveStatus::Ready); }

    std::string ReadWritten(const std::string& name) const { return folder.Read("user/" + name); }

private:
    TemporaryFolder folder;
};
