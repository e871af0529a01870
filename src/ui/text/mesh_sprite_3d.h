#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

namespace Draxen
{

/// Shows a sprite on a quad in the scene.
class MeshSprite3D : public Component
{
public:
    Ref<Sprite> sprite;
    float width = 1, height = 1;

    Color color() const { return color_; }
    void SetColor(const Color& tint) { color_ = tint, PrepareMesh(); }
    void SetSprite(Sprite* shown);  // ignored without a material
    void SetGray(bool grey) { isGrey = grey, PrepareMesh(); }
    void PrepareMesh();
    void RefreshUV();

    static void Describe(TypeBuilder<MeshSprite3D>& t);

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDestroy() override;

private:
    Ref<Material> material;  // templates name it; the renderer's is used
    Ref<MeshRenderer> meshRenderer;
    Ref<Mesh> mesh;  // its own
    Color color_ = Color::White;
    bool isGrey = false;  // by a red of 0, which is grey where the material has a "_FilterColor"
};

}
