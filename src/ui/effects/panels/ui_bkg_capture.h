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

    Ref<Image> mask;  // optional: covers the panel while there is no blur

    void Init();
    void HideMask() { hasBlur = false; }
    void ApplayBlurRT() { hasBlur = registered; }  // hidden panels are told of captures for others too

    static void Describe(TypeBuilder<UIBkgCapture>& t);

protected:
    void Start() override;
    void Update() override;
    void OnEnable() override
    {
        if (showsBlur) ShowBlur(false);  // until the next capture, as its texture has gone back to the pool
    }
    void OnDisable() override;
    void OnDestroy() override;

private:
    void ShowBlur(bool shown);

    Ref<Manager::UILitManager> litManager;
    Ref<Image> background;
    bool registered = false;
    bool hasBlur = false, showsBlur = false;
};

}
