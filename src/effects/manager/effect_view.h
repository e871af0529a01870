#pragma once

#include "entities/names.h"
#include "host/object/name_map.h"
#include "host/object/object.h"

namespace Draxen::Game
{

/// Dresses single bones of a model with an extra material and a clip that animates it, each on behalf of one skill.
class EffectView : public Shared
{
public:
    static constexpr int DELETE_ALL_ID = -1;  // removes the overlay of any skill

    explicit EffectView(SkeletonView* skeletonView);

    /// The bone's former clip goes, its former material stays.
    void AddMatAndAnim(int id, std::string_view bone, ShaderView* shaderView, std::string_view matPath, std::string_view animPath,
                       int submeshId);
    void RemoveMatAndAnim(int id, std::string_view bone, ShaderView* shaderView, std::string_view materialPath, int submeshId);

private:
    struct Overlay {
        int skillId = 0;
        Ref<AnimationClip> clip;
    };

    Ref<SkeletonView> skeletonView;
    NameMap<Overlay> overlays;  // by bone
};

}
