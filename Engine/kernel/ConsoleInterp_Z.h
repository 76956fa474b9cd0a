/// Runs scripts and queued lines, one manipulator for all.
/// Scripts nest: one started by another runs to its end first. "SouRCe" runs one command per frame, "BSouRCe" all in
/// one frame until a command makes the console wait.
#pragma once

#include "File_Z.h"
#include "Manipulator_Z.h"
#include "StreamManager_Z.h"
#include "String_Z.h"

enum class QueuePlace;

/// A script being run. The file service holds on to it until it is read, so each has a place of its own in memory.
class FileInterp_Z : public BaseStream_Z, public HeapObject_Z {
public:
    static constexpr s32 MaxParams = 16;

    void Opened(s32 error, s32 size, s32 value) override;
    void Readed(s32 error, s32 size, s32 value) override;
    /// Puts the script's parameters in the place of %1 to %16; false when the line holds none.
    bool ReplaceParams(const char* line, String_Z<1088>& out) const;

    File_Z file;
    s32 nbLines = 0;
    s32 commentDepth = 0; ///< of "/*" not yet closed
    s32 queueBase = 0;    ///< lines queued before this script wait until it ends
    bool blockMode = false;
    bool loaded = false; ///< until then nobody reads or closes it
    String_Z<64> name;
    s32 nbParams = 0;
    String_Z<64> params[MaxParams];
};

class ConsoleInterp_Z : public Manipulator_Z {
public:
    static constexpr s32 MaxQueued = 2048;
    static constexpr s32 MaxLine = 80;

    void Init() override;
    ~ConsoleInterp_Z() override;
    void Update(f32 dt) override;

    /// Asks for the file; the script starts when it is read. `words`: command, file, parameters.
    void Start(const char* const* words, s32 count);
    /// A script in memory, run in one frame.
    void Start(const char* text, s32 size);
    bool PushCommand(const char* line, QueuePlace place);
    bool IsCommand(const Name_Z& line) const;
    s32 NbPushedCommand() const { return queue.GetSize(); }
    FileInterp_Z* Top() { return frames.IsEmpty() ? nullptr : frames.Last(); }

private:
    struct QueuedLine {
        Name_Z id;
        String_Z<MaxLine> line;
    };
    s32 QueueBase() { return frames.IsEmpty() ? 0 : frames.Last()->queueBase; }
    bool PopCommand(String_Z<MaxLine>& line);
    /// Takes comments out and runs what is left; `ranNothing` tells that nothing was.
    bool DoCommand(bool fromScript, const char* line, s32& commentDepth, bool& ranNothing, FileInterp_Z* frame);
    void End();

    DynArray_Z<QueuedLine, 64> queue; ///< the last one runs next
    DynPtrArray_Z<FileInterp_Z*, 4> frames;
};
