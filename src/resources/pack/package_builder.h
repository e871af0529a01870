#pragma once

#include <string>
#include <vector>

namespace Draxen::Pack
{

/// Packs the resources of one type into an application, that is the folder which the phone's installer gets.
class PackageBuilder
{
public:
    /// Each folder keeps its own name in the package: "bundles", "lua". Scripts are enciphered where the application has keys
    /// for them. Throws when something can't be read or written.
    static void Build(const std::string& resType, const std::string& applicationFolder, const std::vector<std::string>& folders);
};

}
