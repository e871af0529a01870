#pragma once

#include "app/base_manager.h"

namespace Draxen::Quality
{

/// Applies the quality levels that the scripts choose.
class QualityManager : public DZ::Core::BaseManager
{
public:
    std::vector<const Type*> GetDeps() override;

    bool IsEmulator() const;

    static void Describe(TypeBuilder<QualityManager>& t);
};

}
