#pragma once

#include "core/names.h"

// Every manager, for those who only refer to one.

namespace Draxen
{
class CameraEffectManager;
class DamageNumberManager;
class ExtraClassManager;
class HubSdkManager;
class MobileCameraManager;
class QAProtocolManager;
class ScreenEffectManager;
class VoxelManager;
}

namespace Draxen::AccKit
{
class AccKitManager;
}

namespace Draxen::AnimationInstancing
{
class AnimInstancingMgr;
}

namespace Draxen::Audio
{
class AudioManager;
class BgmManager;
class RuntimeManager;
}

namespace Draxen::Core
{
class CoreManager;
}

namespace Draxen::FreeWalk
{
class FreeWalkManager;
}

namespace Draxen::JobStream
{
class StreamManager;
}

namespace Draxen::LightSystem
{
class LightManager;
}

namespace Draxen::Load::AssetBundles
{
class AssetBundleManager;
}

namespace Draxen::Manager
{
class AreaManager;
class AsyncRequestManager;
class CameraManager;
class CascadeShadowManager;
class CharacterComponentManager;
class CoroutineManager;
class CutsceneManager;
class DancerManager;
class DropItemManager;
class DynamicDownloadPatchManager;
class DynamicPhysicManager;
class EffectManager;
class EntityCacheManager;
class EntityComponentManager;
class EntityLodManager;
class EntityManager;
class EntityShaderManager;
class EnvManager;
class FacialAnimationManager;
class FilterManager;
class FootstepsManager;
class GameManager;
class GameProfilerManager;
class HttpManager;
class InputManager;
class InstanceSortManager;
class IphoneShaderBinaryManager;
class KallixSdkManager;
class KrVoiceManager;
class LocaleManager;
class LocationManager;
class LogicUpdateMonoBehaviourManager;
class LookatManager;
class LuaManager;
class MechanismManager;
class MemGCManager;
class MowManager;
class MusicianManager;
class NavManager;
class NotificationPushManager;
class PerformanceManager;
class PicEditManager;
class PlayableManager;
class QRCodeManager;
class QuillonManager;
class ResourcesManager;
class ScreenOriManager;
class ScreenRecordingManager;
class ScreenShotManager;
class ShadowManager;
class SimpleEntityManager;
class SingerManager;
class SocketManager;
class TarnLiveManager;
class TarnVideoManager;
class TarnVoiceManager;
class TextMeshProManager;
class TextureManager;
class TickManager;
class TimerProfilerManager;
class TolvaneLogManager;
class TopViewMaskManager;
class UIAvatarManager;
class UIEffectManager;
class UIHudCustomManager;
class UIManager;
class UniWebManager;
class UserPermissionManager;
class WindowSizeManager;
}

namespace Draxen::Quality
{
class QualityManager;
}

namespace Draxen::ScreenSpaceReflection
{
class ScreenSpaceReflectionManager;
}

namespace Draxen::Slg
{
class SlgManager;
}

namespace Draxen::StaticScene
{
class StaticRenderManager;
}

namespace Draxen::TopLogos
{
class TopLogoManager;
}

namespace Draxen::UIMiniMap
{
class UIMiniMapManager;
}

namespace Draxen::Vibrate
{
class VibrateManager;
}
