/*
 * Moves poses between scene transforms and the solver's copies: Read takes the world pose in,
 * Write puts the solved one back, and FixTransform returns the local pose that
 * StoreDefaultLocalState noted.
 */
#include "character/animation/ik/bone.h"

#include "host/scene/transform.h"

namespace Draxen::IK
{

void Point::StoreDefaultLocalState()
{
    defaultLocalPosition = transform->localPosition();
    defaultLocalRotation = transform->localRotation();
}

void Point::FixTransform() const
{
    if (transform->localPosition() != defaultLocalPosition) transform->SetLocalPosition(defaultLocalPosition);
    if (transform->localRotation() != defaultLocalRotation) transform->SetLocalRotation(defaultLocalRotation);
}

void Bone::Read(Vector3 position, const Quaternion& rotation)
{
    // Solving starts from the pose that was just read.
    readPosition = solverPosition = position;
    readRotation = solverRotation = rotation;
}

void Bone::Read()
{
    Read(transform->position(), transform->rotation());
}

void Bone::Write() const
{
    if (transform) transform->SetPositionAndRotation(solverPosition, solverRotation);
}

}
