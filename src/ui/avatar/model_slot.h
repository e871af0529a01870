#pragma once

#include "core/names.h"

// A model slot is a node on an off-screen stage that shows one character.

namespace Draxen::Game
{

class IRideChange;
class ModelView;

/// Gives the slot a model view that is ready for `ChangeModel`. With a ride handler it is a model of the interface, which
/// loads at once; without one it is captured for the world.
Ref<ModelView> WireModelSlot(Transform& slot, Transform* effectParent, IRideChange* rideHandler);

/// Ends the slot, with its character and effect generator. `DestroyAllModel` makes room for another character. Ignores null.
void CloseModelSlot(ModelView* modelView);

void AnimateEveryFrame(const ModelView& modelView);

}
