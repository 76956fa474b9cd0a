/// The sample disc with another start-up script, and classes that run the program in one of its levels.
///     LevelPlay play("SHED");
///     ASSERT_TRUE(play.Run("StartSTRIP"));
#pragma once

#include "Play.h"
#include "Watchman.h"

struct SampleDisc : TemporaryFolder {
    /// The sample's own script, but with these lines instead of its last one, which starts the menu.
    static std::string EndingIn(const std::string& lines);
    /// A script that starts the attic with the engine's commands alone: no HUD, no fades, a Nib who isn't animated, and
    /// a free camera.
    static const std::string EngineOnly;

    explicit SampleDisc(const std::string& script);
};

/// A play of the engine alone, in the attic.
struct EnginePlay : private SampleDisc, Play {
    EnginePlay() : SampleDisc(EngineOnly), Play(path) {}
};

/// A play that starts directly in a level. The test fails when the log has an error or a warning that TakeComplaints
/// hasn't taken, or when the Watchman finds a fault.
class LevelPlay : private SampleDisc, public Play {
public:
    /// Runs until the level has faded in. `first`: commands that run before the level is loaded.
    explicit LevelPlay(const std::string& level, const std::string& first = "");
    ~LevelPlay();

    /// Runs a console line at once, and answers what its command answers.
    bool Run(const std::string& line);
    /// Waits until that level is active and has faded in, and no console line is waiting.
    bool UntilIn(const std::string& level);
    bool GoTo(const std::string& level) { return Run("PlayLevel " + level) && UntilIn(level); }
    /// Answers the errors and warnings since the last call. They are expected then, and don't fail the test.
    std::string TakeComplaints();

private:
    Watchman watchman;
};
