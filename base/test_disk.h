#pragma once
#include <functional>

// For tests, which are all linked with cmake/test_disk.cpp: one at a time hears of each wait for the disk, on its
// thread and before it begins, with the open file or folder. Answers with the error that the disk gives, such as EIO,
// or 0.
class BeforeSync {
 public:
  explicit BeforeSync(std::function<int(int file)> answer);
  ~BeforeSync();  // waits for the answers that other threads are getting
  BeforeSync(const BeforeSync&) = delete;
  BeforeSync& operator=(const BeforeSync&) = delete;

 private:
  const std::function<int(int file)> answer;
};
