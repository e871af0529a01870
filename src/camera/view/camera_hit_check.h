#pragma once

#include "entities/names.h"
#include "host/object/object.h"

#include <unordered_map>

namespace Draxen::Game
{

/// Keeps models from filling the screen: those too close to the camera move to a layer that it doesn't draw.
class CameraHitCheck
{
public:
    static constexpr float DEFAULT_HIDE_DISTANCE = 1;

    float hideDistance = DEFAULT_HIDE_DISTANCE;  // compared with the squared distance

    void Init(Camera* cam);
    void CommonUpdate();  // looks at the other entities every few frames
    void RestoreAllEntity();

    static void HideMainPlayer();
    static void ShowMainPlayer();

private:
    /// An entity is hidden while its record has a collider.
    struct CheckInfo {
        Ref<Collider> collider;
        int oldLayer = 0;

        void Hide(const Entites::Entity& entity);
        void Restore(const Entites::Entity& entity);
    };

    static int DrawCheckRate();

    static CheckInfo mainPlayerInfo;

    int checkRate = DrawCheckRate();  // frames
    Ref<Transform> camera;
    std::unordered_map<uint32_t, CheckInfo> checkDict;
};

}
