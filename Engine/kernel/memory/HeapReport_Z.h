/// A full heap is told in the log once, with what was being loaded and what helps.
#pragma once

/// From now on memory is taken for that archive.
void ReportHeapFor(const char* archive);
/// Something has found no room since the start.
bool HasHeapFailed();
