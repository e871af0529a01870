#pragma once

namespace host
{

class AnimationClip;
class GameObject;

/// The events that clips have passed in this frame. They are delivered once all poses stand.
class ClipEvents
{
public:
    /// Those between two times of the clip's clock, for the components of `receiver`.
    static void Pass(const AnimationClip& clip, double from, double to, GameObject& receiver);
    static void Deliver();
};

}
