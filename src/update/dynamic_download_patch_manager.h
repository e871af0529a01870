#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Downloads the patches that are wanted during play.
class DynamicDownloadPatchManager : public DZ::Core::BaseManager
{
public:
    std::vector<const Type*> GetDeps() override;

    static void Describe(TypeBuilder<DynamicDownloadPatchManager>& t);
};

}
