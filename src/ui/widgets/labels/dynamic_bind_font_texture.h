#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen
{

/// Lets the renderer of a text in the scene show its font's texture.
class DynamicBindFontTexture : public Component
{
public:
    static void Describe(TypeBuilder<DynamicBindFontTexture>& t);

protected:
    void Start() override;
};

}
