#pragma once

#include "ui/hud/plates/text/head_text_mesh.h"

namespace Draxen::TopLogos
{

/// Draws the texts below a node of a name plate as one mesh.
class HeadTextGroup
{
public:
    HeadTextGroup(Transform& root, const TextMeshList& texts);
    ~HeadTextGroup();  // they draw themselves again
    HeadTextGroup(const HeadTextGroup&) = delete;

    static void UpdateAll();  // after the texts
    Ref<MeshRenderer> renderer() const { return renderer_; }
    void SetVisible(bool visible);

private:
    void Update();
    uint64_t SumOfChanges() const;
    Matrix4 PlaceOf(const HeadTextMesh& text) const;
    void Rebuild();

    Ref<Transform> root;
    TextMeshList texts;  // the nearest last
    Ref<MeshRenderer> renderer_;
    Ref<Mesh> mesh;
    uint64_t seenChanges = 0;
    bool isVisible = true;
    inline static std::vector<HeadTextGroup*> all;
};

}
