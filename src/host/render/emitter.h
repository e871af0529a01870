#pragma once

#include "host/maths/matrix4.h"

namespace host
{

class VertexStream;

/// What renderers without a mesh are too: particles, trails, lines and sprites. Their shape is made for whoever looks at it.
class Emitter
{
public:
    /// Adds what a viewer sees, in the units of the world. Only devices that draw ask for it.
    virtual void Emit(const Matrix4& view, const Matrix4& projection, VertexStream& stream) const = 0;

protected:
    ~Emitter() = default;
};

}
