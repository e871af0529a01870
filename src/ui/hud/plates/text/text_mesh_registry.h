#pragma once

#include "core/names.h"
#include "host/object/ref.h"

#include <unordered_map>
#include <vector>

namespace Draxen::TopLogos
{

class HeadTextMesh;

/// All head texts that are awake, in small sets so that one leaves cheaply. Free places are filled from the front.
class TextMeshRegistry
{
public:
    bool RegisterTextMesh(HeadTextMesh& mesh);  // false when it is registered already
    void UnregisterTextMesh(HeadTextMesh& mesh);
    void Clear() { *this = {}; }
    int count() const { return static_cast<int>(textMeshSetKey.size()); }

    void UpdateHeadTextMesh(int startLimit);  // further new ones wait for a later frame
    void Wake() { hasWork = true; }           // a text needs updates; while none does, they aren't visited
    void OnFontTextureChanged();
    void MarkAllDirty();

private:
    template <class F>
    void ForEach(F&& visit) const;

    std::vector<std::vector<Ref<HeadTextMesh>>> sets;
    std::unordered_map<int, size_t> textMeshSetKey;  // the set of each, by its id
    bool hasWork = false;
};

}
