/// A failed invariant check fails the test that caused it, unless the test expects it:
///     ExpectInvariant expected;   // at least one check must fail while this object exists
#pragma once

class ExpectInvariant {
public:
    ExpectInvariant();
    ~ExpectInvariant();
    ExpectInvariant(const ExpectInvariant&) = delete;
    ExpectInvariant& operator=(const ExpectInvariant&) = delete;
    int Count() const { return count; }

private:
    friend void ReportInvariant(const char* expression, const char* file, int line, const char* message);
    int count = 0;
    ExpectInvariant* outer;
};

/// Called for every invariant check that fails during a test.
void ReportInvariant(const char* expression, const char* file, int line, const char* message);
