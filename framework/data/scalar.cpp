/*
 * Keeps one value in `bits`, next to the type that tells how to read it. The constructor checks
 * the type; setRaw() stores later values, also for copyFrom(), while copy() goes through the
 * constructor and so keeps a boolean's bits unchanged.
 */
#include "framework/data/scalar.h"
#include "framework/base/exception.h"
#include "framework/data/item_types.h"

namespace tvk::openvx {

static constexpr Attribute table[] = {
    attribute<&Scalar::dataType, &MetaFormat::scalarType>(VX_SCALAR_TYPE),
};
constinit const std::span<const Attribute> Scalar::attributes = table;

Scalar::Scalar(Context* context, u32 dataType, const void* value) : DataObject(context, vxType), dataType(dataType)
{
    if (dataType > VX_TYPE_BOOL || !sizeOfType(dataType))
        throw Exception(VX_ERROR_INVALID_TYPE, "Scalar: ctor: invalid data type");
    if (value) std::memcpy(&bits, value, sizeOfType(dataType));
}

void Scalar::setRaw(const void* value)
{
    // A narrow type fills only the first bytes, so the rest must be 0 for the boolean test below
    // to see nothing but the new value.
    bits = 0;
    if (value) std::memcpy(&bits, value, sizeOfType(dataType));
    if (dataType == VX_TYPE_BOOL) bits = bits != 0;
}

vx_status Scalar::copyFrom(const Scalar& source)
{
    if (dataType != source.dataType) return VX_ERROR_INVALID_PARAMETERS;
    setRaw(&source.bits);
    return VX_SUCCESS;
}

vx_status Scalar::accepts(const MetaFormat& wanted) const
{
    return wanted.scalarType == dataType ? VX_SUCCESS : VX_ERROR_INVALID_DIMENSION;
}

std::unique_ptr<DataObject> Scalar::copy(Context* context) const { return std::make_unique<Scalar>(context, dataType, &bits); }

// The graph is ignored: the result is made in the context, with the value 0.
std::unique_ptr<DataObject> Scalar::like(Context* context, Graph*) const
{
    return std::make_unique<Scalar>(context, dataType, nullptr);
}

} // namespace tvk::openvx
