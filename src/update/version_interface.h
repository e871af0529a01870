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
    static void EnableBackgroundDownload(bool enable);  // only the platform's downloader can

    static void Describe(TypeBuilder<VersionInterface>& t);
};

}
