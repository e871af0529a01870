#pragma once

#include "core/singleton.h"

namespace Draxen::Update
{

/// Downloads the files of an update. Nothing is downloaded yet.
class DownloadProxy : public Utility::TSingleton<DownloadProxy>
{
public:
    void OnNotifyZentroProgress(std::string_view dataStr) {}  // TODO(update): pass it to the current request's runner
    void OnNotifyZentroFinish(std::string_view dataStr) {}    // TODO(update): likewise
    void OnAppPause(bool pause) {}
};

}
