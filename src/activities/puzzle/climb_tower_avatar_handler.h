#pragma once

#include "app/base_manager.h"

#include <optional>

namespace Draxen::GUIs
{

class UIAvatar;

/// Tells which level of a tower, shown by an avatar of the interface, has been tapped. The levels are bones of its model.
class ClimbTowerAvatarHandler : public Shared
{
public:
    void Init(UIAvatar* avatar);
    void Destroy() { uiAvatar = nullptr; }

    void SetLevelNodesLayer(std::string_view levelRootName) const;  // makes that bone and its children tappable
    Ref<Transform> GetLevelNode(std::string_view nodeName) const;
    std::optional<std::string> PickNode(float posX, float posY) const;  // the name of the nearest

    static void Describe(TypeBuilder<ClimbTowerAvatarHandler>& t);

private:
    Ref<UIAvatar> uiAvatar;
};

/// Templates may carry it; it does nothing.
class MouthAniHandler : public DZ::Core::DZBehaviour
{
public:
    static void Describe(TypeBuilder<MouthAniHandler>& t);
};

}
