#pragma once

#include "core/names.h"
#include "host/object/ref.h"

namespace Draxen
{

/// Frames a second in place of those that the scripts have set in `Application::targetFrameRate`, for as long as somebody
/// asks. The last one counts.
class FrameRate
{
public:
    static void Ask(const Ref<Referable>& asker, int rate);
    static void Withdraw(const Ref<Referable>& asker);
};

}
