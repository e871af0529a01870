/*
 * Gives three list types the names scripts know them by and registers them during static
 * initialization.
 */
#include "script/script_list.h"

namespace Draxen
{

template <>
const char* const IntList::Name = "Draxen.IntList";

template <>
const char* const TextList::Name = "Draxen.TextList";

template <>
const char* const Vector3List::Name = "Draxen.Vector3List";

static const Registered<IntList, TextList, Vector3List> registered;

}
