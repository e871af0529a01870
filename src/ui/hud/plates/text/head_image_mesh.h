#pragma once

#include "app/base_manager.h"

namespace Draxen::TopLogos
{

/// Draws one sprite of a head text that lies outside the shared image texture. While disabled it draws nothing.
class HeadImageMesh : public DZ::Core::DZBehaviour
{
public:
    ~HeadImageMesh() override;
    Mesh& mesh();
    void SetMaterial(Material* material);
    void SetSortingOrder(int order);

    /// Gives the object a mesh filter and a renderer that takes no part in lighting, unless it has them.
    static Ref<MeshRenderer> EnsureUnlitRenderer(GameObject& object);

    static void Describe(TypeBuilder<HeadImageMesh>& t);

protected:
    void OnAttached() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    Ref<Mesh> mesh_;
    Ref<MeshRenderer> meshRenderer;
    Ref<MeshFilter> meshFilter;
};

}
