/*
 * Bakes clips, given as a swaying angle, into one binary file: the clips' headers, the sizes of
 * the bone texture, then its bytes. Bake goes through the clips once, writing headers and
 * gathering a pose for each frame, so a clip's first frame is the number of frames before it. The
 * Describe methods name the fields under which the sources are saved.
 */
#include "resources/pack/crowd_source.h"

#include "core/binary.h"
#include "host/maths/values.h"
#include "host/object/describe.h"
#include "host/render/textures/pixel_format.h"

namespace Draxen::Pack
{

/// The rows of the bone's matrix, as half floats.
static std::string Pose(float degrees)
{
    const Matrix4 pose = Matrix4::Placement({}, Quaternion::Euler({degrees, 0, degrees / 2}), Vector3::One);
    // Three rows of four halves make 24 bytes, or three texels of 8 bytes, for a frame. Bake's
    // sizes rest on this.
    BinaryWriter texels;
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 4; ++column) texels.Write(FloatToHalf(pose(row, column)));
    }
    return texels.bytes;
}

std::string CrowdSource::Bake() const
{
    constexpr int RowCount = 3, BoneCount = 1;

    BinaryWriter file;
    std::string poses;
    file.Write(static_cast<int>(clips.size()));
    for (int firstFrame = 0; const CrowdClipSource& clip : clips) {
        file.WriteString(clip.name);
        for (const int value : {firstFrame, /*texture*/ 0, clip.frames, clip.fps}) file.Write(value);
        file.Write(false);  // no root motion
        for (const int value : {clip.wrapMode, /*unused*/ 0}) file.Write(value);
        firstFrame += clip.frames;
        // The sine would be back at its start one frame after the last, so a looped clip shows no
        // pose twice in a row there.
        for (int frame = 0; frame < clip.frames; ++frame)
            poses += Pose(clip.sway * std::sin(2 * Mathx::Pi * static_cast<float>(frame) / static_cast<float>(clip.frames)));
    }
    file.Write(false);  // no extra bones
    // Clips of 30 and 20 frames give 1200 bytes, so 150 texels: 3 across and 50 down.
    const int size = static_cast<int>(poses.size()), texels = size / 8;
    for (const int value : {/*textures*/ 1, RowCount, BoneCount, RowCount, texels / RowCount, size}) file.Write(value);
    return file.bytes + poses;
}

void CrowdClipSource::Describe(TypeBuilder<CrowdClipSource>& t)
{
    t.Name("Draxen.Pack.CrowdClipSource");
    t.Saved("name", &CrowdClipSource::name);
    t.Saved("frames", &CrowdClipSource::frames);
    t.Saved("fps", &CrowdClipSource::fps);
    t.Saved("wrapMode", &CrowdClipSource::wrapMode);
    t.Saved("sway", &CrowdClipSource::sway);
}

void CrowdSource::Describe(TypeBuilder<CrowdSource>& t)
{
    t.Name("Draxen.Pack.CrowdSource");
    t.Saved("clips", &CrowdSource::clips);
}

static const Registered<CrowdClipSource, CrowdSource> registered;

}
