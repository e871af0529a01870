#pragma once

namespace Draxen
{

/// Lists the content that one run loads. Nothing starts it yet.
class DZBaseCollect
{
public:
    static inline bool valid = false;
    static void End() { valid = false; }
};

}
