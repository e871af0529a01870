#pragma once

#include "host/object/data_asset.h"
#include "render/environment/culling/two_d_tree_culler.h"
#include "render/environment/grass/grass_info.h"

namespace Gazon
{

using GrassNode = TwoDTreeCullerNode<GrassInfoRef>;

/// The grass of an area: its types, and a file with all tufts followed by their culling tree.
class GrassManagerData : public DataAsset
{
public:
    inline static Ref<GrassManagerData> active;

    std::string optionalGrassesBinaryPath;
    Ref<TextAsset> grassesBinary;  // serves where there is no resources manager
    std::vector<GrassRenderInfo> grassRenderInfos;
    int grassesCount = 0;  // tufts in the file
    int cullerSize = 0;    // bytes of the tree

    std::vector<GrassInfo> grasses;
    TwoDTreeCuller<GrassInfoRef> culler;

    void Load();  // a missing or damaged file is logged, and leaves the data unloaded
    void Unload();
    bool isLoaded() const;
    void SetActive() { active = this; }

    /// Whether dense grass of the active data grows within the radius.
    bool IsPositionInCullerBound(Vector3 position, float Radius) const;

    // ---- Authoring
    void AddGrassRenderInfo(const GrassRenderInfo& inri, int& renderInfoIndex);  // an equal type is reused
    void AddGrassInfo(const Matrix4& mat, int ri, const Vector4& variant);
    void RemoveGrassesByRatio(float ratio);  // about that part stays
    void BuildCuller();
    std::string Pack();  // builds the tree, sets both sizes and returns the file

    static void Describe(TypeBuilder<GrassManagerData>& t);

private:
    void Parse(std::string_view file);
    void ListReferences();
    void Clear();

    std::vector<GrassInfoRef> references;  // the tree's elements
};

}
