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

namespace Draxen
{
using namespace host;
class AppFacade;
}
namespace DZ
{
using namespace host;
using Draxen::AppFacade;
}
namespace DraXen
{
using namespace host;
using Draxen::AppFacade;
}
namespace KrHubSdk
{
using namespace host;
using Draxen::AppFacade;
}
namespace Live
{
using namespace host;
using Draxen::AppFacade;
}
namespace Gazon
{
using namespace host;
using Draxen::AppFacade;
}
namespace QXV3
{
using namespace host;
using Draxen::AppFacade;
}
namespace FastOcean
{
using namespace host;
using Draxen::AppFacade;
}
namespace MusicianLib
{
using namespace host;
using Draxen::AppFacade;
}
namespace TessikPackModule
{
using namespace host;
using Draxen::AppFacade;
}
