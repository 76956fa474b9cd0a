/// A full heap is told in the log once for each archive, with what helps.
#pragma once

#include "NumberTypes.h"

/// From now on memory is taken for that archive.
void ReportHeapFor(const char* archive);
/// How often something has found no room since the start: who sees it grow needn't look for another reason.
u32 GetNbHeapFailures();
