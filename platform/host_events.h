/// What the player's machine tells the program: keys, controllers that come and go, the closed window.
/// Events are taken here and nowhere else, at every frame end and retrace wait.
#pragma once

inline constexpr const char* WindowKeysHelp = "  F11 or Alt+Enter      fills the screen, and back\n"
                                              "  Ctrl+F12              the console's reset button\n";

void takeHostEvents();
