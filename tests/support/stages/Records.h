/// Loads objects from records written in the test.
#pragma once

#include "ByteWriter.h"
#include "DataReader_Z.h"
#include <gtest/gtest.h>

inline DataReader_Z ReadFrom(const ByteWriter& record) {
    return DataReader_Z(record.GetBytes().data(), record.GetSize());
}

/// Loads the object, and expects that it reads exactly the whole record.
template <class T>
void LoadRecord(T& object, const ByteWriter& record) {
    DataReader_Z in = ReadFrom(record);
    object.Load(in);
    EXPECT_FALSE(in.IsFailed());
    EXPECT_EQ(in.Left(), 0u);
}

/// Loads the object from a record without its last bytes, and expects that it notices.
template <class T>
void LoadCutRecord(T& object, const ByteWriter& record, u32 missing = 1) {
    DataReader_Z in(record.GetBytes().data(), record.GetSize() - missing);
    object.Load(in);
    EXPECT_TRUE(in.IsFailed());
}
