#pragma once

#include "core/names.h"
#include "host/maths/color.h"
#include "host/object/callback.h"
#include "host/render/materials/property_values.h"
#include "host/scene/component.h"

#include <vector>

namespace Draxen::Game
{
class EffectData;
}

namespace Draxen::Utility
{

/// Fades an effect in or out, and tells its owner when that is over. In material mode it scales the alpha of each renderer's
/// colour. In particle mode it sets "_VertexAlpha", and waits for the systems that are not faded to die out.
class EffectFade : public Component
{
public:
    using FadeFinishCallback = Callback<void(int generatorId, Game::EffectData* data)>;

    struct ParticleSystemAlphaTuple {
        Ref<ParticleSystem> ps;
        bool isFade = false;  // otherwise the system stops emitting when a fade-out begins, and its particles die out

        static void Describe(TypeBuilder<ParticleSystemAlphaTuple>& t);
    };

    // Each replaces the callback of the fade before it. These two fade out by `delay` and `duration`; if either is negative,
    // nothing fades and nothing is called.
    void Play(Callback<void()> onFinished);
    void Play(int generatorId, Game::EffectData* data, FadeFinishCallback callback);
    void Play(float from, float to, float duration, Callback<void()> onFinished);

    bool isFadingOut() const { return isPlaying && to < from; }
    bool CanFadeOut() const { return delay >= 0 && duration >= 0 && IsActiveAndEnabled(); }
    void ResetFade();  // stops where it is, without a callback

    void RefreshPSTuple();
    bool GetParticleSystemIsFade(const ParticleSystem* ps) const;

    std::vector<ParticleSystemAlphaTuple> psTuples;
    bool isParticle = false;
    float duration = 0, delay = 0;  // seconds

    static void Describe(TypeBuilder<EffectFade>& t);

protected:
    void Update() override;

private:
    struct MaterialColorTuple {
        Ref<Renderer> renderer;
        PropertyKey key;
        Color color;
    };

    void GetAllRenderer();
    void Sample();
    void OnShelved();

    std::vector<MaterialColorTuple> materialTuples;
    float maxLifeTime = 0;  // of the particles that are not faded

    bool isPlaying = false;
    float amount = 0, from = 0, to = 1;
    float progress = 0, growth = 0;        // from 0 to above 1, and by the second
    float delayTime = 0, delayGrowth = 0;  // from 1 to 0, likewise
    float lifeTime = 0;
    Callback<void()> onFinished;
};

}
