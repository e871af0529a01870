#pragma once

#include "app/base_manager.h"

namespace Draxen
{

/// Shows damage numbers.
class DamageNumberManager : public DZ::Core::BaseManager
{
public:
    void ClearAllAssets() {}  // TODO(ui/hud): release the numbers' assets

    static void Describe(TypeBuilder<DamageNumberManager>& t);
};

}
