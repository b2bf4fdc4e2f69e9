#pragma once
#include <functional>

// For tests, which are all linked with cmake/test_disk.cpp: hears of each wait for the disk, on its thread and before
// it begins, with the open file or folder.
extern std::function<void(int file)> beforeSync;
