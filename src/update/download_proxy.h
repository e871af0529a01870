#pragma once

#include "core/singleton.h"

namespace Draxen::Update
{

/// Downloads the files of an update. Nothing is downloaded yet.
class DownloadProxy : public Utility::TSingleton<DownloadProxy>
{
public:
    void OnAppPause(bool pause) {}
};

}
