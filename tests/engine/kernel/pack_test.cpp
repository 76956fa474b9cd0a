#include "Pack_Z.h"
#include "TestHeap.h"
#include <gtest/gtest.h>
#include <random>
#include <vector>
#include <zlib.h>

namespace {

using Bytes = std::vector<u8>;

struct PackTest : testing::Test {
    TestHeap heap;
    std::mt19937 random{7};

    Bytes Pack(const Bytes& data) {
        Pack_Z packer(u32(data.size()));
        packer.Pack(data.data(), u32(data.size()));
        return {packer.GetPacked(), packer.GetPacked() + packer.GetPackedSize()};
    }
    /// Each byte repeats the one `reach` bytes before it, except about one in `fresh`, which is random.
    Bytes Repetitive(u32 size, u32 reach, u32 fresh) {
        Bytes data(size);
        for (u32 i = 0; i < size; ++i) data[i] = i < reach || random() % fresh == 0 ? u8(random()) : data[i - reach];
        return data;
    }
};

TEST_F(PackTest, WritesTheFormatOfArchives) {
    // The bytes, in order (Pack_Z.cpp explains the format):
    //     5, 15        the unpacked and the packed size
    //     0x40 ... 3   the flag word: the second item is a token, and 5 bits of a token are its length
    //     'x'          the first item, a single byte
    //     0x08, 0x00   the token, which repeats 4 bytes from 1 byte back
    EXPECT_EQ(Pack({'x', 'x', 'x', 'x', 'x'}), (Bytes{5, 0, 0, 0, 15, 0, 0, 0, 0x40, 0, 0, 3, 'x', 0x08, 0x00}));
    EXPECT_EQ(Pack({}), (Bytes{0, 0, 0, 0, 8, 0, 0, 0}));
    Bytes different(60);
    for (u8 i = 0; i < 60; ++i) different[i] = i;
    EXPECT_EQ(Pack(different).size(), 8u + 2 * (4 + 30));
}

TEST_F(PackTest, AllDataComesBackAndAlwaysPacksToTheSameBytes) {
    struct {
        const char* kind;
        Bytes data;
        u32 checksum; ///< of the packed bytes, which must never change
    } cases[] = {
        {"short distances", Repetitive(50'000, 40, 30), 0x99F32DCD},
        {"middle distances", Repetitive(50'000, 3'000, 25), 0x5A29FD4E},
        {"farther", Repetitive(50'000, 7'000, 9), 0xDE7D6C8B},
        {"farthest", Repetitive(70'000, 16'384, 5), 0x1FB99FD5},
        {"out of reach", Repetitive(50'000, 16'385, 1'000), 0x83D2731A},
        {"one byte", Bytes(100'000, 9), 0x5B5F9714},
    };
    for (const auto& c : cases) {
        const Bytes packed = Pack(c.data);
        EXPECT_EQ(crc32(0, packed.data(), u32(packed.size())), c.checksum) << c.kind;
        UnPack_Z own(packed.data(), u32(packed.size()));
        ASSERT_TRUE(own.IsValid()) << c.kind;
        EXPECT_EQ(Bytes(own.GetDatas(), own.GetDatas() + own.GetSize()), c.data) << c.kind;
    }
}

TEST_F(PackTest, UnpackingDamagedDataNeverLeavesTheBuffers) {
    // Both buffers fit exactly, so that the sanitizer sees a single byte too many.
    const Bytes data = Repetitive(3'000, 90, 12);
    const Bytes sound = Pack(data);
    s32 refused = 0;
    for (s32 round = 0; round < 10'000; ++round) {
        Bytes packed = sound;
        const u32 first = round % 4 ? 8 : 0; // the header is only damaged in every fourth round
        for (u32 hits = 1 + random() % 4; hits > 0; --hits)
            packed[first + random() % (packed.size() - first)] ^= 1 << random() % 8;
        if (round % 3 == 0) packed.resize(random() % packed.size());
        packed.shrink_to_fit();
        Bytes out(round % 5 ? data.size() : random() % data.size(), 0xEE);
        UnPack_Z given(packed.data(), u32(packed.size()), out.data(), u32(out.size()));
        UnPack_Z own(packed.data(), u32(packed.size()));
        refused += !given.IsValid();
    }
    EXPECT_GT(refused, 3'000);
}

TEST_F(PackTest, DamagedDataUnpacksToZerosFromTheDamageOn) {
    Bytes packed = Pack(Bytes(5, 'x'));
    packed[13] = 0x0F; // a token that reaches back beyond the first byte
    Bytes out(5, 0xEE);
    UnPack_Z unpacked(packed.data(), u32(packed.size()), out.data(), u32(out.size()));
    EXPECT_FALSE(unpacked.IsValid());
    EXPECT_EQ(out, (Bytes{'x', 0, 0, 0, 0}));
}

TEST_F(PackTest, ASmallHeaderCannotAskForAHugeBlock) {
    const u8 packed[] = {0xFF, 0xFF, 0xFF, 0x7F, 12, 0, 0, 0, 0, 0, 0, 3};
    UnPack_Z unpacked(packed, sizeof(packed));
    EXPECT_FALSE(unpacked.IsValid());
    EXPECT_EQ(unpacked.GetDatas(), nullptr);
}

} // namespace
