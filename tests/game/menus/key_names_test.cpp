// Four texts tell players what the keys do: the page of controls, the README, the help of ./run, and the icons of keys
// in the font. Checks that the keyboard does what they say.
#include "MenuPlayer.h"
#include "Phrase.h"
#include "SampleDisc.h"
#include <SDL.h>
#include <fstream>
#include <gtest/gtest.h>
#include <regex>

namespace {

// The directions in which a stick can be pushed. These bits come after those of PadButton.
constexpr u32 MainUp = 1 << 16, MainLeft = 1 << 17, MainDown = 1 << 18, MainRight = 1 << 19;
constexpr u32 SideUp = 1 << 20, SideLeft = 1 << 21, SideDown = 1 << 22, SideRight = 1 << 23;

/// A button or a stick of the controller, with its name in each of the texts.
struct Input {
    const char *inHelp, *inFont;
    Phrase onPage;         ///< on the page of controls and in the README
    std::vector<u32> does; ///< what each of its keys does, in the order in which the texts name the keys
};
using namespace PadButton;
const Input Inputs[] = {
    {"A", "CROSS", Phrase::LowerButton, {A}},
    {"B", "CIRCLE", Phrase::LeftButton, {B}},
    {"X", "SQUARE", Phrase::RightButton, {X}},
    {"Y", "TRIANGLE", Phrase::UpperButton, {Y}},
    {"Z", "SELECT", Phrase::RightShoulder, {Z}},
    {"L", "L1", Phrase::LeftTrigger, {L}},
    {"R", "R1", Phrase::RightTrigger, {R}},
    {"START", "START", Phrase::StartButton, {Start}},
    {"directional pad", "UP", Phrase::PadUp, {Up, Left, Down, Right}},
    {"main stick", "L3", Phrase::LeftStick, {MainUp, MainLeft, MainDown, MainRight}},
    {"C stick", "R3", Phrase::RightStick, {SideUp, SideLeft, SideDown, SideRight}},
    {"both", "UPDOWN", Phrase::LeftStick, {MainUp, MainDown}},
};

u32 Hold(SDL_Scancode key) {
    PADStatus status[PadPorts];
    noteKeyDown(key);
    PADRead(status);
    noteKeyUp(key);
    const PADStatus held = status[KeyboardPort];
    PADRead(status);
    return held.buttons | (held.stickY > 0 ? MainUp : 0) | (held.stickX < 0 ? MainLeft : 0) |
           (held.stickY < 0 ? MainDown : 0) | (held.stickX > 0 ? MainRight : 0) | (held.cStickY > 0 ? SideUp : 0) |
           (held.cStickX < 0 ? SideLeft : 0) | (held.cStickY < 0 ? SideDown : 0) | (held.cStickX > 0 ? SideRight : 0);
}

SDL_Scancode FindKey(const std::string& name) {
    const std::map<std::string, const char*> ofSdl = {
        {"Enter", "Return"}, {"Esc", "Escape"}, {"Shift", "Left Shift"}, {"Ctrl", "Left Ctrl"}};
    return SDL_GetScancodeFromName(ofSdl.contains(name) ? ofSdl.at(name) : name.c_str());
}

std::vector<std::smatch> FindAll(const std::string& text, const char* pattern) {
    const std::regex regex(pattern);
    return {std::sregex_iterator(text.begin(), text.end(), regex), {}};
}

/// Expects that the keys in a text such as "Space", "WASD or arrows" or "E; in a menu also Escape" do what `input`
/// does. Skips words in lower case.
void Expect(const std::string& keys, const Input* input, const std::string& place) {
    ASSERT_NE(input, std::end(Inputs)) << place << " has an unknown button for " << keys;
    for (const std::smatch& name : FindAll(keys, "[A-Z][a-z]+|[A-Z]+")) {
        const bool isWord = name.length() > 1 && std::islower(name.str()[1]);
        for (size_t i = 0; i < (isWord ? 1 : size_t(name.length())); ++i) {
            const std::string key = isWord ? name.str() : name.str().substr(i, 1);
            EXPECT_TRUE(Hold(FindKey(key)) & input->does.at(i)) << place << ": " << key << " is " << Say(input->onPage);
        }
    }
}

std::string Read(const char* file) {
    std::ifstream in(std::filesystem::absolute(__FILE__).parent_path() / "../../.." / file);
    return std::string(std::istreambuf_iterator<char>(in), {});
}

} // namespace

TEST(KeyNames, SayWhatTheKeyboardDoes) {
    LevelPlay play("SHED");
    MenuPlayer menu(play);
    menu.Press(A);
    menu.Press(Start);
    ASSERT_TRUE(menu.Choose(Say(Phrase::Controls)) && menu.UntilOpen());
    const auto findNamed = [](const std::string& text) {
        return std::ranges::find_if(Inputs,
                                    [&](const Input& input) { return text.find(Say(input.onPage)) != text.npos; });
    };
    s32 nbKeys = 0;
    for (const MenuRow& row : MenuManager_G::OfFirstGame()->GetBox().table) {
        if (row.cells[2].IsEmpty() || nbKeys++ == 0) continue; // the heading
        Expect(row.cells[1].Get(), findNamed(row.cells[2].Get()), "the page of controls");
    }
    const std::string readme = Read("README.md"), font = Read("sample/font.txt"), help = KeyboardHelp;
    const auto rows = FindAll(readme, "\n\\| [^|]+ \\| ([^|]+) \\| ([^|]+) \\|");
    for (const std::smatch& row : rows) Expect(row[1], findNamed(row[2]), "README.md");

    const auto keys = FindAll(font, "\nkey (\\w+) \\w+ (\\w+)");
    for (const std::smatch& key : keys)
        Expect(key[2], std::ranges::find(Inputs, key[1].str(), &Input::inFont), "sample/font.txt");

    const auto lines = FindAll(help, "\n  (.+?)  +(.+)");
    for (const std::smatch& line : lines) {
        const std::string names = line[1], buttons = line[2];
        const auto allNames = FindAll(names, "\\w[^,]*"), allButtons = FindAll(buttons, "\\w[^,]*");
        for (size_t i = 0; i < allNames.size(); ++i) {
            const std::string button = allButtons.at(i).str(); // such as "START", or "START and B: pauses"
            const auto isIt = [&](const Input& input) { return button.starts_with(input.inHelp); };
            Expect(allNames[i].str(), std::ranges::find_if(Inputs, isIt), "./run --help");
        }
    }
    for (const size_t count : {size_t(nbKeys), rows.size(), keys.size(), lines.size()}) EXPECT_GT(count, 6u);
}
