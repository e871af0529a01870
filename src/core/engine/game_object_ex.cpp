/*
 * Puts an object on a layer whether or not it has a renderer, then visits those below it.
 */
#include "core/engine/game_object_ex.h"

#include "host/render/renderer.h"

namespace Draxen
{

void GameObjectEx::SetLayer(GameObject* go, int layer)
{
    if (!go) return;
    go->layer = layer;
    go->Visit(false, [layer](GameObject& object) {
        if (object.GetComponent<Renderer>()) object.layer = layer;
    });
}

}
