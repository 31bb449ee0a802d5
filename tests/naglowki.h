// Precompiled for every test.
#pragma once
#include <gmock/gmock.h>

#include "cmake/naglowki.h"
