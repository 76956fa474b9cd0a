/// Reports a full heap in the log, once for each archive, and says how to give the game more memory.
#pragma once

#include "NumberTypes.h"

/// Call this when an archive starts to load, so that the report can name it.
void ReportHeapFor(const char* archive);
/// How many allocations have failed since the start. If an operation fails and this number has grown, the full heap is
/// the reason.
u32 GetNbHeapFailures();
