/// The console: it keeps the commands of the program and runs them. All scripts on the disc are made of these commands.
///
/// - A command is a function without parameters. It reads its words from the console and answers whether it succeeded:
///       bool Pause() { gData.Cons->EnableFlag(ConsoleFlag::WaitPause); return true; }
///       {"Pause", Pause, "holds scripts and queued lines"}
/// - Names ignore letter case. The capitals and digits of a name are its short form ("SouRCe", "SRC").
/// - A line can run at once (`InterpCommandLine`) or be queued to run later (`PushCommand`).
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
    const char* help = ""; ///< its parameters, or what it does
};

/// An item of the popup menu that turns a flag on and off.
struct MenuSwitch_Z {
    s32 id;
    const char* label;
    bool* flag;
};

/// Where a line goes in the queue.
enum class QueuePlace {
    Next, ///< before all other lines
    Last  ///< after all others, except for lines that wait until the running script has ended
};

class Console_Z : public HeapObject_Z {
public:
    Console_Z() = default;
    virtual ~Console_Z();
    virtual void Init();
    /// False when the console can't start; the program then ends.
    virtual bool InitConsole() { return false; }
    virtual void CloseConsole() {}
    /// Updates the popup menu, and runs a line that was typed in the terminal.
    virtual void Update(f32 dt) {}
    virtual void Draw(DrawInfo_Z& info) {}
    /// Adds a page to the popup menu, with a subpage whose items turn flags on and off.
    virtual void AddMenuSwitches(const char* page, const char* subPage, std::span<const MenuSwitch_Z> switches) {}
    void MarkHandles();

    // ---- Commands
    /// Adds a command. It usually hides an older one with the same name or short form (see `lastFound`). The texts
    /// aren't copied, so they must outlive the console.
    void AddCommand(const char* name, Command_ZFunction function, const char* help = "");
    template <size_t N>
    void AddCommands(const CommandEntry_Z (&table)[N]) {
        for (const CommandEntry_Z& entry : table) AddCommand(entry.name, entry.function, entry.help);
    }
    /// Lists the commands in the log and on the terminal.
    void Help() const;
    s32 GetNbCommands() const { return commands.GetSize(); }
    /// The name of the nth command, in the order in which they were added.
    const char* GetCommandName(s32 n) const { return commands[n].text; }
    /// Whether the word is a command, a command's short form or a directive.
    bool Knows(const char* word) const;
    /// Splits a line at each ';' outside of quotes, and runs the commands. Answers the result of the last one.
    bool InterpCommandLine(const char* line);
    /// Runs one command or directive. False when it failed or is unknown.
    bool InterpCommand(const char* line);

    // ---- The words of the running command. Word 0 is its name. Beyond the last word, the answers are "", 0 and false.
    // A command that runs another line can still read its own words afterwards.
    s32 GetNbParam() const { return words ? words->count : 0; }
    const char* GetParamStr(s32 n) const { return HasWord(n) ? words->text[n] : ""; }
    bool IsParamFloat(s32 n) const { return HasWord(n) && words->isNumber[n]; }
    f32 GetParamFloat(s32 n) const { return HasWord(n) ? words->values[n] : 0.0f; }
    /// The number truncated toward zero.
    s32 GetParamInt(s32 n) const { return TruncToS32(GetParamFloat(n)); }

    // ---- Variables for directives such as #IF. They have no value: a variable is either set or not.
    void SetVar(const char* name);
    void UnVar(const char* name);
    bool IsVar(const char* name) const { return FindVar(name) >= 0; }
    static constexpr s32 MaxLevels = 8;
    /// The #IF blocks that are open, and for each whether its lines run. Deeper than MaxLevels, no line runs.
    struct Levels {
        bool IsActive() const { return depth == 0 || (depth <= MaxLevels && states[depth - 1]); }

        s32 depth = 0;
        bool states[MaxLevels] = {};
    };
    /// Replaces the open #IF blocks, and answers the old ones. With `{}`, all lines run until the old blocks are set
    /// again.
    Levels SetLevels(const Levels& newLevels) { return std::exchange(levels, newLevels); }

    // ---- Scripts and queued lines (ConsoleInterp_Z)
    /// Queues a line. False when the queue is full, the line is too long, or no script was ever started.
    bool PushCommand(const char* line, QueuePlace place = QueuePlace::Last);
    s32 NbPushedCommand() const;
    /// Whether a queued line has this text.
    bool IsCommand(const Name_Z& line) const;
    /// Runs a copy of the text as a script. Does nothing when no script was ever started.
    void InterpFileBuffer(const char* text, s32 size);
    /// Starts the running command's word 1 as a script, with the words after it as parameters.
    bool StartScript();
    ConsoleInterp_Z* GetInterp() const;
    void EnableFlag(u32 bits) { flags |= bits; }
    void DisableFlag(u32 bits) { flags &= ~bits; }
    u32 IsFlagEnable(u32 bits) const { return flags & bits; }
    /// Clears a wait flag (ConsoleFlag), and WaitPause with it. Scripts and queued lines continue when no wait flag is
    /// left.
    void Release(u32 wait) { DisableFlag(wait | ConsoleFlag::WaitPause); }

    // ---- Messages
    /// Writes a message to the log and to the message buffer, unless ProgramFlag::DisableConsole is set.
    __attribute__((format(printf, 2, 0))) void MessageBold(const char* format, va_list args);
    /// Calls the console's MessageBold. Before there is a console, writes the message to the log.
    static void PrintErrorString(const char* format, ...) __attribute__((format(printf, 1, 2)));
    /// Calls the console's MessageBold. Before there is a console, does nothing.
    static void PopErrorString(const char* format, ...) __attribute__((format(printf, 1, 2)));
    /// Writes a title and a message to the log.
    static void PrintBoxString(const char* title, const char* format, ...) __attribute__((format(printf, 2, 3)));
    virtual void SaveMessage(const char* text) {}
    /// Called after each message, which is in the log by then. Empties the message buffer, unless
    /// ProgramFlag::KeepMessages is set.
    virtual void Flush() {}
    const char* GetMessageBuffer() const { return messages; }

    // ---- Folders: kinds of messages, one bit each. They are meant to choose which messages the console shows, but so
    // far it shows all of them.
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
        const char* text; ///< the name as a string
        const char* help;
    };
    /// A command that has been split into words. It exists while the command runs.
    struct Words {
        static constexpr s32 Max = 16;
        static constexpr s32 MaxLength = 1087; ///< characters in the whole command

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
    /// Runs the words as a directive. False when they aren't one.
    bool RunDirective();

    void PushLevel(bool state);
    void FlipLevel();
    s32 FindVar(const char* name) const;
    void MakeRoom(s32 length);

    DynArray_Z<Command, 64> commands; ///< searched from the newest
    s32 lastFound = -1;               ///< the command found last; tried first, even if a newer one has the same name
    Words* words = nullptr;           ///< of the running command

    StaticArray_Z<String_Z<32>, MaxVars> vars;
    Levels levels;

    u32 flags = 0; ///< ConsoleFlag
    u32 folders = 2;
    BaseObject_ZHdl interp; ///< the ConsoleInterp_Z; created when the first script starts
};

/// Reads a word as a number: digits with at most one decimal point, and perhaps a minus sign in front. An "f" after the
/// decimal point ends the number.
bool InterpFloat(const char* word, f32& value);

enum class LineTime { Queued, Next, Now };
bool IssueLine(LineTime when, const char* format, std::initializer_list<FormatArg_Z> args);

/// Queues a line that is made of words from data. Refuses a word that would break the line: one with a semicolon, a
/// quote, a line end or the mark of a comment.
///     PushLine("PlayLevel %s %s", level, character);
template <class... Args>
bool PushLine(const char* format, Args... args) {
    return IssueLine(LineTime::Queued, format, {FormatArg_Z(args)...});
}
/// Like PushLine, but the line runs before all queued ones.
template <class... Args>
bool PushLineFirst(const char* format, Args... args) {
    return IssueLine(LineTime::Next, format, {FormatArg_Z(args)...});
}
/// Like PushLine, but the line runs at once. Answers the command's result.
template <class... Args>
bool RunLine(const char* format, Args... args) {
    return IssueLine(LineTime::Now, format, {FormatArg_Z(args)...});
}

// Add the commands to the console. RegisterGlobalCommands also calls RegisterDebugCommand.
void RegisterGlobalCommands();
void RegisterDebugCommand();
