// Logic, comparisons and arithmetic on two scalars, whatever their types.
#include "kernels/kernel_frame.h"
#include <cmath>

namespace tvk::openvx {

// ---- Values ----------------------------------------------------------------------------------

__extension__ typedef __int128 Integer; // has room for the sum and the difference of any two scalars

/// Calls with a zero of the C type behind a numeric type. False for all other types.
template <class Call> static bool withType(u32 type, Call call)
{
    // The zero passed on only carries its type, so a generic lambda can use decltype or overwrite
    // the value. It must compile for every case here, the real one included. Bool and enum are not
    // in the list and count as not numeric.
    switch (type) {
    case VX_TYPE_INT8: call(s8()); break;
    case VX_TYPE_UINT8: call(u8()); break;
    case VX_TYPE_INT16: call(s16()); break;
    case VX_TYPE_UINT16: call(u16()); break;
    case VX_TYPE_INT32: call(s32()); break;
    case VX_TYPE_UINT32: call(u32()); break;
    case VX_TYPE_SIZE: call(u64()); break;
    case VX_TYPE_FLOAT32: call(f32()); break;
    default: return false;
    }
    return true;
}
static bool isNumeric(const Scalar& scalar)
{
    // The call does nothing, as only the answer whether the type is known matters.
    return withType(scalar.dataType, [](auto) {});
}

template <class Number> static Number read(const Scalar& scalar)
{
    Number number = 0;
    const bool isNumber = withType(scalar.dataType, [&](auto value) {
        // The stored bits are first taken as the scalar's own type and only then converted.
        // Converting the raw bits directly would turn the pattern of a real number into a
        // meaningless integer.
        std::memcpy(&value, &scalar.bits, sizeof value);
        number = Number(value);
    });
    // The flag is needed because a number of 0 is also a valid result.
    if (!isNumber) throw Exception(VX_ERROR_INVALID_PARAMETERS, "Wrong input parameters.");
    return number;
}

/// Integers lose their high bits; real numbers stay within the limits, and NaN becomes 0.
template <class Number> static void write(Number number, Scalar& scalar)
{
    require(withType(scalar.dataType, [&](auto value) {
        using Value = decltype(value);
        using Limits = std::numeric_limits<Value>;
        // An Integer of 300 written to a UINT8 becomes 300 - 256 = 44, while a real 300.0 becomes
        // 255. The limits are tested before the conversion, because converting a real number
        // outside the target's range is undefined in C++. The test includes equality, since the
        // largest INT32 rounds up to 2147483648 as f32, which no longer fits. NaN fails all three
        // tests and leaves the zero from withType.
        if constexpr (std::is_same_v<Number, Integer> || std::is_same_v<Number, Value>) value = Value(number);
        else if (number >= Number(Limits::max())) value = Limits::max();
        else if (number <= Number(Limits::min())) value = Limits::min();
        else if (number == number) value = Value(number);
        scalar.set(value);
    }));
}

// ---- Operations ------------------------------------------------------------------------------

template <class Number> static bool compare(vx_enum operation, Number a, Number b)
{
    // The last comparison, greater or equal, has no case of its own. Any other value would end
    // there too, so the operation must have passed checkOperation. With NaN, only "not equal" is
    // true.
    switch (operation) {
    case VX_SCALAR_OP_EQUAL: return a == b;
    case VX_SCALAR_OP_NOTEQUAL: return a != b;
    case VX_SCALAR_OP_LESS: return a < b;
    case VX_SCALAR_OP_LESSEQ: return a <= b;
    case VX_SCALAR_OP_GREATER: return a > b;
    }
    return a >= b;
}

static f32 divide(f32 a, f32 b) { return a / b; }
// C++ cuts towards zero, so 1 is taken off if there is a remainder and the signs differ: -7 / 2
// gives -3 with remainder -1, and the result is -4. For -8 / 2 there is no remainder and -4 stays.
static Integer divide(Integer a, Integer b) { return a / b - (a % b != 0 && (a < 0) != (b < 0)); } // rounds down
static f32 multiply(f32 a, f32 b) { return a * b; }
static Integer multiply(Integer a, Integer b)
{
    // Only the product of two sizes can leave the type. Any number above the largest size serves for it: results are clamped.
    constexpr Integer aboveSizes = Integer(1) << 64;
    // The test divides instead of multiplying, so it can't overflow itself. For a = 2^40 and b =
    // 2^30, the limit is 2^64 / 2^40 = 2^24, b is above it, and 2^64 stands in for the product
    // 2^70.
    if (a > 0 && b > aboveSizes / a) return aboveSizes;
    return a * b;
}

template <class Number> static Number calculate(vx_enum operation, Number a, Number b)
{
    switch (operation) {
    case VX_SCALAR_OP_ADD: return a + b;
    case VX_SCALAR_OP_SUBTRACT: return a - b;
    case VX_SCALAR_OP_MULTIPLY: return multiply(a, b);
    // Division by zero gives 0 for integers and real numbers alike, so neither a trap nor an
    // infinity comes from it.
    case VX_SCALAR_OP_DIVIDE: return b == 0 ? 0 : divide(a, b);
    case VX_SCALAR_OP_MODULUS:
        // The choice is made at compile time because % does not exist for f32. The validator
        // refuses real operands for this operation, and the other branch covers a run that gets
        // here with them.
        if constexpr (std::is_same_v<Number, Integer>) return b == 0 ? 0 : a % b;
        else refuse(VX_ERROR_INVALID_PARAMETERS, "no remainder of real numbers");
    // If either number is NaN the comparison is false and b is the result, for the minimum as for
    // the maximum below. A NaN in a is therefore dropped, and one in b is kept.
    case VX_SCALAR_OP_MIN: return a < b ? a : b;
    }
    return a > b ? a : b;
}

// These tests rely on the order of the OpenVX constants: first the logical operations, then the
// comparisons, then arithmetic. They have no lower bound, so values below the first operation have
// to be refused by checkOperation.
static bool isLogical(vx_enum operation) { return operation <= VX_SCALAR_OP_NAND; }
// This includes the logical operations, which come before the comparisons.
static bool givesTruth(vx_enum operation) { return operation <= VX_SCALAR_OP_GREATEREQ; }
static void checkOperation(vx_enum operation) { require(operation >= VX_SCALAR_OP_AND && operation <= VX_SCALAR_OP_MAX); }

static bool combine(vx_enum operation, const Scalar& a, const Scalar& b)
{
    const auto isTrue = [](const Scalar& scalar) {
        if (scalar.dataType != VX_TYPE_BOOL) throw std::runtime_error("Scalar: type mismatch: not bool");
        return scalar.getValue<vx_bool>() != 0;
    };
    switch (operation) {
    // The second operand, and with it its type, is looked at only if the first one doesn't settle
    // the result. The same holds for OR and for the last line.
    case VX_SCALAR_OP_AND: return isTrue(a) && isTrue(b);
    case VX_SCALAR_OP_OR: return isTrue(a) || isTrue(b);
    case VX_SCALAR_OP_XOR: return isTrue(a) != isTrue(b);
    }
    return !(isTrue(a) && isTrue(b));
}

static bool isUnsigned(const Scalar& scalar)
{
    return isOneOf(scalar.dataType, {VX_TYPE_UINT8, VX_TYPE_UINT16, VX_TYPE_UINT32, VX_TYPE_SIZE});
}

/// Integers are calculated exactly. The difference of two unsigned ones stops at 0, whatever the output's type.
static void operate(vx_enum operation, const Scalar& a, const Scalar& b, Scalar& output)
{
    if (isLogical(operation)) return output.set(combine(operation, a, b));
    // One real operand is enough to make the whole calculation real. Large integers may lose
    // digits by it: 16777217 becomes 16777216 as f32.
    if (a.dataType == VX_TYPE_FLOAT32 || b.dataType == VX_TYPE_FLOAT32) {
        const f32 x = read<f32>(a), y = read<f32>(b);
        if (givesTruth(operation)) return output.set(compare(operation, x, y));
        const f32 result = calculate(operation, x, y);
        // Truth values have already returned, so the test covers add, subtract, multiply and
        // divide. 1.5 - 4.0 = -2.5 goes into an integer output as -3. Minimum and maximum are left
        // to the conversion in write, which cuts -2.5 to -2.
        const bool roundsDown = operation <= VX_SCALAR_OP_DIVIDE && output.dataType != VX_TYPE_FLOAT32;
        return write(roundsDown ? std::floor(result) : result, output);
    }
    const Integer x = read<Integer>(a), y = read<Integer>(b);
    if (givesTruth(operation)) return output.set(compare(operation, x, y));
    // Two unsigned operands get the range of a UINT64, and any other pair that of an INT64. This
    // is not the output's range: 3 - 5 with two UINT8 gives 0, but with an INT32 among them it
    // gives -2, which a UINT8 output then stores as 254.
    const bool areUnsigned = isUnsigned(a) && isUnsigned(b);
    const Integer low = areUnsigned ? 0 : INT64_MIN;
    const Integer high = areUnsigned ? Integer(UINT64_MAX) : Integer(INT64_MAX);
    write(std::clamp(calculate(operation, x, y), low, high), output);
}

// ---- The kernel ------------------------------------------------------------------------------

static vx_status scalarOpAll(contextMode, const Arguments& args)
{
    const vx_enum operation = args.value<vx_enum>(0);
    // The operation is itself a scalar, and its value can change after the graph was verified. It
    // is checked again because the switches further down take unknown values for their last case.
    checkOperation(operation);
    operate(operation, args.get<Scalar>(1), args.get<Scalar>(2), args.get<Scalar>(3));
    return VX_SUCCESS;
}

static void scalarOpInputValidator(const Arguments& args)
{
    const vx_enum operation = args.value<vx_enum>(0);
    checkOperation(operation);
    for (u32 index : {1, 2}) {
        const Scalar& operand = args.get<Scalar>(index);
        // Logical operations take bools only and all others take numbers only, so a bool can't be
        // compared or added.
        require(isLogical(operation) ? operand.dataType == VX_TYPE_BOOL : isNumeric(operand));
        require(operation != VX_SCALAR_OP_MODULUS || operand.dataType != VX_TYPE_FLOAT32);
    }
}

static void scalarOpOutputValidator(const Arguments& args, u32 index, MetaFormat& output)
{
    // A truth value fixes the output's type. For arithmetic the caller chooses it: index is the
    // output's own, and any numeric type will do, as write converts to it.
    if (givesTruth(args.value<vx_enum>(0))) output.scalarType = VX_TYPE_BOOL;
    else require(isNumeric(args.get<Scalar>(index)));
}

extern constinit const StockKernelNative g_kernelScalarOp{
    .name = "org.khronos.openvx.scalar_operation",
    .enumeration = VX_KERNEL_SCALAR_OPERATION,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},
            {1, VX_INPUT, VX_TYPE_SCALAR},
            {2, VX_INPUT, VX_TYPE_SCALAR},
            {3, VX_OUTPUT, VX_TYPE_SCALAR},
        },
    .run = scalarOpAll,
    .checkInputs = scalarOpInputValidator,
    .describeOutput = scalarOpOutputValidator,
};

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_node vxScalarOperationNode(vx_graph graph, vx_enum scalar_operation, vx_scalar a, vx_scalar b, vx_scalar output)
{
    // The operation is a plain value here, at index 0, where the kernel expects an enum scalar.
    return makeNode(graph, g_kernelScalarOp, {scalar_operation, a, b, output});
}
