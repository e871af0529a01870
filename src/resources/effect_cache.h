#pragma once

#include "core/singleton.h"

namespace Draxen::Load
{

/// Keeps effects for their next use.
class EffectCache : public Utility::TSingleton<EffectCache>
{
public:
    int Count() const { return 0; }
    int MaxCount() const { return 0; }
};

}
