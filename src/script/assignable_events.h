#pragma once

namespace Draxen
{

/// An attribute of a class whose events scripts treat as fields: assigning a function or nil replaces the scripts' listeners.
/// Those of the client stay.
struct AssignableEvents {};

}
