/// The console that the program runs with: its messages go to the log, and stay readable on the screen while
/// ProgramFlag::KeepMessages is set.
#pragma once

#include "Console_Z.h"

class GCConsole_Z : public Console_Z {
public:
    /// Kinds of messages, one bit each in the folder mask.
    enum Folder : s32 { FolderSystemInfos, FolderMessage, FolderScript, FolderSpare, NbFolders };

    GCConsole_Z();
    bool InitConsole() override;
    void SaveMessage(const char* text) override;
    void Flush() override;
    /// Leaves only this folder enabled, or none below 0.
    void SwitchFolder(s32 folder);
};
