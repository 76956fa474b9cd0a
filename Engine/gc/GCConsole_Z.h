/// The console that the program runs with: its messages go to the log, and stay readable on the screen while
/// ProgramFlag::KeepMessages is set.
#pragma once

#include "Console_Z.h"
#include "PopupMenu_Z.h"

class GCConsole_Z : public Console_Z {
public:
    /// Kinds of messages, one bit each in the folder mask.
    enum Folder : s32 { FolderSystemInfos, FolderMessage, FolderScript, FolderSpare, NbFolders };

    bool InitConsole() override;
    void Update(f32 dt) override { popupMenu.Update(dt); }
    void Draw(DrawInfo_Z& info) override { popupMenu.Show(16.0f, 32.0f); }
    void AddMenuSwitches(const char* page, const char* subPage, std::span<const MenuSwitch_Z> switches) override;
    void SaveMessage(const char* text) override;
    void Flush() override;
    /// Leaves only this folder enabled, or none below 0.
    void SwitchFolder(s32 folder);

private:
    PopupMenu_Z popupMenu;
};
