#pragma once

#include "core/names.h"
#include "host/maths/shapes.h"
#include "host/object/object.h"

#include <array>

namespace Draxen::Home
{

/// A piece of furniture whose renderers aren't drawn while other things cover it.
class HomeObject
{
public:
    static constexpr int QueryBufferCount = 8;  // answers that can be on their way at a time
    // In place of a query's index: why there was none.
    static constexpr int QUERY_INVALID = -1, QUERY_CONTAINS_CAMERA = -2, QUERY_OUT_OF_FRUSTUM = -3, QUERY_OUT_OF_LIMIT = -4;

    HomeObject() { queryIds.fill(QUERY_INVALID); }

    void Update(Ref<GameObject> object, bool onlyBounds);
    bool isValid() const { return userValid && autoValid; }  // only then is it tested
    void SetValid(bool valid);
    void SetVisible(bool show);

    Ref<GameObject> obj;
    Bounds bounds;                               // in the world
    std::array<int, QueryBufferCount> queryIds;  // by result buffer
    bool inFrustumView = true, visible = true;

private:
    bool CalcBounds();  // false without a renderer

    std::vector<Ref<MeshRenderer>> renderers;
    bool userValid = true, autoValid = false;
};

}
