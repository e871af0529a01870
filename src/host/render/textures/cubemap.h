#pragma once

#include "host/render/textures/texture.h"

namespace host
{

/// The surroundings of a point, from content. Its size is known here; the picture itself is the device's business.
class Cubemap : public Texture, public BlobAsset
{
public:
    int width() const override { return size; }  // of each of the six sides
    int height() const override { return size; }
    void SetBlob(Blob panorama) override;

    static void Describe(TypeBuilder<Cubemap>& t);

private:
    int size = 0;
};

}
