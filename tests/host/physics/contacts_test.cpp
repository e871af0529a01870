/*
 * Moves a guest in and out of a room's box and compares the string that a listening component
 * builds from its trigger calls. Each phase changes one thing and then runs the frame loop for 0.1
 * seconds before it looks. The string is not cleared between phases, so each expectation holds the
 * whole history.
 */
#include "host/physics/contacts.h"
#include "host/object/describe.h"
#include "host/physics/body.h"
#include "host/physics/primitive_colliders.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"

#include <gtest/gtest.h>

using namespace host;

namespace
{

struct Ear : Component, IContactListener {
    std::string heard;
    void OnTriggerEnter(Collider& other) override { heard += "+" + other.name(); }
    void OnTriggerExit(Collider& other) override { heard += "-" + other.name(); }
    static void Describe(TypeBuilder<Ear>& t) { t.Name("Tests.Ear").Base<Component>(); }
};
const Registered<Ear> registered;

TEST(Contacts, ListenersHearWhatComesAndGoes)
{
    const Ref<GameObject> room = GameObject::Create("room"), guest = GameObject::Create("guest");
    room->AddComponent<BoxCollider>()->SetSize({4, 4, 4});
    const Ref<Collider> area = room->GetComponent<Collider>();
    const Ref<Ear> ear = room->AddComponent<Ear>();
    guest->AddComponent<SphereCollider>();
    guest->transform().SetPosition({2.4f, 0, 0});
    FrameLoop::RunFor(0.1f);
    EXPECT_EQ(ear->heard, "") << "neither is a trigger";
    area->trigger = true;
    FrameLoop::RunFor(0.1f);
    EXPECT_EQ(ear->heard, "") << "nor has a body";
    guest->AddComponent<Body>();
    FrameLoop::RunFor(0.1f);
    EXPECT_EQ(ear->heard, "+guest");
    // The box ends at 2, 2. Beside it the gap was 0.4, but to its corner it is 0.4 times the root
    // of 2, about 0.57, which is more than the sphere's radius.
    guest->transform().SetPosition({2.4f, 2.4f, 0});  // the bounds still meet
    FrameLoop::RunFor(0.1f);
    EXPECT_EQ(ear->heard, "+guest-guest");
    guest->transform().SetPosition({});
    FrameLoop::RunFor(0.1f);
    EXPECT_EQ(ear->heard, "+guest-guest+guest");
    DestroyNow(guest.Get());
    FrameLoop::RunFor(0.1f);
    DestroyNow(room.Get());
    FreeEnded();
    EXPECT_EQ(IContactListener::living, 0);
}

}
