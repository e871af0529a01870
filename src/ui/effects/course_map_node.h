#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen
{

/// What a template says of one node of a course map.
class CourseMapNode : public Component
{
public:
    int courseId = 0, chapter = 0, nodeType = 0;
    bool isHeadNode = false;

    static void Describe(TypeBuilder<CourseMapNode>& t);
};

}
