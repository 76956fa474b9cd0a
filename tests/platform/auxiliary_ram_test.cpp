/*
 * Sends bytes to the auxiliary memory and back, and checks that a transfer reaching outside it is
 * only reported.
 */
#include "auxiliary_ram.h"
#include "console_os.h"
#include <cstring>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

TEST(AuxiliaryRam, BytesComeBackAsTheyWent) {
    char text[32] = "a sound of a lamp", back[32] = {};
    const u32 address = ARGetBaseAddress() + 64;
    ARStartDMA(ARDirection::ToAuxiliary, text, address, 32);
    EXPECT_EQ(std::memcmp(auxiliaryRam().data() + address, text, 32), 0);
    ARStartDMA(ARDirection::ToMain, back, address, 32);
    EXPECT_STREQ(back, text);
}

TEST(AuxiliaryRam, ATransferThatLeavesTheMemoryIsReportedAndDoesNothing) {
    char bytes[64] = {};
    const u32 end = static_cast<u32>(auxiliaryRam().size());
    // With 64 bytes, end - 32 runs 32 bytes past the end. The last address wraps around:
    // 0xFFFFFFE0 + 64 is 32 again in 32 bits.
    for (const u32 address : {0u, end - 32, end + 32, ~0u - 31}) {
        std::string reports;
        captureReports(&reports);
        ARStartDMA(ARDirection::ToMain, bytes, address, 64);
        captureReports(nullptr);
        EXPECT_THAT(reports, testing::HasSubstr("no transfer")) << address;
    }
}

} // namespace
