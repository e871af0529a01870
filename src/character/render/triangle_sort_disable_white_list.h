#pragma once

#include "core/names.h"
#include "host/object/data_asset.h"

namespace Draxen::Game
{

/// Names the renderers whose triangles are never sorted.
class TriangleSortDisableWhiteList : public DataAsset
{
public:
    std::vector<std::string> objectListWithoutTriangleSort;  // fragments of names

    bool ContainObject(std::string_view objectName) const;

    static void Describe(TypeBuilder<TriangleSortDisableWhiteList>& t);
};

}
