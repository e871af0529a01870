/*
 * Ties the fields of the cloud authoring types to the names under which they are saved, and
 * registers the types. There is no other logic here: the data passes through these descriptions
 * when it is loaded. A new field needs its own line here to be saved.
 */
#include "render/environment/clouds/cloud_authoring.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen
{

void CloudMeshMarker::Describe(TypeBuilder<CloudMeshMarker>& t)
{
    t.Name("CloudMeshMarker").Base<Component>();
    t.Saved("order", &CloudMeshMarker::order);
    t.Saved("blurRadius", &CloudMeshMarker::blurRadius);
    t.Saved("coverage", &CloudMeshMarker::coverage);
    t.Saved("density", &CloudMeshMarker::density);
    t.Saved("direction", &CloudMeshMarker::direction);
    t.Saved("shadowCaster", &CloudMeshMarker::shadowCaster);
}

void VolumeGenerationConfig::TextureSize::Describe(TypeBuilder<TextureSize>& t)
{
    // The name carries the outer type, as the struct is nested in it.
    t.Name("VolumeGenerationConfig.TextureSize");
    t.Saved("x", &TextureSize::x);
    t.Saved("y", &TextureSize::y);
    t.Saved("z", &TextureSize::z);
}

// The texts are the keys of the saved data. A member may be renamed freely, but a changed key no
// longer matches assets that were saved with the old one.
void VolumeGenerationConfig::Describe(TypeBuilder<VolumeGenerationConfig>& t)
{
    t.Name("VolumeGenerationConfig").Base<DataAsset>();
    t.Saved("isDescMode", &VolumeGenerationConfig::isDescMode);
    t.Saved("boundedMaterial", &VolumeGenerationConfig::boundedMaterial);
    t.Saved("boundedPrefab", &VolumeGenerationConfig::boundedPrefab);
    t.Saved("detailTextureSize", &VolumeGenerationConfig::detailTextureSize);
    t.Saved("shapeTextureSize", &VolumeGenerationConfig::shapeTextureSize);
    t.Saved("detailTilingSize", &VolumeGenerationConfig::detailTilingSize);
    t.Saved("shapeTilingSize", &VolumeGenerationConfig::shapeTilingSize);
    t.Saved("useSceneLight", &VolumeGenerationConfig::useSceneLight);
    t.Saved("lightDirEuler", &VolumeGenerationConfig::lightDirEuler);
    t.Saved("translucency", &VolumeGenerationConfig::translucency);
    t.Saved("tiling", &VolumeGenerationConfig::tiling);
    t.Saved("procedural", &VolumeGenerationConfig::procedural);
    t.Saved("bakeMeshes", &VolumeGenerationConfig::bakeMeshes);
    // The spelling "procedual" is part of the key here and in the next line, so correcting it
    // would cut the link to saved values.
    t.Saved("procedualCoverage", &VolumeGenerationConfig::procedualCoverage);
    t.Saved("procedualVerticalCoverage", &VolumeGenerationConfig::procedualVerticalCoverage);
    t.Saved("translationOffset", &VolumeGenerationConfig::translationOffset);
}

// Registration happens when this object is constructed at program start, so nothing here calls the
// Describe methods directly.
static const Registered<CloudMeshMarker, VolumeGenerationConfig::TextureSize, VolumeGenerationConfig> registered;

}
