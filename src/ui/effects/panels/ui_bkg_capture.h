#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen
{

namespace Manager
{
class UILitManager;
}

/// Gives a panel a blurred copy of the screen behind it.
class UIBkgCapture : public Component
{
public:
    inline static bool uiBkgBlurEnabled = false;  // by the quality settings; read when a panel starts

    Ref<Image> mask;  // optional: covers the panel until the first capture

    void Init();
    void HideMask() { ShowBlur(false); }
    void ApplayBlurRT() { ShowBlur(true); }

    static void Describe(TypeBuilder<UIBkgCapture>& t);

protected:
    void Start() override;
    void Update() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    void ShowBlur(bool shown);

    Ref<Manager::UILitManager> litManager;
    Ref<Image> background;
    bool isRegistered = false;
};

}
