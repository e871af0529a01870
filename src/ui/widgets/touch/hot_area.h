#pragma once

#include "host/ui/graphic.h"

namespace Draxen
{
using namespace host;

/// Takes touches and shows nothing.
class HotArea : public Graphic
{
public:
    void BuildMesh(VertexStream& mesh) override {}

    static void Describe(TypeBuilder<HotArea>& t);
};

}
