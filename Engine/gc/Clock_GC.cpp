#include "Globals_Z.h"
#include "clock.h"

f32 GetAbsoluteTime() { return f32(double(ticks()) / TicksPerSecond); }
