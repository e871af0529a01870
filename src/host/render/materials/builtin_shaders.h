/*
 * Declares one constant text pointer for the files that include it.
 */
#pragma once

namespace host
{

extern const char* const BuiltinShaders;

}
