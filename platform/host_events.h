/// What the player's machine tells the program: keys, controllers that come and go, the closed window.
/// Events are taken here and nowhere else, at every frame end and retrace wait.
#pragma once

#include "NumberTypes.h"

inline constexpr const char* WindowKeysHelp = "  F11 or Alt+Enter      fills the screen, and back\n"
                                              "  F12                   the console's reset button\n";

void takeHostEvents();
/// The next reading of the controllers finds that key down, even if it is up again by then.
void noteKeyDown(u32 scancode);
