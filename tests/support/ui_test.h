#pragma once

#include "host/device/device_input.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas.h"
#include "host/ui/events/event_system.h"
#include "host/ui/events/raycaster.h"
#include "host/ui/image.h"

#include <gtest/gtest.h>

/// A canvas over a screen of 1920 to 1080 pixels, and someone to tell what the player does.
class UiTest : public testing::Test
{
protected:
    UiTest()
    {
        host::InputDriver::Reset();
        canvas = Add("Canvas")->AddComponent<host::Canvas>();
        canvas->gameObject().AddComponent<host::Raycaster>();
        events = Add("Events")->AddComponent<host::EventSystem>();
    }
    ~UiTest() override
    {
        for (const host::Ref<host::GameObject>& object : objects) host::DestroyNow(object.Get());
        host::FreeEnded();
        host::InputDriver::Reset();
    }

    host::Ref<host::GameObject> Add(std::string_view name) { return objects.emplace_back(host::GameObject::Create(name)); }
    /// With `T`, of that size and with its centre so far from that of the parent, which is the canvas unless it is given.
    template <class T = host::Image>
    host::Ref<T> Add(std::string_view name, host::Vector2 size, host::Vector2 centre = {}, host::Component* parent = nullptr)
    {
        const host::Ref<host::GameObject> object = host::GameObject::Create(name);
        object->AddComponent<host::RectTransform>();
        object->transform().SetParent(parent ? &parent->transform() : &canvas->transform(), false);
        object->rectTransform()->SetSizeDelta(size);
        object->rectTransform()->SetAnchoredPosition(centre);
        return object->AddComponent<T>();
    }
    static void Step() { host::FrameLoop::Step(0.02f); }

    std::vector<host::Ref<host::GameObject>> objects;
    host::Ref<host::Canvas> canvas;
    host::Ref<host::EventSystem> events;
};
