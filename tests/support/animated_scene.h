/*
 * Builds a short chain of scene objects and makes clips that move them. Objects end when their
 * scenes are unloaded; assets are not reached that way, so Asset() lists them until the destructor
 * ends them. Move() takes its clips from Asset(), and a test has nothing to release itself.
 */
#pragma once

#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/animation/playable.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/scene/scenes.h"

#include <gtest/gtest.h>

/// A model "body" with the bones "hip" and "hip/hand". Everything ends with the test.
struct AnimatedScene : testing::Test {
    template <class T>
    using Ref = host::Ref<T>;

    Ref<host::GameObject> body = host::GameObject::Create("body");
    // `hand` needs `hip`, and `hip` needs `body`, so the order of these members matters.
    Ref<host::GameObject> hip = Add("hip", body), hand = Add("hand", hip);

    ~AnimatedScene() override
    {
        while (host::Scenes::count()) host::Scenes::Unload(*host::Scenes::At(0).Get());
        for (const auto& asset : assets) host::DestroyNow(asset.Get());
        host::FreeEnded();
    }
    static Ref<host::GameObject> Add(std::string_view name, const Ref<host::GameObject>& parent)
    {
        const Ref<host::GameObject> object = host::GameObject::Create(name);
        object->transform().SetParent(&parent->transform(), false);
        return object;
    }

    template <class T>
    Ref<T> Asset()
    {
        const Ref<T> asset = host::New<T>();
        assets.push_back(asset);
        return asset;
    }
    /// Moves an object along x from one place to another within a second.
    Ref<host::AnimationClip> Move(std::string_view path, float from, float to)
    {
        const auto clip = Asset<host::AnimationClip>();
        clip->name = "move";
        // Half way through, a move from 2 to 6 gives x 4, while y and z are held at 0.
        clip->SetCurve(path, "Transform", "localPosition.x", host::AnimationCurve::Linear(0, from, 1, to));
        clip->SetCurve(path, "Transform", "localPosition.y", {{0, 0}, {1, 0}});
        clip->SetCurve(path, "Transform", "localPosition.z", {{0, 0}, {1, 0}});
        return clip;
    }
    static float X(const Ref<host::GameObject>& object) { return object->transform().localPosition().x; }

    std::vector<Ref<host::Object>> assets;
};
