#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen::Utility
{

/// Hides an object that only authors need, such as a preview camera.
class DisableInPlayMode : public Component
{
public:
    static void Describe(TypeBuilder<DisableInPlayMode>& t);

protected:
    void Awake() override;
};

/// Marks an animator that the authoring tools preview.
class AnimatorPreview : public Component
{
public:
    static void Describe(TypeBuilder<AnimatorPreview>& t);
};

}

namespace Draxen
{

/// Marks a special NPC for the authoring tools.
class SpecialNpcMark : public Component
{
public:
    static void Describe(TypeBuilder<SpecialNpcMark>& t);
};

/// Marks leaves whose shadow is baked.
class BakeLeafDropShadow : public Component
{
public:
    inline static int leafShadowMapSize = 256;

    static void Describe(TypeBuilder<BakeLeafDropShadow>& t);
};

}
