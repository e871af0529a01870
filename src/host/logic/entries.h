#pragma once

namespace host
{

/// The entry of the logic library `clientworld` that has this exact name; none when there is none.
void* FindEntry(const char* name);

}
