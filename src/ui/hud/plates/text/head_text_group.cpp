/*
 * Merges the running texts below a node into one mesh on a child object of that node. The
 * constructor takes the drawing over from the texts and the destructor gives it back. On each
 * update a group hashes the texts' change counts and placements, and rebuilds the whole mesh only
 * if the result differs from the last one. Vertices are relative to the node, so moving the node
 * itself causes no rebuild.
 */
#include "ui/hud/plates/text/head_text_group.h"

#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "render/owned_resources.h"
#include "ui/hud/plates/text/head_image_mesh.h"

#include <algorithm>
#include <bit>

namespace Draxen::TopLogos
{

HeadTextGroup::HeadTextGroup(Transform& root, const TextMeshList& list) : root(&root), texts(list)
{
    // Texts of equal order keep their sequence in the list. Each reference must be set here,
    // though texts may vanish later.
    std::ranges::stable_sort(texts, {}, [](const Ref<HeadTextMesh>& text) { return text->order; });
    SetOnAll(texts, &HeadTextMesh::SetGrouped, true);
    const Ref<GameObject> object = GameObject::Create("HeadTextGroup");
    object->layer = root.gameObject().layer;
    object->transform().SetParent(&root, false);
    renderer_ = HeadImageMesh::EnsureUnlitRenderer(*object);
    mesh = New<Mesh>();
    mesh->MarkDynamic();
    object->GetComponent<MeshFilter>()->sharedMesh = mesh;
    // The list holds a bare pointer, so the group must not be copied or moved.
    all.push_back(this);
}

HeadTextGroup::~HeadTextGroup()
{
    std::erase(all, this);
    SetOnAll(texts, &HeadTextMesh::SetGrouped, false);
    // The object may already have gone with its node; the mesh is destroyed separately in either
    // case.
    if (renderer_) DestroyNow(&renderer_->gameObject());
    DestroyOwned(mesh);
}

void HeadTextGroup::UpdateAll()
{
    for (HeadTextGroup* const group : all) group->Update();
}

void HeadTextGroup::SetVisible(bool visible)
{
    isVisible = visible;
    // An empty mesh keeps the renderer off even while the group is visible.
    if (renderer_) renderer_->SetEnabled(visible && mesh->vertexCount() > 0);
}

void HeadTextGroup::Update()
{
    // A hidden group leaves seenChanges alone, so what changed meanwhile is picked up by the first
    // update after it is shown.
    if (!isVisible || !renderer_) return;
    const uint64_t changes = SumOfChanges();
    // With no running text the sum is 0: a new group then builds nothing, and one whose last text
    // stops rebuilds once to an empty mesh.
    if (std::exchange(seenChanges, changes) != changes) Rebuild();
}

/// Another number when a text has changed, come or gone, or moved within the node.
uint64_t HeadTextGroup::SumOfChanges() const
{
    uint64_t sum = 0;
    // Rotating and multiplying make the result depend on order, so two texts that swap values
    // still change it.
    const auto add = [&sum](uint32_t bits) { sum = (std::rotl(sum, 29) ^ bits) * 0x9E3779B97F4A7C15; };
    const auto addAll = [&add](auto... numbers) { (add(std::bit_cast<uint32_t>(numbers)), ...); };
    for (const Ref<HeadTextMesh>& text : texts) {
        if (!text || !text->running()) continue;
        addAll(text->changes());
        for (const Transform* at = &text->transform(); at && at != root.Get(); at = at->parent()) {
            const Vector3 position = at->localPosition(), scale = at->localScale();
            const Quaternion rotation = at->localRotation();
            addAll(position.x, position.y, position.z, scale.x, scale.y, scale.z, rotation.x, rotation.y, rotation.z);
        }
    }
    return sum;
}

Matrix4 HeadTextGroup::PlaceOf(const HeadTextMesh& text) const
{
    Matrix4 place = Matrix4::Identity;
    // Each parent is multiplied from the left, so the text's own placement applies first and the
    // one just below the node last.
    for (const Transform* at = &text.transform(); at && at != root.Get(); at = at->parent())
        place = Matrix4::Placement(at->localPosition(), at->localRotation(), at->localScale()) * place;
    return place;
}

void HeadTextGroup::Rebuild()
{
    // This scratch record hides the list of groups of the same name. All groups share it, so it is
    // emptied before use.
    static HeadMeshInfo& all = *new HeadMeshInfo;
    all = {};
    for (const Ref<HeadTextMesh>& text : texts) {
        if (!text || !text->running()) continue;
        text->AddTo(all, PlaceOf(*text));
        const MeshRenderer& own = *text->gameObject().GetComponent<MeshRenderer>();
        // The last running text settles the material and sorting order of the whole mesh.
        renderer_->SetSharedMaterial(own.sharedMaterial().Get());
        renderer_->sortingOrder = own.sortingOrder;
    }
    all.UploadTo(*mesh, HeadMeshInfo::All);
    // The vertex count may have become zero or ceased to be, so the renderer's state is set again.
    SetVisible(isVisible);
}

}
