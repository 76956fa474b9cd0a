/*
 * Formats the console's messages and passes them on. MessageBold hands a line to SaveMessage, then
 * appends it to the message buffer, where MakeRoom has first made space by dropping old lines, and
 * ends with Flush. The static functions can be called before the console exists.
 */
#include "Console_Z.h"
#include "Globals_Z.h"
#include "Log_Z.h"

static constexpr size_t MaxMessage = 1024;

void Console_Z::MessageBold(const char* format, va_list args) {
    if (!messages || gData.HasProgramFlag(ProgramFlag::DisableConsole)) return;
    // The two extra bytes hold the line end, even after a message of full length.
    char line[MaxMessage + 2];
    PrintText(line, MaxMessage, format, args);
    SaveMessage(line);

    MakeRoom(s32(std::strlen(line)));
    AppendText(line, "\r\n");
    AppendText(messages, MessageSize, line);
    Flush();
}

/// Drops the oldest lines until there is room for a line of this length and its line end.
void Console_Z::MakeRoom(s32 length) {
    s32 size = s32(std::strlen(messages));
    // The 4 covers the two characters of the line end and the closing zero, with a byte to spare.
    while (size > 0 && length + size + 4 > MessageSize) {
        s32 dropped = s32(std::strcspn(messages, "\r")) + 2;
        size -= dropped;
        // The extra byte moves the closing zero along.
        std::memmove(messages, messages + dropped, size_t(size) + 1);
    }
}

void Console_Z::PrintErrorString(const char* format, ...) {
    va_list args;
    va_start(args, format);
    if (gData.Cons) {
        gData.Cons->MessageBold(format, args);
    } else {
        char text[MaxMessage];
        PrintText(text, sizeof text, format, args);
        LogLine("%s", text);
    }
    va_end(args);
}

void Console_Z::PopErrorString(const char* format, ...) {
    if (!gData.Cons) return;
    va_list args;
    va_start(args, format);
    gData.Cons->MessageBold(format, args);
    va_end(args);
}

void Console_Z::PrintBoxString(const char* title, const char* format, ...) {
    char text[MaxMessage];
    va_list args;
    va_start(args, format);
    PrintText(text, sizeof text, format, args);
    va_end(args);
    LogLine("%s", title);
    LogLine("%s", text);
}
