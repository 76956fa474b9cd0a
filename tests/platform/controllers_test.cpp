#include "controllers.h"
#include "event_log.h"
#include "host_settings.h"
#include <gtest/gtest.h>

namespace {

class Controllers : public testing::Test {
protected:
    Controllers() {
        hostSettings().headless = true;
        releaseScriptedPads();
        PADInit();
    }
    ~Controllers() override { releaseScriptedPads(); }

    const PADStatus& read(u32 port) {
        PADRead(status);
        PADClampCircle(status);
        return status[port];
    }

    PADStatus status[PadPorts];
};

TEST_F(Controllers, WithNothingPluggedInThereIsOnePadAtRest) {
    EXPECT_EQ(SIProbe(0), SIStandard);
    EXPECT_EQ(read(0).error, 0);
    EXPECT_EQ(read(0).buttons, 0);
    EXPECT_EQ(SIProbe(1), SINone);
    EXPECT_EQ(read(1).error, PadMissing);
    EXPECT_EQ(SIProbe(7), SINone);
}

TEST_F(Controllers, AStickArrivesAsTheScriptMovedIt) {
    const struct {
        s32 x, y, arrivedX, arrivedY;
    } moves[] = {{46, 0, 46, 0}, {0, -47, 0, -47}, {56, 0, 56, 0}, {-30, 30, -30, 30}, {56, 56, 39, 39}, {0, 0, 0, 0}};
    for (const auto& move : moves) {
        movePadStick(1, move.x, move.y);
        EXPECT_EQ(read(1).stickX, move.arrivedX);
        EXPECT_EQ(read(1).stickY, move.arrivedY);
    }
    movePadCStick(1, 100, 0);
    EXPECT_EQ(read(1).cStickX, 44);
}

TEST_F(Controllers, AStickNearItsMiddleRests) {
    PADStatus raw[PadPorts];
    raw[0].stickX = 10;
    raw[0].stickY = -10;
    raw[1].stickX = -128;
    PADClampCircle(raw);
    EXPECT_EQ(raw[0].stickX, 0);
    EXPECT_EQ(raw[0].stickY, 0);
    EXPECT_EQ(raw[1].stickX, -56);
}

TEST_F(Controllers, ButtonsStayDownUntilTheyAreReleasedAndAPulledPadGivesNothing) {
    pressPadButtons(0, PadButton::A | PadButton::Start);
    releasePadButtons(0, PadButton::Start);
    EXPECT_EQ(read(0).buttons, PadButton::A);

    plugPad(0, SINone);
    EXPECT_EQ(read(0).error, PadMissing);
    EXPECT_EQ(read(0).buttons, 0);

    plugPad(0, SIWireless);
    EXPECT_EQ(SIProbe(0), SIWireless);
    EXPECT_EQ(read(0).buttons, PadButton::A);
}

TEST_F(Controllers, OnlyAChangeOfAMotorIsLogged) {
    switchLog(LogKind::Motors, true);
    for (const PadMotor command : {PadMotor::Run, PadMotor::Run, PadMotor::Stop}) PADControlMotor(2, command);
    switchLog(LogKind::Motors, false);
    const auto events = takeLoggedEvents();
    ASSERT_EQ(events.size(), 2u);
    EXPECT_EQ(events[0].text, "motor 2 runs");
    EXPECT_EQ(events[1].text, "motor 2 stops");
}

} // namespace
