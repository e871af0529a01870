#pragma once

#include "host/object/object.h"

namespace host
{

class Collider;
class Collider2D;
class GameObject;

/// A component that is told what its object's colliders run into. Triggers are told while one of the two has a body.
/// Collisions and contacts on a plane need simulated bodies: here only tests raise them.
class IContactListener
{
public:
    IContactListener() { ++living; }
    IContactListener(const IContactListener&) { ++living; }
    IContactListener& operator=(const IContactListener&) = default;
    virtual ~IContactListener() { --living; }

    virtual void OnTriggerEnter(Collider& other) {}
    virtual void OnTriggerExit(Collider& other) {}
    virtual void OnCollisionEnter(GameObject& other) {}
    virtual void OnCollisionExit(GameObject& other) {}
    virtual void OnTriggerEnter2D(Collider2D& other) {}
    virtual void OnTriggerExit2D(Collider2D& other) {}
    virtual void OnCollisionEnter2D(GameObject& other) {}
    virtual void OnCollisionExit2D(GameObject& other) {}

    inline static int living = 0;
};
}
