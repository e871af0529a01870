#pragma once

#include "core/names.h"
#include "host/scene/component.h"

#include <string>

namespace Kerrow::QXV1::ScreenShot
{

/// Takes the messages of the recorder and of the video editor, and runs their routines.
class MonoObject : public Component
{
public:
    static MonoObject& Inst();
    static void QueueOnMainThread(std::string stateReport);  // from any thread

    void Update() override;

    static void Describe(TypeBuilder<MonoObject>& t);
};

}
