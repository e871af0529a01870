#pragma once

#include "entities/names.h"
#include "host/object/object.h"

namespace Draxen::Game
{

/// Plays material animations on the bones of one model.
class EffectView : public Shared
{
public:
    // TODO(effects/manager): add and remove the materials and their clips
    explicit EffectView(SkeletonView* skeletonView) {}
    void AddMatAndAnim(int id, std::string_view bone, ShaderView* shaderView, std::string_view mat, std::string_view anim,
                       int submeshId)
    {}
    void RemoveMatAndAnim(int id, std::string_view bone, ShaderView* shaderView, std::string_view mat, int submeshId) {}
};

}
