#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/callback.h"
#include "host/scene/component.h"

#include <optional>
#include <vector>

namespace Draxen
{

namespace Manager
{
class UILitManager;
}

/// Opens a decorated panel: plays its clips, and meanwhile aims the interface's light. Hiding it restores the light.
class GyroLight : public Component
{
public:
    Ref<Transform> dust;  // turns with the light
    Ref<ParticleSystem> particles;
    Ref<GameObject> halos;
    Ref<ClipPlayer> bkganim;  // the own one where missing
    Callback<void()> OnHide;  // called once
    float openSpeed = 10;
    bool showHalos = false;
    Vector3 initangle{20, 15, 0};  // the light's default angles at the opening
    Vector3 angle{0, 0, 1};        // its direction while the clips play
    float cone = 0, bufferg = 0;   // and its damping
    bool playFlag = false;

    void Init();
    void StartPlay(float startspeed);
    void UpdateAngle();
    void Recover();
    void CheckSelfShowHalos();
    void SetShowHalos(bool show);

    static void Describe(TypeBuilder<GyroLight>& t);

protected:
    void OnEnable() override;
    void Start() override { Init(); }
    void Update() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    void UpdateLight(Vector3 point);
    void RestoreDamping();
    void ReportHidden();

    Ref<Manager::UILitManager> gyro;
    Vector3 savedSource;
    std::optional<float> particleSpeed;                  // the authored one, while it is open
    inline static std::vector<GyroLight*> open;          // they may close in any order
    inline static float savedCone = 0, savedEasing = 0;  // the light's damping as the first of them found it
    bool initialized = false, recovered = false, reportedHidden = false;
};

/// False where the player lacks the clip.
bool PlayAtSpeed(ClipPlayer* player, std::string_view clip, float speed);

}
