// The exported functions of scalars.
#include "framework/data/scalar.h"
#include "api/frame.h"

using namespace tvk::openvx;

// Moves the value of a scalar to and from the program's memory. The three reading functions share
// read, and the number of bytes moved always follows from the scalar's data type. The older access
// and commit functions also demand aligned memory, which the copy function doesn't.
static vx_status read(const Scalar& scalar, void* to)
{
    if (!to) return VX_ERROR_INVALID_PARAMETERS;
    std::memcpy(to, &scalar.bits, sizeOfType(scalar.dataType));
    return VX_SUCCESS;
}

static bool isAligned(const Scalar& scalar, const void* memory)
{
    // The size of the type serves as its alignment: a 4-byte type takes address 8 but not 10. Null
    // counts as aligned, so callers have to test for it separately.
    return reinterpret_cast<std::uintptr_t>(memory) % sizeOfType(scalar.dataType) == 0;
}

VX_API vx_scalar vxCreateScalar(vx_context context, vx_enum data_type, const void* ptr)
{
    return create<vx_scalar>(context, data_type, ptr);
}

VX_API vx_status vxReleaseScalar(vx_scalar* scalar) { return release(scalar); }

VX_API vx_status vxQueryScalar(vx_scalar scalar, vx_enum attribute, void* ptr, vx_size size)
{
    return query(scalar, attribute, ptr, size);
}

VX_API vx_status vxCopyScalar(vx_scalar handle, void* user_ptr, vx_enum usage, vx_enum)
{
    return with(handle, [&](Scalar& scalar) -> vx_status {
        // Reading is settled first, with the null check left to read; what remains must be a write
        // from memory that isn't null.
        if (usage == VX_READ_ONLY) return read(scalar, user_ptr);
        if (!user_ptr || usage != VX_WRITE_ONLY) return VX_ERROR_INVALID_PARAMETERS;
        scalar.setRaw(user_ptr);
        return VX_SUCCESS;
    });
}

VX_API vx_status vxReadScalarValue(vx_scalar handle, void* ptr)
{
    return with(handle, [&](const Scalar& scalar) { return read(scalar, ptr); });
}

VX_API vx_status vxAccessScalarValue(vx_scalar handle, void* ptr)
{
    // Null passes the alignment test and is refused by read.
    return with(handle,
                [&](const Scalar& scalar) { return isAligned(scalar, ptr) ? read(scalar, ptr) : VX_ERROR_INVALID_PARAMETERS; });
}

VX_API vx_status vxCommitScalarValue(vx_scalar handle, void* ptr)
{
    return with(handle, [&](Scalar& scalar) {
        if (!ptr || !isAligned(scalar, ptr)) return VX_ERROR_INVALID_PARAMETERS;
        // Overwrites only the bytes of the data type; any others in the field keep their value.
        std::memcpy(&scalar.bits, ptr, sizeOfType(scalar.dataType));
        return VX_SUCCESS;
    });
}
