/*
 * Declares the host's types without defining them, so that headers can name them in pointers,
 * references and function signatures without including their definitions. ClientNames then gathers
 * the host, Draxen::Const and two single classes, and each root namespace opens ClientNames,
 * through which lookup passes on to all of these. A new root namespace needs the same block to see
 * them. Code that creates an object, reads a member or needs a size must still include the
 * defining header.
 */
#pragma once

// Opens the host in every root namespace of the client. Host classes are declared here and nowhere else: a `class Light;`
// inside `Draxen` would silently make another class.

namespace host
{

// Keep class or struct as in the definition. Compilers accept a mismatch but may warn, and one
// that encodes the keyword in symbol names can fail to link.
class AnimationClip;
class AnimationCurve;
struct AnimationEvent;
class AnimationOutput;
class AnimationSetBindings;
class AnimationTrack;
class Animator;
class AnimatorController;
class Application;
class AssetBundle;
class AssetRequest;
class AsyncOperation;
class AtlasRegistry;
struct Attributes3D;
class AvatarMask;
class Bank;
class Body2D;
class Body;
class BoxCollider;
class BuiltinContent;
class BundleRequest;
class Bus;
class Button;
class Camera;
class CameraFeed;
class Canvas;
class CanvasGroup;
class CanvasScaler;
class CanvasUpdates;
class CapsuleCollider;
class Channel;
class ChannelGroup;
class CircleCollider2D;
class ClipAsset;
class ClipPlayer;
struct ClipState;
class Clock;
class Cloth;
class ClothCollider;
class ClothPhysics;
struct ClothSettings;
class Collider2D;
class Collider;
class CollisionScene;
class CommandBuffer;
class Component;
class ComputeBuffer;
class ComputeShader;
class Cubemap;
class DataAsset;
class DebugGui;
class DeviceInput;
class DownloadHandler;
class Dropdown;
class Dsp;
class DynamicBoneBuiltin;
class DynamicBoneCollider;
class DynamicBoneProperty;
class DynamicBoneSetting;
class EntityStore;
class EventDescription;
class EventInstance;
class EventSystem;
struct ExposedRef;
class Font;
struct FrameData;
class FrameLoop;
class FrameSystem;
class FrameSystems;
class GameObject;
struct GenerationSettings;
struct GlyphInfo;
class Gradient;
class Graphic;
class GraphicMask;
class Graphics;
class GridLayoutGroup;
class GroupTrack;
struct GuiStyle;
class HorizontalLayoutGroup;
class HostMessages;
class HttpCall;
class HttpFetch;
class Image;
class Immediate;
class InputField;
class InstantiateOperation;
class JavaObject;
class JobHandle;
// A const Json& parameter needs no more than this. The code in parse_util.cpp returns Json by
// value and calls its methods, so it needs the full type.
class Json;
class LayoutElement;
class LayoutGroup;
class Light;
class LineGraphic;
class LineRenderer;
class MainThread;
class Material;
class MemberPath;
class MemorySnapshot;
class Mesh;
class MeshCollider;
class MeshEffect;
class MeshFilter;
class MeshRenderer;
class MeshText;
class NativeMultiMap;
class NavAgent;
class NavBaker;
class NavData;
class NavHandle;
struct NavHit;
class NavLink;
class NavObstacle;
class NavPath;
class NavWorld;
class Object;
class PaintContext;
struct Particle;
class ParticleRenderer;
class ParticleSystem;
struct ParticleValue;
struct PhysicsSettings;
class Playable;
class PlayableBehaviour;
class PlayableGraph;
class PhoneAlbum;
class PointerEvent;
struct PointerHit;
class PolygonCollider2D;
class PropertyBlock;
class PropertyValues;
struct QualitySettings;
class RawImage;
struct RayHit;
class Raycaster;
struct Readback;
class RectMask;
struct RectMath;
class RectTransform;
class Referable;
class RenderSettings;
class RenderTexture;
class Renderer;
class RigBrain;
class RigCamera;
struct RigCameraState;
// A coroutine returning Routine, such as DelaySavePlayerPrefs, needs the full type where its body
// stands, and so does a RoutineRef held by value.
class Routine;
class RoutineRef;
class Scene;
class Scenes;
class ScreenInfo;
class ScreenKeyboard;
class Scrollbar;
class ScrollView;
class Selectable;
class Shader;
class ShaderGlobals;
class ShaderVariantCollection;
class Shared;
class SizeFitter;
class SkinnedMeshRenderer;
class Slider;
class Sound;
class SoundSink;
class SoundSystem;
class SphereCollider;
class Sprite;
class SpriteAtlas;
class SpriteRenderer;
class StateBehaviour;
class SwayingTree;
struct SystemInfo;
class TcpConnection;
class TcpListener;
class Terrain;
class TerrainCollider;
class TerrainLayer;
// Inside MessagePackReader the method Text hides this class, so there it would have to be written
// host::Text.
class Text;
class TextAsset;
class TextGenerator;
class TextOutline;
class Texture2D;
class Texture3D;
class Texture;
class Time;
class TimelineAsset;
class TimelineClip;
class TimelineDirector;
class TimelineTrack;
class Toggle;
class ToggleGroup;
class TrailRenderer;
class Transform;
class Tween;
class TweenAnimation;
class TweenEngine;
// ParseUtil names Type without a qualifier. Lookup finds it as if it stood in the global
// namespace, so a Type declared in Draxen or Draxen::Utility would hide this one.
class Type;
class UiComponent;
struct UiVertex;
struct Url;
struct Value;
class Vca;
class VertexStream;
class VerticalLayoutGroup;
class VideoClip;
class VideoPlayer;
class WebSocket;
class WebView;
class WindAsset;
class WindZone;
class ZipReader;

// With its underlying type fixed, an enum can be passed and stored by value from this line alone.
// The definition must have the same underlying type, and the enumerators stay unknown until it is
// included.
enum class AnimatorCulling : int;
enum class KeyCode : int;
enum class SkipFrameMode : int;
enum class SoundResult : int;

// A default template argument may be given just once among the declarations in view, so one added
// here must not be repeated in the definition.
template <class F>
class Callback;
// The parameter pack takes any number of types, so Event<> and Event<int, float> are both valid
// names.
template <class... A>
class Event;
template <class T>
class Held;
template <class T>
class NativeArray;
// Naming Ref<Light> in a function declaration needs neither definition. A field of that type needs
// the one of Ref.
template <class T>
class Ref;
// Describe methods take the builder by reference, so a header can declare them with this line
// alone.
template <class T>
class TypeBuilder;

}

namespace DZ::Utils
{
// Declared in its own namespace, since a declaration elsewhere would make another class. The
// using-declaration in ClientNames then brings in this one name and leaves the rest of DZ::Utils
// out.
class GameLog;
}

namespace Draxen::Const  // app/const/
{
}
namespace Draxen
{
// Must come before ClientNames, whose using-declaration needs an existing name. The empty
// Draxen::Const above is opened for the same reason.
class AppFacade;
}

/// What each root namespace sees without naming where it stands.
namespace ClientNames
{
using namespace host;
using namespace Draxen::Const;
using Draxen::AppFacade;
using DZ::Utils::GameLog;
}
namespace Draxen
{
using namespace ClientNames;
}
namespace DZ
{
using namespace ClientNames;
}
namespace DraXen
{
using namespace ClientNames;
}
namespace KrHubSdk
{
using namespace ClientNames;
}
namespace Live
{
using namespace ClientNames;
}
namespace Gazon
{
using namespace ClientNames;
}
namespace QXV3
{
using namespace ClientNames;
}
namespace FastOcean
{
using namespace ClientNames;
}
namespace MusicianLib
{
using namespace ClientNames;
}
namespace TessikPackModule
{
using namespace ClientNames;
}
namespace TessikPackUtils
{
using namespace ClientNames;
}
namespace Kerrow
{
using namespace ClientNames;
}
namespace VELMARA
{
using namespace ClientNames;
}
namespace RodADU
{
using namespace ClientNames;
}
namespace RodADUWrapper
{
using namespace ClientNames;
}
namespace ProtocolTestDll
{
using namespace ClientNames;
}
namespace MeshPainter
{
using namespace ClientNames;
}
namespace BatchCombiner
{
using namespace ClientNames;
}
namespace Demo
{
using namespace ClientNames;
}
namespace Huawei
{
using namespace ClientNames;
}
