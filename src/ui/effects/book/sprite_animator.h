#pragma once

#include "core/names.h"
#include "host/object/callback.h"
#include "host/scene/component.h"

namespace Draxen
{

struct SpriteAnimation {
    std::string name;
    float speed = 15;  // sprites a second
    std::vector<Ref<Sprite>> sprites;

    static void Describe(TypeBuilder<SpriteAnimation>& t);
};

/// Shows the sprites of a named animation one after another, on the image of its object.
class SpriteAnimator : public Component
{
public:
    std::vector<SpriteAnimation> animations;

    void Play(std::string_view name, Callback<void()> onFinished);

    static void Describe(TypeBuilder<SpriteAnimator>& t);

protected:
    void Start() override;
    void Update() override;

private:
    Ref<Image> image;
    std::vector<Ref<Sprite>> sprites;
    Callback<void()> onFinished;
    size_t frameIndex = 0;
    float interval = 0, timer = 0;
    bool playing = false;
};

}
