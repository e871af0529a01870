/*
 * Carries a text from the platform to a named method of a game object: Post queues it for the main
 * thread, and Deliver looks the object up only when it runs there.
 */
#include "host/kits/host_messages.h"

#include "host/device/log.h"
#include "host/jobs/main_thread.h"
#include "host/object/value.h"
#include "host/scene/application.h"
#include "host/scene/game_object.h"

namespace host
{

static void Deliver(const std::string& receiver, const std::string& method, const std::string& text)
{
    if (Application::hasQuit()) return;
    const Ref<GameObject> object = GameObject::Find(receiver);
    if (object && object->CallByName(method, Value::Of(text))) return;
    Log::Write(LogType::Warning, "Nobody receives the message " + method + " for " + receiver);
}

void HostMessages::Post(std::string_view objectName, std::string_view method, std::string_view text)
{
    // The views may no longer be valid when the task runs, so it owns copies.
    MainThread::Post([object = std::string(objectName), method = std::string(method), text = std::string(text)] {
        Deliver(object, method, text);
    });
}

}
