/*
 * Keeps a table of commands and turns text into calls of them. InterpCommandLine cuts a line at
 * its semicolons, RunCommand splits each piece into words, and RunWords looks for a command first
 * and a directive second. A command's function takes no arguments, so the member words points at
 * the running command's words while it runs. Directives change the variables and the open #IF
 * blocks, which decide whether later commands run. Scripts and queued lines go to a
 * ConsoleInterp_Z, which StartScript creates on first use; until then nothing can be queued.
 */
#include "Console_Z.h"
#include "ClassManager_Z.h"
#include "ConsoleInterp_Z.h"
#include "Globals_Z.h"
#include "Log_Z.h"
#include <algorithm>
#include <cmath>

Console_Z::~Console_Z() { Z_Free(messages); }

void Console_Z::Init() {
    if (messages) return;
    messages = static_cast<char*>(Z_Alloc(MessageSize, "Console messages"));
    if (messages) messages[0] = 0;
    SetVar("_MASTER");
    SetVar("_BIGFILE");
}

void Console_Z::MarkHandles() {
    if (!interp.IsNull()) gData.ClassMgr->MarkHandles(interp);
}

// Only Knows reads this list. RunDirective and RunWords compare the words themselves, so a new
// directive has to be added there as well.
constexpr const char* Directives[] = {"#SET",    "#UNSET", "#IF",    "#IFDEF", "#IFNOT",
                                      "#IFNDEF", "#ELSE",  "#ENDIF", "#define"};

// ---- Registry

/// The first 15 capitals and digits of a command's name.
static String_Z<16> ShortForm(const char* name) {
    String_Z<16> kept;
    char* out = kept.Get();
    for (; *name && out < kept.Get() + kept.Capacity() - 1; ++name)
        if ((*name >= 'A' && *name <= 'Z') || (*name >= '0' && *name <= '9')) *out++ = *name;
    return kept;
}

void Console_Z::AddCommand(const char* name, Command_ZFunction function, const char* help) {
    commands.Add({Name_Z(name), Name_Z(ShortForm(name)), function, name, help});
}

void Console_Z::Help() const {
    for (const Command& command : commands) LogLine("%s %s", command.text, command.help);
}

bool Console_Z::Knows(const char* word) const {
    const auto answers = [name = Name_Z(word)](const Command& command) { return command.Answers(name); };
    const auto isIt = [word](const char* directive) { return fstricmp(word, directive) == 0; };
    return std::ranges::any_of(commands, answers) || std::ranges::any_of(Directives, isIt);
}

const Console_Z::Command* Console_Z::FindCommand(const Name_Z& word) {
    // Commands are only added at the end of the table, so the remembered index keeps pointing at
    // the same command.
    if (lastFound >= 0 && commands[lastFound].Answers(word)) return &commands[lastFound];
    return FindNewestCommand(word);
}

const Console_Z::Command* Console_Z::FindNewestCommand(const Name_Z& word) {
    // Going backwards finds the newest of several commands with the same name. The index is
    // remembered for FindCommand.
    for (s32 i = commands.GetSize() - 1; i >= 0; --i)
        if (commands[i].Answers(word)) return &commands[lastFound = i];
    return nullptr;
}

// ---- Lines and words

bool Console_Z::InterpCommandLine(const char* line) {
    const char* start = line;
    bool quoted = false;
    for (const char* c = line; *c; ++c) {
        // A quote after a backslash belongs to the text, as in Words::Read, so it doesn't change
        // what counts as quoted.
        if (*c == '"' && (c == line || c[-1] != '\\')) quoted = !quoted;
        if (*c != ';' || quoted) continue;
        RunCommand(start, size_t(c - start));
        start = c + 1;
    }
    // After a final semicolon nothing is left to run, and the answer is true whatever the command
    // before it answered.
    return *start == 0 || RunCommand(start, std::strlen(start));
}

bool Console_Z::InterpCommand(const char* line) { return RunCommand(line, std::strlen(line)); }

bool Console_Z::RunCommand(const char* text, size_t length) {
    if (length == 0) return false;
    // This limit keeps Words::buffer large enough: it has room for 1087 characters and a closing
    // zero for each of the 16 words.
    if (length > size_t(Words::MaxLength)) {
        LogLine("console: a command of more than %d characters was not run: %.40s...", Words::MaxLength, text);
        return false;
    }
    Words line;
    line.Read(text, text + length);
    if (line.count == 0) return true;

    // A command may run another line from within its function. Putting the outer words back
    // afterwards lets it go on reading its own, and leaves no pointer to the local object.
    Words* outer = words;
    words = &line;
    bool done = RunWords();
    words = outer;
    return done;
}

bool Console_Z::RunWords() {
    const Command* command = FindCommand(Name_Z(words->text[0]));
    if (!command) {
        if (RunDirective()) return true;
        // "#define Name Value" runs the command "Name Value".
        if (words->count == 3 && fstricmp(words->text[0], "#define") == 0) {
            // The command then finds its own name as word 0 and the value as word 1, just as if
            // "#define" hadn't been there.
            words->DropFirst();
            command = FindNewestCommand(Name_Z(words->text[0]));
        }
    }
    // This test comes after the directives, because #ELSE and #ENDIF must work even in a block
    // whose lines don't run. A command skipped here counts as a success, and an unknown one isn't
    // reported.
    if (!levels.IsActive()) return true;
    if (!command) LogLine("console: there is no command %s", words->text[0]);
    return command && command->function();
}

static bool IsBlank(char c) { return c == ' ' || c == '\t'; }

static bool ReadNumber(const char* word, f32& value) {
    constexpr struct {
        const char* word;
        f32 value;
    } Switches[] = {{"TRUE", 1.0f}, {"On", 1.0f}, {"FALSE", 0.0f}, {"Off", 0.0f}};
    for (const auto& entry : Switches) {
        if (fstricmp(word, entry.word) != 0) continue;
        value = entry.value;
        return true;
    }
    return InterpFloat(word, value);
}

/// Splits a command at blanks. Quotes keep blanks within a word and may begin in the middle of it; \" stands for a
/// quote. A quote that isn't closed lasts until the end.
void Console_Z::Words::Read(const char* from, const char* end) {
    auto skipBlanks = [&] {
        while (from < end && IsBlank(*from)) ++from;
    };
    char* out = buffer;
    skipBlanks();
    // Words beyond the 16th are dropped without a message.
    while (from < end && count < Max) {
        text[count] = out;
        bool quoted = false;
        for (; from < end && (quoted || !IsBlank(*from)); ++from) {
            if (*from == '\\' && from + 1 < end && from[1] == '"')
                *out++ = *++from;
            else if (*from == '"')
                quoted = !quoted;
            else
                *out++ = *from;
        }
        *out++ = 0;
        // A word that isn't a number keeps the value 0, since InterpFloat sets the value only when
        // it succeeds.
        values[count] = 0.0f;
        isNumber[count] = ReadNumber(text[count], values[count]);
        ++count;
        skipBlanks();
    }
}

void Console_Z::Words::DropFirst() {
    --count;
    // Only the pointers move up; the characters stay where they are in the buffer.
    for (s32 i = 0; i < count; ++i) {
        text[i] = text[i + 1];
        isNumber[i] = isNumber[i + 1];
        values[i] = values[i + 1];
    }
}

// For "-1.5f", the sum goes from 1 to 1 + 5 * 0.1, the "f" ends the loop, and the value is -1.5.
// "1f" is refused, because its "f" comes before any decimal point.
bool InterpFloat(const char* word, f32& value) {
    if (*word == 0) return false;
    bool negative = *word == '-';
    if (negative) ++word;
    f32 sum = 0.0f;
    f32 scale = 0.1f;
    bool fraction = false;
    for (; *word; ++word) {
        if (*word == '.' && !fraction) {
            fraction = true;
        } else if (*word == 'f' && fraction) {
            break;
        } else if (*word < '0' || *word > '9') {
            return false;
        } else if (fraction) {
            sum = std::fma(scale, f32(*word - '0'), sum);
            scale *= 0.1f;
        } else {
            sum = sum * 10.0f + f32(*word - '0');
        }
    }
    value = negative ? -sum : sum;
    return true;
}

// ---- Directives

bool Console_Z::RunDirective() {
    auto is = [this](const char* directive) { return fstricmp(words->text[0], directive) == 0; };
    const bool hasName = words->count == 2;
    const char* name = GetParamStr(1);
    // This leaves a "#define" with a name and a value to RunWords.
    if (words->count > 2) return false;

    if (hasName && is("#SET"))
        SetVar(name);
    else if (hasName && is("#UNSET"))
        UnVar(name);
    else if (hasName && (is("#IF") || is("#IFDEF")))
        PushLevel(IsVar(name));
    else if (hasName && (is("#IFNOT") || is("#IFNDEF")))
        PushLevel(!IsVar(name));
    else if (is("#ELSE"))
        FlipLevel();
    else if (is("#ENDIF"))
        levels.depth = Max(levels.depth - 1, 0);
    else
        return false;
    return true;
}

/// Opens an #IF block. Within a block whose lines don't run, the new block's lines don't run either.
void Console_Z::PushLevel(bool state) {
    // Because the outer state is included here, the innermost state alone tells whether lines run.
    state = state && levels.IsActive();
    if (levels.depth < MaxLevels)
        levels.states[levels.depth] = state;
    else
        LogLine("console: more than %d nested #IF, nothing runs in the innermost", MaxLevels);
    // The depth grows even when there is no room for the state, so that each #ENDIF still closes
    // its own #IF. After nine #IF the depth is 9 and nothing runs; the next #ENDIF brings it back
    // to 8, whose state is still stored.
    ++levels.depth;
}

void Console_Z::FlipLevel() {
    auto& [depth, states] = levels;
    if (depth == 0 || depth > MaxLevels) return;
    // If the surrounding block doesn't run, neither branch of this one may run, so #ELSE must not
    // switch it on.
    if (depth >= 2 && !states[depth - 2]) return;
    states[depth - 1] = !states[depth - 1];
}

s32 Console_Z::FindVar(const char* name) const {
    String_Z<32> kept(name); // a longer name is cut, as it was in SetVar
    for (s32 i = 0; i < vars.GetSize(); ++i)
        if (fstricmp(vars[i], kept) == 0) return i;
    return -1;
}

void Console_Z::SetVar(const char* name) {
    // A #SET or #UNSET in a block that doesn't run changes nothing.
    if (!levels.IsActive() || IsVar(name)) return;
    if (vars.Add(String_Z<32>(name)) < 0) LogLine("console: no room for the variable %s", name);
}

void Console_Z::UnVar(const char* name) {
    if (!levels.IsActive()) return;
    s32 index = FindVar(name);
    if (index >= 0) vars.Remove(index);
}

// ---- Scripts and queued lines

ConsoleInterp_Z* Console_Z::GetInterp() const { return static_cast<ConsoleInterp_Z*>(interp.Get()); }

bool Console_Z::StartScript() {
    // The flag holds for one script only. It is cleared before anything can fail, so that it can't
    // carry over to a later script.
    bool blockMode = IsFlagEnable(ConsoleFlag::BlockMode) != 0;
    DisableFlag(ConsoleFlag::BlockMode);
    if (GetNbParam() < 2) return false;
    if (!GetInterp()) interp = gData.ClassMgr->NewObject(Name_Z("ConsoleInterp_Z"), Name_Z("ConsoleInterp"));
    return GetInterp() && GetInterp()->Start(words->text, words->count, blockMode);
}

void Console_Z::InterpFileBuffer(const char* text, s32 size) {
    if (GetInterp()) GetInterp()->Start(text, size);
}

bool Console_Z::PushCommand(const char* line, QueuePlace place) {
    return GetInterp() && GetInterp()->PushCommand(line, place);
}

s32 Console_Z::NbPushedCommand() const { return GetInterp() ? GetInterp()->NbPushedCommand() : 0; }

bool Console_Z::IsCommand(const Name_Z& line) const { return GetInterp() && GetInterp()->IsCommand(line); }

/// Whether a word has a semicolon, a quote, a line end or the mark of a comment.
static bool BreaksLine(const char* word) {
    return std::strpbrk(word, ";\"\r\n") || std::strstr(word, "//") || std::strstr(word, "/*") ||
           std::strstr(word, "*/");
}

bool IssueLine(LineTime when, const char* format, std::initializer_list<FormatArg_Z> args) {
    for (const FormatArg_Z& arg : args) {
        // Only text can break a line, so numbers pass unchecked. A semicolon within a word, for
        // instance, would end the command and start another one.
        if (arg.kind != FormatArg_Z::Text || !arg.text || !BreaksLine(arg.text)) continue;
        LogLine("console: \"%s\" can't be part of the line \"%s\"", arg.text, format);
        return false;
    }
    // Larger than the queue allows, so that the queue refuses a line that is too long instead of getting a part of it.
    char line[2 * ConsoleInterp_Z::MaxLine];
    Vsprintf(line, sizeof line, format, args.begin(), s32(args.size()));
    // InterpCommand takes the whole line as one command, whereas a queued line is split at its
    // semicolons when it runs.
    if (when == LineTime::Now) return gData.Cons->InterpCommand(line);
    return gData.Cons->PushCommand(line, when == LineTime::Next ? QueuePlace::Next : QueuePlace::Last);
}
