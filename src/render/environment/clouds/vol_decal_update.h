#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen
{

/// On a particle system that draws a volume decal: tells its material where the object stands.
class VolDecalUpdate : public Component
{
public:
    Ref<Material> decalMaterial;
    bool bNeedUpdate = true;  // in every frame, not only at the start

    static void Describe(TypeBuilder<VolDecalUpdate>& t);

protected:
    void Start() override;
    void Update() override;

private:
    void SendPlacement() const;
};

}
