/// The television: a window, or only memory in a run without a display. It shows the frames that the program has
/// finished.
///
/// The size of the frames:
/// - In a window, frames have as many pixels as they cover there. Without a graphics card, or with one that only has
///   OpenGL 3.1, that would be too slow: they then have 640 x 480, and the window stretches them.
/// - Without a window, frames have 640 x 480.
/// - With the option --size, frames in a window have full size on any driver. Without a window, the option's size
///   counts as the window's.
///
/// The program draws into the frame of graphics.h. GXCopyDisp keeps a finished frame under the address of one of the
/// program's frame buffers; VISetNextFrameBuffer and VIFlush choose the one that is shown from the next retrace on. So
/// the frame that is being drawn is never the one that is shown. Choose a frame before you store the next one, which
/// may otherwise replace it. Time and retraces are those of clock.h.
#pragma once

#include "NumberTypes.h"
#include <filesystem>
#include <span>
#include <string>
#include <vector>

/// Opens the window and the graphics driver, if they aren't open yet. Answers an empty text on success, otherwise an
/// error message that says what is missing and what to do about it.
std::string openVideo(const char* title);
void nameWindow(const char* title);
/// Brings the window to the front or, where the desktop doesn't allow this, makes it ask for attention.
void raiseWindow();
void toggleFullScreen();
/// Whether there is a window, and a graphics card that is fast enough for full resolution draws into it.
bool hasFastWindow();
/// The aspect ratio of the window. Without one, that of the option --size, or else 4:3.
f32 windowRatio();
/// Sets the aspect ratio of the television, which is 4:3 at first. The frame is stretched to it.
void setPictureRatio(f32 ratio);

/// Waits until the driver has drawn everything. Call it before the program ends: Mesa's software driver may hang when
/// it is closed while it draws.
void finishDrawing();

/// Opens the output if it isn't open yet. Without a graphics driver, it ends the program with the message of openVideo.
void VIInit();
/// 0: NTSC; 1: PAL; 2: MPAL; 5: EURGB60.
u32 VIGetTvFormat();
void VISetNextFrameBuffer(const void* buffer);
void VISetBlack(bool black);
/// Makes the settings of VISetNextFrameBuffer and VISetBlack take effect at the next retrace.
void VIFlush();
/// Makes them take effect at once. Call it for a picture that has missed its retrace: otherwise, the next picture might
/// replace it before anybody has seen it.
void showLatePicture();
void VIWaitForRetrace();
u32 VIGetRetraceCount();

inline namespace television { // the disc builder has a type Picture, too, and tests link both
/// A picture in memory: rows from the top, 4 bytes a pixel (red, green, blue, alpha).
struct Picture {
    u32 width = 0, height = 0;
    std::vector<u8> pixels;

    const u8* At(u32 x, u32 y) const { return &pixels[(size_t(y) * width + x) * 4]; }
};
} // namespace television

/// What the television shows now; black while the output is black or nothing was shown yet.
Picture shownPicture();
/// Writes the colours of a picture as PNG; false when the file can't be written.
bool writePng(const Picture& picture, const std::filesystem::path& file);
