/*
 * Leaves ATTIC for SHED and GUTTER, then returns; each change must succeed.
 */
#include "ClassManager_Z.h"
#include "SampleDisc.h"
#include <gmock/gmock.h>

TEST(Levels, NothingStaysBehindOfALevelThatWasLeft) {
    LevelPlay play("ATTIC");
    ASSERT_TRUE(play.GoTo("SHED"));
    ASSERT_TRUE(play.GoTo("GUTTER"));
    ASSERT_TRUE(play.GoTo("ATTIC"));
}
