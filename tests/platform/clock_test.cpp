#include "clock.h"
#include <gtest/gtest.h>
TEST(Clock, Placeholder) { SUCCEED(); }
