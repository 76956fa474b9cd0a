/*
 * Sets up the game's managers inside the builder, just far enough to ask its console and class
 * manager which words they know. The constructor saves gData, fills it with new managers and
 * registers classes and commands; then it swaps nearly every command for one that only counts
 * words. The queries are static and read gData directly, so a KnownWords object has to be alive
 * while they run. The destructor puts the old gData back.
 */
#include "KnownWords.h"
#include "ClassManager_Z.h"
#include "Console_Z.h"
#include "GameCommands.h"
#include "GameManager_Z.h"
#include "Manipulator_Z.h"
#include "Renderer_Z.h"
#include "ScriptManager_G.h"
#include "SoundManager_Z.h"
#include "console_os.h"
#include <cstdlib>

namespace {

/// Commands that are only added when the game starts.
constexpr const char* Others[] = {"AddInputDevice", "GetMatrixUsage", "PlayCautionMovie", "PlayMOVie",
                                  "PrintMemStatus"};

/// Runs in place of most commands, so that they do nothing. For those that GetGameCommands lists, it checks the number
/// of words.
bool OnlyCountWords() {
    for (const GameCommand* row : GetGameCommands())
        if (Words::Is(0, row->name)) return row->TakesWords();
    return true;
}

// The definition commands are registered last, so that they take the place of OnlyCountWords under
// their own names. In the other order, the loop would disable them as well.
void LeaveOnlyDefinitions() {
    const s32 count = gData.Cons->GetNbCommands();
    for (s32 n = 0; n < count; ++n) {
        const char* name = gData.Cons->GetCommandName(n);
        if (fstricmp(name, "CloneClass") != 0) gData.Cons->AddCommand(name, OnlyCountWords);
    }
    RegisterDefinitionCommands();
    RegisterGameModeCommands();
}

} // namespace

KnownWords::KnownWords() : outside(gData) {
    constexpr u32 HeapSize = 8 << 20;
    if (MemManager.GetHeapSize() == 0) MemManager.Init(heap = std::aligned_alloc(4096, HeapSize), HeapSize);
    gData = Globals();
    gData.Cons = new Console_Z;
    gData.ClassMgr = new ClassManager_Z;
    gData.ManipulatorMgr = new ManipulatorManager_Z;
    gData.GameMgr = new GameManager_Z;
    gData.ScriptMgr = new ScriptManager_G;
    RegisterClasses();
    gData.ScriptMgr->Init();
    RegisterGlobalCommands();
    RegisterRendererCommands();
    RegisterSoundCommands();
    for (const char* name : Others) gData.Cons->AddCommand(name, nullptr);
    LeaveOnlyDefinitions();
    for (const char* name : {"_MASTER", "_BIGFILE", "_GC", "_FORCEBFREAD"}) gData.Cons->SetVar(name);
}

// The first three pointers are already null in gData while their managers are being deleted. The
// heap goes last, and only if the constructor allocated it.
KnownWords::~KnownWords() {
    delete std::exchange(gData.GameMgr, nullptr);
    delete std::exchange(gData.ManipulatorMgr, nullptr);
    delete std::exchange(gData.ScriptMgr, nullptr);
    gData.ClassMgr->CheckHandles(); // deletes every object, because nothing marks them any more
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

bool KnownWords::IsClass(const std::string& name) {
    // Filled by the call and then dropped; only the answer counts.
    DynArray_Z<BaseObject_ZHdl> objects;
    return gData.ClassMgr->GetClassHdls(Name_Z(name.c_str()), objects);
}

bool KnownWords::IsA(const std::string& name, const char* base) {
    const Name_Z cls(name.c_str()), wanted(base);
    return cls == wanted || gData.ClassMgr->IsObjectInherit(cls, wanted);
}

std::string KnownWords::Try(const std::string& line) {
    std::string log, problems;
    captureReports(&log, &problems, true);
    const bool done = gData.Cons->InterpCommand(line.c_str());
    captureReports(nullptr);
    if (problems.empty()) return done ? "" : "there is no such class, or the new name is taken";
    // Only the first reported line is kept, without the command's name in front: for the line "Foo
    // 1", the report "Foo: too few words" becomes "too few words".
    const std::string said = problems.substr(0, problems.find('\n')), command = line.substr(0, line.find(' ')) + ": ";
    return said.starts_with(command) ? said.substr(command.size()) : said;
}
