#pragma once

#include "host/object/json.h"

namespace host
{

/// Indented text for the files of desktop tools: plain ASCII with \u escapes, and real numbers with at most 15 digits that always
/// show a fraction or an exponent ("2.0", "1E-05").
std::string WriteAsciiJson(const Json& json);

}
