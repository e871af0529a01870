#pragma once

#include "character/facial/facial_animation_component.h"
#include "cutscene/tracks/track_frame.h"

namespace Draxen::Timeline
{

/// The facial animation of a clip.
struct FaceFields {
    FacialAnimation::Category category = FacialAnimation::Category::None;
    std::string animation;
    float loopOffset = 0;  // seconds. Below 0 the whole animation loops, above 0 its part from there on, at 0 nothing

    static void Save(auto& t)
    {
        t.Saved("category", &FaceFields::category);
        t.Saved("animation", &FaceFields::animation);
        t.Saved("loopOffset", &FaceFields::loopOffset);
    }
};

/// The base of the behaviours that a `FaceMixer` plays.
class FaceBehaviour : public PlayableBehaviour
{
public:
    bool isRenewed = false;  // its animation has changed since it was loaded

    virtual const FaceFields& face() const = 0;
    virtual void Load(FacialAnimation::FacialAnimationPlayer& player) const { player.Load(face().animation, face().category); }
};

/// Samples a face by the time of the last clip at full weight. Where several tracks move one face, the last that has such a clip
/// does. In a pause the face keeps its look and is the game's; after the end it comes to rest, unless the game moves it by then.
class FaceMixer : public FrameEffect
{
public:
    static float LoopedTime(float time, float length, float loopOffset);

    void OnGraphStop(Playable) override { Release(); }

protected:
    void Undo() override
    {
        if (component) component->isInCutscene = false;
    }
    Ref<FacialAnimation::FacialAnimationPlayer> player() const;            // null without a face
    bool hasFace() const { return component && component->targetRender; }  // a model may come without, or change it
    void TakeFaceOf(Game::ModelView& view);
    void Release();
    void Sample(Playable node);

    Held<FacialAnimation::FacialAnimationComponent> component;

private:
    bool isOwn() const;  // it still shows what this has loaded

    int playedIndex = -1;              // of the input whose animation it has loaded
    std::shared_ptr<const void> data;  // of that animation
};

}
