/// The game's name for the window's title and for messages to the player, unless the disc has its own.
#pragma once

constexpr char GameTitle[] = "Nib in the attic";
