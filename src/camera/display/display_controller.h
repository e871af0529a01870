#pragma once

#include "app/base_manager.h"

namespace Draxen
{

/// The stage on which a character is shown outside the scene.
class DisplayController : public DZ::Core::DZBehaviour
{
public:
    void SetOffLineOnlineMode(bool online) {}  // TODO(camera/display): choose the mode
    void DestroyModel() {}                     // TODO(camera/display): destroy the shown character

    static void Describe(TypeBuilder<DisplayController>& t);
};

}
