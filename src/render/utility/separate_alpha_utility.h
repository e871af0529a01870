#pragma once

#include "core/names.h"
#include "host/object/object.h"

#include <map>
#include <string>

namespace Draxen::GraphicUtility
{

/// Has the materials of a model in the interface draw their coverage apart from their colours.
class SeparateAlphaUtility
{
public:
    /// The blend state of a material before a switch. The caller keeps it to switch back.
    struct MaterialBlendInfo {
        static constexpr int Missing = -1;  // the material lacks the property

        bool useTmpPropName = false;  // the shader keeps its state in the "_tmp" properties
        bool sameRGBABlend = false;   // nothing was changed, so nothing is restored
        int blendOpColor = 0, blendOpAlpha = 0;
        int blendSrcColor = 0, blendDstColor = 0;
        int blendSrcAlpha = 0, blendDstAlpha = 0;

        MaterialBlendInfo() = default;
        MaterialBlendInfo(const Material& mat, bool sameRGBABlend, bool safeMode, bool useTmpPropName);
        void ApplyToMaterial(Material& mat) const;

        static bool CheckMaterialHasSameRGBABlend(const Material& mat);
        static bool CheckMaterialHasBlendProps(const Material& mat);
        static bool CheckMaterialHasTmpBlendProps(const Material& mat);
    };

    /// The shader's name for each material that lacked the blend properties.
    inline static std::map<std::string, std::string> materialErrorRecord;

    static Ref<Material> geometryReplaceMaterial();  // null while the shader is missing
    /// Gives `mat` itself where it is transparent, else a new material that the caller owns.
    static void SetSeparateAlphaMat(Material* mat, Ref<Material>& separateAlphaMat);

    static MaterialBlendInfo ChangeToSeparateAlphaMode(Material& mat);
    static MaterialBlendInfo ChangeToSeparateAlphaMode2(Material& mat, const Renderer* renderer);
    static MaterialBlendInfo ChangeAlphaBlendToOffScreenMode(Material& mat, const Renderer* renderer);
    static MaterialBlendInfo ChangeToOneSrcAlpha(Material& mat);
    static MaterialBlendInfo ChangeToDefault(Material& mat);
    static void RestoreFromSeparateAlphaMode(Material& mat, const MaterialBlendInfo& blendInfo)
    {
        blendInfo.ApplyToMaterial(mat);
    }

    static void Clear();
    static void ResetMaterialErrorRecords() { materialErrorRecord.clear(); }

private:
    inline static Ref<Material> geometryReplaceMaterial_;
};

}
