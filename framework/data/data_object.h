// What all data objects have in common: their attributes, their memory, and the life of virtual ones.
#pragma once
#include "framework/base/buffer.h"
#include "framework/data/attribute.h"
#include <algorithm>
#include <memory>

namespace tvk::openvx {

struct Graph;

/// A virtual object belongs to a graph and lives between its nodes. Its creator may leave attributes open. Each verification
/// first restores it, and then validates it with what its writer makes. From run to run it keeps its contents, unless its
/// attributes have changed.
struct DataObject : Reference {
    DataObject(Context* context, u32 type) : Reference(context, type), isVirtual(false) {}
    DataObject(Graph* graph, u32 type); // a virtual one

    vx_status getAttribute(vx_enum attribute, void* to, vx_size size) const override;
    vx_status setAttribute(vx_enum attribute, const void* from, vx_size size) override;

    /// Adds the description of this object.
    virtual vx_status describe(MetaFormat& meta) const;
    /// The same, but for a virtual object as it was created.
    void describeAsCreated(MetaFormat& meta) const;
    /// Whether the object is as a node's output has to be. A virtual object becomes that, and gets its memory.
    vx_status validate(const MetaFormat& wanted);
    /// The same, but changes nothing.
    vx_status suits(const MetaFormat& wanted) const;
    /// For a virtual object of which nobody knows what it has to be: it becomes what it was in the last run, or else as it was
    /// created. Refused if that leaves it without memory.
    vx_status validateAsBefore();
    /// Before the first run after a verification: a virtual object with other attributes than in the last run is filled with
    /// zeros, like a new one. Its memory has an earlier picture in another layout.
    virtual void prepareForRun();
    /// Gives a virtual object the attributes, and the memory, with which it was created.
    virtual void restore();
    /// Hides the memory of a virtual object until the next `allocate`.
    virtual void park() { storage.park(); }
    /// For a virtual object whose graph ends: frees its memory, and that of all objects in it, where nobody uses it. Handles
    /// don't count, because many programs never release them. While calls work on it, that is left to the last one.
    virtual void freeUnused() noexcept;
    /// Whether other objects use it or what it is in, or a program has a map open. Call it under the lock
    /// of the bindings.
    bool isUsed() const;

    /// An ordinary object of the context with the same attributes and contents, for a delay. Null for types that a delay
    /// doesn't take.
    virtual std::unique_ptr<DataObject> copy(Context* context) const;
    /// An object with the same attributes: a virtual one for a graph, or without one an ordinary object of the context. Null
    /// for arrays of objects.
    virtual std::unique_ptr<DataObject> like(Context*, Graph*) const { return nullptr; }

    const bool isVirtual;
    Buffer storage; // empty in classes that need none

protected:
    /// The beginning of freeUnused, under the lock of the bindings: whether calls work on the object, or on what it is in.
    bool leaveToCalls() noexcept;
    /// Whether other objects need this one, such as parameters. Handles of a program don't count.
    virtual bool hasUsers() const { return users > 1; }
    /// Whether an ordinary object is what a node's output has to be, or a virtual one can become it.
    virtual vx_status accepts(const MetaFormat&) const { return VX_SUCCESS; }
    /// Takes memory for the attributes as they are now, and adjusts what follows from them.
    virtual void allocate() {}
    /// Fills all memory with zeros.
    virtual void clear() { std::fill(storage.begin(), storage.end(), u8(0)); }

private:
    friend class CallOnObject;

    void adopt(const MetaFormat& meta);

    // Of a virtual object.
    std::unique_ptr<const MetaFormat> declared_; // from its first verification on
    std::unique_ptr<const MetaFormat> lastRun_;  // as it was then
    bool hadMemory_ = false;

    // While the graph lives, calls take no lock. One counts itself first, or takes itself off the number, and then looks
    // whether the graph has ended. The end of the graph notes that first and then looks at the number of calls. So at least one
    // of them sees the other, which needs the order of these atomics.
    std::atomic<u32> calls_{0};              // that work on the object or on a part of it
    std::atomic<bool> hasGraphEnded_{false}; // calls that begin or end now wait until nobody frees the memory
    bool isLeftToCalls_ = false;             // the last call frees the memory. Guarded by the lock of the bindings
};

/// A call of a program that works on an object, or on none. Another thread may end the graph of a virtual object meanwhile: its
/// memory stays until the last call has ended. The call itself needs no lock, and may take long. Kernels make calls for each
/// pixel, so nothing is counted where the memory stays anyway.
class CallOnObject {
public:
    explicit CallOnObject(Reference* object) noexcept
    {
        if (object && object->endsWithGraph) begin(*object);
    }
    ~CallOnObject()
    {
        if (counted_) end();
    }
    CallOnObject(const CallOnObject&) = delete;
    CallOnObject& operator=(const CallOnObject&) = delete;

private:
    void begin(Reference& object) noexcept;
    void end() noexcept;

    /// The virtual object that counts this call. None for ordinary objects, which have their memory as long as a reference, and
    /// for what the node of a calling kernel works on: the node keeps that until its run is over.
    DataObject* counted_ = nullptr;
};

/// False for null, too.
inline bool isVirtual(const Reference* object)
{
    const auto* const data = dynamic_cast<const DataObject*>(object);
    return data && data->isVirtual;
}

/// For `like`.
template <class T, class... Arguments>
std::unique_ptr<DataObject> makeLike(Context* context, Graph* graph, const Arguments&... arguments)
{
    if (graph) return std::make_unique<T>(graph, arguments...);
    return std::make_unique<T>(context, arguments...);
}

} // namespace tvk::openvx
