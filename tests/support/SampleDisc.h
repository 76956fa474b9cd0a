/// The sample disc with another start-up script, and plays that begin in one of its levels.
///     LevelPlay play("SHED");
///     ASSERT_TRUE(play.Run("StartSTRIP"));
#pragma once

#include "Play.h"
#include "Watchman.h"

struct SampleDisc : TemporaryFolder {
    /// The sample's own script, with these lines in the place of its last, which starts the menu.
    static std::string EndingIn(const std::string& lines);
    /// The attic by the engine's commands alone: no HUD, no fades, a Nib without a class, and a free camera.
    static const std::string EngineOnly;

    explicit SampleDisc(const std::string& script);
};

/// A play of the engine alone, in the attic.
struct EnginePlay : private SampleDisc, Play {
    EnginePlay() : SampleDisc(EngineOnly), Play(path) {}
};

/// Without menu or movie. A complaint in the log fails the test, unless it was taken, and so does what the watchman
/// sees.
class LevelPlay : private SampleDisc, public Play {
public:
    /// Comes back when the level has faded in. `first`: lines that run before it is loaded.
    explicit LevelPlay(const std::string& level, const std::string& first = "");
    ~LevelPlay();

    /// At once; the command's answer.
    bool Run(const std::string& line);
    /// Until that level is activated and faded in, and no line waits.
    bool UntilIn(const std::string& level);
    bool GoTo(const std::string& level) { return Run("PlayLevel " + level) && UntilIn(level); }
    /// Those so far, which are expected then.
    std::string TakeComplaints();

private:
    Watchman watchman;
};
