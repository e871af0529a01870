#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Edits pictures before they are used.
class PicEditManager : public DZ::Core::BaseMonoManager
{
public:
    // The platform kit's answers.
    void OnOpenCameraCallback(const Json& json) {}  // TODO(net): pass on the picture that was taken
    void OnOpenAlbumCallback(const Json& json) {}   // TODO(net): pass on the chosen pictures
    void OnSaveAlbumCallback(const Json& json) {}   // TODO(net): report whether the picture was saved

    static void Describe(TypeBuilder<PicEditManager>& t);
};

}
