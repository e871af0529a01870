#pragma once

#include <algorithm>
#include <unordered_map>
#include <vector>

namespace Draxen
{

/// Which node depends on which. Nodes and edges keep the order of adding.
template <class T>
class DAG
{
public:
    void AddNode(T node) { IndexOf(node); }
    void AddEdge(T from, T to)
    {
        const size_t first = IndexOf(from), second = IndexOf(to);
        _graph[first].successors.push_back(second);
    }

    /// Every node once, each before all that it depends on. Assumes that there is no cycle.
    std::vector<T> TopologicalSort() const
    {
        std::vector<bool> visited(_graph.size());
        std::vector<T> stack;
        for (size_t i = 0; i < _graph.size(); ++i) Visit(i, visited, stack);
        std::reverse(stack.begin(), stack.end());
        return stack;
    }
    /// From the node that closes a cycle backwards and on to where the search began; empty when there is none.
    std::vector<T> FindCyclePath() const
    {
        std::vector<Mark> marks(_graph.size(), Mark::Unseen);
        std::vector<T> path;
        for (size_t i = 0; i < _graph.size(); ++i) {
            if (FindsCycle(i, marks, path)) break;
        }
        return path;
    }
    bool HasCycle() const { return !FindCyclePath().empty(); }

private:
    enum class Mark : char { Unseen, Visiting, Visited };
    struct Node {
        T node;
        std::vector<size_t> successors;
    };

    size_t IndexOf(T node)
    {
        const auto [found, isNew] = indices.try_emplace(node, _graph.size());
        if (isNew) _graph.push_back({node, {}});
        return found->second;
    }
    void Visit(size_t index, std::vector<bool>& visited, std::vector<T>& stack) const
    {
        if (visited[index]) return;
        visited[index] = true;
        for (const size_t next : _graph[index].successors) Visit(next, visited, stack);
        stack.push_back(_graph[index].node);
    }
    bool FindsCycle(size_t index, std::vector<Mark>& marks, std::vector<T>& path) const
    {
        if (marks[index] == Mark::Visited) return false;
        bool found = marks[index] == Mark::Visiting;
        marks[index] = Mark::Visiting;
        for (size_t i = 0; !found && i < _graph[index].successors.size(); ++i) {
            found = FindsCycle(_graph[index].successors[i], marks, path);
        }
        if (found)
            path.push_back(_graph[index].node);
        else
            marks[index] = Mark::Visited;
        return found;
    }

    std::vector<Node> _graph;
    std::unordered_map<T, size_t> indices;
};

}
