#pragma once

#include "app/base_manager.h"

namespace Draxen::TopLogos
{

/// Keeps name plates and bubbles above entities.
class TopLogoManager : public DZ::Core::BaseManager
{
public:
    void ClearAllAssets() {}  // TODO(ui/hud): release the name plates' assets

    static void Describe(TypeBuilder<TopLogoManager>& t);
};

}
