#pragma once

#include "core/names.h"
#include "host/maths/vectors.h"
#include "host/scene/component.h"

namespace Draxen
{

/// A volume of clouds: decides from the weather whether it is the one that shows, fades it and lets it drift.
class CloudController : public Component
{
public:
    enum class ActivateMode : int { Always, Day, Night, Area };

    bool isDescMode = false;  // for the authoring tools
    ActivateMode activateMode = ActivateMode::Always;
    std::string activateArea;     // part of the names of the weather profiles under which an `Area` volume shows
    float fadeTime = 5;           // seconds, of an `Area` volume
    Ref<Material> cloudMaterial;  // a copy during a fade
    Ref<Renderer> renderer;       // the one on this object unless another is set
    bool isUIAvatar = false;
    bool syncTransform = false;  // the shape stays with the object instead of drifting

    // The speeds are per thirtieth of a second.
    Vector3 shapeTranslation, shapeTranslationSpeed;
    Vector3 detailTranslation, detailTranslationSpeed;
    Vector3 detailSecondaryTranslation, detailSecondaryTranslationSpeed;
    Vector3 detailTertiaryTranslation, detailTertiaryTranslationSpeed;

    std::vector<uint8_t> volumeBitArray;  // a bit for each texel of the shape: whether it holds cloud

    bool isShown() const;
    void Show(bool shown);
    bool Contains(Vector3 point) const;

    bool isProfileMatched() const;
    void RefreshActivation();
    void ClearTempMaterial();  // ends a fade

    static void Describe(TypeBuilder<CloudController>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

private:
    enum class Fade : uint8_t { None, On, Off };

    bool isActive() const;
    bool IsWanted() const;
    bool fades() const { return activateMode == ActivateMode::Area && fadeTime > 0.001f; }
    void StartFade(Fade direction);
    void UpdateFade();
    void EndFade();
    void UpdateTranslations();

    bool isRegistered = false;
    Ref<Material> origCloudMaterial, tempCloudMaterial;
    Fade fade = Fade::None;
    float fadeTimer = 0;
};

}
