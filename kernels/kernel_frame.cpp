/*
 * Hands out the memory behind images, arrays and similar objects, describes output images for
 * validators, builds nodes and picks the target of immediate calls. The templates view, pixels and
 * items of the header end in planeOf and storageOf, which refuse an unfit object instead of
 * returning a pointer to it, so a run function can use the result without a further check. The
 * describe functions work on a MetaFormat that already holds the output's own size and format, and
 * overwrite what must differ. makeNode and vxExtractMode serve the two ways to a kernel, the graph
 * and the immediate call.
 */
#include "kernels/kernel_frame.h"
#include "framework/base/clock.h"
#include "framework/data/convolution.h"
#include "framework/data/distribution.h"
#include "framework/graph/create_node.h"
#include "framework/graph/node.h"
#include "framework/graph/target_mask.h"
#include <cstdio>
#include <utility>

namespace tvk::openvx {

// ---- Objects ---------------------------------------------------------------------------------

bool hasPixels(const Image& image, u32 index)
{
    const ImagePlane& plane = image.planes[index];
    // Any other step between pixels fails: pixels of 3 bytes that stand 4 bytes apart have a gap.
    return plane.data && plane.strideX == s64(pixelSize(image.format, index));
}

bool differAtMostInSign(u32 a, u32 b)
{
    // Both formats are mapped to the unsigned one before they are compared. Formats without such a
    // partner stay as they are, so U008 matches nothing but itself.
    const auto withoutSign = [](u32 format) { return format == S016 ? U016 : format == S032 ? U032 : format; };
    return withoutSign(a) == withoutSign(b);
}

/// A plane's record points at its own first pixel, also in a region of another image or on application memory.
Plane<u8> planeOf(const Image& image, u32 index, std::size_t rowBytes, u32 height, std::size_t alignment)
{
    const ImagePlane& plane = image.planes[index];
    if (!plane.data) refuse(ZELVI_ERROR_BAD_PARAMETER, "an image without memory");
    // The remainders below divide by the alignment, so it must not stay 0.
    if (!alignment) alignment = std::max<std::size_t>(pixelSize(image.format, index), 1); // channels that share bytes
    // Words don't go into an image of bytes, however wide it is, nor bytes into one of words.
    require(alignment <= pixelSize(image.format, index) && alignment >= imageFormat(image.format).channelSize);
    // The stride has to fit as well as the first pixel: with 4-byte values and a stride of 642,
    // the second row would begin 2 bytes off.
    const bool isAligned = reinterpret_cast<std::uintptr_t>(plane.data) % alignment == 0 && plane.strideY % s64(alignment) == 0;
    if (!hasPixels(image, index)) refuse(ZELVI_ERROR_BAD_PARAMETER, "an image with gaps between its pixels");
    if (!isAligned) refuse(ZELVI_ERROR_BAD_PARAMETER, "an image with misaligned pixels");
    // The limits are those of the plane, not of the image, since a plane can be smaller than its
    // image. A row of 100 pixels of 2 bytes has 200 bytes, and a request for 202 is refused.
    const s64 ownBytes = s64(plane.width) * plane.strideX;
    if (rowBytes > std::size_t(ownBytes) || height > plane.height)
        refuse(VX_ERROR_INVALID_PARAMETERS, "an image that is too small");
    // Refuses negative strides and rows that overlap, and has to come before the cast to u32,
    // which would cut a larger stride.
    require(plane.strideY >= ownBytes && plane.strideY <= UINT32_MAX);
    return {plane.data, u32(plane.strideY)};
}

std::span<const u8> allBytes(const DataObject& object)
{
    if (!object.storage.data()) refuse(ZELVI_ERROR_BAD_PARAMETER, "an object without memory");
    return {object.storage.data(), object.storage.size()};
}

std::span<u8> allBytes(DataObject& object)
{
    // as_const selects the overload above, which holds the check; without it this function would
    // call itself without end. The const_cast is legitimate because the caller's object isn't
    // const.
    const std::span<const u8> bytes = allBytes(std::as_const(object));
    return {const_cast<u8*>(bytes.data()), bytes.size()};
}

/// What the items of a type hold, or begin with. A program's own records are its own affair.
static Numbers numbersOf(u32 type)
{
    switch (type) {
    case VX_TYPE_FLOAT32:
    case VX_TYPE_FLOAT64:
    case VX_TYPE_COORDINATES2DF:
    case VX_TYPE_LINE_2D:
    case VX_TYPE_ORV_LINE_SEGMENT:
    case VX_TYPE_ORV_IMAGE_MOMENTS: return Numbers::real;
    case VX_TYPE_INT8:
    case VX_TYPE_UINT8:
    case VX_TYPE_INT16:
    case VX_TYPE_UINT16:
    case VX_TYPE_INT32:
    case VX_TYPE_UINT32:
    case VX_TYPE_INT64:
    case VX_TYPE_UINT64:
    case VX_TYPE_SIZE:
    case VX_TYPE_COORDINATES2D:
    case VX_TYPE_RECTANGLE: return Numbers::whole;
    }
    // Types that aren't listed go with whole and real numbers alike. For them the size of an item
    // is the only test of its kind.
    return Numbers::any;
}

static bool areMixedUp(Numbers own, Numbers wanted) { return own != wanted && own != Numbers::any && wanted != Numbers::any; }

bool canHold(const Array& array, Numbers numbers, std::size_t itemSize, std::size_t count)
{
    // These tests have to agree with those in storageOf, or an array that is accepted here is
    // refused in the run.
    return array.itemSize == itemSize && !areMixedUp(numbersOf(array.itemType), numbers) && array.capacity >= count;
}

void* storageOf(const Reference& object, Numbers numbers, std::size_t itemSize, std::size_t count)
{
    const auto checked = [&](const DataObject& owner, u32 type, std::size_t ownItemSize, std::size_t capacity) {
        // Comes first, so that an object without memory gives ZELVI_ERROR_BAD_PARAMETER even when
        // its items don't fit either.
        const u8* const first = allBytes(owner).data();
        if (ownItemSize != itemSize) refuse(VX_ERROR_INVALID_PARAMETERS, "items of another size");
        // The size alone can't tell s32 from f32, as both have 4 bytes.
        if (areMixedUp(numbersOf(type), numbers))
            refuse(VX_ERROR_INVALID_PARAMETERS, "whole numbers in place of real ones, or real ones for whole");
        if (capacity < count) refuse(VX_ERROR_INVALID_PARAMETERS, "an object with too few items");
        return const_cast<u8*>(first);
    };
    switch (object.type) {
    case VX_TYPE_ARRAY: {
        const auto& array = static_cast<const Array&>(object);
        // Compares with the capacity, not with the number of items now in the array, so that an
        // empty array can be an output. Whoever reads has to look at itemCount as well.
        return checked(array, array.itemType, array.itemSize, array.capacity);
    }
    case VX_TYPE_MATRIX: {
        const auto& matrix = static_cast<const Matrix&>(object);
        return checked(matrix, matrix.dataType, matrix.elementSize, matrix.columns * matrix.rows);
    }
    case VX_TYPE_CONVOLUTION: {
        const auto& convolution = static_cast<const Convolution&>(object);
        return checked(convolution, VX_TYPE_INT16, sizeof(s16), convolution.columns * convolution.rows);
    }
    case VX_TYPE_DISTRIBUTION: {
        const auto& distribution = static_cast<const Distribution&>(object);
        return checked(distribution, VX_TYPE_UINT32, sizeof(u32), distribution.bins);
    }
    case VX_TYPE_LUT: {
        const auto& lut = static_cast<const Lut&>(object);
        return checked(lut, lut.dataType, lut.itemSize, lut.itemCount);
    }
    }
    refuse(VX_ERROR_INVALID_PARAMETERS, "an object without items");
}

u8* itemsWithPlaces(const Array& array, std::size_t count)
{
    // The array's own item size is passed on below, so the comparison of sizes there can't fail.
    // This line takes its place: an item needs at least room for x and y.
    require(array.itemSize >= sizeof(vx_coordinates2d_t));
    return static_cast<u8*>(storageOf(array, Numbers::whole, array.itemSize, count));
}

std::vector<vx_coordinates2d_t> placesOf(const Array& array, std::size_t count)
{
    const u8* const first = itemsWithPlaces(array, count);
    std::vector<vx_coordinates2d_t> places(count);
    // Steps by the size of the whole item: with 28 bytes each, the third begins at byte 56.
    // Copying bytes also works where an item isn't aligned for vx_coordinates2d_t.
    for (std::size_t i = 0; i < count; ++i) std::memcpy(&places[i], first + i * array.itemSize, sizeof places[i]);
    return places;
}

void checkSameSize(const Arguments& arguments) { require(sameSize(arguments.get<Image>(0), arguments.get<Image>(1))); }

void describeWithFirstSize(const Arguments& arguments, u32, MetaFormat& output)
{
    const Image& first = arguments.get<Image>(0);
    output.imageWidth = first.width;
    output.imageHeight = first.height;
}

void describeAtLeastWithFirstSize(const Arguments& arguments, u32 index, MetaFormat& output)
{
    const Image& bound = arguments.get<Image>(index);
    const bool keepsSize = !bound.isVirtual && hasRoomFor(bound, arguments.get<Image>(0));
    // An output that keeps its size is left alone, as its description already holds it.
    if (!keepsSize) describeWithFirstSize(arguments, index, output);
}

void describeLikeFirst(const Arguments& arguments, u32, MetaFormat& output)
{
    const Image& first = arguments.get<Image>(0);
    describeImage(output, first.width, first.height, first.format);
}

void describeImage(MetaFormat& output, u32 width, u32 height, u32 format)
{
    output.imageWidth = width;
    output.imageHeight = height;
    output.imageFormat = format;
}
void describeImageAtLeast(MetaFormat& output, u32 width, u32 height, u32 format)
{
    // Both sides have to suffice, or both are replaced: for 640 x 480, an output of 800 x 400 is
    // described as 640 x 480, not 800 x 480.
    const bool suffices = output.imageWidth >= width && output.imageHeight >= height;
    describeImage(output, suffices ? output.imageWidth : width, suffices ? output.imageHeight : height, format);
}
void describeImageOfAnySign(MetaFormat& output, u32 width, u32 height, u32 format)
{
    const u32 own = output.imageFormat;
    // Where S016 is asked for, a declared U016 stays, while a declared U008 is replaced by S016.
    describeImageAtLeast(output, width, height, differAtMostInSign(own, format) ? own : format);
}

// ---- Time ------------------------------------------------------------------------------------

CoreLine::CoreLine(const char* function) : function_(function), start_(now()) {}
// Runs at every return of the function that owns the line, so failed calls are timed, too.
CoreLine::~CoreLine() { std::printf("%s core %llu ns\n", function_, static_cast<unsigned long long>(now() - start_)); }

// ---- Nodes -----------------------------------------------------------------------------------

vx_node makeNode(vx_graph handle, const StockKernelNative& kernel, std::initializer_list<NodeArgument> arguments) noexcept
{
    // Stays null when the handle is no graph or an argument is refused, which is how the caller
    // learns of it.
    Node* node = nullptr;
    with(handle, [&](Graph& graph) {
        std::vector<Held<Reference>> scalars; // until the node holds them itself
        std::vector<Reference*> objects;
        for (const NodeArgument& argument : arguments) {
            Reference* bound = object(argument.handle);
            // A null handle is an optional parameter left out, or a plain value. One that isn't
            // null but leads to no object ends the construction.
            if (argument.handle && !bound) return VX_ERROR_INVALID_REFERENCE;
            if (argument.isValue) {
                // Each argument adds one entry to objects, null ones included, so its size is the
                // index of the current parameter. There must not be more arguments than
                // parameters.
                const u32 element = kernel.parameters[objects.size()].element;
                const u32 type = element ? element : argument.type;
                // The parameter's type picks the field, so the argument has to be of the same
                // kind: an integer given for a VX_TYPE_FLOAT32 parameter would be read from real,
                // which is still 0.
                const void* value = type == VX_TYPE_FLOAT32 ? static_cast<const void*>(&argument.real) : &argument.integer;
                bound = &graph.context->enrol(std::make_unique<Scalar>(graph.context, type, value));
                use(*bound);
                scalars.emplace_back(bound);
            }
            objects.push_back(bound);
        }
        node = createNode(graph, kernel.enumeration, objects);
        return VX_SUCCESS;
    });
    return retained<vx_node>(node);
}

// ---- Immediate functions ---------------------------------------------------------------------

Border immediateBorder(vx_context context) { return borderOf(checked(context).immediateBorder); }

vx_status vxExtractMode(vx_context handle, contextMode* mode)
{
    const Context* context = object(handle);
    if (!context || !mode) return VX_ERROR_INVALID_REFERENCE;
    // The order decides when the target has several bits set: with those of the CPU and the DSP,
    // the CPU wins.
    constexpr std::pair<u64, contextMode> preference[] = {{graph::runnerCpu, modeCpu},
                                                          {graph::runnerDsp, modeDsp},
                                                          {graph::runnerGpu, modeGpu},
                                                          {TargetMask::reference, modeReference}};
    const u64 target = context->immediateTarget;
    for (auto [bit, candidate] : preference)
        if (target & bit) {
            *mode = candidate;
            return VX_SUCCESS;
        }
    // The mode is left unwritten here, so a caller must look at the status first, as runImmediate
    // does.
    return VX_ERROR_INVALID_PARAMETERS;
}

} // namespace tvk::openvx
