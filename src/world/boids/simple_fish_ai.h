#pragma once

#include "effects/components/authoring_marks.h"

namespace Draxen::Boids
{

/// Lets a handful of fish, which are its children, swim around its origin. It needs no jobs and no manager.
class SimpleFishAI : public Component
{
public:
    struct FishInfo {
        Ref<Transform> fish;
        float speed = 0;  // metres per second

        static void Describe(TypeBuilder<FishInfo>& t);
    };

    static constexpr float tickInterval = 1 / 30.0f;

    float radius = 5;  // of the soft boundary
    std::vector<FishInfo> fishes;
    float followWeight = 0;      // of the pull towards the origin
    float separationWeight = 0;  // of the push away from the others

    static void Describe(TypeBuilder<SimpleFishAI>& t);

protected:
    void Update() override;

private:
    void Tick(float deltaTime);

    float tickPassed = 0;
};

/// Marks a flock's animator for the authoring tools.
class BoidsAnimatorPreview : public Utility::AnimatorPreview
{
public:
    static void Describe(TypeBuilder<BoidsAnimatorPreview>& t);
};

}
