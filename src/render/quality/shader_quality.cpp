/*
 * Condenses the full quality settings into five shader levels, in an object that scripts can also
 * build, read and compare. The constructor from the settings converts the enums to int and passes
 * them to the constructor with five numbers, so both paths fill the same fields. EqualQuality then
 * tells whether two such snapshots differ.
 */
#include "render/quality/shader_quality.h"

#include "core/text.h"
#include "host/object/describe.h"
#include "render/quality/custom_detail_quality.h"

namespace Draxen::Quality
{

// Copies the numbers and keeps no link to the settings, so a later change there needs a new
// object.
ShaderQuality::ShaderQuality(const CustomDetailQuality& quality)
    : ShaderQuality(int(quality.effect.effectMatQuality), int(quality.sceneMat.grassMatQuality),
                    int(quality.sceneMat.sceneMatQuality), int(quality.charMat.characterMatQuality),
                    int(quality.postProcess.postFXMatQuality))
{}

// Five ints in a row: a swapped pair compiles, so callers must keep the order effect, grass,
// scene, character, post-processing.
ShaderQuality::ShaderQuality(int effect, int grass, int scene, int character, int postFX)
    : effectMatQuality(effect), grassMatQuality(grass), sceneMatQuality(scene), characterMatQuality(character),
      postFXMatQuality(postFX)
{}

bool ShaderQuality::EqualQuality(const ShaderQuality* other) const
{
    // The null test comes first and stops the chain before anything is read through the pointer.
    return other && effectMatQuality == other->effectMatQuality && grassMatQuality == other->grassMatQuality &&
           sceneMatQuality == other->sceneMatQuality && characterMatQuality == other->characterMatQuality &&
           postFXMatQuality == other->postFXMatQuality;
}

std::string ShaderQuality::ToString() const
{
    return Format("ShaderQuality effect {0} grass {1} scene {2} char {3} fx {4}", effectMatQuality, grassMatQuality,
                  sceneMatQuality, characterMatQuality, postFXMatQuality);
}

void ShaderQuality::Describe(TypeBuilder<ShaderQuality>& t)
{
    t.Name("Draxen.Quality.ShaderQuality").Base<Shared>();
    t.Constructor<>();
    // Scripts pass these by position, in the same order as the C++ constructor.
    t.Constructor<int, int, int, int, int>();
    t.Field("effectMatQuality", &ShaderQuality::effectMatQuality);
    t.Field("grassMatQuality", &ShaderQuality::grassMatQuality);
    t.Field("sceneMatQuality", &ShaderQuality::sceneMatQuality);
    t.Field("characterMatQuality", &ShaderQuality::characterMatQuality);
    t.Field("postFXMatQuality", &ShaderQuality::postFXMatQuality);
    t.Method("EqualQuality", &ShaderQuality::EqualQuality);
    t.Method("ToString", &ShaderQuality::ToString);
}

static const Registered<ShaderQuality> registered;

}
