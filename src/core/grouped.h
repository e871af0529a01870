#pragma once

// Stands before sources that are compiled as one. Nearly each of them ends with a static object `registered`. Here every use of
// that word makes another name, so nothing else can be called that.
#define JOINED(name, number) name##number
#define NUMBERED(name, number) JOINED(name, number)
#define registered NUMBERED(registered, __COUNTER__)
