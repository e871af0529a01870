#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen
{

/// On a simple cloud mesh: shows a richer cloud in its place where the device and the quality allow detail.
class CloudAlternate : public Component
{
public:
    Ref<GameObject> cloudscapePrefab;
    Ref<Renderer> rendererToHide;  // the one on this object unless another is set

    static void Describe(TypeBuilder<CloudAlternate>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Ref<GameObject> cloudscapeInstantiated;
    std::optional<std::vector<Ref<Material>>> savedMaterials;
};

}
