#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Remembers whether the server wants shader binaries, which only another platform has.
class IphoneShaderBinaryManager : public DZ::Core::BaseManager
{
public:
    static constexpr char ENABLE_IPHONE_SHADER_BINARY_KEY[] = "ENABLE_IPHONE_SHADER_BINARY_KEY";

    static bool isEnable();
    void EnableIphoneShaderBinary(bool enabled);

    static void Describe(TypeBuilder<IphoneShaderBinaryManager>& t);
};

}
