#include "Invariant_Z.h"
#include "Log_Z.h"

static constinit InvariantListener_Z listener = nullptr;

void SetInvariantListener(InvariantListener_Z newListener) { listener = newListener; }

/// Whether to log a failure at this place in the code. Each place is logged only once, and no more than 64 places are.
static bool IsNews(const char* file, s32 line) {
    struct Place {
        const char* file;
        s32 line;
        bool operator==(const Place&) const = default;
    };
    static constinit Place told[64] = {};
    for (Place& place : told) {
        if (place == Place{file, line}) return false;
        if (!place.file) return place = {file, line}, true;
    }
    return false;
}

void ExceptionFonc_Z(const char* expression, const char* file, s32 line, const char* message) {
    if (listener) return listener(expression, file, line, message);
    if (IsNews(file, line)) LogLine("%s:%d: %s (%s)", file, line, message, expression);
}
