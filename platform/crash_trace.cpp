#include "crash_trace.h"
#include "NumberTypes.h"

#include <csignal>
#include <cstring>
#include <initializer_list>
#include <unistd.h>

namespace {

struct Crash {
    int signal;
    const char* name;
    struct sigaction before;
} crashes[] = {{SIGSEGV, "SIGSEGV: memory that isn't there", {}},
               {SIGBUS, "SIGBUS: a file or memory that is gone", {}},
               {SIGILL, "SIGILL: an impossible instruction", {}},
               {SIGFPE, "SIGFPE: an impossible division", {}},
               {SIGABRT, "SIGABRT: it gave itself up", {}}};

int crashLog = STDERR_FILENO;
const char* whereabouts = "Start";

/// Writes a line about the crash to the log and the terminal. Memory and streams may be locked or half written during a
/// crash, so it allocates nothing and uses no stream.
void leaveTrace(int signal, siginfo_t* cause, void*) {
    const Crash* crash = crashes;
    while (crash->signal != signal) ++crash;
    char line[512] = "The program has crashed with ";
    for (const char* part : {crash->name, ", at ", whereabouts, "\n"})
        std::strncat(line, part, sizeof line - std::strlen(line) - 1);
    for (const int file : {crashLog, STDERR_FILENO})
        [[maybe_unused]] const ssize_t written = write(file, line, std::strlen(line));

    // Leave the signal to the previous handler. A faulty instruction runs again after the return, and causes the signal
    // again. A signal that was sent, as by abort(), must be raised again here.
    sigaction(signal, &crash->before, nullptr);
    if (cause->si_code <= 0) raise(signal);
}

} // namespace

void watchForCrashes(std::FILE* log) {
    if (log) crashLog = fileno(log);

    // After a stack overflow there is no room for the handler, so it gets a stack of its own.
    static u8 stack[1 << 16];
    stack_t present{};
    sigaltstack(nullptr, &present);
    const stack_t own{.ss_sp = stack, .ss_flags = 0, .ss_size = sizeof stack};
    if (present.ss_flags & SS_DISABLE) sigaltstack(&own, nullptr);

    struct sigaction action {};
    action.sa_sigaction = leaveTrace;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK;
    for (Crash& crash : crashes)
        if (!crash.before.sa_sigaction) sigaction(crash.signal, &action, &crash.before);
}

void setWhereabouts(const char* text) { whereabouts = text; }
