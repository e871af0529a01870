#pragma once

#include "character/mesh2d/tessik_pack_player.h"

namespace TessikPackModule
{

/// A stretch of one of the pack's animations.
struct TessikCompositeClip {
    std::string name;
    int start_frame = 0, end_frame = 0;
};

/// Plays a named sequence of stretches as one animation. A composite without entries counts as unknown.
class TessikCompositePlayer
{
public:
    NameMap<std::vector<TessikCompositeClip>> composite_clips;

    const std::string& active_name() const { return activeName; }
    size_t active_idx() const { return activeEntry; }

    bool hasCompositeName(const std::string& name) const { return !EntriesOf(name).empty(); }
    /// Starts at the first entry; the active composite only with `force`.
    void setActiveName(const std::string& name, bool force, TessikPackPlayer& player);
    void setupForSubClip(TessikPackPlayer& player, size_t entry) const;
    void update(float frames, TessikPackPlayer& player, bool loop);

private:
    std::span<const TessikCompositeClip> EntriesOf(const std::string& name) const;

    std::string activeName;
    size_t activeEntry = 0;
};

}
