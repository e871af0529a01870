#pragma once

#include "app/base_manager.h"
#include "entities/names.h"
#include "host/maths/values.h"
#include "ui/hud/plates/distance_config.h"
#include "ui/hud/plates/lifetime_textures.h"
#include "ui/hud/plates/plate_slots.h"
#include "ui/hud/plates/text/text_mesh_registry.h"

#include <set>
#include <string>
#include <unordered_map>

namespace LuaCSMemory
{
class LuaJitArrAccess;
}

namespace Draxen::Load
{
class InstanceItem;
}

namespace Draxen::TopLogos
{

class TopLogoNode;

/// Keeps name plates above entities and places. Scripts and plates use its static operations, and its settings outlast a
/// restart, unlike what hides plates. Each frame only so many plates are projected again; the others glide towards their last
/// result.
class TopLogoManager : public DZ::Core::BaseManager
{
public:
    void Init() override;
    void Destroy() override;
    void CommonLateUpdate() override;
    void ClearAllAssets();  // on the way back to the login

    // ---- Settings
    inline static int updateLimitCount = 50, textMeshStartLimitCount = 100;  // in one frame
    inline static DistanceConfig worldDistances, cutsceneDistances;
    inline static float nearNearHeight = 94, nearFarHeight = 94;  // of the near icon, close by and far away
    inline static Vector2 photographBaseOffset, photographDistanceScale, photographFovScale;
    inline static Vector3 lifetimeOffsetHeight;
    inline static float lifetimeScale = 1;
    static constexpr float lifetimeScaleDistance = 5;
    inline static bool testing = false;    // plates wander about
    inline static bool enableEcs = false;  // jobs project the plates; chosen for the first one in use

    static void InitConfig(int updateLimit, int meshStartLimitScale);
    static const DistanceConfig& distances() { return inCutscene ? cutsceneDistances : worldDistances; }

    // ---- What hides plates or their parts. Write these through their setters.
    inline static bool inCutscene = false, inDialogueHide = false, playingQteEvent = false;
    inline static bool visibleInPhotographSetting = true, visibleInPhotographCapture = true;
    inline static bool showInteractiveName = true;

    static void SetInCutscene(bool value) { inCutscene = value; }
    static void SetInDialogueHide(bool value) { SetSwitch(inDialogueHide, value); }
    static void SetPlayingQteEvent(bool value) { SetSwitch(playingQteEvent, value); }
    static void SetVisibleInPhotographSetting(bool value) { SetSwitch(visibleInPhotographSetting, value); }
    static void SetVisibleInPhotographCapture(bool value) { SetSwitch(visibleInPhotographCapture, value); }
    static void SetShowInteractiveName(bool show);
    static void SetEnableSceneDepth(bool enable);  // without it, rays find out which plates the ground hides
    static void RefreshAllTopLogoNodeVisible();
    void OnSetHideToplogo(bool hide);

    // ---- Instances. They are null when the template is missing; idle ones stay active at scale 0.
    static Ref<TopLogo> GetTopLogoInstance();
    static void ReturnTopLogoInstance(TopLogo* topLogo);
    static Held<TopLogoNode> NewTopLogoNode(int pathIndex);  // of the static strings
    static void ReturnTopLogoNode(TopLogoNode& node);
    static Held<Load::InstanceItem> GetInstance(std::string_view path, bool resetTransform);
    static void ReturnInstance(const Held<Load::InstanceItem>& item);
    static void ClearTopLogoCache(bool clearAll);  // destroys the idle ones; with `clearAll` the pooled interaction nodes too
    static Ref<Material> LoadMaterial(std::string_view path);

    // ---- Plates in use
    inline static PlateSlots toplogoSet;
    inline static TextMeshRegistry textMeshSet;
    inline static LifetimeTextures lifetimeTextures;

    static void RegisterTopLogo(TopLogo& topLogo);  // both do nothing the second time
    static void UnregisterTopLogo(TopLogo& topLogo);
    static void UpdateMissingToplogoCount(int changeCount) { missingToplogoCount += changeCount; }
    static void AttachEntityId2TopLogo(TopLogo& topLogo);  // throws when the id has a plate
    static void ForgetEntityId(TopLogo& topLogo);          // unless another plate has it
    static void DetachEntityId2TopLogo(TopLogo& topLogo);  // the player stops looking at it too
    static void OnTopLogoDestroyed(TopLogo& topLogo);
    static Ref<TopLogo> GetToplogoByEntityId(uint32_t entityId);
    static void UpdateTopLogoNode(uint32_t entityId, Transform* headNode, Entites::Entity& entity);

    // ---- What scripts hand over in bulk
    static void SetToplogoArgAccess(LuaCSMemory::LuaJitArrAccess* access);
    static const LuaCSMemory::LuaJitArrAccess& access();  // throws without one
    static void ResetStaticStrSize(int size);
    static void SetStaticStr(int index, std::string_view str);  // ignored outside the table
    static std::string_view GetStaticStr(int index);            // empty there

    // ---- For the position jobs
    bool UpdateWorldToUIMatrix();  // false without both cameras and the main player
    const Matrix4& worldToUIMatrix() const { return cachedWorldToUIMatrix; }
    void MarkNeedUpdateInCurTick();  // stamps the plates whose turn it is
    void LateUpdateMarked();

    static void Describe(TypeBuilder<TopLogoManager>& t);

private:
    /// All that the place of a still plate on the screen depends on.
    struct View {
        Matrix4 projection;
        float uiCameraSize = 0;
        Vector3 cameraPos, mainPlayerPos;
        Quaternion cameraAngle;
        uint32_t rootPlace = 0;  // the version of the plates' root
        DistanceConfig distances;

        bool HasPlacesOf(const View& other) const;
    };

    static void ChooseWayOfPlacing();
    static void SetSwitch(bool& flag, bool value);
    void OnGUIFullScreen(bool isOpen);
    void UpdateToplogoVisible();
    void OnFontTextureChanged(Font& font);

    void KeepUpright();
    void UpdateTopLogoPosition();
    static void TickUpdateUIPos();
    static void CheckInteractiveTopLogo();
    static void UpdateOcclusion();
    static void CheckOcclusion(TopLogo& topLogo);

    inline static bool toplogoVisible = true, hideToplogo = false, fullScreenOpen = false;
    inline static bool enableSceneDepth = true;
    inline static int missingToplogoCount = 0;
    inline static size_t updateCursor = 0, occlusionCursor = 1;
    inline static double lastCameraPosChangeTime = 0;
    inline static std::unordered_map<uint32_t, Ref<TopLogo>> entId2TopLogo;
    inline static Ref<TopLogo> curInteractionTopLogo;  // the one whose interactions the player looks at
    inline static bool hasLostInteraction = false;     // that plate was removed while scripts showed them
    inline static std::set<std::string, std::less<>> templatePaths;
    inline static std::vector<std::string> staticStrList;

    View lastView;
    float lastWorldCameraAngleZ = 0;
    Matrix4 cachedWorldCameraToUIMatrix, cachedWorldToUIMatrix;
    std::vector<Ref<TopLogo>> marked;  // in this frame
};

}
