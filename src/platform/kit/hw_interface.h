#pragma once

#include "core/names.h"

#include <string_view>

namespace Draxen::SDK
{

/// The bridge to the Huawei app store, which reports how an update through the store went.
class HWInterface
{
public:
    static void OnHWMessage(std::string_view method, std::string_view param);
    static void SubmitUpdateResult(int result) {}
};

}
