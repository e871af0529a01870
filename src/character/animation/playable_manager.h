#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Updates the animators of characters.
class PlayableManager : public DZ::Core::BaseManager
{
public:
    // Have the clips of a controller ready before it is used.
    void PreloadAnimatorCtrl(std::string_view ctrlPath) {}
    void RemovePreloadAnimatorCtrl(std::string_view ctrlPath) {}
    void PreloadCtrlSkills(std::string_view ctrlPath) {}
    void RemovePreloadCtrlSkills(std::string_view ctrlPath) {}
    void PreloadPubgAnim(bool isPubg) {}

    static void Describe(TypeBuilder<PlayableManager>& t);
};

}
