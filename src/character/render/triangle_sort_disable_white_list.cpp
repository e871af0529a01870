/*
 * Tells whether an object's name contains one of the saved fragments, and registers the asset type
 * with its list.
 */
#include "character/render/triangle_sort_disable_white_list.h"

#include "host/object/describe.h"

#include <algorithm>

namespace Draxen::Game
{

bool TriangleSortDisableWhiteList::ContainObject(std::string_view objectName) const
{
    // The case counts: "Hair" is found in "LongHair_01" but not in "hair_01". An empty list
    // matches nothing, an empty fragment matches every name.
    return std::ranges::any_of(objectListWithoutTriangleSort,
                               [&](const std::string& fragment) { return objectName.find(fragment) != objectName.npos; });
}

void TriangleSortDisableWhiteList::Describe(TypeBuilder<TriangleSortDisableWhiteList>& t)
{
    t.Name("Draxen.Game.TriangleSortDisableWhiteList").Base<DataAsset>();
    t.Saved("objectListWithoutTriangleSort", &TriangleSortDisableWhiteList::objectListWithoutTriangleSort);
}

static const Registered<TriangleSortDisableWhiteList> registered;

}
