/// Runs the console's scripts and its queued lines. A script that starts another one waits until that one has ended.
/// The command "SouRCe" starts a script that runs one line per frame. "BSouRCe" starts one that runs all its lines in
/// one frame, or up to the first that starts another script or makes the console wait.
#pragma once

#include "Console_Z.h"
#include "File_Z.h"
#include "Manipulator_Z.h"
#include "StreamManager_Z.h"

/// A running script. It must not move in memory, since the file service keeps a pointer to it until the file is read.
class FileInterp_Z : public BaseStream_Z, public HeapObject_Z {
public:
    static constexpr s32 MaxLine = 1088;
    static constexpr size_t RoomForComments = 16 * 1024; ///< bytes for a line with its comments
    static constexpr s32 MaxParams = 16;

    ~FileInterp_Z() override;
    void Opened(s32 error, s32 size) override;
    void Readed(s32 error, s32 size, s32 value) override;
    /// Removes the comments from a line. Quotes make no difference: a "//" within them begins a comment, too. `depth`:
    /// how many block comments are still open. If any are open afterwards, nothing in the line runs.
    static void CutComments(char* line, s32& depth);
    /// Replaces %1 to %16 with the script's parameters. False when the line must be used as it is: it has no percent
    /// sign, or one without a number behind it. If the result is too long, it is cut and fills `out`.
    bool ReplaceParams(const char* line, String_Z<MaxLine + 1>& out) const;
    /// The number of the running line, from 1 on.
    s32 GetLineNumber();

    File_Z file;
    u32 lineStart = 0;    ///< where the running line starts in the file
    s32 commentDepth = 0; ///< how many "/*" are still open
    s32 queueBase = 0;    ///< number of lines that were queued before this script; they wait until it ends
    bool blockMode = false;
    bool loaded = false;  ///< whether the file has been read; the script can't run before
    bool stopped = false; ///< whether it was stopped, so that no more of its lines run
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
    /// How deep scripts can be nested. A script that goes deeper probably starts itself, so it is stopped.
    static constexpr s32 MaxScripts = 32;

    void Init() override;
    ~ConsoleInterp_Z() override;
    void Update(f32 dt) override;

    /// Starts a script, which runs as soon as its file has been read. `words`: command, file, parameters.
    /// False when scripts are nested too deep or the heap is full.
    bool Start(const char* const* words, s32 count, bool blockMode);
    /// Runs a copy of the text as a script, the way "BSouRCe" runs a file.
    bool Start(const char* text, s32 size);
    /// Runs a whole script before it returns, even while other scripts and queued lines are waiting, and regardless of
    /// open #IF blocks. The script must not start another one.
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
