/// The game's name in messages to the player. It is also the title of the window and the main menu, unless the disc has
/// a name of its own.
#pragma once

constexpr char GameTitle[] = "Nib in the attic";
