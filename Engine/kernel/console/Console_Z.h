/// The console: registry and interpreter of commands, which are also the language of every script on the disc.
///
/// - A command is a function without parameters. It reads its words from the console and answers whether it succeeded:
///       bool Pause() { gData.Cons->EnableFlag(ConsoleFlag::Wait); return true; }
///       {"Pause", Pause, "holds scripts and queued lines"}
/// - Names ignore letter case; the capitals and digits of a name are its short form ("SouRCe", "SRC").
/// - A line can run at once (`InterpCommandLine`) or be queued for a later frame (`PushCommand`).
#pragma once

#include "DynArray_Z.h"
#include "Flags_Z.h"
#include "Handle_Z.h"
#include "Numbers_Z.h"
#include "StaticArray_Z.h"
#include "String_Z.h"
#include <cstdarg>
#include <initializer_list>
#include <span>
#include <utility>

class ConsoleInterp_Z;
struct DrawInfo_Z;

using Command_ZFunction = bool (*)();

/// A row of a command table.
struct CommandEntry_Z {
    const char* name;
    Command_ZFunction function;
    const char* help = ""; ///< its words, or what it is for
};

/// An item of the popup menu that turns a flag on and off.
struct MenuSwitch_Z {
    s32 id;
    const char* label;
    bool* flag;
};

/// Where a queued line goes.
enum class QueuePlace {
    Next, ///< it is the next line taken
    Last  ///< after the lines queued since the running script started
};

class Console_Z : public HeapObject_Z {
public:
    Console_Z() = default;
    virtual ~Console_Z();
    virtual void Init();
    /// False when the console can't start; the program then ends.
    virtual bool InitConsole() { return false; }
    virtual void CloseConsole() {}
    /// The popup menu's turn.
    virtual void Update(f32 dt) {}
    virtual void Draw(DrawInfo_Z& info) {}
    /// A page of the popup menu, below another new one, whose items turn flags on and off.
    virtual void AddMenuSwitches(const char* page, const char* subPage, std::span<const MenuSwitch_Z> switches) {}
    void MarkHandles();

    // ---- Commands
    /// The newest registration shadows an older one of the same name or short form. The texts must outlive the console.
    void AddCommand(const char* name, Command_ZFunction function, const char* help = "");
    template <size_t N>
    void AddCommands(const CommandEntry_Z (&table)[N]) {
        for (const CommandEntry_Z& entry : table) AddCommand(entry.name, entry.function, entry.help);
    }
    /// Lists the commands in the log and on the terminal.
    void Help() const;
    s32 GetNbCommands() const { return commands.GetSize(); }
    /// From the oldest registration on.
    const char* GetCommandName(s32 n) const { return commands[n].text; }
    /// Whether a line may begin with that word: it is a command, its short form or a directive.
    bool Knows(const char* word) const;
    /// Splits a line at ';' and runs each command; the last one's result.
    bool InterpCommandLine(const char* line);
    /// Runs one command or directive. False for an unknown command and for one that failed.
    bool InterpCommand(const char* line);

    // ---- The words of the running command; word 0 is its name. Beyond the last word: "", 0, false.
    // A command that runs another line gets its own words back afterwards.
    s32 GetNbParam() const { return words ? words->count : 0; }
    const char* GetParamStr(s32 n) const { return HasWord(n) ? words->text[n] : ""; }
    bool IsParamFloat(s32 n) const { return HasWord(n) && words->isNumber[n]; }
    f32 GetParamFloat(s32 n) const { return HasWord(n) ? words->values[n] : 0.0f; }
    /// The number truncated toward zero.
    s32 GetParamInt(s32 n) const { return TruncToS32(GetParamFloat(n)); }

    // ---- Variables that the directives test: defined or not.
    void SetVar(const char* name);
    void UnVar(const char* name);
    bool IsVar(const char* name) const { return FindVar(name) >= 0; }
    static constexpr s32 MaxLevels = 8;
    /// The open #IF levels; nothing runs in those beyond MaxLevels.
    struct Levels {
        bool IsActive() const { return depth == 0 || (depth <= MaxLevels && states[depth - 1]); }

        s32 depth = 0;
        bool states[MaxLevels] = {};
    };
    /// For lines that no condition concerns: none is open until the old levels are set again.
    Levels SetLevels(const Levels& newLevels) { return std::exchange(levels, newLevels); }

    // ---- Scripts and queued lines (ConsoleInterp_Z)
    /// False when the queue is full or the line too long. No script was ever started: false too.
    bool PushCommand(const char* line, QueuePlace place = QueuePlace::Last);
    s32 NbPushedCommand() const;
    /// Whether a queued line has this text.
    bool IsCommand(const Name_Z& line) const;
    /// Runs a copy of the text as a script, all lines in one frame. Nothing before the first script was started.
    void InterpFileBuffer(const char* text, s32 size);
    /// Starts the running command's word 1 as a script, with the words after it as parameters.
    bool StartScript();
    ConsoleInterp_Z* GetInterp() const;
    void EnableFlag(u32 bits) { flags |= bits; }
    void DisableFlag(u32 bits) { flags &= ~bits; }
    u32 IsFlagEnable(u32 bits) const { return flags & bits; }

    // ---- Messages
    __attribute__((format(printf, 2, 0))) void MessageBold(const char* format, va_list args);
    /// Before there is a console they go to the debug output.
    static void PrintErrorString(const char* format, ...) __attribute__((format(printf, 1, 2)));
    static void PopErrorString(const char* format, ...) __attribute__((format(printf, 1, 2)));
    /// Straight to the debug output, below a title.
    static void PrintBoxString(const char* title, const char* format, ...) __attribute__((format(printf, 2, 3)));
    virtual void SaveMessage(const char* text) {}
    /// After each message: the text is kept or emptied.
    virtual void Flush() {}
    const char* GetMessageBuffer() const { return messages; }

    // ---- Folders: what the console may show, a bit for each
    void EnableFolder(u32 bits) { folders |= bits; }
    void DisableFolder(u32 bits) { folders &= ~bits; }
    u32 IsFolderEnable(u32 bits) const { return folders & bits; }

protected:
    static constexpr s32 MessageSize = 24'576;

    char* messages = nullptr; ///< lines ending in "\r\n", oldest first

private:
    static constexpr s32 MaxVars = 32;

    struct Command {
        bool Answers(const Name_Z& word) const { return !word.IsNull() && (word == name || word == shortName); }

        Name_Z name;
        Name_Z shortName;
        Command_ZFunction function;
        const char* text; ///< the name as a text
        const char* help;
    };
    /// One command cut into words; it lives while the command runs.
    struct Words {
        static constexpr s32 Max = 16;
        static constexpr s32 MaxLength = 1087; ///< of the whole command

        void Read(const char* from, const char* end);
        void DropFirst();

        s32 count = 0;
        const char* text[Max];
        bool isNumber[Max];
        f32 values[Max];
        char buffer[MaxLength + Max];
    };

    bool RunCommand(const char* text, size_t length);
    bool RunWords();
    bool HasWord(s32 n) const { return words && n >= 0 && n < words->count; }
    const Command* FindCommand(const Name_Z& word);
    const Command* FindNewestCommand(const Name_Z& word);
    /// False when the words are no directive.
    bool RunDirective();

    void PushLevel(bool state);
    void FlipLevel();
    s32 FindVar(const char* name) const;
    void MakeRoom(s32 length);

    DynArray_Z<Command, 64> commands; ///< searched from the newest
    s32 lastFound = -1;               ///< wins a clash until another one is found
    Words* words = nullptr;           ///< of the running command

    StaticArray_Z<String_Z<32>, MaxVars> vars;
    Levels levels;

    u32 flags = 0; ///< ConsoleFlag
    u32 folders = 2;
    BaseObject_ZHdl interp; ///< made by the first script
};

/// Reads a word as a number: digits, one point, a leading minus, an "f" at the end after a point.
bool InterpFloat(const char* word, f32& value);

enum class LineTime { Queued, Next, Now };
bool IssueLine(LineTime when, const char* format, std::initializer_list<FormatArg_Z> args);

/// Queues a line made of words from data: refuses a word that would end the command or start another.
///     PushLine("PlayLevel %s %s", level, character);
template <class... Args>
bool PushLine(const char* format, Args... args) {
    return IssueLine(LineTime::Queued, format, {FormatArg_Z(args)...});
}
/// The same for a line that goes before all that wait.
template <class... Args>
bool PushLineFirst(const char* format, Args... args) {
    return IssueLine(LineTime::Next, format, {FormatArg_Z(args)...});
}
/// The same for one that runs at once; the answer is the command's.
template <class... Args>
bool RunLine(const char* format, Args... args) {
    return IssueLine(LineTime::Now, format, {FormatArg_Z(args)...});
}

// Registrars, in the order in which they run.
void RegisterGlobalCommands();
void RegisterDebugCommand();
