/*
 * Tests DataReader_Z, which reads big-endian fields from a byte record. A read past the end gives
 * zeros and makes the reader fail for good, so a caller can read on and ask IsFailed once.
 */
#include "DataReader_Z.h"
#include <gtest/gtest.h>

namespace {

TEST(DataReader, ReadsBigEndianFieldsInTheirOrder) {
    const u8 record[] = {0xFF, 0xFE, 0x12, 0x34, 0x56, 0x78, 0x3F, 0x80, 0, 0, 0xC0, 0, 0, 0, 7, 8, 9};
    DataReader_Z in(record, sizeof(record));
    EXPECT_EQ(in.S16(), -2);
    EXPECT_EQ(in.U32(), 0x12345678u);
    Vec2f v = in.V2();
    EXPECT_EQ(v.x, 1.0f);
    EXPECT_EQ(v.y, -2.0f);
    // Filled with ones, so that the zero at the end is seen to come from Bytes.
    u8 rest[4] = {1, 1, 1, 1};
    EXPECT_FALSE(in.IsFailed());
    in.Bytes(rest, 4);
    EXPECT_EQ(rest[2], 9);
    EXPECT_EQ(rest[3], 0) << "what is missing is zero";
    EXPECT_TRUE(in.IsFailed());
}

TEST(DataReader, GivesOnlyZerosAfterItsEnd) {
    const u8 record[] = {1, 2, 3};
    DataReader_Z in(record, sizeof(record));
    EXPECT_EQ(in.U32(), 0u);
    EXPECT_TRUE(in.IsFailed());
    EXPECT_EQ(in.U8(), 0) << "the bytes that were left don't come after the failure";
    EXPECT_EQ(in.View(1), nullptr);
}

TEST(DataReader, NeverTrustsACount) {
    const u8 record[] = {0, 0, 0, 2, 1, 2, 3, 4, 0x40, 0, 0, 0, 1, 2};
    DataReader_Z in(record, sizeof(record));
    // Two elements of 5 bytes just fit into the 10 bytes that follow the count.
    EXPECT_EQ(in.Count(5), 2);
    EXPECT_TRUE(in.Skip(4));
    EXPECT_EQ(in.Count(4), 0) << "2^30 elements of 4 bytes wrap to 0 in 32 bits";
    EXPECT_TRUE(in.IsFailed());
    DataReader_Z few(record, sizeof(record));
    EXPECT_EQ(few.Count(1, 1), 0) << "more than the caller has room for";
}

TEST(DataReader, APartEndsAtItsOwnEnd) {
    const u8 record[] = {1, 2, 3, 4};
    DataReader_Z in(record, sizeof(record));
    // Sub moves the outer reader on by 2 at once, so what happens in the part doesn't touch it.
    DataReader_Z part = in.Sub(2);
    EXPECT_EQ(part.U16(), 0x0102);
    EXPECT_EQ(part.U8(), 0);
    EXPECT_TRUE(part.IsFailed());
    EXPECT_EQ(in.U16(), 0x0304) << "the record goes on behind its damaged part";
    EXPECT_FALSE(in.IsFailed());
    EXPECT_TRUE(in.Sub(1).IsFailed());
}

} // namespace
