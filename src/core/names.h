#pragma once

// Opens the host in every root namespace of the client. Host classes are declared here and nowhere else: a `class Light;`
// inside `Draxen` would silently make another class.

namespace host
{

class Application;
class AssetBundle;
class AsyncOperation;
class Camera;
class Canvas;
class CanvasGroup;
class CanvasScaler;
class CanvasUpdates;
class Clock;
class CommandBuffer;
class Component;
class ComputeBuffer;
class ComputeShader;
class Cubemap;
class DeviceInput;
class EventSystem;
class FrameLoop;
class GameObject;
class Graphic;
class GraphicMask;
class Graphics;
class HostMessages;
class Image;
class Immediate;
class Json;
class Light;
class Material;
class Mesh;
class MeshFilter;
class MeshRenderer;
class Object;
class PointerEvent;
struct PointerHit;
class Profiler;
class PropertyBlock;
class PropertyValues;
struct QualitySettings;
class RawImage;
class Raycaster;
class RectMask;
struct RectMath;
class RectTransform;
class Referable;
class RenderSettings;
class RenderTexture;
class Renderer;
class Routine;
class RoutineRef;
class Scene;
class Scenes;
class ScreenInfo;
class Shader;
class ShaderGlobals;
class ShaderVariantCollection;
class Shared;
class SkinnedMeshRenderer;
class Sprite;
class SpriteAtlas;
class SpriteRenderer;
struct SystemInfo;
class Texture2D;
class Texture3D;
class Texture;
class Time;
class Transform;
class Type;
class UiComponent;
struct UiVertex;
class VertexStream;

enum class KeyCode : int;

template <class F>
class Callback;
template <class... A>
class Event;
template <class T>
class Held;
template <class T>
class Ref;
template <class T>
class TypeBuilder;

}

namespace DZ::Utils
{
class GameLog;
}

namespace Draxen::Const  // app/const/
{
}

namespace Draxen
{
using namespace host;
using namespace Const;
class AppFacade;
using DZ::Utils::GameLog;
}
namespace DZ
{
using namespace host;
using namespace Draxen::Const;
using Draxen::AppFacade;
using DZ::Utils::GameLog;
}
namespace DraXen
{
using namespace host;
using namespace Draxen::Const;
using Draxen::AppFacade;
using DZ::Utils::GameLog;
}
namespace KrHubSdk
{
using namespace host;
using namespace Draxen::Const;
using Draxen::AppFacade;
using DZ::Utils::GameLog;
}
namespace Live
{
using namespace host;
using namespace Draxen::Const;
using Draxen::AppFacade;
using DZ::Utils::GameLog;
}
namespace Gazon
{
using namespace host;
using namespace Draxen::Const;
using Draxen::AppFacade;
using DZ::Utils::GameLog;
}
namespace QXV3
{
using namespace host;
using namespace Draxen::Const;
using Draxen::AppFacade;
using DZ::Utils::GameLog;
}
namespace FastOcean
{
using namespace host;
using namespace Draxen::Const;
using Draxen::AppFacade;
using DZ::Utils::GameLog;
}
namespace MusicianLib
{
using namespace host;
using namespace Draxen::Const;
using Draxen::AppFacade;
using DZ::Utils::GameLog;
}
namespace TessikPackModule
{
using namespace host;
using namespace Draxen::Const;
using Draxen::AppFacade;
using DZ::Utils::GameLog;
}
