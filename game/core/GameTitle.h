/// What the window and the messages to the player call the game.
#pragma once

constexpr char GameTitle[] = "Nib in the attic";
