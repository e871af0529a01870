#pragma once

#include <cstdint>
#include <string_view>

namespace host
{

/// The id of a voxel scene, made from its name. Never 0.
int32_t SceneHash(std::string_view name);

/// The entry of the logic library `clientworld` that has this exact name; none when there is none.
void* FindEntry(const char* name);

}
