/*
 * Plays a composite by steering the player passed in: choosing one sets the player to its first
 * entry, and each update steps the player and moves to the next entry when the current stretch is
 * over. Only the composite's name and entry index live here; the play time stays in the player.
 */
#include "character/mesh2d/tessik_composite_player.h"

namespace TessikPackModule
{

std::span<const TessikCompositeClip> TessikCompositePlayer::EntriesOf(const std::string& name) const
{
    const auto found = composite_clips.find(name);
    if (found == composite_clips.end()) return {};
    return found->second;
}

void TessikCompositePlayer::setActiveName(const std::string& name, bool force, TessikPackPlayer& player)
{
    if (name == activeName && !force) return;
    activeName = name;
    activeEntry = 0;
    setupForSubClip(player, 0);
}

void TessikCompositePlayer::setupForSubClip(TessikPackPlayer& player, size_t entry) const
{
    const auto entries = EntriesOf(activeName);
    if (entry >= entries.size()) return;
    player.setActiveAnimation(entries[entry].name);
    player.setRunTime(static_cast<float>(entries[entry].start_frame));
}

void TessikCompositePlayer::update(float frames, TessikPackPlayer& player, bool loop)
{
    const auto entries = EntriesOf(activeName);
    if (activeEntry >= entries.size()) return;
    const auto end = static_cast<float>(entries[activeEntry].end_frame);
    const bool stopsAtEnd = !loop && activeEntry + 1 == entries.size();
    const float before = player.getRunTime();
    if (stopsAtEnd && before >= end) return;

    player.isLooping = !stopsAtEnd;  // the wrap shows that an animation is over before its entry's end
    player.stepTime(frames);
    const float after = player.getRunTime();
    // For a stretch from 10 to 20, reaching 21 or wrapping from 19 to a lower time ends it.
    // Overshoot is dropped, as the next entry begins at its own start.
    if (after >= before && after <= end) return;

    if (stopsAtEnd) {
        player.setRunTime(end);
    } else {
        // A single looping entry returns to itself, as (0 + 1) % 1 is 0.
        activeEntry = (activeEntry + 1) % entries.size();
        setupForSubClip(player, activeEntry);
    }
}

}
