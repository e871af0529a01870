#include "host/kits/host_messages.h"

#include "host/device/log.h"
#include "host/object/value.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"

#include <mutex>

namespace host
{

namespace
{

struct Message {
    std::string object, method, text;
};

std::mutex lock;
std::vector<Message> posted;

void Deliver()
{
    std::vector<Message> messages;
    {
        const std::lock_guard guard(lock);
        messages.swap(posted);
    }
    for (const Message& message : messages) {
        const Ref<GameObject> object = GameObject::Find(message.object);
        if (object && object->CallByName(message.method, Value::Of(message.text))) continue;
        Log::Write(LogType::Warning, "Nobody receives the message " + message.method + " for " + message.object);
    }
}

constexpr int Order = -20;  // ahead of all others at the frame's start
const int hook = FrameLoop::AddHook(FramePoint::FrameStart, Order, &Deliver);

}

void HostMessages::Post(std::string_view objectName, std::string_view method, std::string_view text)
{
    const std::lock_guard guard(lock);
    posted.push_back({std::string(objectName), std::string(method), std::string(text)});
}

}
