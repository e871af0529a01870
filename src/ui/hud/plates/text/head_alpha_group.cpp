/*
 * Passes a fade down a tree of groups to the texts registered with them. Each group multiplies its
 * own alpha by that of its parent group, so 0.4 below 0.5 shows at 0.2. Changes travel from
 * SetAlpha through UpdateAlpha into the child groups, and stop where a value stays the same.
 */
#include "ui/hud/plates/text/head_alpha_group.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "ui/hud/plates/text/head_text_mesh.h"

namespace Draxen::TopLogos
{

Ref<HeadAlphaGroup> HeadAlphaGroup::Above(const Transform& node)
{
    return node.parent() ? node.parent()->gameObject().InParents<HeadAlphaGroup>(true) : nullptr;
}

void HeadAlphaGroup::Awake()
{
    // Joins before inited is set, so the value goes out once, in the call to UpdateAlpha below.
    SetParentGroup(Above(transform()));
    inited = true;
    UpdateAlpha();
}

void HeadAlphaGroup::OnDestroy()
{
    // Cleared first, so the parent alpha's return to 1 isn't handed down from a dying group.
    inited = false;
    SetParentGroup(nullptr);
}

void HeadAlphaGroup::SetAlpha(float alpha)
{
    if (std::exchange(alpha_, alpha) != alpha) UpdateAlpha();
}

void HeadAlphaGroup::SetParentAlpha(float alpha)
{
    if (std::exchange(parentAlpha, alpha) != alpha) UpdateAlpha();
}

void HeadAlphaGroup::SetParentGroup(const Ref<HeadAlphaGroup>& group)
{
    if (group == parentGroup) return;
    if (parentGroup) std::erase(parentGroup->groupList, Ref(this));
    parentGroup = group;
    if (group) group->groupList.push_back(this);
    // A parent that isn't awake yet gives 1 here; its own Awake sends the real value later.
    SetParentAlpha(group ? group->finalAlpha : 1);
}

void HeadAlphaGroup::UpdateAlpha()
{
    if (!inited) return;
    finalAlpha = parentAlpha * alpha_;
    for (const Ref<HeadTextMesh>& mesh : textList) {
        if (mesh) mesh->SetGroupAlpha(finalAlpha);
    }
    for (const Ref<HeadAlphaGroup>& group : groupList) {
        if (group) group->SetParentAlpha(finalAlpha);
    }
}

void HeadAlphaGroup::RegisterTextMesh(HeadTextMesh& mesh)
{
    textList.push_back(&mesh);
    mesh.SetGroupAlpha(finalAlpha);
}

void HeadAlphaGroup::UnregisterTextMesh(HeadTextMesh& mesh)
{
    std::erase(textList, Ref(&mesh));
    mesh.SetGroupAlpha(1);
}

void HeadAlphaGroup::Describe(TypeBuilder<HeadAlphaGroup>& t)
{
    t.Name("Draxen.TopLogos.HeadAlphaGroup").Base<UiComponent>();
    t.SavedProperty<Access::None>("_alpha", &HeadAlphaGroup::alpha, &HeadAlphaGroup::SetAlpha);
}

static const Registered<HeadAlphaGroup> registered;

}
