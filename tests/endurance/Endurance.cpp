/*
 * Runs tests in seeded turns and makes random pad input and teleports from the dice of each turn.
 * TakeTurns builds one Turn per seed and hands it to the test, which calls Mash and
 * DropHimSomewhere on it. They draw from the same dice, so one more or one fewer draw changes all
 * that follows for that seed.
 */
#include "Endurance.h"
#include "Exact_Z.h"
#include "Game_Z.h"
#include "ScriptManager_G.h"
#include "World_Z.h"
#include <unistd.h>

// Text that isn't a number counts as 0, because atoi returns that.
static s32 Asked(const char* variable, s32 otherwise) {
    const char* value = std::getenv(variable);
    return value ? std::atoi(value) : otherwise;
}

void TakeTurns(s32 usually, const std::function<void(Turn&)>& play) {
    constexpr u32 Hangs = 240; // seconds after which a turn counts as hung
    const s32 first = Asked("SEED", 1);
    for (s32 seed = first; seed < first + Asked("TURNS", usually); ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        std::cout << "seed " << seed << std::endl;
        // Each call replaces the alarm before it, so every turn has the full time. When it runs
        // out, SIGALRM ends the process.
        alarm(Hangs);
        Turn turn{u32(seed)};
        play(turn);
    }
    alarm(0);
}

std::vector<std::string> PlayedLevels() {
    const std::string script = SampleDisc::EndingIn("");
    std::vector<std::string> levels;
    for (const auto& file : std::filesystem::directory_iterator(SAMPLE_DISC "/WORLD")) {
        // The folder has levels and sub-levels. The script declares only the levels.
        const std::string name = file.path().stem();
        // The space after the name keeps it from matching the start of a longer name.
        if (name != "MENU02" && script.find("AddLevel " + name + " ") != script.npos) levels.push_back(name);
    }
    // The order of a directory listing is unspecified. Without sorting, the same seed could pick
    // another level.
    std::ranges::sort(levels);
    return levels;
}

void Turn::DropHimSomewhere(Hero& nib) {
    Node_Z* top = nib.Exists() && nib.IsOnGround()() && !ScriptMgr().IsPaused() ? FindNode("SUB_ROOT") : nullptr;
    if (!top) return;
    // The interesting places are nodes with an agent or a text.
    std::vector<Vec3f> places;
    for (Node_Z* node = top; node; node = node->GetFollowing(top))
        if (node->GetAgent().IsValid() || node->GetUserDefine()) places.push_back(node->GetWorldTranslation());
    if (places.empty()) return;
    // 0 to 6.27 in steps of 0.01, which is about a full circle.
    const f32 angle = f32(Below(628)) / 100;
    const Vec3f front(ExactSin(angle), 0, ExactCos(angle));
    nib.Agent().DoTeleportTo(OneOf(places) - front * 0.3f + VEC3F_UP * 0.2f, Quat(VEC3F_FRONT, front));
}

bool Turn::Mash(Play& play, s32 frames, const std::function<void()>& afterEach) {
    constexpr struct {
        u16 button;
        u32 every; ///< frames from one press to the next, on average
    } Habits[] = {{Pad::A, 10}, {Pad::X, 15}, {Pad::B, 40}, {Pad::Y, 100}, {Pad::Start, 700}, {Pad::Up, 200}};
    for (s32 i = 0; i < frames; ++i) {
        for (const auto& habit : Habits) {
            // Releasing comes before pressing, so a button pressed now stays down for at least
            // this frame.
            if (OneIn(3)) releasePadButtons(0, habit.button);
            if (OneIn(habit.every)) pressPadButtons(0, habit.button);
        }
        if (OneIn(15)) {
            // Sideways gives -56 to 56, but the other axis -33 to 56, so he tends to go one way.
            const s32 right = s32(Below(113)) - 56;
            movePadStick(0, right, s32(Below(90)) - 33);
        }
        if (OneIn(50)) pullPadTriggers(0, 0, OneIn(3) ? 255 : 0);
        if (OneIn(60)) movePadCStick(0, OneIn(3) ? s32(Below(89)) - 44 : 0, 0);
        if (!play.Frame()) return false;
        if (afterEach) afterEach();
    }
    return true;
}
