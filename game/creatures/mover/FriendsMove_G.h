/// The mover of friends and enemies, and the base class of the players' mover.
#pragma once

#include "CreaturesMove_G.h"

class FriendsMove_G : public CreaturesMove_G {};
