// The frame of the kernels. The work of a kernel stands in one run function, which takes objects and plain values.
// A graph reaches it through the kernel's record, an immediate function through the kernel's executor:
//
//     vxAbsDiffNode -> g_kernelAbsDiffu8 (record) -> runAbsDiff -> absDiffu8 -> zelAbsDiffu8V, ...Q or ...C
//     vxuAbsDiff ----> vxuTvkAbsDiff (executor) --------^          (implementation function)
#pragma once
#include "VX/vx_ext_orv.h"
#include "VX/vx_ext_orv_nodes.h"
#include "VX/vx_kernels.h"
#include "VX/vx_nodes.h"
#include "VX/vxu.h"
#include "VX/vxu_ext_orv.h"
#include "api/frame.h"
#include "framework/data/array.h"
#include "framework/data/image.h"
#include "framework/data/lut.h"
#include "framework/data/matrix.h"
#include "framework/data/scalar.h"
#include "framework/graph/kernel_record.h"
#include "vision/core/hardware.h"
#include "vision/core/pixels.h"
#include "vision/core/remote.h"
#include "vision/core/scratch.h"
#include <algorithm>
#include <concepts>
#include <initializer_list>
#include <memory>
#include <optional>
#include <tuple>

namespace tvk::openvx {

using zel::Plane;
using zel::Scratch;

inline constexpr u32 S008 = VX_DF_IMAGE_ORV_S8, U064 = VX_DF_IMAGE_ORV_U64;

// ---- Checks ----------------------------------------------------------------------------------

inline void require(bool condition, vx_status status = VX_ERROR_INVALID_PARAMETERS)
{
    if (!condition) refuse(status, "parameters that it doesn't take");
}

inline bool isOneOf(u32 format, std::initializer_list<u32> accepted)
{
    return std::find(accepted.begin(), accepted.end(), format) != accepted.end();
}
/// One of the formats, with nothing between the pixels of a row.
inline bool isPacked(const Image& image, std::initializer_list<u32> accepted)
{
    return isOneOf(image.format, accepted) && holds(image, image.format);
}
/// The same format, S16 and U16, or S32 and U32.
bool differAtMostInSign(u32 a, u32 b);
inline bool sameSize(const Image& a, const Image& b) { return a.width == b.width && a.height == b.height; }
inline bool covers(const Image& a, const Image& b) { return a.width >= b.width && a.height >= b.height; }
/// Whether an image has the size of another, or is larger. None is larger than an image without pixels: a call that works on
/// the common part would report success for nothing.
inline bool hasRoomFor(const Image& image, const Image& part)
{
    return sameSize(image, part) || (part.width && part.height && covers(image, part));
}

// ---- Memory of the objects -------------------------------------------------------------------
// A run function asks for what it will read or write, in every run. An object with less memory is refused, a larger one is
// welcome. An object without memory, such as a virtual one that nobody has written, is refused with the status of a null
// pointer, ZELVI_ERROR_BAD_PARAMETER. So the answer is only null for an optional object, given as a pointer, that is missing.

/// Whether a plane has memory, with nothing between the pixels of a row.
bool hasPixels(const Image& image, u32 plane = 0);

/// What the numbers of an item are. Records may mix them.
enum class Numbers { any, whole, real };
template <class T>
inline constexpr Numbers numbersIn = std::integral<T>         ? Numbers::whole
                                     : std::floating_point<T> ? Numbers::real
                                                              : Numbers::any;
template <> inline constexpr Numbers numbersIn<vx_coordinates2d_t> = Numbers::whole;
template <> inline constexpr Numbers numbersIn<vx_rectangle_t> = Numbers::whole;
template <> inline constexpr Numbers numbersIn<vx_coordinates2df_t> = Numbers::real;

// The checks behind view and items.
Plane<u8> planeOf(const Image& image, u32 plane, std::size_t rowBytes, u32 height, std::size_t alignment);
void* storageOf(const Reference& object, Numbers numbers, std::size_t itemSize, std::size_t count);

/// Rows of `width` values, of every kind of image. Gaps between pixels, and misaligned ones, count as no memory.
template <class T> Plane<T> view(Image& image, std::size_t width, u32 height, u32 plane = 0)
{
    const auto rows = planeOf(image, plane, width * sizeof(T), height, alignof(T));
    return {reinterpret_cast<T*>(rows.data), rows.stride};
}
template <class T> Plane<const T> view(const Image& image, std::size_t width, u32 height, u32 plane = 0)
{
    const auto rows = planeOf(image, plane, width * sizeof(T), height, alignof(T));
    return {reinterpret_cast<const T*>(rows.data), rows.stride};
}
template <class T, class Optional> auto view(Optional* image, std::size_t width, u32 height)
{
    return image ? view<T>(*image, width, height) : decltype(view<T>(*image, width, height))();
}

/// Rows of pixels, whatever the format.
inline Plane<u8> pixels(const Image& image, u32 width, u32 height, u32 plane = 0)
{
    const u8 alignment = imageFormat(image.format).channelSize;
    return planeOf(image, plane, width * pixelSize(image.format, plane), height, alignment);
}

/// The storage of an array, matrix, convolution, distribution or lookup table, with room for at least `count` items of the
/// size of T. Whole numbers don't pass for real ones, nor the other way round.
template <class T> T* items(Reference& object, std::size_t count = 0)
{
    return static_cast<T*>(storageOf(object, numbersIn<T>, sizeof(T), count));
}
template <class T> const T* items(const Reference& object, std::size_t count = 0)
{
    return static_cast<T*>(storageOf(object, numbersIn<T>, sizeof(T), count));
}
template <class T, class Optional> auto items(Optional* object, std::size_t count = 0)
{
    return object ? items<T>(*object, count) : nullptr;
}
/// Whether `items` takes an array, but for its memory.
bool canHold(const Array& array, Numbers numbers, std::size_t itemSize, std::size_t count);

/// The items of an array that begin with x and y as whole numbers, whatever else they hold: corners, keypoints or structures of
/// a program.
u8* itemsWithPlaces(const Array& array, std::size_t count = 0);
std::vector<vx_coordinates2d_t> placesOf(const Array& array, std::size_t count);

/// The whole storage of an array, a matrix or a tensor, for functions that are told the type of its items.
std::span<const u8> allBytes(const DataObject& object);
std::span<u8> allBytes(DataObject& object);

/// The most items that fit into every one of the arrays. Those that are missing don't count.
inline u32 capacityOf(std::initializer_list<const Array*> arrays)
{
    std::size_t capacity = UINT32_MAX;
    for (const Array* array : arrays)
        if (array) capacity = std::min(capacity, array->capacity);
    return u32(capacity);
}

/// Ends a run that has written items into arrays. After a failure they are empty. More items than an array has room for are a
/// failure, too, whatever the status says.
inline vx_status publish(vx_status status, std::size_t count, std::initializer_list<Array*> arrays)
{
    const auto isTooSmall = [=](const Array* array) { return array && array->capacity < count; };
    if (status == VX_SUCCESS && std::any_of(arrays.begin(), arrays.end(), isTooSmall)) status = VX_FAILURE;
    for (Array* array : arrays)
        if (array) array->itemCount = status == VX_SUCCESS ? count : 0;
    return status;
}

/// A plane at the row stride that a function prescribes: its own memory, or a copy when its own stride is another.
/// The copy of an output is written back in the end. Nothing touches the gaps between its rows, which are most of the stride in
/// a narrow region of a wide image.
template <class T> class AtStride {
public:
    AtStride(Plane<T> plane, u32 width, u32 height, u32 stride)
        : own_(plane), used_(plane), rowBytes_(width * sizeof(T)), height_(height)
    {
        if (!plane.data || plane.stride == stride) return;
        if (!width || !height) refuse(ZELVI_ERROR_BAD_PARAMETER, "an image without pixels");
        require(stride >= rowBytes_);
        copy_ = std::make_unique<Scratch<u8>>(std::size_t(stride) * height);
        const Scratch<u8>& copy = *copy_;
        if (!copy) refuse(VX_ERROR_NO_MEMORY, "no memory for a copy of an image");
        used_ = {reinterpret_cast<T*>(copy.data()), stride};
        for (u32 y = 0; y < height; ++y) std::memcpy(&copy[std::size_t(y) * stride], own_.row(y), rowBytes_);
    }
    ~AtStride()
    {
        if constexpr (!std::is_const_v<T>)
            for (u32 y = 0; y < height_ && copy_; ++y) std::memcpy(own_.row(y), used_.row(y), rowBytes_);
    }
    AtStride(const AtStride&) = delete;
    AtStride& operator=(const AtStride&) = delete;

    T* data() const { return used_.data; }

private:
    Plane<T> own_, used_;
    std::size_t rowBytes_;
    u32 height_;
    std::unique_ptr<Scratch<u8>> copy_;
};

/// For vision functions that take 0 for all pixels outside when the border is undefined, or don't write the frame at all. That
/// leaves it dark, and the next kernel finds edges there. So the edge repeats.
inline Border repeatedUnlessDefined(Border border)
{
    return border.type == ZELVI_BORDER_UNDEFINED ? Border{ZELVI_BORDER_REPLICATE, 0} : border;
}

// ---- Targets ---------------------------------------------------------------------------------
// Which helper to take. The work reaches a target in two steps, and each step takes one helper.
//
// 1. The run function tries the targets, one after the other. Its output decides how:
//      withFallback        the rule: another attempt writes over whatever a failed one has left
//      withFallbackInside  an image of which the work leaves some pixels as they were
//      fillArray           an array of as many items as are found
//    Where all modes run the same code, it may call the implementation function directly.
//
// 2. The implementation function calls the version of a vision function for one target. That function decides how:
//      callVersion         the rule: it returns a status, or nothing
//      callForValue        it returns the result itself
//      withVersion         there is more to do than to pass arguments on

/// Keeps a DSP request only when every value is a multiple of 8.
inline contextMode dspIfMultiplesOf8(contextMode mode, std::initializer_list<std::size_t> values)
{
    const bool suited = std::all_of(values.begin(), values.end(), [](std::size_t value) { return value % 8 == 0; });
    return mode == modeDsp && !suited ? modeCpu : mode;
}

/// The status of a piece of work. It is no success if a function on the way, which has no status to say so, lacked memory.
/// Part of the helpers below; kernels don't call it.
template <class Work> u32 withMemoryWatch(Work work)
{
    const zel::MemoryWatch memory;
    const u32 status = u32(work());
    return status == ZELVI_SUCCESS && memory.sawRefusal() ? u32(ZELVI_ERROR_NO_MEMORY) : status;
}

/// Calls for the mode. A failure on any target but the CPU is retried on the CPU, then with the portable version.
template <class Call> vx_status withFallback(contextMode mode, Call call)
{
    const auto attempt = [&](contextMode target) { return vx_status(withMemoryWatch([&] { return call(target); })); };
    const zel::MemoryWatch failedAttempts;
    vx_status status = attempt(mode);
    if (status != VX_SUCCESS && mode != modeCpu) {
        status = attempt(modeCpu);
        if (status != VX_SUCCESS) status = attempt(modeReference);
    }
    if (status == VX_SUCCESS) failedAttempts.forgive();
    return status;
}

/// Fills an array anew on each target that is tried: fill(mode, items, capacity, &count). A scalar may get the count, too.
template <class T, class Fill> vx_status fillArray(contextMode mode, Array& array, Scalar* count, Fill fill)
{
    T* const first = items<T>(array);
    array.itemCount = 0;
    u32 found = 0;
    const u32 capacity = capacityOf({&array});
    const vx_status status = withFallback(mode, [&](contextMode m) -> u32 {
        found = 0;
        const u32 status = fill(m, first, capacity, &found);
        return found > capacity ? u32(ZELVI_ERROR_REMOTE_FAILED) : status; // an impossible count is a failed attempt
    });
    if (status != VX_SUCCESS) found = 0;
    if (count) count->set(found);
    array.itemCount = found;
    return status;
}

/// call(mode, to) writes a plane, except for a frame that is `columns` wide and `rows` high. The DSP writes the frame, too, and
/// may write before it fails. So it gets memory of its own, from which only the inside is copied.
template <class T, class Call>
vx_status withFallbackInside(contextMode mode, Plane<T> plane, u32 width, u32 height, u32 columns, u32 rows, Call call)
{
    return withFallback(mode, [&](contextMode m) -> u32 {
        if (m != modeDsp) return call(m, plane);
        const Scratch<T> result(std::size_t(width) * height);
        if (!result) return ZELVI_ERROR_NO_MEMORY;
        const Plane<T> all = {result.data(), u32(width * sizeof(T))};
        const u32 status = call(m, all);
        for (std::size_t y = rows; status == ZELVI_SUCCESS && y + rows < height; ++y)
            if (width > 2 * columns) std::copy_n(all.row(y) + columns, width - 2 * columns, plane.row(y) + columns);
        return status;
    });
}

/// Whether a DSP domain is chosen at all. Without one the DSP versions of functions write a log line and do nothing, which
/// looks like success. Whether calls reach the DSP is what zel::dsp::isOpen() tells; if they don't, they fail, and the CPU
/// takes over.
inline bool isDspSelected() { return zel::core::word(defaultDSP) <= ZELVI_RDSP_MDSP; }

/// The SIMD, DSP and portable version of a vision function, as withVersion, callVersion and callForValue take them. Where the
/// DSP has no version, or is not to be asked, the SIMD version takes its place: ...V, ...V, ...C.
#define ZEL_VERSIONS(function) function##V, function##Q, function##C
/// Those of a function that has no SIMD version (mark _ in rows.def).
#define ZEL_PORTABLE(function) function##C, function##Q, function##C

/// Memory whose type follows from the function that gets it.
struct Untyped {
    const void* data;
    template <class T> operator T*() const { return static_cast<T*>(const_cast<void*>(data)); }
};

/// Does `call` with the version that serves the mode. The SIMD version also serves the mode of the GPU, and that of the DSP
/// while no domain is selected.
template <class Version, class Call>
u32 withVersion(contextMode mode, Version* simd, Version* dsp, Version* portable, Call call)
{
    if (mode > modeReference) return ZELVI_ERROR_UNSUPPORTED_MODE;
    Version* const version = mode == modeReference ? portable : mode == modeDsp && isDspSelected() ? dsp : simd;
    return withMemoryWatch([&] { return call(version); });
}

/// Calls the version that serves the mode. Returns its status; without one, success unless it lacked memory.
template <class Result, class... Parameters>
u32 callVersion(contextMode mode, Result (*simd)(Parameters...), Result (*dsp)(Parameters...),
                Result (*portable)(Parameters...), std::type_identity_t<Parameters>... arguments)
{
    return withVersion(mode, simd, dsp, portable, [&](auto* version) -> u32 {
        if constexpr (std::is_void_v<Result>) {
            version(arguments...);
            return ZELVI_SUCCESS;
        } else {
            return version(arguments...);
        }
    });
}

/// Calls the version that serves the mode and keeps what it returns, which is no status.
template <class Result, class... Parameters>
u32 callForValue(Result& result, contextMode mode, Result (*simd)(Parameters...), Result (*dsp)(Parameters...),
                 Result (*portable)(Parameters...), std::type_identity_t<Parameters>... arguments)
{
    return withVersion(mode, simd, dsp, portable, [&](auto* version) {
        result = version(arguments...);
        return ZELVI_SUCCESS;
    });
}

/// Calls a function that takes only 16-bit words with a copy of an image of bytes. `call` gets its first pixel and its stride.
template <class Call> u32 withWords(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, Call call)
{
    const Scratch<s16> words(std::size_t(width) * height);
    if (!words) return ZELVI_ERROR_NO_MEMORY;
    const u32 stride = 2 * width;
    const u32 status =
        callVersion(mode, ZEL_VERSIONS(zelConvertDepthu8s16), src, width, height, srcStride, 0, words.data(), stride);
    return status == ZELVI_SUCCESS ? call(words.data(), stride) : status;
}

/// Prints how long an implementation function took, when it returns. Those of the vendor kernels do.
class CoreLine {
public:
    explicit CoreLine(const char* function);
    ~CoreLine();
    CoreLine(const CoreLine&) = delete;
    CoreLine& operator=(const CoreLine&) = delete;

private:
    const char* function_;
    u64 start_;
};

// ---- From a record to the run function -------------------------------------------------------

/// What a run function gets for a parameter of this type: for a reference an object, for a pointer one that may be missing, for
/// a value that of a scalar. `next` is the index of the kernel's next parameter. The border is none of them.
template <class T> T passedAs(const Arguments& arguments, u32& next)
{
    if constexpr (std::is_same_v<T, Border>) return arguments.border;
    else if constexpr (std::is_reference_v<T>) return arguments.get<std::remove_cvref_t<T>>(next++);
    else if constexpr (std::is_pointer_v<T>) return arguments.find<std::remove_const_t<std::remove_pointer_t<T>>>(next++);
    else return arguments.value<T>(next++);
}

/// For the record of a kernel whose run function takes all parameters in their order: .run = passAll<runAbsDiff>
template <auto run> vx_status passAll(contextMode mode, const Arguments& arguments)
{
    const auto pass = [&]<class... Parameters>(vx_status (*)(contextMode, Parameters...)) {
        u32 next = 0;
        const std::tuple<Parameters...> passed{passedAs<Parameters>(arguments, next)...}; // braces keep the order
        return std::apply(run, std::tuple_cat(std::tuple(mode), passed));
    };
    return pass(run);
}

// ---- Parts of validators ---------------------------------------------------------------------

/// Refuses two first inputs of different sizes.
void checkSameSize(const Arguments& arguments);

// Descriptions of output images. An ordinary image that differs from its description is refused. A virtual one gets the size
// that it says, whatever it was declared with, unless a line below lets it keep its own. Its format has to be the same, or
// open.

/// The size of the first input. The format is the output's own, or that of its parameter.
void describeWithFirstSize(const Arguments& arguments, u32 index, MetaFormat& output);
/// At least the size of the first input: a larger ordinary output keeps its own, and the kernel leaves the rest as it was. A
/// virtual one gets the size of the input.
void describeAtLeastWithFirstSize(const Arguments& arguments, u32 index, MetaFormat& output);
/// The size and the format of the first input.
void describeLikeFirst(const Arguments& arguments, u32 index, MetaFormat& output);
/// This size and this format.
void describeImage(MetaFormat& output, u32 width, u32 height, u32 format);
/// This format, and at least this size. A larger output keeps its own, also a virtual one that is declared larger.
void describeImageAtLeast(MetaFormat& output, u32 width, u32 height, u32 format);
/// At least this size, and this format or the one that differs from it only in the sign: the output keeps that, also a virtual
/// one. Most functions that run at once refuse the other sign.
void describeImageOfAnySign(MetaFormat& output, u32 width, u32 height, u32 format);

// ---- Node constructors -----------------------------------------------------------------------

/// An argument of a node constructor: a handle, or a plain value that becomes a scalar of the parameter's type, or of its own
/// if the parameter has none.
struct NodeArgument {
    template <class Tag> NodeArgument(Tag* handle) : handle(reinterpret_cast<vx_reference>(handle)) {}
    NodeArgument(std::nullptr_t) {}
    template <class T>
        requires std::integral<T> || std::is_enum_v<T>
    NodeArgument(T value) : isValue(true), type(VX_TYPE_INT32), integer(s64(value))
    {
    }
    NodeArgument(f32 value) : isValue(true), type(VX_TYPE_FLOAT32), real(value) {}

    vx_reference handle = nullptr;
    bool isValue = false;
    u32 type = 0;
    s64 integer = 0;
    f32 real = 0;
};

/// Creates a node and binds the arguments in the order of the parameters. Null on every failure.
vx_node makeNode(vx_graph graph, const StockKernelNative& kernel, std::initializer_list<NodeArgument> arguments) noexcept;

// ---- Immediate functions ---------------------------------------------------------------------

/// The object behind a handle. Anything but a live object of the handle's type is refused with VX_ERROR_INVALID_REFERENCE,
/// then one that does not hold the element with the status given.
template <class Handle> auto& checked(Handle handle, u32 element = 0, vx_status otherwise = VX_ERROR_INVALID_FORMAT)
{
    auto* found = object(handle);
    require(found, VX_ERROR_INVALID_REFERENCE);
    require(element == 0 || holds(*found, element), otherwise);
    return *found;
}

Border immediateBorder(vx_context context);
VX_EXPORT vx_status vxExtractMode(vx_context context, contextMode* mode);

/// The object behind an argument; null for one that is no handle.
template <class Argument> Reference* objectOf(Argument argument) noexcept
{
    if constexpr (requires { typename Behind<Argument>::Object; }) return object(reinterpret_cast<vx_reference>(argument));
    else return nullptr;
}

/// Calls a kernel's executor with the mode that the context's immediate target stands for.
template <class... Parameters>
vx_status runImmediate(vx_status (*executor)(contextMode, vx_context, Parameters...), vx_context context,
                       std::type_identity_t<Parameters>... arguments)
{
    contextMode mode;
    const vx_status status = vxExtractMode(context, &mode);
    if (status != VX_SUCCESS) return status;
    const CallOnObject calls[] = {CallOnObject(objectOf(arguments))...};
    return executor(mode, context, arguments...);
}

} // namespace tvk::openvx
