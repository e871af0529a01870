/*
 * Makes the one flock manager at the first call of `instance()` and hands out the same object from
 * then on.
 */
#include "world/boids_manager.h"

namespace Draxen::Boids
{

BoidsManager& BoidsManager::instance()
{
    static const Held<BoidsManager> manager = Make<BoidsManager>();
    return *manager;
}

}
