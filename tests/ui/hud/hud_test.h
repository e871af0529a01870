/*
 * Shared ground for the interface tests: it starts the sample game, puts the player in a known
 * place and offers helpers to make plates and nodes and to read back meshes and shader values. The
 * readers show the state of the last frame played, so a test changes something, plays and then
 * reads.
 */
#pragma once

#include "camera/camera_manager.h"
#include "core/text.h"
#include "entities/player/entity_main_player.h"
#include "host/render/camera.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "support/sample_game.h"
#include "ui/framework/ui_manager.h"
#include "ui/hud/plates/text/head_text_mesh.h"
#include "ui/hud/plates/top_logo.h"
#include "ui/hud/plates/top_logo_manager.h"

using namespace Draxen;
using namespace Draxen::TopLogos;

/// The sample game with the player standing still at `HOME`, facing north, and nothing over the world yet.
class HudTest : public SampleGame
{
protected:
    static constexpr Vector3 HOME{0, 0, -20};

    void SetUp() override
    {
        SampleGame::SetUp();
        // The script repeats HOME by hand, so the two must change together.
        Run("hud = require 'game.hud' dz.me:standAt(Vector4(0, 0, -20, 0))");
        Play(2);
    }

    static Ref<TopLogo> PlateAt(Vector3 place, uint32_t entityId = 0)
    {
        const Ref<TopLogo> plate = TopLogoManager::GetTopLogoInstance();
        plate->OnGet();
        plate->SetTopLogoProp(entityId, false, 0, false, -1, false, false, 0);
        plate->ResetAttachInfo();
        // The place goes in last, once the attachment has been reset.
        plate->SetFixedPosition(place);
        return plate;
    }

    static Held<TopLogoNode> NewNode(std::string_view name)
    {
        const auto node = Make<TopLogoNode>();
        node->Load(Format("GUI/prefabs/toplogo_panel/{0}.prefab", name), &AppFacade::uiManager->toplogoRoot()->transform());
        return node;
    }

    // The part must already have a mesh, as nothing here checks for null.
    static const Mesh& MeshOf(const Component& part) { return *part.gameObject().GetComponent<MeshFilter>()->sharedMesh; }

    /// As the shader reads it.
    static float UploadedAlpha(int index)
    {
        // Index 1234 lies in array 1234 / 800 = 1, "B", in vector 434 / 16 = 27, in component 308
        // % 4 = 0, and there in bits 10 to 14, as 1234 % 4 = 2. The stored steps run from 0 to 30.
        const auto array = ShaderGlobals::values().GetVectorArray(Format("TopLogoAlphaArray{0}", "ABCD"[index / 800]));
        const auto packed = static_cast<int>(array.at(static_cast<size_t>(index % 800 / 16))[index / 4 % 4]);
        return static_cast<float>(packed >> (5 * (index % 4)) & 31) / 30;
    }

    /// In pixels, between a point of the interface's world and one of the scene.
    static float ApartOnScreen(Vector3 uiPoint, Vector3 worldPoint)
    {
        // Each point goes through its own camera, as the two share only viewport coordinates.
        return Vector2::Distance(AppFacade::uiManager->uiCamera()->WorldToViewportPoint(uiPoint).XY(),
                                 Manager::CameraManager::worldCamera()->WorldToViewportPoint(worldPoint).XY()) *
               1920;
    }
};
