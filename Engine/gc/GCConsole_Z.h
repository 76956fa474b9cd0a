/// The command console of the program. Its messages go to the log, and are shown on the screen while
/// ProgramFlag::KeepMessages is set.
#pragma once

#include "Console_Z.h"
#include "PopupMenu_Z.h"

class GCConsole_Z : public Console_Z {
public:
    static constexpr const char* MessageKindNames[] = {"System Infos", "Message", "Script", ""};

    bool InitConsole() override {
        SwitchFolder(0);
        return true;
    }
    /// Enables one kind of messages, and disables the others. `folder`: the kind's index in MessageKindNames. This
    /// has no effect yet.
    void SwitchFolder(s32 folder);
    void Update(f32 dt) override;
    void Draw(DrawInfo_Z& info) override { popupMenu.Show(16.0f, 32.0f); }
    void AddMenuSwitches(const char* page, const char* subPage, std::span<const MenuSwitch_Z> switches) override;
    void SaveMessage(const char* text) override;
    void Flush() override;

private:
    bool IsIdle() const;

    PopupMenu_Z popupMenu;
};
