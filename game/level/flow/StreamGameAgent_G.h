/// Loads the archive of a level or a character. The game names this class in the console line that opens the archive:
/// "OpenBF WORLD\ATTIC StreamGameAgent_G".
#pragma once

#include "StreamAgent_Z.h"

class StreamGameAgent_G : public StreamAgent_Z {
    AGENT_Z(StreamGameAgent_G, StreamAgent_Z);
};
