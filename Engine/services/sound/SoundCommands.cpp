/*
 * Console commands for music, spoken lines and the archive of streams. They check their
 * parameters, answering false if these don't fit, and pass them to the sound manager.
 * RegisterSoundCommands makes them known to the console.
 */
#include "Console_Z.h"
#include "Globals_Z.h"
#include "SoundManager_Z.h"

static String_Z<256> GetPathParam() {
    String_Z<256> path(gData.Cons->GetParamStr(1));
    UpperCase(path.Get());
    return path;
}

static bool PlayMusic() {
    // The count includes the command itself, so 2 means one argument, which has index 1.
    if (gData.Cons->GetNbParam() < 2) return false;
    const bool once = fstricmp(gData.Cons->GetParamStr(2), "NO_LOOP") == 0;
    gData.SoundMgr->PlayMusic(GetPathParam(), once ? 0 : u32(PlayFlag::Loop));
    return true;
}

static bool PlayDialog() {
    if (gData.Cons->GetNbParam() != 2 || !gData.Cons->IsParamFloat(1)) return false;
    String_Z<32> name;
    // The id 12 asks for the stream "TT 12"; the command fails if no track takes it.
    name.Sprintf("TT %d", gData.Cons->GetParamInt(1));
    return gData.SoundMgr->PlayStreamSound(name, 0) != SoundManager_Z::NoTrack;
}

static bool StopMusic() {
    gData.SoundMgr->StopMusic();
    return true;
}

static bool OpenSBF() {
    if (gData.Cons->GetNbParam() < 2) return false;
    gData.SoundMgr->OpenStreamBF(GetPathParam());
    return true;
}

static bool CloseSBF() {
    gData.SoundMgr->CloseStreamBF();
    return true;
}

void RegisterSoundCommands() {
    constexpr CommandEntry_Z Commands[] = {
        {"PlayMUsic", PlayMusic, " MusicName"},
        {"PlayDIalog", PlayDialog, " Id"},
        {"StopMUsic", StopMusic, " MusicName"},
        {"OpenSBF", OpenSBF, " BigFileName"},
        {"CloseSBF", CloseSBF},
    };
    gData.Cons->AddCommands(Commands);
}
