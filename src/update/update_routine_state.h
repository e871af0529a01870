#pragma once

namespace Draxen::InitScene
{

/// How a step of the update came out. A caller sets `Continue` before a chain of steps and tests for `Break` after each.
enum class UpdateRoutineState { Continue, Break, Skip };

inline const char* NameOf(UpdateRoutineState state)
{
    return state == UpdateRoutineState::Continue ? "Continue" : state == UpdateRoutineState::Break ? "Break" : "Skip";
}

}

namespace Draxen::Update
{
using InitScene::UpdateRoutineState;
}
