#pragma once

#include "camera/view/camera_view.h"

#include <functional>

// How the camera manager passes a request to a view that may be missing.

namespace Draxen::Manager
{

template <class Operation, class... A>
void Tell(const Ref<Game::CameraView>& view, Operation operation, A&&... args)
{
    if (view) std::invoke(operation, *view, std::forward<A>(args)...);
}

/// Calls an operation or reads a field; returns `missing` without a view.
template <class R, class Member, class... A>
R Ask(const Ref<Game::CameraView>& view, R missing, Member member, A&&... args)
{
    return view ? std::invoke(member, *view, std::forward<A>(args)...) : missing;
}

}
