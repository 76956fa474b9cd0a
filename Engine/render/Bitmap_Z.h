/// A picture: texels as the graphics processor reads them, with a palette where the format has one.
#pragma once

#include "ResourceObject_Z.h"

class Bitmap_Z : public ResourceObject_Z {
    // To build: texels, palettes, flags, drawing into it.
};
using Bitmap_ZHdl = Handle_Z<Bitmap_Z>;
