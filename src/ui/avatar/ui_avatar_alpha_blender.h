#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen::GUIs
{

class UIAvatar;

/// Stands on a panel and has the avatars below it blend by their own alpha, instead of grabbing the screen behind them.
class UIAvatarAlphaBlender : public Component
{
public:
    inline static bool testsw = true;  // only for the scripts

    static int CurActivePanelCnt() { return curActivePanelCnt; }
    void SetUp();
    void SetBack();
    void updateConfig(bool isActive);  // the interface camera is configured while any such panel is active

    static void Describe(TypeBuilder<UIAvatarAlphaBlender>& t);

protected:
    void OnEnable() override { SetUp(); }
    void OnDisable() override;
    void Update() override;

private:
    void SwitchAvatars(bool toAlphaMerge) const;

    inline static int curActivePanelCnt = 0;
    bool isSetUped = false, isPanelActive = false;
    std::vector<Ref<UIAvatar>> uiavatar;
};

/// While it is enabled, the camera on its object blends in linear colours and converts its final image back.
class UIAvatarAlphaBlenderCamConfig : public Component
{
public:
    bool doGammaCrt = false;

    UIAvatarAlphaBlenderCamConfig();
    ~UIAvatarAlphaBlenderCamConfig() override;
    void SetUp();
    void SetBack();

    static void Describe(TypeBuilder<UIAvatarAlphaBlenderCamConfig>& t);

protected:
    void OnEnable() override { SetUp(); }
    void OnDisable() override { SetBack(); }
    void OnPreRender() override;
    void OnDestroy() override;

private:
    Ref<Camera> camera;  // while it is configured
    bool preUICamAllowHdr = true;
    Ref<Material> gammaMat;
    Held<CommandBuffer> finalImage;
};

}
