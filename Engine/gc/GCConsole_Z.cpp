#include "GCConsole_Z.h"
#include "Globals_Z.h"
#include "Log_Z.h"

bool GCConsole_Z::InitConsole() {
    SwitchFolder(FolderSystemInfos);
    return true;
}

void GCConsole_Z::SaveMessage(const char* text) {
    if (*text) LogLine("%s", text);
}

void GCConsole_Z::Flush() {
    if (messages && !gData.HasProgramFlag(ProgramFlag::KeepMessages)) messages[0] = 0;
}

void GCConsole_Z::SwitchFolder(s32 folder) {
    DisableFolder((1u << NbFolders) - 1);
    if (folder >= 0 && folder < NbFolders) EnableFolder(1u << folder);
}
