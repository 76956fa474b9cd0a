/*
 * Types console commands into a session and checks what they change: program flags, times, paths
 * and calls to a renderer that only takes notes. The second half drives the popup menu directly,
 * by setting the buttons of two controllers and calling Update once per step. The fixture puts its
 * own renderer and input into gData, where commands and menu find them. PopupMenu builds on this
 * fixture, so both are in place before the menu is constructed.
 */
#include "ConsoleSession.h"
#include "InputPlatForm_Z.h"
#include "PopupMenu_Z.h"
#include "Random_Z.h"
#include "Renderer_Z.h"
#include <gtest/gtest.h>
#include <vector>

namespace {

/// Records the calls that adjust the picture, save a screenshot or draw a text.
struct NotingRenderer : Renderer_Z {
    void SetGammaRamp(f32 low, f32 high, f32 gamma) override {
        // std::to_string writes six decimals, which is why the expected notes end in zeros.
        note = "ramp " + std::to_string(low) + " " + std::to_string(high) + " " + std::to_string(gamma);
    }
    void SetContrast(f32 contrast) override { note = "contrast " + std::to_string(contrast); }
    void MakeScreenShot(const char* name) override { note = name; }
    void DrawString(const Vec2f& at, const char* text, const Color&, f32, f32) override {
        written.push_back(std::to_string(int(at.x)) + "," + std::to_string(int(at.y)) + " " + text);
    }
    // Holds only the latest call, so a test has to clear it before a command that may do nothing.
    std::string note;
    std::vector<std::string> written;
};

struct TwoPads : InputPlatForm_Z {
    // Two devices make index 1 valid, for the second controller.
    TwoPads() { devices.SetSize(2); }
};

struct DebugCommands : testing::Test {
    // The body runs after the members are built, so gData gets pointers to finished objects. The
    // session is declared first and therefore outlives both.
    DebugCommands() {
        gData.MainRdr = &renderer;
        gData.InputMgr = &input;
    }
    ConsoleSession session;
    NotingRenderer renderer;
    TwoPads input;
};

TEST_F(DebugCommands, SwitchesReadTheirParameters) {
    constexpr u32 Fps = ProgramFlag::DisplayFps, Perso = ProgramFlag::PosPerso, Skel = ProgramFlag::DoSkelDynamic;
    constexpr u32 Menu = ProgramFlag::PopupMenu, Mouse = ProgramFlag::DebugMouseOff;
    // The commands differ in what they accept. DisplayFPS toggles without a parameter or with two,
    // and ignores a word or number it doesn't know, yet reports success. PosPersoDebug insists on
    // a parameter. EnableDebugMOuse works on a flag that means off, so ON clears it.
    const struct {
        const char* line;
        u32 before, after;
        bool result;
    } Lines[] = {
        {"DisplayFPS", 0, Fps, true},
        {"DisplayFPS", Fps, 0, true},
        {"DisplayFPS 0", 0, 0, true},
        {"DisplayFPS Off", Fps, 0, true},
        {"DisplayFPS 2", Fps, Fps, true},
        {"DisplayFPS lamp", Fps, Fps, true},
        {"DisplayFPS 1 2", Fps, 0, true},
        {"PosPersoDebug 1", 0, Perso, true},
        {"PosPersoDebug", Perso, Perso, false},
        {"DoSkelDynamic 1", Skel, 0, true},
        {"DoSkelDynamic on", 0, Skel, true},
        {"DoSkelDynamic", 0, Skel, true},
        {"EnablePopupMenu", 0, Menu, true},
        {"EnablePopupMenu 1 2", 0, 0, false},
        {"EnableDebugMOuse ON", Mouse, 0, true},
        {"EnableDebugMOuse 0", 0, Mouse, true},
        {"EnableDebugMOuse", 0, 0, false},
    };
    for (const auto& line : Lines) {
        // The whole word is set and later compared, so a command that touched another flag would
        // be noticed.
        gData.ProgramFlags = line.before;
        EXPECT_EQ(session.Type(line.line), line.result) << line.line;
        EXPECT_EQ(gData.ProgramFlags, line.after) << line.line;
    }
    // A semicolon separates commands on one line. The check below covers both flags at once, as
    // the result is zero only if neither is set.
    session.Type("EnableVSYnc 0; EnableBloomEffect");
    EXPECT_EQ(renderer.IsEffectFlag(EffectFlag::VSync | EffectFlag::Bloom), 0u);
}

TEST_F(DebugCommands, TheScreenCanBeAdjustedAndSaved) {
    // An empty note means that the command called nothing, because its parameters were wrong. The
    // name with %s shows that a given name is used as it stands and not as a format.
    const struct {
        const char* line;
        const char* note;
    } Lines[] = {
        {"SetContrast", "contrast 1.000000"},
        {"SetContrast 0.5", "contrast 0.500000"},
        {"SetContrast high", ""},
        {"SetGammaRamp", "ramp 0.000000 1.000000 1.000000"},
        {"SetGammaRamp 1 2 3", "ramp 1.000000 2.000000 3.000000"},
        {"SetGammaRamp 1", ""},
        {"ScreenShot %s.TGA", "%s.TGA"},
    };
    for (const auto& line : Lines) {
        // Otherwise the note of the line before would remain after a refused command.
        renderer.note.clear();
        session.Type(line.line);
        EXPECT_EQ(renderer.note, line.note) << line.line;
    }
    session.Type("ScreenShot");
    // The first number depends on what was saved before, so only the step from one picture to the
    // next is checked.
    int number = 0, next = 0;
    EXPECT_EQ(std::sscanf(renderer.note.c_str(), "/TARKU_%03d.TGA", &number), 1) << renderer.note;
    session.Type("SS");
    EXPECT_EQ(std::sscanf(renderer.note.c_str(), "/TARKU_%03d.TGA", &next), 1) << renderer.note;
    EXPECT_EQ(next, number + 1);

    session.Type("SwapStartButton 1");
    EXPECT_EQ(input.GetDevice(1).startButton, 4);
    // The controllers are counted from 0, so 2 is past the last one.
    EXPECT_FALSE(session.Type("SwapStartButton 2"));
}

TEST_F(DebugCommands, TimeCanBeSteppedAndStretched) {
    // Only the first command takes effect. 5, 0 and a second parameter are refused and leave the
    // factor at 2.
    session.Type("SetTimeFactor 2; SetTimeFactor 5; SetTimeFactor 0; SetTimeFactor 3 1");
    EXPECT_EQ(gData.TimeFactor, 2.0f);
    session.Type("SetFrame 2; SetFrame -1; SetFrame x");
    EXPECT_EQ(gData.FixedStep, 2.0f);
    // The negative value isn't stored as a period: blocking is switched on with a period of 2.
    session.Type("SetBlockFrame -1");
    EXPECT_TRUE(gData.BlockFrame);
    EXPECT_EQ(gData.BlockPeriod, 2.0f);
    session.Type("SetBlockFrame");
    EXPECT_FALSE(gData.BlockFrame);

    session.Type("InitRandomSeed 7");
    f32 first = Random();
    // The seed is cut to a whole number, so 7.9 starts the same sequence as 7.
    session.Type("InitRandomSeed 7.9");
    EXPECT_EQ(Random(), first);
}

TEST_F(DebugCommands, PathsAreSetOnlyWithTheRightParameters) {
    CopyText(gData.BaseDataPath, "C:\\GAME\\");
    // The path is resolved against the base path: two dots replace GAME, the result is in
    // capitals, and the final backslash is dropped.
    EXPECT_TRUE(session.Type("SetDBPath ..\\Data\\"));
    EXPECT_STREQ(gData.DataBasePath, "C:\\DATA");
    EXPECT_FALSE(session.Type("SetDBPath"));
    EXPECT_FALSE(session.Type("SetDBPath a b"));
    EXPECT_STREQ(gData.DataBasePath, "C:\\DATA");

    EXPECT_TRUE(session.Type("SetBFPath .\\Disc"));
    EXPECT_STREQ(gData.ClassMgr->BigFilePrefix, "C:\\GAME\\");
    // Unlike the database path, this one keeps the case in which it was typed.
    EXPECT_STREQ(gData.ClassMgr->BigFileTarget, "C:\\GAME\\Disc");
    EXPECT_TRUE(session.Type("EnableBF read"));
    EXPECT_TRUE(gData.ClassMgr->IsBigFileRead);
}

// ---- The popup menu

struct PopupMenu : DebugCommands {
    PopupMenu() {
        gData.ProgramFlags = ProgramFlag::PopupMenu;
        // Both the program flag and a held Z are needed for the menu to react.
        input.GetDevice(0).buttons = InputButton::Z;
    }
    /// Presses and releases a button of the second controller. The first controller keeps the menu open: its Z is held.
    void Press(u32 button) {
        // The second update sees the button released; without it, pressing the same button again
        // wouldn't count as a new press.
        input.GetDevice(1).buttons = button;
        menu.Update(0);
        input.GetDevice(1).buttons = 0;
        menu.Update(0);
    }
    std::string Selected() {
        PopupPage_Z& page = menu.GetPage(menu.GetCurrentPage());
        return page.items[page.selected].name.Get();
    }
    PopupMenu_Z menu;
};

TEST_F(PopupMenu, IsUsedWithFourButtons) {
    EXPECT_EQ(Selected(), "Debug");
    Press(InputButton::Up);
    // Up from the first item wraps round to the last, and the next Down returns to Debug.
    EXPECT_EQ(Selected(), "Reset Game");
    Press(InputButton::Down);
    Press(InputButton::Down);
    EXPECT_EQ(Selected(), "Material") << "the separator is skipped";
    Press(InputButton::Up);

    // The first two presses each open a page one level deeper. Only the third, on Wireframe,
    // triggers an item.
    Press(InputButton::Right);
    Press(InputButton::Right);
    EXPECT_EQ(Selected(), "Wireframe");
    Press(InputButton::Right);
    EXPECT_TRUE(gData.HasProgramFlag(ProgramFlag::Wireframe));
    Press(InputButton::Left);
    Press(InputButton::Left);
    // Two steps back already reach the first page. One more must do nothing.
    Press(InputButton::Left);
    EXPECT_EQ(Selected(), "Debug");
}

TEST_F(PopupMenu, IsOpenOnlyWhileItsButtonIsHeld) {
    input.GetDevice(0).buttons = InputButton::Down;
    menu.Update(0);
    menu.Show(16, 32);
    EXPECT_TRUE(renderer.written.empty());

    // Down was held while the menu was closed, so opening the menu mustn't take it for a new
    // press.
    input.GetDevice(0).buttons = InputButton::Down | InputButton::Z;
    menu.Update(0);
    EXPECT_EQ(Selected(), "Debug") << "the button was down before";
    menu.Show(16, 32);
    ASSERT_FALSE(renderer.written.empty());
    // The text is inset by 4 and 2 from the given corner, so 16,32 becomes 20,34. The arrow marks
    // an item that opens a page.
    EXPECT_EQ(renderer.written[0], "20,34 Debug");
    EXPECT_EQ(renderer.written[1], "70,34 ->");
}

TEST_F(PopupMenu, CanGainAndLosePages) {
    // PushSubItem adds an item with a page and enters that page, so what follows lands inside it
    // until PopSubItem leaves it. Each push needs its pop.
    menu.PushSubItem("Level");
    s32 page, item;
    menu.PushSubItem("Doors", page, item);
    menu.AddItem(50000, "Open all", nullptr, nullptr, 0, nullptr);
    menu.PopSubItem();
    menu.PushSubItem("Nothing in it");
    menu.PopSubItem();
    menu.PopSubItem();
    s32 level = menu.GetPage(page).parent;
    // Only Doors is left: a page that is still empty when it is closed disappears together with
    // its item.
    EXPECT_EQ(menu.GetPage(level).items.GetSize(), 1);
    ASSERT_NE(menu.FindItem(50000), nullptr);

    menu.RemoveItem(0, 0); // "Debug" and its pages
    EXPECT_EQ(menu.FindItem(40000), nullptr);
    EXPECT_NE(menu.FindItem(40060), nullptr);
    PopupPage_Z& root = menu.GetPage(0);
    // After the removal the pages are reached through the items that open them, not through the
    // numbers noted before, which may no longer fit.
    PopupItem_Z& opensLevel = root.items[root.items.GetSize() - 1];
    EXPECT_STREQ(opensLevel.name, "Level");
    EXPECT_STREQ(menu.GetPage(opensLevel.page).items[0].name, "Doors");
}

} // namespace
