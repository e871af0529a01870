#pragma once

#include "core/singleton.h"

namespace Draxen::Load
{

/// Keeps copies of templates for their next use.
class InstanceCache : public Utility::TSingleton<InstanceCache>
{};

}
