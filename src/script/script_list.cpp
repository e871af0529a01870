#include "script/script_list.h"

namespace Draxen
{

template <>
const char* const IntList::Name = "Draxen.IntList";

template <>
const char* const Vector3List::Name = "Draxen.Vector3List";

static const Registered<IntList, Vector3List> registered;

}
