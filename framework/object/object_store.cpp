#include "framework/object/object_store.h"
#include <utility>

namespace tvk::openvx {

void ObjectStore::enrol(Reference& object) noexcept
{
    std::lock_guard lock(mutex_);
    if (std::exchange(object.isEnrolled_, true)) return;
    object.previous_ = last_;
    (last_ ? last_->next_ : first_) = &object;
    last_ = &object;
    ++count_;
}

void ObjectStore::dismiss(Reference& object) noexcept
{
    std::lock_guard lock(mutex_);
    if (!std::exchange(object.isEnrolled_, false)) return;
    (object.previous_ ? object.previous_->next_ : first_) = object.next_;
    (object.next_ ? object.next_->previous_ : last_) = object.previous_;
    object.previous_ = object.next_ = nullptr;
    --count_;
}

std::size_t ObjectStore::getCount() const
{
    std::lock_guard lock(mutex_);
    return count_;
}

/// The program's functions may still create and release objects, so the one in hand and the next one are used meanwhile.
void ObjectStore::finishAll() noexcept
{
    Reference* object = first_;
    if (object) use(*object);
    while (object) {
        object->finish();
        Reference* const next = object->next_;
        if (next) use(*next);
        unuse(*object);
        object = next;
    }
}

/// In the order that reference.h gives.
void ObjectStore::clear() noexcept
{
    finishAll();
    for (Reference* object = first_; object; object = object->next_) object->unlink(); // children join the end of the list
    while (Reference* const object = first_) {
        dismiss(*object);
        delete object;
    }
}

} // namespace tvk::openvx
