#pragma once

#include "core/names.h"
#include "host/object/callback.h"
#include "host/object/data_asset.h"
#include "host/scene/routine.h"

#include <optional>
#include <vector>

namespace Draxen::Utility
{

/// Variants of shaders to compile before they are needed: one in each frame, or as many as fit into some time.
class ShaderVariantsCollectionAsset : public DataAsset
{
public:
    using Progress = Callback<void(bool success, float progress)>;  // 0 to 1

    struct VariantData {
        int passType = 0;
        std::vector<std::string> keywords;
        int costLevel = 0;

        static void Describe(TypeBuilder<VariantData>& t);
    };
    struct ShaderVariantsModel {
        std::string name;  // of the shader
        std::vector<VariantData> variants;

        static void Describe(TypeBuilder<ShaderVariantsModel>& t);
    };

    // ---- The asset at a path, which stays loaded. Without it they report failure, or return 0.
    static Routine WarmUp(std::string path, Progress callback);
    static int GetTotalShaderNum(std::string_view path);
    static int SyncWarmUpWithProgress(std::string_view path, float limitTime, int progressIdx);
    static bool SetPatchWarmLevelLimit(std::string_view path, int limit);

    Routine WarmUp(Progress callback);
    /// The most expensive first, for about so many seconds. Returns where to go on, the last index once it is through, and 0
    /// when there was nothing to do. Throws `std::out_of_range` for a negative index.
    int SyncWarmUpWithPergressIndex(float limitTime, int progressIdx);
    void SyncWarmUp(float limitTime);
    int GetTotalShaderVariantCount();  // of the shaders that exist

    std::vector<ShaderVariantsModel> shaders;
    bool warmedUpDone = false;
    int patchWarmLevelLimit = 500;  // of a batch; a variant costs its level and one

    static void Describe(TypeBuilder<ShaderVariantsCollectionAsset>& t);

private:
    struct ShaderVariantData : VariantData {
        std::string shaderName;
    };

    const std::vector<ShaderVariantData>& PrepareWarmShaderList();

    std::optional<std::vector<ShaderVariantData>> sortedVariants;
};

}
