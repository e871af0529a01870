#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Loads and plays cutscenes.
class CutsceneManager : public DZ::Core::BaseManager
{
public:
    bool IsControlCamera() const { return false; }  // TODO(cutscene): while any cutscene holds the camera

    static void Describe(TypeBuilder<CutsceneManager>& t);
};

}
