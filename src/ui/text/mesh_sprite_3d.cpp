/*
 * Draws a sprite on a mesh of two triangles, tinted by its vertex colours. SetSprite puts the
 * sprite's texture on the renderer's material and rebuilds the mesh through PrepareMesh, which
 * ends in RefreshUV to pick the sprite's part of the texture. A sprite given before Awake is kept
 * until OnEnable shows it.
 */
#include "ui/text/mesh_sprite_3d.h"

#include "core/engine/game_object_ex.h"
#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/render/textures/sprite.h"
#include "render/property_id.h"

namespace Draxen
{

void MeshSprite3D::Awake()
{
    meshRenderer = ComponentEx::GetOrAddComponent<MeshRenderer>(*this);
}

void MeshSprite3D::OnEnable()
{
    PrepareMesh();
    SetSprite(sprite.Get());
}

void MeshSprite3D::OnDestroy()
{
    // PrepareMesh made the mesh for this component, which therefore has to destroy it.
    DestroyLater(mesh.Get());
}

void MeshSprite3D::SetSprite(Sprite* shown)
{
    if (!shown) return;
    if (!meshRenderer) {
        sprite = shown;  // for the first show
        return;
    }
    if (!meshRenderer->sharedMaterial()) return;
    sprite = shown;
    meshRenderer->material()->SetMainTexture(shown->texture.Get());
    PrepareMesh();
}

void MeshSprite3D::PrepareMesh()
{
    if (!mesh) mesh = New<Mesh>();
    ComponentEx::GetOrAddComponent<MeshFilter>(*this)->sharedMesh = mesh;
    const float x = width / 2, y = height / 2;
    const Color tint{isGrey ? 0 : color_.r, color_.g, color_.b, color_.a};
    // Upper left, upper right, lower left, lower right; RefreshUV lists its coordinates in the
    // same order, and both triangles below run clockwise.
    const Vector3 corners[] = {{-x, y, 0}, {x, y, 0}, {-x, -y, 0}, {x, -y, 0}};
    const Color colors[] = {tint, tint, tint, tint};
    const int triangles[] = {0, 1, 2, 3, 2, 1};
    mesh->SetVertices(corners);
    mesh->SetColors(colors);
    mesh->SetTriangles(triangles);
    if (meshRenderer && meshRenderer->sharedMaterial())
        meshRenderer->material()->SetColor("_FilterColor"_id, isGrey ? Color::White : Color::Clear);
    RefreshUV();
}

void MeshSprite3D::RefreshUV()
{
    if (!mesh || !sprite || !sprite->texture) return;
    const float across = static_cast<float>(sprite->texture->width()), up = static_cast<float>(sprite->texture->height());
    // Pixels become parts of the texture: a sprite 32 wide at 64 in a texture of 256 runs from
    // 0.25 to 0.375.
    const float left = sprite->rect.x / across, right = sprite->rect.xMax() / across;
    const float bottom = sprite->rect.y / up, top = sprite->rect.yMax() / up;
    const Vector2 picture[] = {{left, top}, {right, top}, {left, bottom}, {right, bottom}};
    // The second set spans the quad from 0 to 1 wherever the sprite lies in its texture.
    const Vector2 whole[] = {{0, 1}, {1, 1}, {0, 0}, {1, 0}};
    mesh->SetUvs(0, picture);
    mesh->SetUvs(1, whole);
}

void MeshSprite3D::Describe(TypeBuilder<MeshSprite3D>& t)
{
    t.Name("MeshSprite3D").Base<Component>();
    t.Alias("UGUISprite3D");
    t.Saved<Access::None>("color", &MeshSprite3D::color_);
    t.Saved("sprite", &MeshSprite3D::sprite);
    t.Saved<Access::None>("width", &MeshSprite3D::width);
    t.Saved<Access::None>("height", &MeshSprite3D::height);
    t.Saved<Access::None>("isGrey", &MeshSprite3D::isGrey);
    t.Saved<Access::None>("material", &MeshSprite3D::material);
    t.Method("SetSprite", &MeshSprite3D::SetSprite);
    t.Method("SetGray", &MeshSprite3D::SetGray);
}

static const Registered<MeshSprite3D> registered;

}
