/// Handles the events of the player's machine: keys, controllers' buttons, the closed window.
/// Only this code reads them, at every frame end and retrace wait.
#pragma once

inline constexpr const char* WindowKeysHelp = "  F11 or Alt+Enter      full screen on and off\n"
                                              "  Ctrl+F12              the console's reset button\n";

void takeHostEvents();
