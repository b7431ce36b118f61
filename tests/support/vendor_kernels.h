// Runs vendor kernels and others, a line of a table for each variant: as nodes and at once, on all targets, in all kinds of
// images, with virtual outputs, and with objects that are too small. Everything around an output has to stay as it is.
#pragma once
#include "framework/data/array.h"
#include "framework/data/distribution.h"
#include "framework/data/matrix.h"
#include "framework/data/pyramid.h"
#include "framework/data/tensor.h"
#include "kernels/kernel_frame.h"
#include "tests/support/pixel_kernels.h"
#include "vision/core/rows.h"

namespace tvk::openvx {

/// What has to be said of a virtual output. The others follow from the inputs.
enum Said { nothing, format, everything };

/// An object for a kernel: an image, or items in an array, a matrix or a scalar.
struct Thing {
    u32 type, element, width = 1, height = 1; // of an array, the number of its items
    Said said = nothing;
    bool anySize = false;         // a smaller one will do as well
    std::vector<f32> values = {}; // without any, it gets random ones; of a pyramid, level after level
    u32 levels = 1;               // of a pyramid
    bool isChanged = false;       // an output whose values are read, too
    bool anyHeight = false;       // fewer rows will do as well
};
inline Thing image(u32 format, u32 width, u32 height, Said said = nothing)
{
    return {VX_TYPE_IMAGE, format, width, height, said};
}
inline Thing array(u32 itemType, u32 count, std::vector<f32> values = {})
{
    return {VX_TYPE_ARRAY, itemType, count, 1, format, false, std::move(values)};
}
inline Thing scalar(u32 type) { return {VX_TYPE_SCALAR, type}; }
inline Thing matrix(u32 type, u32 columns, u32 rows, std::vector<f32> values = {})
{
    return {VX_TYPE_MATRIX, type, columns, rows, everything, false, std::move(values)};
}
inline Thing tensor(u32 type, u32 count, std::vector<f32> values = {})
{
    return {VX_TYPE_TENSOR, type, count, 1, everything, false, std::move(values)};
}
/// Counts the 200 values from 10 on, however many bins it has.
inline Thing distribution(u32 bins) { return {VX_TYPE_DISTRIBUTION, VX_TYPE_UINT32, bins, 1, nothing, true}; }
inline Thing ofAnySize(Thing thing)
{
    thing.anySize = true;
    return thing;
}
inline Thing ofAnyHeight(Thing thing)
{
    thing.anyHeight = true;
    return thing;
}
inline Thing changed(Thing thing)
{
    thing.isChanged = true;
    return thing;
}

/// The values of an image, row after row.
template <class ValueAt> std::vector<f32> draw(u32 width, u32 height, ValueAt valueAt)
{
    std::vector<f32> values;
    for (u32 y = 0; y < height; ++y)
        for (u32 x = 0; x < width; ++x) values.push_back(f32(valueAt(x, y)));
    return values;
}
inline Thing drawn(u32 format, u32 width, u32 height, std::vector<f32> values)
{
    return {VX_TYPE_IMAGE, format, width, height, nothing, false, std::move(values)};
}
/// Each level is half as large as the one before.
inline Thing pyramid(u32 width, u32 height, u32 levels, std::vector<f32> values = {})
{
    return {VX_TYPE_PYRAMID, U008, width, height, nothing, true, std::move(values), levels};
}

/// The handle of an object of any kind.
struct AnyHandle {
    vx_reference reference;
    template <class Tag> operator Tag*() const { return reinterpret_cast<Tag*>(reference); }
};

/// A copy of an object's pixels or items, with no gaps between rows.
struct Packed {
    std::vector<u8> memory;
    ImagePlane planes[4];
    u32 width, height, stride; // of the first plane
    template <class T> operator T*() const { return reinterpret_cast<T*>(planes[0].data); }
};

/// A line of a test's table. All objects stand in one list, first the inputs: o[0] is the handle of the first, p[0] its copy.
///
///     {"dilate", {image(U008, w, h)}, {image(U008, w, h)},
///      KERNEL_CALLS(vxZelFilterDilateNode, vxuZelFilterDilate, o[0], 3, o[1]),
///      EXPECTED_WORK(zelFilterDilateNxNu8C(p[0], w, h, w, 3, p[1], w))},
struct VendorKernel {
    const char* name;
    std::vector<Thing> inputs, outputs;
    std::function<vx_node(vx_graph graph, const AnyHandle* o)> makeNode;
    std::function<vx_status(vx_context context, const AnyHandle* o)> runNow;
    std::function<void(const Packed* p)> work; // does what the kernel should do
    u8 tolerance = 0;                          // in bytes that are written
};

/// `makeNode` and `runNow` of a line: a node constructor and an immediate function, with the arguments that both take.
#define KERNEL_CALLS(node, immediate, ...)                                        \
    [=](vx_graph graph, const AnyHandle* o) { return node(graph, __VA_ARGS__); }, \
        [=](vx_context context, const AnyHandle* o) { return immediate(context, __VA_ARGS__); }
/// `work` of a line, from its statements.
#define EXPECTED_WORK(...) [=](const Packed* p) { __VA_ARGS__; }

/// Sets the copy of a scalar.
inline void storeScalar(auto value, u64* to)
{
    *to = 0;
    std::memcpy(to, &value, sizeof value);
}

class VendorKernelTest : public PixelKernelTest {
protected:
    void check(std::initializer_list<VendorKernel> kernels)
    {
        for (const VendorKernel& kernel : kernels) {
            SCOPED_TRACE(kernel.name);
            std::vector<Thing> things = kernel.inputs;
            things.insert(things.end(), kernel.outputs.begin(), kernel.outputs.end());
            for (u32 run = 0; run < runs && !HasFailure(); ++run) checkRun(kernel, things, run);
            checkWithoutDsp(kernel, things);
            if (!HasFailure()) checkVirtualOutputs(kernel, things);
            if (!HasFailure()) checkWithoutMemory(kernel, things);
            for (std::size_t i = 0; i < things.size() && !HasFailure(); ++i) checkTooSmall(kernel, things, i);
        }
    }

    template <class T> T& add(T* object) { return static_cast<T&>(context.enrol(std::unique_ptr<T>(object))); }

private:
    struct Made {
        Reference* object;
        Picture picture;      // of an image
        std::span<u8> memory; // also around it
        std::vector<u8> before, expected;
    };
    using Things = std::vector<Thing>;

    void checkRun(const VendorKernel& kernel, const Things& things, u32 run)
    {
        std::vector<Made> made = makeAll(kernel, things, run);
        std::vector<Packed> packed;
        for (const Made& one : made) packed.push_back(pack(*one.object));
        kernel.work(packed.data());
        for (std::size_t i = kernel.inputs.size(); i < made.size(); ++i) {
            ImagePlane planes[4];
            findPlanes(*made[i].object, planes);
            for (u32 plane = 0; plane < 4; ++plane)
                copyPixels(packed[i].planes[plane], planes[plane], std::size_t(planes[plane].strideX));
            made[i].expected.assign(made[i].memory.begin(), made[i].memory.end());
            restore(made[i]);
        }
        const vx_status status = runKernel(kernel, made, run, [&] { std::for_each(made.begin(), made.end(), restore); });
        EXPECT_EQ(status, VX_SUCCESS) << "run " << run;
        for (std::size_t i = 0; i < made.size(); ++i) {
            compare(made[i], made[i].expected, kernel.tolerance, run, i);
            const auto* array = as<Array>(made[i].object);
            const bool full = array && !things[i].anySize; // a search may find less
            EXPECT_EQ(full ? array->itemCount : 0, full ? things[i].width : 0) << "run " << run << ", object " << i;
        }
        releaseAll(made);
    }

    void checkWithoutDsp(const VendorKernel& kernel, const Things& things)
    {
        constexpr u32 noDomain = 3;
        const u32 domain = std::exchange(defaultDSP, noDomain);
        for (u32 run : {1, 4}) checkRun(kernel, things, run); // those that ask for the DSP
        defaultDSP = domain;
    }

    /// With one of the objects a column too narrow, and then a row too low.
    void checkTooSmall(const VendorKernel& kernel, const Things& things, std::size_t index)
    {
        const Thing& thing = things[index];
        const bool isFirstImage = index == 0 && thing.type == VX_TYPE_IMAGE; // the others follow from it
        if (isFirstImage || thing.anySize) return;
        const u32 leastWidth = thing.type == VX_TYPE_ARRAY ? 0 : 1;
        if (thing.width != leastWidth) {
            Things narrow = things;
            --narrow[index].width;
            checkRefused(kernel, narrow);
        }
        if (thing.height != 1 && !thing.anyHeight) {
            Things low = things;
            --low[index].height;
            checkRefused(kernel, low);
        }
    }

    void checkRefused(const VendorKernel& kernel, const Things& things)
    {
        for (u32 run : {0, 3}) {
            std::vector<Made> made = makeAll(kernel, things, run);
            EXPECT_NE(runKernel(kernel, made, run), VX_SUCCESS) << "run " << run << " with an object that is too small";
            for (std::size_t i = 0; i < made.size(); ++i) compare(made[i], made[i].before, 0, run, i);
            releaseAll(made);
        }
    }

    void checkWithoutMemory(const VendorKernel& kernel, const Things& things)
    {
        std::vector<Made> made = makeAll(kernel, things, 0);
        const std::vector<AnyHandle> handles = handlesOfAll(made);
        checkLackOfMemory([&](vx_graph graph) { return kernel.makeNode(graph, handles.data()); },
                          [&](vx_context context) { return kernel.runNow(context, handles.data()); });
        releaseAll(made);
    }

    /// The first node of a graph fills virtual images that say as little as possible.
    void checkVirtualOutputs(const VendorKernel& kernel, const Things& things)
    {
        std::vector<Made> made = makeAll(kernel, things, 0);
        std::vector<AnyHandle> handles = handlesOfAll(made);
        std::vector<Packed> packed;
        for (const Made& one : made) packed.push_back(pack(*one.object));
        const auto makeNode = [&](vx_graph graph) {
            for (std::size_t i = kernel.inputs.size(); i < made.size(); ++i) {
                const Thing& thing = things[i];
                if (thing.isChanged) continue;
                const bool all = thing.said == everything;
                if (thing.type == VX_TYPE_IMAGE)
                    handles[i] = {reinterpret_cast<vx_reference>(create<vx_image>(
                        graph, all ? thing.width : 0, all ? thing.height : 0, thing.said == nothing ? VIRT : thing.element))};
                else if (thing.type == VX_TYPE_ARRAY)
                    handles[i] = {reinterpret_cast<vx_reference>(
                        create<vx_array>(graph, thing.element, vx_size(thing.anySize ? thing.width : 0)))};
            }
            return kernel.makeNode(graph, handles.data());
        };
        bool hasRun = false;
        const auto look = [&] {
            for (std::size_t i = kernel.inputs.size(); i < made.size(); ++i)
                if (!things[i].isChanged) std::fill(packed[i].memory.begin(), packed[i].memory.end(), 0);
            kernel.work(packed.data());
            for (std::size_t i = kernel.inputs.size(); i < made.size(); ++i) {
                Packed found = pack(*reinterpret_cast<Reference*>(handles[i].reference));
                if (things[i].type == VX_TYPE_ARRAY) // which may have got more room than it needs
                    found.memory.resize(std::min(found.memory.size(), packed[i].memory.size()));
                EXPECT_TRUE(std::equal(found.memory.begin(), found.memory.end(), packed[i].memory.begin(),
                                       packed[i].memory.end(), Near{kernel.tolerance}))
                    << "virtual object " << i;
            }
            hasRun = true;
        };
        EXPECT_EQ(runOnce(0, makeNode, [](vx_context) { return VX_FAILURE; }, look), VX_SUCCESS) << "with virtual objects";
        EXPECT_TRUE(hasRun);
        releaseAll(made);
    }

    // ---- Objects -----------------------------------------------------------------------------

    std::vector<Made> makeAll(const VendorKernel& kernel, const Things& things, u32 run)
    {
        std::vector<Made> made(things.size());
        for (std::size_t i = 0; i < things.size(); ++i) {
            makeOne(made[i], things[i], Place((things[0].width + run + i) % places));
            auto* array = as<Array>(made[i].object);
            if (array && (i < kernel.inputs.size() || things[i].isChanged)) array->itemCount = array->capacity;
            made[i].before = made[i].expected = {made[i].memory.begin(), made[i].memory.end()};
        }
        return made;
    }

    void makeOne(Made& made, const Thing& thing, Place place)
    {
        const auto hold = [&](DataObject* object, Buffer* memory = nullptr) {
            if (!memory) memory = &object->storage;
            made.object = &add(object);
            made.memory = {memory->begin(), memory->end()};
        };
        const vx_size length = thing.width;
        switch (thing.type) {
        case VX_TYPE_IMAGE:
            PixelKernelTest::make(made.picture, place, {thing.element, thing.width, thing.height});
            made.object = made.picture.image;
            made.memory = made.picture.around;
            break;
        case VX_TYPE_SCALAR: {
            Scalar& scalar = add(new Scalar(&context, thing.element, nullptr));
            made.object = &scalar;
            made.memory = {reinterpret_cast<u8*>(&scalar.bits), sizeof scalar.bits};
            break;
        }
        case VX_TYPE_ARRAY: hold(new Array(&context, thing.element, length)); break;
        case VX_TYPE_MATRIX: hold(new Matrix(&context, thing.element, length, thing.height)); break;
        case VX_TYPE_TENSOR: hold(new Tensor(&context, 1, &length, thing.element, 0)); break;
        case VX_TYPE_DISTRIBUTION: hold(new Distribution(&context, length, 10, 200)); break;
        case VX_TYPE_PYRAMID: {
            auto* pyramid =
                new Pyramid(&context, thing.levels, VX_SCALE_PYRAMID_HALF, thing.width, thing.height, thing.element);
            hold(pyramid, &pyramid->levelImages[0]->storage);
            break;
        }
        }
        if (thing.type != VX_TYPE_IMAGE)
            for (u8& byte : made.memory) byte = u8(random_());
        if (thing.element == F032 || thing.element == VX_TYPE_FLOAT32) // any bytes would make strange numbers
            for (std::size_t i = 0; i + 4 <= made.memory.size(); i += 4)
                put(VX_TYPE_FLOAT32, f32(made.memory[i]) / 4, &made.memory[i]);
        putValues(thing, *made.object);
    }

    /// Fills an object with the values of its description, as far as they go.
    static void putValues(const Thing& thing, const Reference& object)
    {
        ImagePlane planes[4];
        findPlanes(object, planes);
        auto value = thing.values.begin();
        for (const ImagePlane& plane : planes)
            for (u32 y = 0; y < plane.height; ++y) {
                u8* to = plane.at(0, y);
                const u8* const end = to + plane.width * plane.strideX;
                while (to < end && value != thing.values.end()) to += put(thing.element, *value++, to);
            }
    }

    /// Stores a number, which may be one of several in an item. Returns its size.
    static std::size_t put(u32 type, f32 value, u8* to)
    {
        const auto as = [=]<class T>(T) {
            const T number = T(value);
            std::memcpy(to, &number, sizeof number);
            return sizeof number;
        };
        switch (type) {
        case VX_TYPE_INT8: return as(s8());
        case VX_TYPE_UINT8:
        case U008: return as(u8());
        case VX_TYPE_INT16:
        case S016: return as(s16());
        case VX_TYPE_UINT16:
        case U016: return as(u16());
        case VX_TYPE_INT32:
        case S032: return as(s32());
        case VX_TYPE_UINT32:
        case U032:
        case VX_TYPE_COORDINATES2D:
        case VX_TYPE_RECTANGLE: return as(u32());
        case VX_TYPE_FLOAT32:
        case F032:
        case VX_TYPE_COORDINATES2DF:
        case VX_TYPE_ORV_DEPTH_FUSION_INPUT: return as(f32());
        default: throw std::logic_error("no values of this type");
        }
    }

    static void findPlanes(const Reference& object, ImagePlane (&planes)[4])
    {
        if (const auto* image = as<Image>(&object)) {
            std::copy_n(image->planes, 4, planes);
            return;
        }
        if (const auto* scalar = as<Scalar>(&object)) {
            planes[0] = {reinterpret_cast<u8*>(const_cast<u64*>(&scalar->bits)), 1, 1, sizeof(u64), sizeof(u64)};
            return;
        }
        if (const auto* pyramid = as<Pyramid>(&object)) {
            for (std::size_t i = 0; i < pyramid->levels; ++i) planes[i] = pyramid->levelImages[i]->planes[0];
            return;
        }
        const auto* matrix = as<Matrix>(&object);
        const auto* array = as<Array>(&object);
        const auto* tensor = as<Tensor>(&object); // or it is a distribution
        const Buffer& storage = static_cast<const DataObject&>(object).storage;
        const u32 size = u32(matrix ? matrix->elementSize : array ? array->itemSize : tensor ? tensor->itemSize : sizeof(u32));
        const u32 rows = matrix ? u32(matrix->rows) : 1, columns = u32(storage.size()) / size / rows;
        planes[0] = {const_cast<u8*>(storage.data()), columns, rows, size, s64(columns) * size};
    }

    static Packed pack(const Reference& object)
    {
        ImagePlane planes[4];
        findPlanes(object, planes);
        Packed packed;
        std::size_t size = 0;
        for (const ImagePlane& plane : planes) size += std::size_t(plane.width) * plane.height * std::size_t(plane.strideX);
        packed.memory.resize(size);
        u8* to = packed.memory.data();
        for (u32 i = 0; i < 4; ++i) {
            ImagePlane& plane = packed.planes[i] = planes[i];
            plane.data = to;
            plane.strideY = plane.width * plane.strideX;
            to += plane.height * plane.strideY;
            copyPixels(planes[i], plane, std::size_t(plane.strideX));
        }
        packed.width = planes[0].width;
        packed.height = planes[0].height;
        packed.stride = u32(packed.planes[0].strideY);
        return packed;
    }

    static void restore(Made& made) { std::copy(made.before.begin(), made.before.end(), made.memory.begin()); }

    void releaseAll(std::vector<Made>& made)
    {
        for (Made& one : made) {
            if (one.picture.owners.empty()) releaseObject(*one.object);
            for (std::size_t i = one.picture.owners.size(); i--;) releaseObject(*one.picture.owners[i]);
        }
    }

    // ---- Runs --------------------------------------------------------------------------------

    static std::vector<AnyHandle> handlesOfAll(const std::vector<Made>& made)
    {
        std::vector<AnyHandle> handles;
        for (const Made& one : made) handles.push_back({handleOf<vx_reference>(one.object)});
        return handles;
    }

    vx_status runKernel(const VendorKernel& kernel, const std::vector<Made>& made, u32 run,
                        const std::function<void()>& again = nullptr)
    {
        const std::vector<AnyHandle> handles = handlesOfAll(made);
        return runOnce(
            run, [&](vx_graph graph) { return kernel.makeNode(graph, handles.data()); },
            [&](vx_context context) { return kernel.runNow(context, handles.data()); }, again);
    }

    struct Near {
        int tolerance;
        bool operator()(int a, int b) const { return std::abs(a - b) <= tolerance; }
    };

    static void compare(const Made& made, const std::vector<u8>& expected, u8 tolerance, u32 run, std::size_t index)
    {
        const auto wrong = std::mismatch(expected.begin(), expected.end(), made.memory.begin(), Near{tolerance});
        if (wrong.first == expected.end()) return;
        const std::size_t place = std::size_t(wrong.first - expected.begin());
        ADD_FAILURE() << "run " << run << ", object " << index << ", byte " << place << " of " << expected.size() << ": "
                      << +*wrong.second << " instead of " << +*wrong.first << ", before " << +made.before[place];
    }
};

} // namespace tvk::openvx
