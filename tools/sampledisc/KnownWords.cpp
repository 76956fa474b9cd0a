#include "KnownWords.h"
#include "ABC_ScriptManager.h"
#include "ClassManager_Z.h"
#include "Console_Z.h"
#include "GameClasses.h"
#include "GameCommands.h"
#include "Renderer_Z.h"
#include "SoundManager_Z.h"
#include <cstdlib>

namespace {

/// Added by managers that only a running program has.
constexpr const char* Others[] = {"AddInputDevice", "GetMatrixUsage", "PlayCautionMovie", "PlayMOVie",
                                  "PrintMemStatus", "SetRtcMusic",    "SetRtcSBF"};

constexpr char VolumeClass[] = "VolumeAgent_Z";

} // namespace

KnownWords::KnownWords() : outside(gData) {
    constexpr u32 HeapSize = 8 << 20;
    if (MemManager.GetHeapSize() == 0) MemManager.Init(heap = std::aligned_alloc(4096, HeapSize), HeapSize);
    gData = Globals();
    gData.Cons = new Console_Z;
    gData.ClassMgr = new ClassManager_Z;
    gData.ScriptMgr = new ABC_ScriptManager;
    RegisterClasses();
    gData.ScriptMgr->Init();
    InitGameScriptClasses();
    RegisterGlobalCommands();
    RegisterCheatCommands();
    RegisterRendererCommands();
    RegisterSoundCommands();
    for (const char* name : Others) gData.Cons->AddCommand(name, nullptr);
}

KnownWords::~KnownWords() {
    delete gData.ScriptMgr;
    delete gData.Cons;
    delete gData.ClassMgr;
    gData = outside;
    if (heap) MemManager.Shut();
    std::free(heap);
}

bool KnownWords::IsCommand(const std::string& word) { return gData.Cons->Knows(word.c_str()); }

std::vector<std::string> KnownWords::GetCommands() {
    std::vector<std::string> names;
    for (s32 n = 0; n < gData.Cons->GetNbCommands(); ++n) names.emplace_back(gData.Cons->GetCommandName(n));
    return names;
}

bool KnownWords::IsVolumeClass(const std::string& name) {
    const Name_Z cls(name.c_str()), volume(VolumeClass);
    return cls == volume || gData.ClassMgr->IsObjectInherit(cls, volume);
}
