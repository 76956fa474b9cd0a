/// Runs scripts and queued lines, one manipulator for all.
/// Scripts nest: one started by another runs to its end first. "SouRCe" runs one command per frame, "BSouRCe" all in
/// one frame until a command makes the console wait.
#pragma once

#include "Console_Z.h"
#include "File_Z.h"
#include "Manipulator_Z.h"
#include "StreamManager_Z.h"

/// A script being run. The file service holds on to it until it is read, so each has a place of its own in memory.
class FileInterp_Z : public BaseStream_Z, public HeapObject_Z {
public:
    static constexpr s32 MaxLine = 1088;
    static constexpr size_t RoomForComments = 16 * 1024; ///< what a line may take with them
    static constexpr s32 MaxParams = 16;

    ~FileInterp_Z() override;
    void Opened(s32 error, s32 size) override;
    void Readed(s32 error, s32 size, s32 value) override;
    /// Puts the script's parameters in the place of %1 to %16; false when the line stays as it is. One that has become
    /// too long fills `out`.
    bool ReplaceParams(const char* line, String_Z<MaxLine + 1>& out) const;
    /// Of the line that runs, from 1 on.
    s32 GetLineNumber();

    File_Z file;
    u32 lineStart = 0;    ///< in the file
    s32 commentDepth = 0; ///< of "/*" not yet closed
    s32 queueBase = 0;    ///< lines queued before this script wait until it ends
    bool blockMode = false;
    bool loaded = false;  ///< until then nobody reads or closes it
    bool stopped = false; ///< no further line runs
    String_Z<64> name;
    s32 nbParams = 0;
    String_Z<64> params[MaxParams];

private:
    void FinishLoading(bool isLoaded);
};

class ConsoleInterp_Z : public Manipulator_Z {
public:
    static constexpr s32 MaxQueued = 2048;
    static constexpr s32 MaxLine = 80;
    /// Deeper nesting is a script that starts itself: it is stopped.
    static constexpr s32 MaxScripts = 32;

    void Init() override;
    ~ConsoleInterp_Z() override;
    void Update(f32 dt) override;

    /// Asks for the file; the script starts when it is read. `words`: command, file, parameters.
    /// False when scripts nest too deep.
    bool Start(const char* const* words, s32 count, bool blockMode);
    /// A script in memory, run in one frame.
    bool Start(const char* text, s32 size);
    /// Before it returns, even while scripts and queued lines wait, and whatever #IF they stand in. For a script that
    /// starts no other.
    static void RunNow(File_Z& script);
    bool PushCommand(const char* line, QueuePlace place);
    bool IsCommand(const Name_Z& line) const;
    s32 NbPushedCommand() const { return queue.GetSize(); }
    s32 NbScripts() const { return scripts.GetSize(); }
    /// The running script; null when there is none.
    FileInterp_Z* Top() { return scripts.IsEmpty() ? nullptr : scripts.Last(); }

private:
    struct QueuedLine {
        Name_Z id;
        String_Z<MaxLine> line;
    };
    s32 QueueBase() { return scripts.IsEmpty() ? 0 : scripts.Last()->queueBase; }
    FileInterp_Z* AddScript(const char* name);
    void StopScripts(const char* name);
    bool PopCommand(String_Z<MaxLine>& line);
    void RunScript(FileInterp_Z& script, f32 dt);
    void CloseScript();
    void End();

    DynArray_Z<QueuedLine, 64> queue; ///< the last one runs next
    DynPtrArray_Z<FileInterp_Z*, 4> scripts;
};
