#pragma once

#include "core/names.h"
#include "host/render/textures/texture.h"
#include "host/ui/graphic.h"

namespace Draxen
{

/// Shows a texture on a grid that sags like hanging cloth. Its shader moves it.
class UIDrapeFabric : public Graphic
{
public:
    bool setNavtive = true;  // takes the texture's size in the next frame
    Vector4 padding;         // the texture's empty margins: left, right, top, bottom
    bool trim = false;       // leaves them out of the mesh
    Vector2Int grid{24, 48};
    Vector2 parabolic{0.9f, 0.9f};  // how much more the lower rows sag, and how much all do

    Ref<Texture> texture() const { return texture_; }
    void SetTexture(Texture* texture) { texture_ = texture; }
    Texture* mainTexture() const override;
    void BuildMesh(VertexStream& mesh) override;

    static void Describe(TypeBuilder<UIDrapeFabric>& t);

protected:
    void Start() override;
    void Update() override;

private:
    Ref<Texture> texture_;
    float halfScreenHeight = 0;
    Vector2 position;
};

/// Replaces the flat image on its object by a fabric, where the quality settings allow that.
class UIDrapFabricSwitch : public Component
{
public:
    inline static bool uiFabricEnabled = false;  // read when it starts

    Ref<GameObject> fabricPrefab;
    bool useFabric = true;

    static void Describe(TypeBuilder<UIDrapFabricSwitch>& t);

protected:
    void Start() override;
    void OnDestroy() override;

private:
    void HandOverTexture();
    void BuildFabric();

    Ref<Image> image;
    Ref<GameObject> fabric;  // a copy of the image brings its own
};

}
