#include "Invariant_Z.h"
#include "Log_Z.h"

static constinit InvariantListener_Z listener = nullptr;

void SetInvariantListener(InvariantListener_Z newListener) { listener = newListener; }

/// Whether this failure hasn't been logged yet. A failure that happens in every frame is logged only once.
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
