/*
 * Keeps a copy of a shader array on this side and uploads it as a whole. The setters write to the
 * copy and mark it dirty, the IfChanged ones only for a noticeable difference, and UploadIfDirty
 * sends it and clears the mark. A new array starts dirty, so its first upload happens even if
 * nothing was set.
 */
#pragma once

#include "core/math_util.h"
#include "core/names.h"
#include "host/render/materials/shader_globals.h"

#include <vector>

namespace Draxen::Hud
{

/// A global shader array that is uploaded only after a change. Its floats count on across the vectors: 5 is y of the second.
class ShaderVectorArray
{
public:
    ShaderVectorArray(const char* name, int length) : id(PropertyKey(name).id), vectors(static_cast<size_t>(length)) {}

    void Fill(float value)
    {
        vectors.assign(vectors.size(), {value, value, value, value});
        isDirty = true;
    }
    void Set(int index, float value)
    {
        At(index) = value;
        isDirty = true;
    }
    void SetIfChanged(int index, float value)
    {
        if (!Utility::MathUtil::Approximately(At(index), value)) Set(index, value);
    }
    void SetVectorIfChanged(int vector, const Vector4& value)
    {
        bool isSame = true;
        for (int i = 0; i < 4; ++i) isSame &= Utility::MathUtil::Approximately(At(4 * vector + i), value[i]);
        // isSame is settled before this loop, so one differing component rewrites all four.
        for (int i = 0; i < 4 && !isSame; ++i) Set(4 * vector + i, value[i]);
    }

    void UploadIfDirty()
    {
        if (isDirty) ShaderGlobals::SetVectorArray(id, vectors);
        isDirty = false;
    }

private:
    // at() throws past the end: with two vectors, index 8 asks for a third.
    float& At(int index) { return vectors.at(static_cast<size_t>(index / 4))[index % 4]; }

    PropertyId id;
    std::vector<Vector4> vectors;
    bool isDirty = true;
};

}
