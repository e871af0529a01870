/*
 * Describes what a mask saves, its list of paths, and registers the class.
 */
#include "host/animation/avatar_mask.h"

#include "host/object/describe.h"

namespace host
{

void AvatarMask::Describe(TypeBuilder<AvatarMask>& t)
{
    t.Name("Host.AvatarMask").Base<Named>();
    t.Saved("paths", &AvatarMask::paths);
}

static const Registered<AvatarMask> registered;

}
