#pragma once

namespace host
{

/// Rises when an object or component of a template that is loaded comes, goes or moves; not when the whole template ends.
inline int templateChanges = 0;

}
