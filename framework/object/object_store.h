// The objects of a context.
#pragma once
#include "framework/object/reference.h"
#include <mutex>

namespace tvk::openvx {

/// Lists all objects that have no owner, and some that have. The list leads through the objects, so nothing here can fail.
/// No destructor runs under the lock.
class ObjectStore {
public:
    ~ObjectStore() { clear(); }

    void enrol(Reference& object) noexcept;   // twice changes nothing
    void dismiss(Reference& object) noexcept; // the same for one that isn't listed
    std::size_t getCount() const;

    /// Ends all objects, whatever their counts. Only when nobody uses the context any more.
    void clear() noexcept;

private:
    void finishAll() noexcept;

    mutable std::mutex mutex_;
    Reference *first_ = nullptr, *last_ = nullptr;
    std::size_t count_ = 0;
};

} // namespace tvk::openvx
