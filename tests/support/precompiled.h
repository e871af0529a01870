#pragma once

#include "core/precompiled.h"

#include <gtest/gtest.h>
