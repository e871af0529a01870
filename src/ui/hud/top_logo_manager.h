#pragma once

#include "app/base_manager.h"
#include "entities/names.h"

namespace Draxen::TopLogos
{

class TopLogo;

/// Keeps name plates and bubbles above entities.
class TopLogoManager : public DZ::Core::BaseManager
{
public:
    Ref<TopLogo> GetToplogoByEntityId(uint32_t entityId) const { return nullptr; }  // TODO(ui/hud): find its plate
    void ClearAllAssets() {}             // TODO(ui/hud): release the name plates' assets
    void OnSetHideToplogo(bool hide) {}  // TODO(ui/hud): hide or show all of them

    void SetInCutscene(bool inCutscene) {}    // TODO(ui/hud): plates go into their cutscene mode
    void SetEnableSceneDepth(bool enable) {}  // TODO(ui/hud): plates are hidden by the scene's depth only while there is one

    // TODO(ui/hud): hang the entity's plate on that node
    void UpdateTopLogoNode(uint32_t entityId, Transform* headNode, Entites::Entity* entity) {}

    static void Describe(TypeBuilder<TopLogoManager>& t);
};

}
