#pragma once

namespace host
{

/// How many routines have been started and not finished. For leak checks between two frames.
int CountWaitingRoutines();

}
