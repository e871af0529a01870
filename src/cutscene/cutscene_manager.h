#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Loads and plays cutscenes.
class CutsceneManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<CutsceneManager>& t);
};

}
