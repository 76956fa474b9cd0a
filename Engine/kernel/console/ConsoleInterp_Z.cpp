#include "ConsoleInterp_Z.h"
#include "Globals_Z.h"
#include "Log_Z.h"
#include <algorithm>
#include <cstdlib>

// ---- A script

FileInterp_Z::~FileInterp_Z() {
    if (IsRequesting()) gData.StreamMgr->Close(this, true);
}

void FileInterp_Z::Opened(s32 error, s32 size) {
    // A script that can't be read counts as empty: it ends at once, and the one that started it continues.
    if (error || size <= 0 || !file.Init(size, nullptr)) return FinishLoading(true);
    if (gData.StreamMgr->Read(file.GetBuffer(), 0, size, this)) return;
    file.Close(); // the service is busy: Update tries again
    FinishLoading(false);
}

void FileInterp_Z::Readed(s32 error, s32, s32) {
    if (error) file.Close();
    FinishLoading(true);
}

void FileInterp_Z::FinishLoading(bool isLoaded) {
    loaded = isLoaded;
    gData.StreamMgr->Close(this, true);
    if (ConsoleInterp_Z* runner = gData.Cons->GetInterp()) runner->Activate();
}

s32 FileInterp_Z::GetLineNumber() { return 1 + s32(std::count(file.GetBuffer(), file.GetBuffer() + lineStart, '\n')); }

bool FileInterp_Z::ReplaceParams(const char* line, String_Z<MaxLine + 1>& out) const {
    const char* percent = std::strchr(line, '%');
    if (!percent) return false;
    out.Empty();
    for (; percent; percent = std::strchr(line, '%')) {
        char* end;
        unsigned long n = std::strtoul(percent + 1, &end, 10);
        if (percent[1] < '0' || percent[1] > '9') return false;
        out.SprintfCat("%.*s", s32(percent - line), line);
        // "%5" stays in the line as it is when the script has fewer than five parameters.
        if (n >= 1 && n <= unsigned(nbParams))
            out.StrCat(params[n - 1]);
        else
            out.SprintfCat("%.*s", s32(end - percent), percent);
        line = end;
    }
    out.StrCat(line);
    return true;
}

void FileInterp_Z::CutComments(char* line, s32& depth) {
    for (;;) {
        char* open = std::strstr(line, "/*");
        char* close = std::strstr(line, "*/");
        if (!open && !close) break;
        if (open && !close) {
            *(depth == 0 ? open : line) = 0;
            ++depth;
            continue;
        }
        bool opensHere = open && open < close;
        if (!opensHere && depth > 0) --depth;
        char* cutFrom = opensHere ? open : line;
        std::memmove(cutFrom, close + 2, std::strlen(close + 2) + 1);
    }
    if (char* comment = std::strstr(line, "//")) *comment = 0;
}

/// Runs a line without its comments. False when there is nothing to run. If a block comment is still open at the end of
/// the line, even the text in front of it doesn't run.
static bool RunTextLine(char* line, s32& commentDepth, FileInterp_Z* script) {
    FileInterp_Z::CutComments(line, commentDepth);
    if (*line == 0 || commentDepth > 0) return false;
    String_Z<FileInterp_Z::MaxLine + 1> replaced;
    const char* text = script && script->ReplaceParams(line, replaced) ? replaced.Get() : line;
    if (script && std::strlen(text) >= size_t(FileInterp_Z::MaxLine))
        LogLine("%s:%d: the line has more than %d characters and was not run", script->name.Get(),
                script->GetLineNumber(), FileInterp_Z::MaxLine - 1);
    else
        gData.Cons->InterpCommandLine(text);
    return true;
}

void ConsoleInterp_Z::RunNow(File_Z& script) {
    char line[FileInterp_Z::RoomForComments];
    const Console_Z::Levels waiting = gData.Cons->SetLevels({});
    for (s32 commentDepth = 0; script.ReadLine(line);) RunTextLine(line, commentDepth, nullptr);
    gData.Cons->SetLevels(waiting);
}

// ---- The runner

void ConsoleInterp_Z::Init() {
    Manipulator_Z::Init();
    SetGroup(GroupScript);
    queue.SetReserve(MaxQueued); // so that queuing a line never allocates
}

ConsoleInterp_Z::~ConsoleInterp_Z() {
    while (!scripts.IsEmpty()) CloseScript();
}

FileInterp_Z* ConsoleInterp_Z::AddScript(const char* name) {
    if (scripts.GetSize() >= MaxScripts) {
        StopScripts(name);
        return nullptr;
    }
    FileInterp_Z* script = new FileInterp_Z;
    if (!script) return nullptr;
    script->queueBase = queue.GetSize();
    if (!script->name.StrCpy(name)) LogLine("console: script name too long, cut to %s", script->name.Get());
    scripts.Add(script);
    return script;
}

/// Stops the first script with that name, and all that are nested in it. Without such a script, stops the innermost.
void ConsoleInterp_Z::StopScripts(const char* name) {
    s32 first = 0;
    while (first < scripts.GetSize() - 1 && fstricmp(scripts[first]->name, name) != 0) ++first;
    LogLine("console: script %s was stopped: %d are nested, and it starts %s", scripts[first]->name.Get(), MaxScripts,
            name);
    for (s32 i = first; i < scripts.GetSize(); ++i) scripts[i]->stopped = true;
}

bool ConsoleInterp_Z::Start(const char* const* words, s32 count, bool blockMode) {
    FileInterp_Z* script = AddScript(words[1]);
    if (!script) return false;
    script->blockMode = blockMode;
    for (s32 i = 2; i < count && script->nbParams < FileInterp_Z::MaxParams; ++i)
        if (!script->params[script->nbParams++].StrCpy(words[i]))
            LogLine("%s: parameter %d is too long and was cut", words[1], i - 1);
    // When the file service is busy, the next update tries again.
    if (gData.StreamMgr->Open(script->name, script))
        Deactivate();
    else
        Activate();
    return true;
}

bool ConsoleInterp_Z::Start(const char* text, s32 size) {
    FileInterp_Z* script = AddScript("memory");
    if (!script) return false;
    script->blockMode = true;
    script->loaded = true;
    script->file.Init(size, text);
    Activate();
    return true;
}

bool ConsoleInterp_Z::PushCommand(const char* line, QueuePlace place) {
    QueuedLine entry;
    if (!entry.line.StrCpy(line)) {
        LogLine("console: a queued line can have at most %d characters: %s", MaxLine - 1, line);
        return false;
    }
    if (queue.GetSize() >= MaxQueued) return false;
    entry.id = Name_Z(line);
    if (!queue.Insert(place == QueuePlace::Next ? queue.GetSize() : QueueBase(), entry)) return false;
    Activate();
    return true;
}

bool ConsoleInterp_Z::PopCommand(String_Z<MaxLine>& line) {
    if (queue.GetSize() <= QueueBase()) return false;
    line = queue.Last().line;
    queue.Remove(queue.GetSize() - 1);
    return true;
}

bool ConsoleInterp_Z::IsCommand(const Name_Z& line) const {
    for (const QueuedLine& entry : queue)
        if (entry.id == line) return true;
    return false;
}

void ConsoleInterp_Z::Update(f32 dt) {
    FileInterp_Z* script = Top();

    // If a line is queued, run only that line now; the script continues in a later update. In block mode, the script
    // goes first.
    if (!script || !script->blockMode) {
        if (gData.Cons->IsFlagEnable(ConsoleFlag::Wait)) return;
        String_Z<MaxLine> line;
        if (PopCommand(line)) {
            s32 commentDepth = 0;
            RunTextLine(line.Get(), commentDepth, nullptr);
            return End();
        }
    }
    if (gData.Cons->IsFlagEnable(ConsoleFlag::WaitRtcEnd) || !script) return End();

    if (script->loaded)
        RunScript(*script, dt);
    else if (script->IsRequesting() || gData.StreamMgr->Open(script->name, script))
        Deactivate();
    End();
}

/// Runs the script's next line. In block mode, or when `dt` is 0, runs all of them, up to one that starts another
/// script or makes the console wait.
void ConsoleInterp_Z::RunScript(FileInterp_Z& script, f32 dt) {
    char line[FileInterp_Z::RoomForComments];
    while (!script.stopped) {
        script.lineStart = u32(script.file.GetCurPos());
        if (!script.file.ReadLine(line)) break;
        bool ranSomething = RunTextLine(line, script.commentDepth, &script);
        if (!IsActive() || Top() != &script) return; // the line has started another script
        if (gData.Cons->IsFlagEnable(ConsoleFlag::WaitRtcEnd | ConsoleFlag::Wait)) {
            if (!script.blockMode) return;
            script.blockMode = false; // from now on one line per frame
            break;
        }
        if (ranSomething && !script.blockMode && dt != 0.0f) break;
    }
    if (script.stopped || script.file.IsEOF()) CloseScript();
}

void ConsoleInterp_Z::CloseScript() {
    delete scripts.Last();
    scripts.SetSize(scripts.GetSize() - 1);
}

void ConsoleInterp_Z::End() {
    if (scripts.IsEmpty() && queue.IsEmpty()) Deactivate();
}
