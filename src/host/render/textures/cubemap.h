#pragma once

#include "host/render/textures/texture.h"

namespace host
{

/// The surroundings of a point, from content. A device gets them as a panorama: all directions sideways, from below to above.
class Cubemap : public Texture, public BlobAsset
{
public:
    int width() const override { return size; }  // of each of the six sides
    int height() const override { return size; }
    void SetBlob(Blob panorama) override;
    const PixelImage* Pixels() const override;

    static void Describe(TypeBuilder<Cubemap>& t);

private:
    int size = 0;
    mutable Blob file;  // not yet decoded
    mutable PixelImage image;
};

}
