// Working memory that runs out when a test says so.
#pragma once
#include <cstddef>

/// As long as it exists, the pool of scratch memory has nothing, and of the library's calls of malloc one fails, on whichever
/// thread: that after `granted` others.
class ScarceMemory {
public:
    explicit ScarceMemory(long granted);
    ~ScarceMemory();
    ScarceMemory(const ScarceMemory&) = delete;
    ScarceMemory& operator=(const ScarceMemory&) = delete;

    bool hasRefused() const;

private:
    void* (*pool_)(std::size_t, std::size_t);
};

/// As long as it exists, `new` throws on this thread.
struct NoNewObjects {
    NoNewObjects();
    ~NoNewObjects();
    NoNewObjects(const NoNewObjects&) = delete;
    NoNewObjects& operator=(const NoNewObjects&) = delete;
};
