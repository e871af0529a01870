#pragma once

#include "character/mesh2d/tessik_pack_asset.h"

namespace Draxen
{

/// Plays a pack, and after the updates of each frame gives the mesh filter beside it the mesh of the moment.
class TessikPackRenderer : public Component
{
public:
    Ref<TessikPackAsset> pack_asset;
    std::optional<TessikPackModule::TessikPackPlayer> pack_player;  // once the pack is loaded
    std::string active_animation_name;
    float local_time_scale = 60;  // frames of the animation per second
    bool should_loop = true, should_play = true;
    bool counter_clockwise = false;
    float region_offsets_z = 0.01f;  // between one connected region and the next

    bool use_anchor_pts = false;
    std::string anchor_pts_anim;  // empty: the active animation
    bool use_composite_clips = false;
    std::string composite_anim;
    bool use_skin_swap = false;
    std::string skin_swap;
    bool use_meta_data = false;

    void PlayAnimation(const std::string& animation);
    void setCompositeActiveClip(const std::string& composite);
    bool compositeClipActive() const { return use_composite_clips && composites(); }
    TessikPackModule::TessikCompositePlayer* composites() const;  // null when the asset has none

    /// The value replaces all four colour channels of the sub-mesh.
    void setAlphaRegionOverride(const std::string& subMesh, uint8_t alpha) { alpha_region_overrides.Set(subMesh, alpha); }
    void removeAlphaRegionOverride(const std::string& subMesh) { alpha_region_overrides.Remove(subMesh); }
    void clearAlphaRegionsOverride() { alpha_region_overrides.Clear(); }
    bool reloadSkinSwap();  // false without meta data

    void InitRenderer();
    void InitData();

    static void Describe(TypeBuilder<TessikPackRenderer>& t);

protected:
    void OnEnable() override;
    void Start() override { InitRenderer(); }
    void LateUpdate() override;
    void OnDestroy() override;

private:
    TessikPackModule::TessikPackMetaData* metaData() const;
    void doSwapMesh();
    void CreateRenderingData();
    void UpdateTime();
    void UpdateRenderingData();
    void CopyPlayerBuffers();
    void processRegionAlphaOverrides();
    void SpreadRegions();
    void ShiftToAnchor();
    void ChooseTriangles();

    OrderedMap<std::string, uint8_t> alpha_region_overrides;
    std::string prev_skin_swap;
    bool skin_swap_valid = false;
    std::vector<int> skin_swap_indices;

    Ref<MeshFilter> meshFilter;
    Ref<Mesh> mesh1, mesh2, active_mesh;  // filled in turn, so that the one being drawn is left alone
    bool swap_mesh = false;
    std::vector<Vector3> vertices, normals;
    std::vector<Vector4> tangents;
    std::vector<Color32> colors;
    std::vector<Vector2> uvs;
    std::vector<int> triangles;
};

}
