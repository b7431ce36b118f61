/*
 * Makes a set of data objects after one exemplar and passes the steps of their life on to them.
 * Both constructors test the exemplar with checked() and then fill `items` in makeItems(), which
 * also makes this array the owner of its items. restore(), prepareForRun(), park() and
 * freeUnused() run through `items`, and either unlink() or the destructor gives the items up.
 */
#include "framework/data/object_array.h"
#include "framework/base/exception.h"
#include "framework/context/context.h"

namespace tvk::openvx {

static constexpr Attribute table[] = {
    attribute<&ObjectArray::itemType, &MetaFormat::objectArrayItemType>(VX_OBJECT_ARRAY_ITEMTYPE),
    attribute<&ObjectArray::itemCount, &MetaFormat::objectArrayItemCount>(VX_OBJECT_ARRAY_NUMITEMS),
};
// The span only views `table`, so the table must have static storage. With constinit, nothing is
// left to initialise at run time, and other static initialisers can already read it.
constinit const std::span<const Attribute> ObjectArray::attributes = table;

static const DataObject& checked(const Reference* exemplar, bool isVirtual)
{
    if (!exemplar) throw Exception(VX_ERROR_INVALID_PARAMETERS, "ObjectArray: examplar null");
    const u32 type = exemplar->type;
    const bool mayBeVirtual = type == VX_TYPE_IMAGE || type == VX_TYPE_ARRAY || type == VX_TYPE_PYRAMID;
    if (type == VX_TYPE_OBJECT_ARRAY || type == VX_TYPE_DELAY || (isVirtual && !mayBeVirtual))
        throw Exception(VX_ERROR_INVALID_PARAMETERS, "ObjectArray: invalid type");
    // The description is thrown away: filling a temporary one only shows whether such an item can
    // be described at all.
    if (MetaFormat().setFormat(*exemplar) != VX_SUCCESS)
        throw Exception(VX_ERROR_INVALID_TYPE, "ObjectArray: no description of such items");
    return static_cast<const DataObject&>(*exemplar);
}

ObjectArray::ObjectArray(Context* context, const Reference* exemplar, vx_size count) : DataObject(context, vxType)
{
    makeItems(checked(exemplar, false), nullptr, count);
}

ObjectArray::ObjectArray(Graph* graph, const Reference* exemplar, vx_size count) : DataObject(graph, vxType)
{
    makeItems(checked(exemplar, true), graph, count);
}

void ObjectArray::makeItems(const DataObject& exemplar, Graph* graph, vx_size count)
{
    itemType_ = exemplar.type;
    // Without items describe() would have nothing to ask, so a model is kept for it that is never
    // enrolled.
    if (!count) model_ = exemplar.like(context, graph);
    items.reserve(count); // refuses numbers beyond all memory
    // All items are made before the first is enrolled: if like() throws at the third of five, the
    // two finished ones are simply destroyed with `made`.
    std::vector<std::unique_ptr<DataObject>> made;
    while (made.size() < count) made.push_back(exemplar.like(context, graph));
    for (auto& item : made) {
        item->owner = this;
        items.push_back(&context->enrol(std::move(item)));
    }
}

ObjectArray::~ObjectArray()
{
    for (Reference* item : items) letGo(*item);
}

void ObjectArray::restore()
{
    for (Reference* item : items) static_cast<DataObject*>(item)->restore();
}

void ObjectArray::prepareForRun()
{
    for (Reference* item : items) static_cast<DataObject*>(item)->prepareForRun();
}

void ObjectArray::park()
{
    for (Reference* item : items) static_cast<DataObject*>(item)->park();
}

void ObjectArray::freeUnused() noexcept
{
    {
        // The lock ends with this block, so it isn't held while the items free their memory.
        const auto lock = lockBindings();
        if (leaveToCalls()) return;
    }
    for (Reference* item : items) static_cast<DataObject*>(item)->freeUnused();
}

void ObjectArray::unlink()
{
    for (Reference* item : items) orphan(*item);
    // With the list empty, the destructor doesn't let the orphaned items go as well.
    items.clear();
}

vx_status ObjectArray::describe(MetaFormat& meta) const
{
    DataObject::describe(meta);
    return (model_ ? *model_ : static_cast<DataObject&>(*items[0])).describe(meta);
}

} // namespace tvk::openvx
