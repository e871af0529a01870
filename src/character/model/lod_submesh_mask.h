#pragma once

#include "core/names.h"
#include "entities/lod_types.h"
#include "host/scene/component.h"

#include <vector>

namespace Draxen::Game
{

/// Says which submeshes the renderer beside it hides at each level of detail.
class LODSubmeshMask : public Component
{
public:
    struct SubmeshMask {
        LODLevel level{};
        int submeshMask = 0;  // the set bits are hidden

        static void Describe(TypeBuilder<SubmeshMask>& t);
    };

    std::vector<SubmeshMask> submeshMaskes;  // of two for one level the first counts

    int GetMask(LODLevel level) const;
    void SetMask(LODLevel level, int mask);
    void RemoveMask(LODLevel level);

    static void Describe(TypeBuilder<LODSubmeshMask>& t);
};

}
