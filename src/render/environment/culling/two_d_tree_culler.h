#pragma once

#include "render/environment/culling/frustum.h"

#include <algorithm>
#include <concepts>
#include <memory>
#include <optional>
#include <vector>

namespace Gazon
{

/// Something that stands on the ground plane, whose axes are `x` and `y`.
template <class T>
concept ITwoDElement = requires(const T element) {
    { element.x() } -> std::same_as<float>;
    { element.y() } -> std::same_as<float>;
    { element.bounds() } -> std::same_as<Bounds>;
    { element.group() } -> std::same_as<int>;
};

template <ITwoDElement T>
class TwoDTreeCuller;

/// A range of the caller's elements with the box around them. The walks skip a disabled node and all below it.
/// Once all boxes are known they only read, so several may run at a time.
template <ITwoDElement T>
class TwoDTreeCullerNode
{
public:
    int nodeDimension = 0;  // the axis along which an inner node is split: 0 is x, 1 is y
    std::unique_ptr<TwoDTreeCullerNode> left, right;
    std::vector<T>* fullList = nullptr;
    int elementIndex = 0, elementCount = 0;
    bool enabled = true;

    bool isLeaf() const { return !left || !right; }
    std::span<T> elements() const { return std::span(*fullList).subspan(elementIndex, elementCount); }
    T& operator[](int i) const { return fullList->at(static_cast<size_t>(elementIndex + i)); }

    const Bounds& bounds()
    {
        if (!bounds_) ForceRebuildAABB();
        return *bounds_;
    }
    void SetBounds(const Bounds& bounds) { bounds_ = bounds; }

    /// Sorts the range in place, and splits it at the median of its longer side until the parts are small.
    void BuildNode(std::vector<T>& list, int index, int count)
    {
        fullList = &list, elementIndex = index, elementCount = count;
        if (count <= TwoDTreeCuller<T>::minimumElementPerNode) return;

        const std::span<T> range = elements();
        const auto spread = [&](auto axis) {
            const auto [low, high] = std::ranges::minmax(range, {}, axis);
            return (high.*axis)() - (low.*axis)();
        };
        nodeDimension = spread(&T::x) > spread(&T::y) ? 0 : 1;
        std::ranges::sort(range, {}, nodeDimension == 0 ? &T::x : &T::y);
        left = std::make_unique<TwoDTreeCullerNode>();
        right = std::make_unique<TwoDTreeCullerNode>();
        left->BuildNode(list, index, count / 2);
        right->BuildNode(list, index + count / 2, count - count / 2);
    }

    /// Computes the boxes of the whole subtree. That of a leaf without elements is empty.
    void ForceRebuildAABB()
    {
        if (isLeaf()) {
            bounds_ = elementCount > 0 ? (*this)[0].bounds() : Bounds();
            for (int i = 1; i < elementCount; ++i) bounds_->Merge((*this)[i].bounds());
            return;
        }
        left->ForceRebuildAABB();
        right->ForceRebuildAABB();
        bounds_ = left->bounds();
        bounds_->Merge(right->bounds());
    }

    /// Visits the leaves that touch the frustum, and the inner nodes that lie wholly inside it in place of their subtrees.
    template <std::derived_from<IFrustum> Frustum, class NodeWalker>
    void WalkInboundNodes(const Frustum& frustum, NodeWalker&& walker)
    {
        if (!enabled) return;
        const int side = frustum.TestAABB(bounds(), false);
        if (side == IFrustum::Outside) return;
        if (side == IFrustum::Inside || isLeaf()) {
            walker(*this);
            return;
        }
        left->WalkInboundNodes(frustum, walker);
        right->WalkInboundNodes(frustum, walker);
    }

    /// Parents come before their children.
    template <class NodeWalker>
    void WalkNodes(NodeWalker&& walker)
    {
        if (!enabled) return;
        walker(*this);
        if (isLeaf()) return;
        left->WalkNodes(walker);
        right->WalkNodes(walker);
    }

    template <class NodeWalker>
    void WalkLeafNodes(NodeWalker&& walker)
    {
        WalkNodes([&](TwoDTreeCullerNode& node) {
            if (node.isLeaf()) walker(node);
        });
    }

    template <class ElementWalker>
    void WalkElements(ElementWalker&& walker)
    {
        WalkLeafNodes([&](TwoDTreeCullerNode& leaf) { std::ranges::for_each(leaf.elements(), walker); });
    }

    /// The first leaf, enabled or not, that touches the box and passes the test; null when there is none.
    template <class Test>
    TwoDTreeCullerNode* FindLeaf(const Bounds& box, Test&& test)
    {
        if (!bounds().Intersects(box)) return nullptr;
        if (isLeaf()) return test(*this) ? this : nullptr;
        TwoDTreeCullerNode* const found = left->FindLeaf(box, test);
        return found ? found : right->FindLeaf(box, test);
    }

private:
    std::optional<Bounds> bounds_;
};

/// Finds the groups of elements that may lie inside a frustum. The caller keeps the elements, in the order that the build left.
template <ITwoDElement T>
class TwoDTreeCuller
{
public:
    using Node = TwoDTreeCullerNode<T>;

    static constexpr int minimumElementPerNode = 16;  // the most that stay one leaf

    std::unique_ptr<Node> rootNode;

    void BuildTree(std::vector<T>& list)
    {
        rootNode = std::make_unique<Node>();
        rootNode->BuildNode(list, 0, static_cast<int>(list.size()));
        rootNode->ForceRebuildAABB();
    }

    template <class Frustum, class NodeWalker>
    void WalkInboundNodes(const Frustum& frustum, NodeWalker&& walker) const
    {
        if (rootNode) rootNode->WalkInboundNodes(frustum, walker);
    }

    template <class NodeWalker>
    void WalkLeafNodes(NodeWalker&& walker) const
    {
        if (rootNode) rootNode->WalkLeafNodes(walker);
    }

    /// Appends at most `count` subtrees that together cover `root`, or else the whole tree, from left to right.
    void GetScratchBounds(int count, std::vector<Node*>& nodes, Node* root = nullptr) const
    {
        if (!root && !(root = rootNode.get())) return;
        if (count <= 1 || root->isLeaf()) return nodes.push_back(root);
        GetScratchBounds(count / 2, nodes, root->left.get());
        GetScratchBounds(count - count / 2, nodes, root->right.get());
    }
};

}
