#pragma once

#include "app/base_manager.h"

namespace Draxen
{

/// Takes pictures with the phone's camera and album.
class MobileCameraManager : public DZ::Core::BaseMonoManager
{
public:
    static void Describe(TypeBuilder<MobileCameraManager>& t);
};

}
