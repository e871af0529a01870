/*
 * Turns a culling tree into a flat run of records and back. Save writes both subtrees and then the
 * node, so Load needs no pointers: it keeps finished subtrees on a stack, and an inner node takes
 * the top two as its children. The elements are not stored, so the list given to Load must be in
 * the order that the build left.
 */
#pragma once

#include "render/environment/binary_values.h"
#include "render/environment/culling/two_d_tree_culler.h"

namespace Gazon
{

/// A tree as a file holds it: a record for each node, children before their parent.
class TwoDTreeCullerSerializer
{
public:
    // Three 32-bit integers and two vectors of three floats: 12 + 24 bytes.
    static constexpr int RecordSize = 36;

    /// Returns the number of bytes written.
    template <class T>
    static int Save(TwoDTreeCullerNode<T>& node, BinaryWriter& file)
    {
        int written = RecordSize;
        if (!node.isLeaf()) {
            written += Save(*node.left, file);
            written += Save(*node.right, file);
        }
        file.Write(node.elementIndex);
        file.Write(node.elementCount);
        // The low byte marks a leaf and the rest holds the axis: a leaf with axis 1 is 257, an
        // inner node with axis 1 is 256.
        file.Write(node.nodeDimension * 256 + node.isLeaf());
        Draxen::WriteVector3(file, node.bounds().center);
        Draxen::WriteVector3(file, node.bounds().extents);
        return written;
    }

    /// The node of the last whole record; null without one. Throws `std::invalid_argument` for records that are no tree over the
    /// list.
    template <class T>
    static std::unique_ptr<TwoDTreeCullerNode<T>> Load(std::vector<T>& list, std::string_view bytes)
    {
        struct Subtree {
            std::unique_ptr<TwoDTreeCullerNode<T>> root;
            int depth = 1;
        };
        std::vector<Subtree> stack;
        std::vector<bool> isInLeaf(list.size());
        for (BinaryReader reader(bytes); reader.remaining() >= RecordSize;) {
            Subtree tree{std::make_unique<TwoDTreeCullerNode<T>>()};
            if (ReadNode(reader, list, *tree.root)) {
                Claim(isInLeaf, tree.root->elementIndex, tree.root->elementCount);
            } else {
                if (stack.size() < 2) throw std::invalid_argument("an inner node lacks its children");
                // The right child was written last, so it lies on top and comes off first.
                for (auto* child : {&tree.root->right, &tree.root->left}) {
                    *child = std::move(stack.back().root);
                    // A leaf counts as 1, so a node above two leaves has depth 2.
                    tree.depth = std::max(tree.depth, stack.back().depth + 1);
                    stack.pop_back();
                }
                if (tree.depth > MaxDepth) throw std::invalid_argument("the tree is too deep");
            }
            stack.push_back(std::move(tree));
        }
        return stack.empty() ? nullptr : std::move(stack.back().root);
    }

private:
    static constexpr int MaxDepth = 256;  // the walks recurse; a built tree stays below 32

    /// True for a leaf.
    template <class T>
    static bool ReadNode(BinaryReader& reader, std::vector<T>& list, TwoDTreeCullerNode<T>& node)
    {
        node.fullList = &list;
        node.elementIndex = reader.Read<int32_t>();
        node.elementCount = reader.Read<int32_t>();
        const auto dimensionAndIsLeaf = reader.Read<int32_t>();
        node.nodeDimension = dimensionAndIsLeaf >> 8;
        // Braces evaluate from left to right, so the center is read before the extents, as Save
        // wrote them.
        node.SetBounds({Draxen::ReadVector3(reader), Draxen::ReadVector3(reader)});
        // Subtracting avoids the overflow that index + count could cause. With 10 elements, index
        // 8 and count 3 fail, since 3 > 2.
        if (node.elementIndex < 0 || node.elementCount < 0 || node.elementCount > std::ssize(list) - node.elementIndex)
            throw std::invalid_argument("a node's range lies outside the elements");
        return (dimensionAndIsLeaf & 0xFF) != 0;
    }

    static void Claim(std::vector<bool>& isInLeaf, int first, int count)
    {
        // ReadNode has already checked the range, so the index stays within the flags. An empty
        // leaf claims nothing.
        for (int i = first; i < first + count; ++i) {
            if (isInLeaf[i]) throw std::invalid_argument("the ranges of two leaves overlap");
            isInLeaf[i] = true;
        }
    }
};

}
