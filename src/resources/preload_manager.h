#pragma once

#include "core/singleton.h"

namespace Draxen::Manager
{

/// Has templates ready before they are needed.
class PreloadManager : public Utility::TSingleton<PreloadManager>
{};

}
