/// Handles events from the player's machine: keys, controller buttons, and the closing of the window. No other code
/// reads these events. takeHostEvents runs at every frame end and after every wait for a retrace.
#pragma once

inline constexpr const char* WindowKeysHelp = "  F11 or Alt+Enter      full screen on and off\n";

void takeHostEvents();

/// Whether the Wayland desktop has ended. SDL must then neither draw nor look for events: it may crash or never return.
bool isDesktopGone();
