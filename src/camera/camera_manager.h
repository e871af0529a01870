#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Owns the world camera and the view that drives it.
class CameraManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<CameraManager>& t);
};

}
