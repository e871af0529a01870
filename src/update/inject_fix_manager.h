#pragma once

#include "core/names.h"

#include <optional>
#include <string>
#include <vector>

namespace Draxen::Update
{

/// Hands the patches of the client's own code that an update brought to `CodePatches`.
class InjectFixManager
{
public:
    /// The content of the version file: "branch|version|build", then a file name in each line.
    struct PatchList {
        std::string branch_name, version, build_number;
        std::vector<std::string> patchs;
    };

    /// Only patches of a version above the application's load. `useBinaryVersion` counts its binary patch in.
    static void LoadBytesPatch(bool useBinaryVersion = true);
    static std::optional<PatchList> GetBytesPatchVersion(const std::string& versionFilePath);  // none for another branch
    static void LoadBytesPatchInternal(const std::vector<std::string>& patchs);
};

}
