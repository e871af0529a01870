#pragma once

// Opens the host in every root namespace of the client. Host classes are declared here and nowhere else: a `class Light;`
// inside `Draxen` would silently make another class.

namespace host
{

class Application;
class AssetBundle;
class Component;
class GameObject;
class Json;
class Object;
class RectTransform;
class Referable;
class Scene;
class Shared;
class Transform;
class Type;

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

namespace Draxen
{
using namespace host;
class AppFacade;
using DZ::Utils::GameLog;
}
namespace DZ
{
using namespace host;
using Draxen::AppFacade;
using DZ::Utils::GameLog;
}
namespace DraXen
{
using namespace host;
using Draxen::AppFacade;
using DZ::Utils::GameLog;
}
namespace KrHubSdk
{
using namespace host;
using Draxen::AppFacade;
using DZ::Utils::GameLog;
}
namespace Live
{
using namespace host;
using Draxen::AppFacade;
using DZ::Utils::GameLog;
}
namespace Gazon
{
using namespace host;
using Draxen::AppFacade;
using DZ::Utils::GameLog;
}
namespace QXV3
{
using namespace host;
using Draxen::AppFacade;
using DZ::Utils::GameLog;
}
namespace FastOcean
{
using namespace host;
using Draxen::AppFacade;
using DZ::Utils::GameLog;
}
namespace MusicianLib
{
using namespace host;
using Draxen::AppFacade;
using DZ::Utils::GameLog;
}
namespace TessikPackModule
{
using namespace host;
using Draxen::AppFacade;
using DZ::Utils::GameLog;
}
