/*
 * Turns the play times of a pack's clips into flat buffers of positions, texture coordinates and
 * colours. A switch of animation rewinds the new clip and sets `active` and `previous`; while
 * these differ, both clips run and their positions are mixed. `stepTime` only moves the times and
 * the fade, so `syncRenderData` has to follow it before the buffers show the new moment. Clips are
 * looked up by name on each use, since one may have been removed from the loader meanwhile.
 */
#include "character/mesh2d/tessik_pack_player.h"

#include "host/maths/mathx.h"

namespace TessikPackModule
{

// Fraction 0 gives `first` and 1 gives `second`: from 10 to 20 at 0.25 it is 5 + 7.5 = 12.5.
static float Mix(float first, float second, float fraction)
{
    return second * fraction + (1 - fraction) * first;
}

// `i` counts single coordinates, not vertices: x of vertex 3 is at 6 and its y at 7.
static float CoordinateAt(const TessikPackSampleData& sample, size_t i)
{
    return Mix(sample.first.points[i], sample.second.points[i], sample.sampleFraction);
}

TessikPackPlayer::TessikPackPlayer(std::shared_ptr<TessikPackLoader> pack) : loader(std::move(pack))
{
    for (const auto& [name, clip] : loader->animClipMap()) runTimeMap[name] = static_cast<float>(clip.startTime());
    active = previous = loader->GetFirstAnimClipName();

    const size_t vertexCount = loader->mesh().vertexCount();
    // Both ends of a range are included, so a mesh without vertices gets {0, -1}, which the loop
    // in `WritePoints` skips.
    mesh_ranges = {{0, static_cast<int>(vertexCount) - 1}};
    points.resize(3 * vertexCount);
    uvs = loader->mesh().uvs;
    uvs.resize(2 * vertexCount);
    // Opaque white, which stays until a clip brings colours for the whole mesh.
    colors.resize(4 * vertexCount, 255);
}

// Checks both the time and the clip before it changes anything, so callers can leave the current
// animation running when it returns false.
bool TessikPackPlayer::Rewind(const std::string& name)
{
    const auto time = runTimeMap.find(name);
    const TessikPackAnimClip* clip = loader->animClipMap().Find(name);
    if (time == runTimeMap.end() || !clip) return false;
    time->second = static_cast<float>(clip->startTime());
    return true;
}

bool TessikPackPlayer::setActiveAnimation(const std::string& name)
{
    if (!Rewind(name)) return false;
    active = previous = name;
    return true;
}

void TessikPackPlayer::blendToAnimation(const std::string& name, float blendDelta)
{
    // A fade to the active clip would restart it, hence the early return. When a fade is still
    // under way, its older clip is dropped and the newer one becomes the one to fade from.
    if (name == active || !Rewind(name)) return;
    previous = active;
    active = name;
    blendFactor = 0;
    blendStep = blendDelta;
}

void TessikPackPlayer::setRunTime(float time, const std::string& name)
{
    const auto entry = runTimeMap.find(resolveAnimName(name));
    if (entry == runTimeMap.end()) return;
    if (const TessikPackAnimClip* clip = loader->animClipMap().Find(entry->first))
        entry->second = clip->correctTime(time, isLooping);
}

float TessikPackPlayer::getRunTime(const std::string& name) const
{
    const auto entry = runTimeMap.find(resolveAnimName(name));
    return entry == runTimeMap.end() ? 0 : entry->second;
}

void TessikPackPlayer::stepTime(float frames)
{
    setRunTime(getRunTime() + frames);
    // The clip being left keeps moving too, so it doesn't freeze during the fade. The fade itself
    // grows even when `frames` is 0; with a step of 0.25 it is complete after four calls.
    if (previous != active) setRunTime(getRunTime(previous) + frames, previous);
    blendFactor = std::min(blendFactor + blendStep, 1.0f);
}

std::optional<TessikPackSampleData> TessikPackPlayer::Sample(const std::string& name) const
{
    const TessikPackAnimClip* clip = loader->animClipMap().Find(name);
    if (!clip || clip->IsEmpty()) return std::nullopt;
    return clip->sampleTime(getRunTime(name));
}

bool TessikPackPlayer::HasAllPoints(const TessikPackSampleData& sample) const
{
    // The smaller of the two key frames counts, because `CoordinateAt` reads both without a check
    // of its own.
    return std::min(sample.first.points.size(), sample.second.points.size()) >= 2 * loader->mesh().vertexCount();
}

// Writes x and y only, so z keeps the 0 it was created with. Vertices outside `mesh_ranges` keep
// their last position. The ranges must lie within the mesh, as nothing is checked here.
template <class Coordinate>
void TessikPackPlayer::WritePoints(Coordinate coordinate)
{
    for (const auto [first, last] : mesh_ranges) {
        for (int vertex = first; vertex <= last; ++vertex) {
            const auto v = static_cast<size_t>(vertex);
            points[3 * v] = coordinate(2 * v);
            points[3 * v + 1] = coordinate(2 * v + 1);
        }
    }
}

void TessikPackPlayer::WriteColors(const TessikPackSampleData& sample)
{
    const std::span<const int> first = sample.first.colors, second = sample.second.colors;
    // A clip without a full set of colours leaves those written before.
    if (first.size() != colors.size() || second.size() != colors.size()) return;
    for (size_t i = 0; i < colors.size(); ++i) {
        const float mixed = Mix(static_cast<float>(first[i]), static_cast<float>(second[i]), sample.sampleFraction);
        colors[i] = static_cast<uint8_t>(Mathx::ToInt(mixed));
    }
}

void TessikPackPlayer::syncRenderData()
{
    const auto shown = Sample(active);
    if (!shown) return;
    const auto fading = previous == active ? std::nullopt : Sample(previous);  // nor is there one whose clip was removed
    // Without a second clip the active one is shown at full weight, whatever `blendFactor` says.
    // In a fade, 10 in the old clip and 20 in the new one give 13 at a factor of 0.3.
    if (!fading) {
        if (HasAllPoints(*shown)) WritePoints([&](size_t i) { return CoordinateAt(*shown, i); });
    } else if (HasAllPoints(*shown) && HasAllPoints(*fading)) {
        WritePoints([&](size_t i) { return Mix(CoordinateAt(*fading, i), CoordinateAt(*shown, i), blendFactor); });
    }
    // Colours and texture coordinates come from the active clip alone, even during a fade. The
    // coordinates are those of the first key frame, unmixed.
    WriteColors(*shown);
    if (shown->first.uvs.size() == uvs.size()) uvs = shown->first.uvs;
}

}
