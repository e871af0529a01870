#include "script/script_list.h"

namespace Draxen
{

template <>
const char* const IntList::Name = "Draxen.IntList";

static const Registered<IntList> registered;

}
