#include "Invariant_Z.h"
#include "Log_Z.h"

static constinit InvariantListener_Z listener = nullptr;

void SetInvariantListener(InvariantListener_Z newListener) { listener = newListener; }

void ExceptionFonc_Z(const char* expression, const char* file, s32 line, const char* message) {
    if (listener) return listener(expression, file, line, message);
#ifdef Z_DEBUG
    LogLine("%s:%d: %s (%s)", file, line, message, expression);
#endif
}
