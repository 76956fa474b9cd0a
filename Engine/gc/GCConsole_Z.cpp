/*
 * Runs typed command lines one at a time and builds the menu of switches. Each update serves the
 * menu first, then takes a line only if no script or command is waiting, so an early line stays
 * with the host.
 */
#include "GCConsole_Z.h"
#include "ConsoleInterp_Z.h"
#include "Globals_Z.h"
#include "Log_Z.h"
#include "console_os.h"

/// Whether all commands have been run. Typed lines wait for this, since a level that is starting may still have
/// commands in the queue.
bool GCConsole_Z::IsIdle() const { return GetInterp() && GetInterp()->NbScripts() == 0 && NbPushedCommand() == 0; }

void GCConsole_Z::Update(f32 dt) {
    popupMenu.Update(dt);
    if (!IsIdle()) return;
    if (const std::optional<std::string> line = takeTypedLine()) InterpCommandLine(line->c_str());
}

void GCConsole_Z::AddMenuSwitches(const char* page, const char* subPage, std::span<const MenuSwitch_Z> switches) {
    const auto toggle = [](PopupItem_Z& item) { *item.flag = !*item.flag; };
    const auto show = [](PopupItem_Z& item) { item.state = *item.flag; };
    popupMenu.AddSeparator();
    popupMenu.PushSubItem(page);
    popupMenu.PushSubItem(subPage);
    for (const MenuSwitch_Z& entry : switches) {
        popupMenu.AddItem(entry.id, entry.label, toggle, show, 0, nullptr);
        // Both callbacks follow item.flag, so it must be set before the item is shown or chosen,
        // and the switch must outlive the menu.
        if (PopupItem_Z* item = popupMenu.FindItem(entry.id)) item->flag = entry.flag;
    }
    popupMenu.PopSubItem();
    popupMenu.PopSubItem();
}

void GCConsole_Z::SwitchFolder(s32 folder) {
    // Four names give the mask 15, which covers all kinds. The cast makes a negative index huge,
    // so it enables none, like 4 and above.
    DisableFolder((1u << std::size(MessageKindNames)) - 1);
    if (u32(folder) < std::size(MessageKindNames)) EnableFolder(1u << folder);
}

void GCConsole_Z::SaveMessage(const char* text) {
    if (*text) LogLine("%s", text);
}

void GCConsole_Z::Flush() {
    if (messages && !gData.HasProgramFlag(ProgramFlag::KeepMessages)) messages[0] = 0;
}
