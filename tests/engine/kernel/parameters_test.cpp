/*
 * A parameter set is opened by ReadParameters, filled by the commands of its script when the
 * console runs, and read by slot number.
 */
#include "ConsoleSession.h"
#include "Parameters_Z.h"
#include <gtest/gtest.h>

namespace {

bool PutSpeed() {
    AddParameters(10, gData.Cons->GetParamFloat(1));
    return true;
}

TEST(Parameters, ASetIsReadFromItsScriptAndStaysReadable) {
    ConsoleSession session;
    gData.Cons->AddCommand("PutSpeed", PutSpeed);
    session.WriteScript("PARAM/PP003.TSC", "PutSpeed 2.5\n");

    FreeParameters();
    AddParameters(7, 1.0f);
    EXPECT_EQ(GetParameter(7), 0) << "no set is loaded";

    ReadParameters(3);
    AddParameters(7, 1.0f);
    session.Run(10);
    EXPECT_EQ(GetParameter(10), 2.5f);
    // Both numbers lie just outside the slots, so the write is ignored and the read gives 0.
    for (s32 outside : {-1, NbParameters}) {
        AddParameters(outside, 1.0f);
        EXPECT_EQ(GetParameter(outside), 0);
    }

    // A negative number closes the set: later writes are ignored, but its values stay readable.
    ReadParameters(-1);
    AddParameters(10, 9.0f);
    EXPECT_EQ(GetParameter(10), 2.5f);
    // Opening another set clears the slots.
    ReadParameters(4);
    EXPECT_EQ(GetParameter(10), 0);
}

TEST(Parameters, ASlotKeepsEveryBitOfAName) {
    ConsoleSession session;
    ReadParameters(0);
    const Name_Z name = Name_Z::FromID(0x7FA00001); // as a float, this id is a NaN
    AddParameters(10, name);
    EXPECT_EQ(GetParameterName(10), name);
}

} // namespace
