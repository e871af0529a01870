/*
 * Steps an image through the sprites of a named animation, then calls back once. Play copies the
 * sprite list and resets the timer, and Update advances by at most one sprite a frame, carrying
 * the surplus time over.
 */
#include "ui/effects/book/sprite_animator.h"

#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/render/textures/sprite.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/ui/image.h"

namespace Draxen
{

void SpriteAnimator::Start()
{
    image = gameObject().GetComponent<Image>();
}

void SpriteAnimator::Play(std::string_view name, Callback<void()> callback)
{
    const auto animation = std::ranges::find(animations, name, &SpriteAnimation::name);
    // An unknown name leaves a running animation and its callback as they were; the new callback
    // is dropped.
    if (animation == animations.end()) return GameLog::DevError("Sprite animation {0} not found!", name);
    sprites = animation->sprites;
    interval = 1 / animation->speed;
    timer = 0;
    frameIndex = 0;
    playing = true;
    onFinished = std::move(callback);
}

void SpriteAnimator::Update()
{
    if (!playing) return;
    timer += Time::deltaTime;
    if (timer <= interval) return;
    timer -= interval;
    // The first sprite too appears only after one interval. An empty list shows nothing and
    // finishes at that point.
    if (image && frameIndex < sprites.size()) image->SetSprite(sprites[frameIndex].Get());
    if (++frameIndex < sprites.size()) return;
    playing = false;
    // The member is emptied before the call, so the callback may itself call Play and set a new
    // one.
    std::exchange(onFinished, {})();
}

void SpriteAnimation::Describe(TypeBuilder<SpriteAnimation>& t)
{
    t.Saved("name", &SpriteAnimation::name);
    t.Saved("speed", &SpriteAnimation::speed);
    t.Saved("sprites", &SpriteAnimation::sprites);
}

void SpriteAnimator::Describe(TypeBuilder<SpriteAnimator>& t)
{
    t.Name("SpriteAnimator").Base<Component>();
    t.Saved<Access::None>("animations", &SpriteAnimator::animations);
    t.Method("Play", &SpriteAnimator::Play, {Value()});
}

static const Registered<SpriteAnimation, SpriteAnimator> registered;

}
