#include "resources/pack/crowd_source.h"

#include "core/binary.h"
#include "host/object/describe.h"

namespace Draxen::Pack
{

std::string CrowdSource::Bake() const
{
    constexpr int BlockSize = 4, TextureSize = 1, TexelBytes = 8;

    BinaryWriter file;
    file.Write(static_cast<int>(clips.size()));
    for (int firstFrame = 0; const CrowdClipSource& clip : clips) {
        file.WriteString(clip.name);
        for (const int value : {firstFrame, /*texture*/ 0, clip.frames, clip.fps}) file.Write(value);
        file.Write(false);  // no root motion
        for (const int value : {clip.wrapMode, /*unused*/ 0}) file.Write(value);
        firstFrame += clip.frames;
    }
    file.Write(false);  // no extra bones
    for (const int value : {/*textures*/ 1, BlockSize, BlockSize, TextureSize, TextureSize, TexelBytes}) file.Write(value);
    return file.bytes + std::string(TexelBytes, '\0');
}

void CrowdClipSource::Describe(TypeBuilder<CrowdClipSource>& t)
{
    t.Name("Draxen.Pack.CrowdClipSource");
    t.Saved("name", &CrowdClipSource::name);
    t.Saved("frames", &CrowdClipSource::frames);
    t.Saved("fps", &CrowdClipSource::fps);
    t.Saved("wrapMode", &CrowdClipSource::wrapMode);
}

void CrowdSource::Describe(TypeBuilder<CrowdSource>& t)
{
    t.Name("Draxen.Pack.CrowdSource");
    t.Saved("clips", &CrowdSource::clips);
}

static const Registered<CrowdClipSource, CrowdSource> registered;

}
