#pragma once

#include "core/binary.h"
#include "core/names.h"
#include "host/maths/shapes.h"

// Vectors, boxes and counts as the baked files of the environment store them.

namespace Draxen
{

inline Vector3 ReadVector3(BinaryReader& reader)
{
    return {reader.Read<float>(), reader.Read<float>(), reader.Read<float>()};
}

inline void WriteVector3(BinaryWriter& writer, Vector3 v)
{
    for (int axis = 0; axis < 3; ++axis) writer.Write(v[axis]);
}

/// A centre and a size.
inline Bounds ReadBounds(BinaryReader& reader)
{
    const Vector3 center = ReadVector3(reader);
    return Bounds::Of(center, ReadVector3(reader));
}

/// The number of the records that follow; 0 for a negative one. Throws `std::out_of_range` when they can't all be there.
inline size_t ReadCount(BinaryReader& reader, size_t recordSize)
{
    const auto count = static_cast<size_t>(std::max(reader.Read<int32_t>(), 0));
    if (count > reader.remaining() / recordSize) throw std::out_of_range("the data ends early");
    return count;
}

}
