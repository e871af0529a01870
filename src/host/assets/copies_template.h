#pragma once

#include <string_view>

namespace host
{

/// An attribute for a component that copies the template in one of its saved fields when it wakes. No template may bring itself
/// along that way.
struct CopiesTemplate {
    std::string_view field;
};

}
