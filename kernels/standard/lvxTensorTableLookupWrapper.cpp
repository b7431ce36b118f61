// Replaces each element of a tensor by an entry of a table.
#include "kernels/pixels/table_lookup.h"
#include "kernels/standard/tensors.h"
#include "openvx-dsp/functions.h"

namespace tvk::openvx {

// ---- Implementation functions ----------------------------------------------------------------

/// The offset is the index for the value 0. An element whose value has no entry stays as it was.
template <class T>
static void lookUp(const T* src, const u32* sizes, u32 dimensions, const u32* srcStrides, const T* table, u32 count, u32 offset,
                   const u32* dstStrides, T* dst)
{
    // The count arrives as u32 but may hold a negative s32. A count of -1 comes in as 4294967295,
    // turns back into -1 and is clamped to 0, so the table is empty and the elements keep their
    // values.
    const zel::Table<T> entries{table, u32(std::max(s32(count), 0)), offset};
    const auto lookUpRun = [&](std::size_t length, T* to, const T* from) {
        // With offset 0 and at least 256 entries, each possible byte has an entry, so the run can
        // go to the plain byte lookup, which is given neither count nor offset. The run is passed
        // as an image one row high. Shorter tables, other offsets and 16-bit elements need the
        // entries object below, which knows the bounds.
        if constexpr (sizeof(T) == 1)
            if (offset == 0 && s32(count) >= 256 && length > 1) {
                zelTableLookupu8V(from, u32(length), 1, u32(length), table, to, u32(length));
                return;
            }
        zel::lookUp(entries, length, to, from);
    };
    eachRun(sizesOf(sizes, dimensions), elementsOf(dst, dstStrides, dimensions), elementsOf(src, srcStrides, dimensions),
            lookUpRun);
}

/// The DSP writes every element. So it only gets tensors whose values all have an entry.
template <class T>
static bool areInTable(const T* src, const u32* sizes, u32 dimensions, const u32* strides, u32 count, u32 offset)
{
    // The result starts as true and is only ever cleared, so a tensor without elements passes.
    const Six size = sizesOf(sizes, dimensions);
    bool all = true;
    eachRow(
        size,
        [&](auto row) {
            // One unsigned comparison covers both ends of the table, because negative values wrap
            // around. With offset 2 and count 5, the value -1 gives index 1 and passes, while -3
            // gives 4294967295 and fails, as does 3 with index 5.
            for (std::size_t i = 0; i < size[0]; ++i) all &= offset + u32(row[i]) < count;
        },
        elementsOf(src, strides, dimensions));
    return all;
}

ZEL_API void zelTensorTableLookupu8V(const u8* src, const u32* sizes, u32 dimensions, const u32* srcStrides, const u8* table,
                                     u32 count, u32 offset, const u32* dstStrides, u8* dst)
{
    lookUp(src, sizes, dimensions, srcStrides, table, count, offset, dstStrides, dst);
}

ZEL_API void zelTensorTableLookups16V(const s16* src, const u32* sizes, u32 dimensions, const u32* srcStrides, const s16* table,
                                      u32 count, u32 offset, const u32* dstStrides, s16* dst)
{
    lookUp(src, sizes, dimensions, srcStrides, table, count, offset, dstStrides, dst);
}

// Shared body of the two typed entry points, which differ in the element type and in the DSP
// function they pass. The null checks must come first, since areInTable already reads the source.
template <class T>
static u32 lookUpInMode(contextMode mode, zel::dsp::TensorLookup<T>* onDsp, const T* src, const u32* sizes, u32 dimensions,
                        const u32* srcStrides, const T* table, s32 count, u32 offset, const u32* dstStrides, T* dst)
{
    if (!src || !sizes || !srcStrides || !table || !dstStrides || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    if (mode > modeReference) return ZELVI_ERROR_UNSUPPORTED_MODE;
    if (mode == modeDsp) {
        // This refusal comes before anything is written to dst, so the caller can still run the
        // same lookup in another mode.
        if (!areInTable(src, sizes, dimensions, srcStrides, u32(count), offset)) return ZELVI_ERROR_UNSUPPORTED_MODE;
        return onDsp(src, sizes, dimensions, srcStrides, table, u32(count), offset, dstStrides, dst);
    }
    // Every other accepted mode, modeReference included, runs this same code.
    lookUp(src, sizes, dimensions, srcStrides, table, u32(count), offset, dstStrides, dst);
    return ZELVI_SUCCESS;
}

ZEL_API u32 tensortablelookupu8(contextMode mode, const u8* src, const u32* sizes, u32 dimensions, const u32* srcStrides,
                                const u8* table, s32 count, u32 offset, const u32* dstStrides, u8* dst)
{
    return lookUpInMode(mode, zelTensorTableLookupu8Q, src, sizes, dimensions, srcStrides, table, count, offset, dstStrides,
                        dst);
}

ZEL_API u32 tensortablelookups16(contextMode mode, const s16* src, const u32* sizes, u32 dimensions, const u32* srcStrides,
                                 const s16* table, s32 count, u32 offset, const u32* dstStrides, s16* dst)
{
    return lookUpInMode(mode, zelTensorTableLookups16Q, src, sizes, dimensions, srcStrides, table, count, offset, dstStrides,
                        dst);
}

// ---- The kernel ------------------------------------------------------------------------------

static void checkLookup(const Tensor& in, const Lut& table, const Tensor& out)
{
    // The signed byte type is excluded because there are functions only for u8 and s16.
    // runTensorTableLookup relies on this when it treats whatever is not VX_TYPE_UINT8 as s16.
    require(isQ8OrBytes(in) && in.dataType != VX_TYPE_INT8, VX_ERROR_INVALID_FORMAT);
    require(table.dataType == in.dataType && takesElementsLike(out, in), VX_ERROR_INVALID_FORMAT);
    // The shapes must be equal because only the sizes of the input are passed on, and they are
    // used to walk the output too.
    require(in.dimensionCount == out.dimensionCount && in.dimensions == out.dimensions, VX_ERROR_INVALID_DIMENSION);
}

static vx_status runTensorTableLookup(contextMode mode, const Tensor& in, const Lut& table, Tensor& out)
{
    // The validator does the same check for graph nodes, but vxuTvkTensorTableLookup calls this
    // function directly.
    checkLookup(in, table, out);
    const TensorLists from(in), to(out);
    const auto run =
        [&]<class T>(u32 (*function)(contextMode, const T*, const u32*, u32, const u32*, const T*, s32, u32, const u32*, T*)) {
            const T *const s = memoryOf<T>(in), *const entries = items<T>(table);
            T* const d = memoryOf<T>(out);
            return withFallback(dspIfMultiplesOf8(mode, {in.itemSize, out.itemSize}), [&](contextMode m) {
                // Pass m here and not mode, as the mode to run in is settled by the calls around
                // this lambda.
                return function(m, s, from.sizes, from.count, from.strides, entries, s32(table.itemCount), table.offset(),
                                to.strides, d);
            });
        };
    return in.dataType == VX_TYPE_UINT8 ? run(tensortablelookupu8) : run(tensortablelookups16);
}

// The indices follow the parameter list of the kernel below: input, table, output.
static void tensorTableLookupInputValidator(const Arguments& args)
{
    checkLookup(args.get<Tensor>(0), args.get<Lut>(1), args.get<Tensor>(2));
}

extern constinit const StockKernelNative g_kernelTensorTableLookup{
    .name = "org.khronos.openvx.tensor_table_lookup",
    .enumeration = VX_KERNEL_TENSOR_TABLE_LOOKUP,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_TENSOR},
            {1, VX_INPUT, VX_TYPE_LUT},
            {2, VX_OUTPUT, VX_TYPE_TENSOR},
        },
    .run = passAll<runTensorTableLookup>,
    .checkInputs = tensorTableLookupInputValidator,
};

VX_EXPORT vx_status vxuTvkTensorTableLookup(contextMode mode, vx_context, vx_tensor input, vx_lut lut, vx_tensor output)
{
    return statusOf([&] {
        const Tensor& in = checked(input);
        require(isQ8OrBytes(in) && in.dataType != VX_TYPE_INT8, VX_ERROR_INVALID_FORMAT);
        const Lut& table = checked(lut);
        Tensor& out = checked(output);
        // This comes ahead of checkLookup, so an output of another type gives VX_FAILURE and not
        // VX_ERROR_INVALID_FORMAT.
        require(out.dataType == VX_TYPE_UINT8 || out.dataType == VX_TYPE_INT16, VX_FAILURE);
        return runTensorTableLookup(mode, in, table, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuTensorTableLookup(vx_context context, vx_tensor input1, vx_lut lut, vx_tensor output)
{
    return runImmediate(vxuTvkTensorTableLookup, context, input1, lut, output);
}

VX_API vx_node vxTensorTableLookupNode(vx_graph graph, vx_tensor input1, vx_lut lut, vx_tensor output)
{
    // The arguments must stay in the order of the kernel's parameter indices 0, 1 and 2.
    return makeNode(graph, g_kernelTensorTableLookup, {input1, lut, output});
}
