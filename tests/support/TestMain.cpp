/*
 * Holds the main function of the tests and turns a failed invariant into a test failure, unless an
 * ExpectInvariant is alive to count it.
 */
#include "ExpectInvariant.h"
#include "Invariant_Z.h"
#include "Trigo_Z.h"
#include <gtest/gtest.h>

static ExpectInvariant* expected = nullptr;

// These objects nest like a stack: only the innermost one counts, and its end puts the outer one
// back.
ExpectInvariant::ExpectInvariant() : outer(expected) { expected = this; }

ExpectInvariant::~ExpectInvariant() {
    expected = outer;
    EXPECT_GT(count, 0) << "no invariant check failed, though the test expects one to";
}

void ReportInvariant(const char* expression, const char* file, int line, const char* message) {
    if (expected)
        ++expected->count;
    else
        ADD_FAILURE_AT(file, line) << message << "  (" << expression << ")";
}

// Weak, because the benchmarks have a main of their own.
[[gnu::weak]] int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    SetInvariantListener(ReportInvariant);
    MathInitTables();
    return RUN_ALL_TESTS();
}
