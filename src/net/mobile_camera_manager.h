#pragma once

#include "app/base_manager.h"

namespace Draxen
{

/// Takes pictures with the phone's camera and album.
class MobileCameraManager : public DZ::Core::BaseMonoManager
{
public:
    void SetHorizontal(bool value) {}  // the camera turns by itself

    static void Describe(TypeBuilder<MobileCameraManager>& t);
};

}
