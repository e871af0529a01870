#pragma once

#include "ui/hud/plates/alpha_table.h"
#include "ui/hud/plates/interaction/interaction_info.h"
#include "ui/hud/plates/interaction/interaction_part.h"

#include <span>

namespace Draxen::TopLogos
{

/// One interaction that the player can touch.
struct InteractiveItem {
    int id = 0;
    Ref<Transform> root, mask;  // the mask lies over a locked one
    Ref<HeadTextMesh> icon, text;
    Ref<Collider> collider;
    AlphaIndex alphaIndex;

    void Refresh(const InteractionInfo& entry);
};

/// The one to three items that a plate shows while the player faces it from close by. Each count has its own template.
class InteractiveNode : public InteractionPart
{
public:
    NodeClip toNearClip, fromNearClip, hideClip;

    static Held<InteractiveNode> Get(int itemCount);  // null when the template is missing
    void Unload();

    void SetTotalAlphaIndex(int totalIndex);
    void Refresh(std::span<const InteractionInfo> entries);  // with the first ones on offer
    void UpdateInteractiveNameVisible() const;
    void SetEnableCollider(bool enable) const;
    const InteractiveItem* ItemOf(const GameObject& touched) const;

private:
    bool Load(int count);

    std::vector<InteractiveItem> items;
};

}
