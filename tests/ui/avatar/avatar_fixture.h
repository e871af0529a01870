/*
 * Opens, fills and closes avatar panels through the Lua interface by panel id, and offers readings
 * that show what an avatar leaves behind. Tests compare a free slot or the number of lent textures
 * before and after, while a handler on the camera event counts renders.
 */
#pragma once

#include "core/text.h"
#include "host/render/camera.h"
#include "support/model_test.h"
#include "ui/avatar/ui_avatar.h"
#include "ui/framework/ui_avatar_manager.h"

/// The sample game with characters in panels.
class Avatar : public ModelTest
{
protected:
    using UIAvatar = Draxen::GUIs::UIAvatar;

    static host::Ref<UIAvatar> Open(int id = 1)
    {
        return Lua<host::Ref<host::GameObject>>(host::Format("dz.global.ui:open({0}, 'Portrait')", id))->InChildren<UIAvatar>();
    }
    static host::Ref<UIAvatar> Showing(int id = 1)
    {
        const host::Ref<UIAvatar> avatar = Open(id);
        avatar->CreateRenderTexture(40, 60, false);
        avatar->SetCameraSettingsConfig("Portrait");
        avatar->Show(Person().Get());
        return avatar;
    }
    static void Close(int id) { Run(host::Format("dz.global.ui:close({0})", id)); }
    static int FreeSlot()
    {
        // Assigning an index and giving it back at once reads the next free slot without keeping
        // it.
        const int slot = Draxen::AppFacade::uiAvatarManager->AssignModelRootIndex();
        Draxen::AppFacade::uiAvatarManager->RemoveModelRootIndex(slot);
        return slot;
    }
    static int Lent() { return host::RenderTexture::lentCount(); }

    void CountRenders(host::Ref<host::Camera> camera)
    {
        host::Camera::onPreRender.Add([this, camera](host::Camera& rendering) { renders += &rendering == camera.Get(); });
    }
    int renders = 0;
};
