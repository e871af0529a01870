#pragma once

#include "host/scene/component.h"
#include "ui/effects/panels/texture_pair.h"

namespace Draxen
{

/// Burns a panel's background away while its closing clip plays.
class PostCombustion : public Component
{
public:
    Ref<Material> combustMaterial;
    Ref<RectTransform> rect;
    int RTSize = 200;  // the textures' height
    float Alpha = 0, Brightness = 0, LineWidth = 0, USpeed = 0, VSpeed = 0, MUSpeed = 0, MVSpeed = 0;
    float Distortion = 0, SourceDistortion = 0, Burst = 0;

    void SetBurnLod(int lod) { RTSize = lod; }  // before it starts

    static void Describe(TypeBuilder<PostCombustion>& t);

protected:
    void Start() override;
    void Update() override;
    void OnDisable() override { textures.Discard(); }
    void OnDestroy() override { textures.Release(); }

private:
    Ref<ClipPlayer> anim;
    Ref<Material> renderMaterial;
    TexturePair textures;
};

}
