#pragma once

#include "character/mesh2d/tessik_pack_loader.h"
#include "host/object/name_map.h"

#include <memory>

namespace TessikPackModule
{

/// Keeps a play time for each animation of a pack, cross-fades between two and writes the mesh of the moment into its buffers.
class TessikPackPlayer
{
public:
    /// Starts on the pack's first clip.
    explicit TessikPackPlayer(std::shared_ptr<TessikPackLoader> loader);

    bool isLooping = true;
    std::vector<IndexRange> mesh_ranges;  // the vertices whose positions are written

    TessikPackLoader& data() const { return *loader; }
    const std::string& activeAnimationName() const { return active; }
    float animBlendFactor() const { return blendFactor; }  // the weight of the active animation in a cross-fade

    /// Shows the animation from its start and ends a cross-fade. Returns false for an unknown name.
    bool setActiveAnimation(const std::string& name);
    /// The fade advances by `blendDelta` with each step, however long that is. Ignores the active name and unknown ones.
    void blendToAnimation(const std::string& name, float blendDelta);

    // An empty name means the active animation.
    void setRunTime(float time, const std::string& name = {});  // wrapped or clamped into the clip
    float getRunTime(const std::string& name = {}) const;       // 0 for an unknown name

    void stepTime(float frames);
    /// Leaves the buffers as they are while a playing clip is empty or removed.
    void syncRenderData();

    std::span<const float> render_points() const { return points; }    // x, y, z of each vertex
    std::span<const float> render_uvs() const { return uvs; }          // u, v
    std::span<const uint8_t> render_colors() const { return colors; }  // red, green, blue, alpha

private:
    friend class TessikPackLoader;  // split clips bring and take their play times

    const std::string& resolveAnimName(const std::string& name) const { return name.empty() ? active : name; }
    bool Rewind(const std::string& name);
    std::optional<TessikPackSampleData> Sample(const std::string& name) const;
    bool HasAllPoints(const TessikPackSampleData& sample) const;
    template <class Coordinate>
    void WritePoints(Coordinate coordinate);
    void WriteColors(const TessikPackSampleData& sample);

    std::shared_ptr<TessikPackLoader> loader;
    NameMap<float> runTimeMap;
    std::string active, previous;  // they differ during a cross-fade, and after it until the next switch
    float blendFactor = 0, blendStep = 0;
    std::vector<float> points, uvs;
    std::vector<uint8_t> colors;
};

}
