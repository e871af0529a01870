#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Opens and closes the interface's panels and owns its canvases.
class UIManager : public DZ::Core::BaseManager
{
public:
    std::vector<const Type*> GetDeps() override;
    void CommonLateUpdate() override;

    // Both let go of a skill that is being held down.
    void OnPause(bool pause) {}
    void OnFocus(bool focus) {}

    void ClearUIAssets() {}

    static void Describe(TypeBuilder<UIManager>& t);
};

}
