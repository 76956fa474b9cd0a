// To build: the video output itself.
#include "video_output.h"

[[gnu::weak]] void toggleFullScreen() {}
[[gnu::weak]] Picture shownPicture() { return {}; }
[[gnu::weak]] bool writePng(const Picture&, const std::filesystem::path&) { return false; }
