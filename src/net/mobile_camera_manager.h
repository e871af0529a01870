#pragma once

#include "app/base_manager.h"

namespace Draxen
{

/// Takes pictures with the phone's camera and album.
class MobileCameraManager : public DZ::Core::BaseMonoManager
{
public:
    void SetHorizontal(bool value) {}  // the camera turns by itself

    // The player's answers to a request for permission.
    void OpenCameraWithPermission() {}        // TODO(net): open the camera
    void OpenPhtonWithPermission() {}         // TODO(net): open the album
    void PickImageWithPermission() {}         // TODO(net): let the player pick a picture
    void SaveImageToAlbumWithPermission() {}  // TODO(net): save the waiting picture
    void OnDenyPhtonPermission() {}           // TODO(net): tell the scripts

    static void Describe(TypeBuilder<MobileCameraManager>& t);
};

}
