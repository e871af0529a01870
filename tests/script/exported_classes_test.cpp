/*
 * Holds the class names that scripts look up, grouped by module, and checks that a type is
 * described under each path and that Lua can reach it. The first test splits each row into names,
 * joins module and name to a path, asks Type::Find for it and then indexes the same path from a
 * script. Names without a type gather in one string that is compared with the known gaps, so a new
 * gap and a closed one both fail the test. The second test calls methods on real components with a
 * colon, which hands the component over as self.
 */
#include "host/object/type.h"
#include "support/script_test.h"

#include <iostream>
#include <sstream>

using namespace Draxen;

namespace
{

// One row of the table: a module path and the classes expected in it. A nested class has its outer
// class as the module, as ServerRegion has Draxen.Manager.ServerInfo, so a module may be a class
// itself.
struct Module {
    // An empty string puts the classes at the top level, where their path is the bare name.
    const char* name;  // "*": the scripts have no name of ours for it
    // Names parted by spaces. The compiler joins neighbouring literals, so a literal that goes on
    // in the next line must end in a space, or two names would run together into one.
    const char* classes;
};

// What the scripts of the game look for.
const Module modules[] = {
    {"",
     "FindObjectsCache UIScrollbar UISlidable RichText GameObjectGrayState UIInputField DisplayController UIImageAtlas "
     "UIDialogueText UGUISprite3D EnhanceScrollView FlipPage NestedScrollRect ScrollRectArrow LyricRollPage "
     "LyricRollSingleLine UIRandomTool UIPlayTween AudioSourceGetSpectrumData SampleUtil DamageNumberManager FlipBook "
     "PaintView ClickListener RodezSortingObject ParticleMask CloudDissolve SpriteAnimator BattlefieldChange "
     "PalletMotion UIFormationSlots UIWindField RotatePan SqliteController DeviceInfo AutoCheckMemory HubSdkManager "
     "MobileCameraManager UISliderEffect UITextTypeEffect UpgradeEffectAnimation GMBridge LuaProfiler VoxelManager "
     "AroundVoxelInfoHandler ExtraClassManager ScreenEffectManager CameraEffectManager TemporalLightController "
     "CreatureSortingOrderController CreaturePackRenderer PanelEffect GyroLight ReserveGameObject"},
    {"LuaCSMemory", "LuaArrAccessAPI LuaArrAccess LuaJitArrAccess"},
    {"LuaRuntime", "LuaFileUtils"},
    {"Host", "TransformEx"},
    {"Host.UI",
     "RingSlider TextPro UISelectable UITab UITabGroup UIToggle UIButton UICardHandler UICardBlockHandler "
     "UICheckerboardHandler UICardEditHandler UIText UIScrollRect UIRaycastFilterButton UISwipeGestureHandler UIAvatar "
     "UIMultiAvatar UIMultiAvatarUnit UIDropdown UIMissionList UIScrollSnap UICircularList CenterScrollRect "
     "CenterScaleScrollRect LoopVerticalScrollRect LoopHorizontalScrollRect UISlider SkillSystemDragItem "
     "UIDragComponent UIRotateByDragComponent UIScalerByDragComponent UIScalerByFingerComponent MouseEventListen "
     "UIScreenRangeAdaption UILoopScrollSnap UILimitDragComponent UIScoreIncrease DragDropItem DragDropContainer "
     "DragDropSurface UILoopLayout UILoopVerticalLayout UILoopHorizontalLayout UIAdapter UIShrinkToTarget BaseTween "
     "AlphaTween ColorTween PositionTween MoveTween ScaleTween RotationTween SizeDeltaTween MovePosition "
     "CanvasGroupTween ScaleTweenEx MultiDimensionalMap DimensionalMap UIHudCustomManager UIJoyStick ScrollOutBorder "
     "LiveListLoopLayout UIDragButton UIAvatarAlphaBlender LoopScrollRect"},
    {"Host.PostProcessing", "DynamicResolutionManager"},
    {"Huawei", "HuaweiRTCore"},
    {"Draxen",
     "AppFacade GuideUtils ImageUtils WelfareImageInfo QAProtocolManager CommonInterface VideoPlayerController "
     "SceneVideoPlayerController SceneVideoPlayerRenderer FittingroomCamera RhythmEditorBridge"},
    {"Draxen.StoryTelling", "StoryBranchHandler"},
    {"Draxen.Timeline", "CutsceneLuaStub DynamicTimeline"},
    {"Draxen.GUIs",
     "PaintBoard CreateFaceTouch OneTouchDrawing ScreenCenterText QualitySettingsHelper PuzzleAvatarHanlder "
     "ClimbTowerAvatarHandler SkillWarningItem TouchPan JoyStick ItemSlot SkillSlot BaseCount LimitPositionDrag "
     "LimitRotateScaleDrag RectangleHandleLocator NoteSheet"},
    {"Draxen.PrefabInPrefab", "UIPrefabInPrefab"},
    {"Draxen.Manager",
     "EntityCacheManager AsyncRequestManager TickManager EntityComponentManager LogicUpdateMonoBehaviourManager "
     "EntityShaderManager PlayableManager ResourcesManager UIManager InputManager GameManager LuaManager SocketManager "
     "CutsceneManager AreaManager PerformanceManager PicEditManager FootstepsManager DropItemManager "
     "NotificationPushManager CameraManager EffectManager QueueStatusInfo ServerInfo RoleInfo ServerListUpdater "
     "CharacterComponentManager ShadowManager CascadeShadowManager InstanceSortManager HttpManager TextureManager "
     "FilterManager UIEffectManager EntityLodManager NavManager UserPermissionManager IphoneShaderBinaryManager "
     "MemGCManager MowManager TimerProfilerManager EntityManager SimpleEntityManager TextureGetInfo KallixSdkManager "
     "EnvManager KrVoiceManager KrInfo QuillonManager TarnVoiceManager GameProfilerManager MusicianManager MMLInfo "
     "MechanismManager FacialAnimationManager LookatManager TolvaneLogManager SceneEffectItemData TarnLiveManager "
     "DancerManager SingerManager QRCodeManager LocationManager WindowSizeManager LocaleManager TopViewMaskManager "
     "DynamicDownloadPatchManager ScreenRecordingManager TarnVideoManager ScreenShotManager"},
    {"Draxen.Manager.ServerInfo", "ServerRegion MaintainPrompt"},
    {"Draxen.Manager.LocationManager", "LocationInfo ReGEOInfo"},
    {"Draxen.JobStream", "StreamManager StreamRequest"},
    {"Draxen.Load", "AsyncRequest LevelRequest MessageBoxRequest"},
    {"Draxen.Load.AssetBundles", "AssetBundleManager"},
    {"Draxen.Audio", "AudioManager AudioVisualizeManager BgmManager"},
    {"Draxen.Vibrate", "VibrateManager"},
    {"Draxen.AnimationInstancing", "AnimInstancingMgr"},
    {"Draxen.StaticScene", "StaticRenderManager"},
    {"Draxen.Utility",
     "PUtil UIUtil DeviceUtil PrefsUtil TestUtil ShaderVariantsCollectionAsset DebugController GaussianBlur "
     "PuzzleGenerateUtility FileHubUtil"},
    {"Draxen.TopLogos", "TopLogo TopLogoNode TopLogoManager HeadTextMesh"},
    {"Draxen.UIMiniMap", "UIMiniMapManager UIMiniMapImage UIMiniMapRawImage"},
    {"Draxen.Quality", "QualityManager ShaderQuality QualitySettingReType"},
    {"Draxen.LightSystem", "LightManager"},
    {"Draxen.Core", "CoreManager"},
    {"Draxen.Entites",
     "EntityBase Entity MovableEntity CombatEntity EntityPlayer EntityMainPlayer EntitySprite EntityPuppet "
     "EntityPuppetColl EntityVehicle EntityPortal EntityRangeWall EntityTreasureBox EntityMonsterLeader EntityFlag "
     "EntityAirDoor EntityMechanism EntityPickupObject EntityPet EntityGuideTarget EntityMiniGameObject EntityMissile "
     "EntityEmpty EntityBoidsGroup EntityMicrophone EntityBoxCollider ViewInfoEntity ModelInfo EffectItemInfo"},
    {"Draxen.Game",
     "SceneAvatarBubble ModelView FacialView SkeletonView CharacterUtil PlayerMotorView DollFollowerView CameraState "
     "CameraLens NpcShowupCamera SLookThroughCamera VirtualCameraBase VirtualCameraDialogue AnimationVirtualCamera "
     "SuperFreeCamera LookatCamera LimitAngleCamera TrackVirtualCamera StepVirtualCamera StoryVirtualCamera "
     "HomeVirtualCamera SquareRangeCamera FishingCamera PrepareFishingCamera PlayerDisplayerCamera CameraView "
     "TimelineVirtualCamera RotationFollowCamera CustomPoseView InstantiateProfiler MotorView SolverCamera"},
    {"Draxen.Game.AvatarCapture", "AvatarCaptureRunTime AvatarCaptureGuildTalentShow"},
    {"Draxen.Tools", "TerritoryBoard DialogueCameraSolver"},
    {"Draxen.SceneUI", "SceneUIObject"},
    {"Draxen.Weather", "WeatherLua"},
    {"Draxen.Boids", "BoidsManager"},
    {"Draxen.PhysicRod", "FishRodComponent"},
    {"Draxen.PhysicThrowable", "WeddingBouquetThrowableComponent"},
    {"Draxen.Replay", "ReplayTestUI"},
    {"Draxen.SDK", "SdkDeviceInfo"},
    {"Draxen.SDK.SdkDeviceInfo", "DeviceAddress"},
    {"Draxen.PicEdit", "PicInfo"},
    {"Draxen.Update", "VersionInterface"},
    {"Draxen.FreeWalk", "FreeWalkManager"},
    {"Draxen.Musician", "MusicianPlayer SingerNoteInfo"},
    {"Draxen.AccKit", "AccKitManager"},
    {"Draxen.Profile", "ClientProfileRecorder AppearanceProfiler"},
    {"Draxen.Painter", "UIPainter ModelPainter"},
    {"Draxen.Dancer", "DanceController"},
    {"Draxen.Home", "HomeOcclusionManager HomeUtils"},
    {"Draxen.Home.TerrainEdit", "HomeTerrainManager"},
    {"Draxen.PCCameraTool", "PCCameraToolPanel"},
    {"Draxen.PKDebug", "PKRedDebugger"},
    {"Draxen.GraphicUtility",
     "MaterialPropertyModifier DynamicMaskGenerator CustomFireworkUtility CustomFireworkHelper LutUtility"},
    {"Draxen.RayTracing", "RayTracingManager"},
    {"Draxen.UiOffsetAnimation", "UiOffsetAnimationTool"},
    {"Draxen.ScreenSpacePlanarReflection", "SSPRLutCompute"},
    {"Draxen.Slg", "SlgManager"},
    {"UI.DynamicAtlasPacker", "DynamicAtlasPacker"},
    {"Host.Sound", "RuntimeManager RawTypeAudioPlayer"},
    {"DraXen.Http", "WebResultBase"},
    {"DZ.Utils", "Utils"},
    {"DZ.Core", "DZBehaviour BaseManager BaseMonoManager"},
    {"NetworkFlow", "NetworkFlowDebugKit"},
    {"*", "Warden4CS"},
    {"*", "PlayerCtrl TarnwindowCtrl"},
    {"Live.Engine.XTarnMsg", "TarnMsgSDKInterface"},
    {"Live.Engine.Broadcast", "BroadcastManager"},
    {"StoryMode", "BezierPath Path"},
    {"Home", "OBB"},
};

}

using ExportedClassesTest = ScriptTest;

// A missing type doesn't stop the walk, so one run can show several gaps. An error from the Lua
// check does end the test on the spot, as nothing here catches it.
TEST_F(ExportedClassesTest, StandInTheirModules)
{
    // Gaps are appended in the order of the table, each with a space before it. That is why the
    // expected text at the end starts with a space and depends on the order of the rows.
    std::string missing;
    for (const auto& [module, classes] : modules) {
        std::istringstream names(classes);
        // Reading skips runs of spaces and fails at the end of the text, which ends the inner
        // loop.
        for (std::string name; names >> name;) {
            // The first character decides: it is zero for an empty module and '*' for one without
            // a script name, and both leave the bare name. HuaweiRTCore thus becomes
            // Huawei.HuaweiRTCore, while UIPlayTween and Warden4CS stay as they are.
            const std::string path = *module && *module != '*' ? std::string(module) + "." + name : name;
            const Type* type = Type::Find(path);
            if (!type) {
                // A second lookup by the bare name tells a type that is described elsewhere from
                // one that can't be found at all. The former fails at once with the name it stands
                // under, the latter joins the gaps. In rows without a module both lookups ask for
                // the same name, so a class lacking there, such as LuaProfiler, goes to the gaps.
                const Type* elsewhere = Type::Find(name);
                if (elsewhere)
                    ADD_FAILURE() << path << " stands as " << elsewhere->name;
                else
                    missing += " " + path;
                // Without a type the script below would have nothing to index; its error would end
                // the walk before the remaining rows.
                continue;
            }
            // For a starred row there is no script path to try, so it is enough that the type
            // exists.
            if (*module != '*') {
                // For Draxen.Slg.SlgManager the script indexes Draxen, then Slg, then SlgManager,
                // so each module on the way must be there too. Reading New touches the class
                // without calling anything, so no object is made. A class that is nil fails at
                // that read already, before the assert.
                lua->DoString("local class = " + path + " local touched = class.New assert(type(class) == 'table')");
            }
        }
    }
    // The whole text is compared, so the list has to be kept up in both directions: a name that
    // gains a class must be taken out here, and a new row without one must be added at its place
    // in the order of the table.
    EXPECT_EQ(missing, " LuaProfiler StoryMode.BezierPath StoryMode.Path") << "only these are names without a class";
}

// The colon passes the component before the written arguments. If one of these methods were bound
// without self, the component would land in its first parameter and shift the others.
TEST_F(ExportedClassesTest, MembersOfAnObjectTakeAColon)
{
    // SetTextColor is given the text and 0.5, and the alpha is read back from that text; 0.5 has
    // an exact binary form, so plain equality will do. CalcDuration returns two values, a total
    // and a list that counts from 0. The total, 4.1, has no exact form and is compared within
    // 0.001. line must be put under centre before MoveChildren, or centre would have no child to
    // hand over and the last check would fail.
    lua->DoString(R"(
        local function Child(name) return Host.GameObject.Create(name) end
        local centre, line = Child("centre"):AddComponent("Draxen.GUIs.ScreenCenterText"), Child("line"):AddComponent("Host.UI.Text")
        centre:SetTextColor(line, 0.5)
        assert(line.color.a == 0.5)
        local total, times = centre:CalcDuration({"two", ""}, 1, 1)
        assert(math.abs(total - 4.1) < 0.001 and times[0] == 4)

        local place = Child("place"):AddComponent("Draxen.PrefabInPrefab.UIPrefabInPrefab")
        line.transform:SetParent(centre.transform)
        place:MoveChildren(centre.transform, place.transform)
        assert(line.transform.parent == place.transform))");
}
