/*
 * Reads and writes attributes through the table of each type, and carries a virtual object through
 * verification, runs and the end of its graph. The first restore saves the declared description
 * and later ones return to it; validate then adopts what the writer makes and takes memory for it;
 * prepareForRun compares the result with the last run and clears contents that no longer fit. At
 * the end, freeUnused and CallOnObject settle through calls_, hasGraphEnded_ and the lock of the
 * bindings which thread frees the memory.
 */
#include "framework/data/data_object.h"
#include "framework/base/exception.h"
#include "framework/base/lent_memory.h"
#include "framework/graph/graph.h"
#include "framework/graph/node.h"
#include "framework/graph/parameter.h"
#include <utility>

namespace tvk::openvx {

DataObject::DataObject(Graph* graph, u32 type) : Reference(graph->context, type), isVirtual(true)
{
    owner = graph;
    endsWithGraph = true;
}

vx_status DataObject::getAttribute(vx_enum attribute, void* to, vx_size size) const
{
    return readAttribute(attributesOf(type), *this, attribute, to, size);
}

vx_status DataObject::setAttribute(vx_enum attribute, const void* from, vx_size size)
{
    return openvx::setAttribute(attributesOf(type), *this, attribute, from, size);
}

vx_status DataObject::describe(MetaFormat& meta) const
{
    meta.type = type;
    for (const Attribute& row : attributesOf(type))
        if (row.describe) row.describe(*this, meta);
    return VX_SUCCESS;
}

void DataObject::describeAsCreated(MetaFormat& meta) const
{
    if (declared_) meta = *declared_;
    else describe(meta);
}

std::unique_ptr<DataObject> DataObject::copy(Context* context) const
{
    auto copy = like(context, nullptr);
    if (copy) std::copy(storage.begin(), storage.end(), copy->storage.begin());
    return copy;
}

bool DataObject::isUsed() const
{
    if (hasUsers() || hasOpenLoan(storage)) return true;
    const auto* const container = static_cast<const DataObject*>(containerOf(*this)); // no delay has virtual objects
    return container && container->isUsed();
}

bool DataObject::leaveToCalls() noexcept
{
    hasGraphEnded_.exchange(true); // no plain store: some emulators let the load below go first, and memory goes under a call
    if (calls_ != 0) {
        isLeftToCalls_ = true;
        return true;
    }
    // Calls are counted at the whole object, so a part may have none of its own while one is
    // working on it.
    auto* const container = static_cast<DataObject*>(containerOf(*this));
    return container && container->leaveToCalls();
}

void CallOnObject::begin(Reference& object) noexcept
{
    const auto* const node = static_cast<const Node*>(graph::JumboRunner::taskOfCaller()); // all tasks are nodes
    if (node && std::ranges::count(node->objects, &object)) return;
    counted_ = static_cast<DataObject*>(const_cast<Reference*>(&wholeOf(object)));
    ++counted_->calls_;
    if (counted_->hasGraphEnded_) lockBindings(); // only to wait for a thread that is freeing the memory
}

void CallOnObject::end() noexcept
{
    if (--counted_->calls_ != 0 || !counted_->hasGraphEnded_) return;
    auto lock = lockBindings();
    // The flag is taken under the lock, so that of several calls that bring the number to zero
    // just one frees the memory. freeUnused takes the lock itself, hence the unlock before it.
    const bool isLeft = std::exchange(counted_->isLeftToCalls_, false);
    lock.unlock();
    if (isLeft) counted_->freeUnused();
}

void DataObject::freeUnused() noexcept
{
    auto lock = lockBindings(); // nobody can begin to use the object between the question and the answer
    if (leaveToCalls() || isUsed()) return;
    park();
    // Locals are destroyed in reverse order, so without the explicit unlock this memory would go
    // back while the lock is still held.
    const Buffer unused = std::move(storage);
    lock.unlock(); // the memory may go back to an allocator of the program, which may make calls
}

void DataObject::adopt(const MetaFormat& meta)
{
    for (const Attribute& row : attributesOf(type))
        if (row.adopt) row.adopt(*this, meta);
}

void DataObject::restore()
{
    if (!isVirtual) return;
    if (!declared_) { // still as it was created
        auto declared = std::make_unique<MetaFormat>();
        describe(*declared);
        declared_ = std::move(declared);
        hadMemory_ = storage.data();
        return;
    }
    park();
    adopt(*declared_);
    // A virtual image declared as 640 x 480 gets its memory back here; one declared with size 0
    // waits for validate.
    if (hadMemory_) allocate();
}

vx_status DataObject::validate(const MetaFormat& wanted)
{
    if (const vx_status status = accepts(wanted); status != VX_SUCCESS || !isVirtual) return status;
    // Saves the declared attributes before adopt overwrites them; otherwise a later restore would
    // return to what the writer made.
    if (!declared_) restore();
    const vx_status status = statusOf([&] {
        park();
        adopt(wanted);
        allocate();
        return VX_SUCCESS;
    });
    if (status == VX_SUCCESS) return status;
    restore();
    return VX_ERROR_NOT_ALLOCATED;
}

vx_status DataObject::suits(const MetaFormat& wanted) const
{
    if (const vx_status status = accepts(wanted); status != VX_SUCCESS || !isVirtual) return status;
    MetaFormat own;
    describe(own);
    // accepts passes a virtual image of any size, so one of 320 x 240 is caught here when 640 x
    // 480 is wanted.
    return own == wanted ? VX_SUCCESS : VX_ERROR_INVALID_DIMENSION;
}

vx_status DataObject::validateAsBefore()
{
    MetaFormat before;
    if (lastRun_) before = *lastRun_;
    else describe(before);
    const vx_status status = validate(before);
    return status == VX_SUCCESS && storage.empty() ? VX_ERROR_INVALID_DIMENSION : status;
}

void DataObject::prepareForRun()
{
    MetaFormat now;
    describe(now);
    if (lastRun_ && *lastRun_ == now) return;
    if (lastRun_) clear();
    lastRun_ = std::make_unique<MetaFormat>(now);
}

} // namespace tvk::openvx
