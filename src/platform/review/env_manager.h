#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Asks the platform to review texts and pictures.
class EnvManager : public DZ::Core::BaseManager
{
public:
    void InitSdk(std::string_view gameId, std::string_view secretKey) {}  // of the review service, once

    static void Describe(TypeBuilder<EnvManager>& t);
};

}
