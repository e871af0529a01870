#pragma once

#include "core/names.h"

#include <string>

namespace Draxen::Update
{

/// What scripts may know and do about versions and packages.
class VersionInterface
{
public:
    static std::string GetBranchName();

    static void Describe(TypeBuilder<VersionInterface>& t);
};

}
