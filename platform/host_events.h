/// What the player's machine tells the program: keys, controllers that come and go, the closed window.
/// Events are taken here and nowhere else, at every frame end and retrace wait.
///
/// Keys of the window itself: F11 or Alt+Enter fills the screen, F12 is the console's reset button.
#pragma once

void takeHostEvents();
