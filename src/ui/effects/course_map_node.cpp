/*
 * Describes the saved fields of a course map node and registers the type; the node carries data
 * only and has no behaviour here.
 */
#include "ui/effects/course_map_node.h"

#include "host/object/describe.h"

namespace Draxen
{

void CourseMapNode::Describe(TypeBuilder<CourseMapNode>& t)
{
    t.Name("CourseMapNode").Base<Component>();
    t.Saved("courseId", &CourseMapNode::courseId);
    t.Saved("chapter", &CourseMapNode::chapter);
    t.Saved("isHeadNode", &CourseMapNode::isHeadNode);
    t.Saved("nodeType", &CourseMapNode::nodeType);
}

static const Registered<CourseMapNode> registered;

}
