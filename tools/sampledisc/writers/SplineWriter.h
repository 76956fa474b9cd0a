/// Writes a smooth curve through points, in the space of the node that carries it.
///
///     SplineWriter orbit{.through = {{1, 0, 0}, {0, 0, 1}, {-1, 0, 0}, {0, 0, -1}}, .closed = true};
///     attic.Add("Spline_Z", "ATTIC>ORBIT_OBJECT", orbit.Header("ORBIT"), orbit);
#pragma once

#include "ObjectHeader.h"

struct SplineWriter {
    std::vector<Vec3f> through{}; ///< at least two
    bool closed = false;          ///< whether a last segment leads back to the first point
    f32 sag = 0;                  ///< how much lower each segment is in its middle

    ObjectHeader Header(const std::string& name) const;
    operator ByteWriter() const;
};
