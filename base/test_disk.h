#pragma once
#include <functional>

// For tests, which are all linked with cmake/test_disk.cpp: hears of each wait for the disk, on its thread and before
// it begins, with the open file or folder. Answers with the error that the disk gives, such as EIO, or 0.
extern std::function<int(int file)> beforeSync;
