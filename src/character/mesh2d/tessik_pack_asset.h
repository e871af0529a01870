#pragma once

#include "character/mesh2d/tessik_composite_player.h"
#include "character/mesh2d/tessik_pack_meta_data.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

namespace Draxen
{

/// Holds a 2D mesh pack and, once a renderer has asked for it, its loader.
class TessikPackAsset : public Component
{
public:
    Ref<TextAsset> tessikPackBytes;
    bool load_multicore = true;

    // Optional companions that no file holds. Renderers skip the features whose companion is missing.
    NameMap<Vector2> anchor_points;  // by animation
    std::optional<TessikPackModule::TessikCompositePlayer> composite_player;
    std::optional<TessikPackModule::TessikPackMetaData> meta_data;

    /// Logs an error and returns null without a file; throws for a broken one.
    std::shared_ptr<TessikPackModule::TessikPackLoader> GetTessikPackLoader();
    bool HasNoValidAsset() const { return !tessikPackBytes; }
    bool GetIsDirty() const { return is_dirty; }
    void SetIsDirty(bool dirty) { is_dirty = dirty; }
    void ResetState();
    void LoadMetaData() {}

    static void Describe(TypeBuilder<TessikPackAsset>& t);

private:
    std::shared_ptr<TessikPackModule::TessikPackLoader> packData;
    bool is_dirty = false;  // no renderer has seen the loader yet
};

/// Holds a clip that is delivered apart from its pack.
class TessikPackSplitAnimAsset : public Component
{
public:
    Ref<TextAsset> tessikPackSplitAnimBytes;

    static void Describe(TypeBuilder<TessikPackSplitAnimAsset>& t);
};

}
