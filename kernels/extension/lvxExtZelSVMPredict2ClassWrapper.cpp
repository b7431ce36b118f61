// Tells on which side of a trained boundary vectors lie, and how far from it.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// Computes one confidence per sample from support vectors, their coefficients and a kernel
// function. The immediate call and the graph's run function each gather the scalars into a Model
// and pass it to runSVMPredict2Class. That function translates the method, compares the shapes and
// turns matrices into pointers with strides. The results then become visible through the item
// count of the output array, which publish handles once the status is known.
ZEL_API s32 zelSVMPredict2Class(contextMode mode, u32 kernel, u32 degree, f32 gamma, f32 coef0, const f32* vectors, u32 length,
                                u32 count, u32 stride, const f32* coefficients, f32 rho, const f32* samples, u32 sampleCount,
                                u32 sampleStride, f32* confidences)
{
    if (!vectors || !coefficients || !samples) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    return callVersion(mode, ZEL_VERSIONS(zelSVMPredict2Classf32), kernel, s32(degree), gamma, coef0, vectors, length, count,
                       stride, coefficients, rho, samples, sampleCount, sampleStride, confidences);
}

// Takes the methods to be consecutive, from linear to sigmoid. It has to come before kernelOf,
// which would treat an unknown method as linear.
static bool canPredict(vx_enum method) { return method >= VX_EXT_ORV_SVM_LINEAR && method <= VX_EXT_ORV_SVM_SIGMOID; }

namespace {
/// The constants of the function that compares two vectors, and the offset of the boundary.
struct Model {
    // This is the value of the OpenVX extension. kernelOf turns it into the vision library's own.
    vx_enum method;
    // It matters to kernelOf only for polynomials, but is passed on for all methods.
    u32 degree;
    // In the usual form of these functions gamma scales the product or distance of two vectors,
    // and coef0 is added to the product for polynomial and sigmoid.
    f32 gamma, coef0, rho;
};
} // namespace

/// The vision library's name for a method that canPredict() knows. A polynomial of degree 0 would be 1 for all vectors.
static u32 kernelOf(const Model& model)
{
    switch (model.method) {
    // Degree 3 stays a polynomial, while degree 0 is computed as linear.
    case VX_EXT_ORV_SVM_POLYNOMIAL: return model.degree ? ZELVI_SVM_POLYNOMIAL : ZELVI_SVM_LINEAR;
    case VX_EXT_ORV_SVM_RBF: return ZELVI_SVM_RBF;
    case VX_EXT_ORV_SVM_SIGMOID: return ZELVI_SVM_SIGMOID;
    // This is the branch for VX_EXT_ORV_SVM_LINEAR. Other values do not get here, since canPredict
    // has refused them.
    default: return ZELVI_SVM_LINEAR;
    }
}

/// Vectors are rows.
static vx_status runSVMPredict2Class(contextMode mode, const Model& model, const Matrix& vectors, const Array& coefficients,
                                     const Matrix& samples, Array& confidences)
{
    require(canPredict(model.method)); // a scalar may change after the graph's verification
    const u32 kernel = kernelOf(model);
    // Samples may be wider than the support vectors, but not narrower, because the length of a
    // vector is taken from the latter. With 64 and 100 columns, 64 floats of each sample are
    // compared and the stride of 400 bytes leads past the other 36.
    require(samples.columns >= vectors.columns);
    const f32* const vectorItems = items<f32>(vectors);
    // There is one coefficient for each support vector, so as many are asked for as the matrix has
    // rows.
    const f32* const coefficientItems = items<f32>(coefficients, vectors.rows);
    const f32* const sampleItems = items<f32>(samples);
    // Room for one result per sample is asked for before the computation starts, because the
    // function gets no capacity to check against.
    f32* const result = items<f32>(confidences, samples.rows);
    const vx_status status = withFallback(mode, [&](contextMode m) {
        return zelSVMPredict2Class(m, kernel, model.degree, model.gamma, model.coef0, vectorItems, u32(vectors.columns),
                                   u32(vectors.rows), u32(vectors.columns * sizeof(f32)), coefficientItems, model.rho,
                                   sampleItems, u32(samples.rows), u32(samples.columns * sizeof(f32)), result);
    });
    // The count is the number of samples, and it goes to publish together with the status, so that
    // a failed run can be told from a good one.
    return publish(status, samples.rows, {&confidences});
}

// Takes the place of passAll, which the other kernels here use, because the scalars go into one
// Model. Parameter 6, rho, stands between the coefficients and the samples in the table but is the
// last field of Model.
static vx_status extZelSVMPredict2ClassAll(contextMode mode, const Arguments& args)
{
    const Model model{args.value<vx_enum>(0), args.value<u32>(1), args.value<f32>(2), args.value<f32>(3), args.value<f32>(6)};
    return runSVMPredict2Class(mode, model, args.get<Matrix>(4), args.get<Array>(5), args.get<Matrix>(7), args.get<Array>(8));
}

// Shapes are not compared at verification. Samples that are too narrow are refused when the graph
// runs.
static void extZelSVMPredict2ClassInputValidator(const Arguments& args) { require(canPredict(args.value<vx_enum>(0))); }

static void extZelSVMPredict2ClassOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    // A matrix with 200 samples needs an array for 200 confidences.
    output.arrayCapacity = args.get<Matrix>(7).rows;
}

extern constinit const StockKernelNative g_kernelExtZelSVMPredict2Class{
    .name = "org.khronos.openvx.ext.orv.zel.svm.predict.2.class",
    .enumeration = VX_KERNEL_EXT_ORV_SVM_PREDICT_2_CLASS,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},    // method
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},  // degree
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32}, // gamma
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32}, // coef0
            {4, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32}, // support vectors
            {5, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32},  // their coefficients
            {6, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32}, // rho
            {7, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32}, // samples
            {8, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32}, // confidences
        },
    .run = extZelSVMPredict2ClassAll,
    .checkInputs = extZelSVMPredict2ClassInputValidator,
    .describeOutput = extZelSVMPredict2ClassOutputValidator,
    .label = "extZelSVMPredict2Class",
};

VX_EXPORT vx_status vxuTvkExtZelSVMPredict2Class(contextMode mode, vx_context, vx_enum method, u32 degree, f32 gamma, f32 coef0,
                                                 vx_matrix vectors, vx_array coefficients, f32 rho, vx_matrix samples,
                                                 vx_array confidences)
{
    return statusOf([&] {
        const Matrix& vectorMatrix = checked(vectors, VX_TYPE_FLOAT32);
        const Array& coefficientArray = checked(coefficients, VX_TYPE_FLOAT32, VX_ERROR_INVALID_PARAMETERS);
        const Matrix& sampleMatrix = checked(samples, VX_TYPE_FLOAT32);
        Array& result = checked(confidences, VX_TYPE_FLOAT32, VX_ERROR_INVALID_PARAMETERS);
        // The objects are checked first, so a bad handle is reported before an unknown method.
        require(canPredict(method));
        // The braces fill Model in the order of its fields. gamma, coef0 and rho have the same
        // type, so the compiler would not notice if they were swapped.
        return runSVMPredict2Class(mode, {method, degree, gamma, coef0, rho}, vectorMatrix, coefficientArray, sampleMatrix,
                                   result);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelSVMPredict2Class(vx_context context, vx_enum method, vx_uint32 degree, vx_float32 gamma,
                                        vx_float32 coef0, vx_matrix supportVectors, vx_array coefficients, vx_float32 rho,
                                        vx_matrix samples, vx_array confidences)
{
    return runImmediate(vxuTvkExtZelSVMPredict2Class, context, method, degree, gamma, coef0, supportVectors, coefficients, rho,
                        samples, confidences);
}

VX_API vx_node vxZelSVMPredict2ClassNode(vx_graph graph, vx_enum method, vx_uint32 degree, vx_float32 gamma, vx_float32 coef0,
                                         vx_matrix supportVectors, vx_array coefficients, vx_float32 rho, vx_matrix samples,
                                         vx_array confidences)
{
    // The order is that of the kernel's indices, with rho in seventh place and not beside the
    // other scalars.
    return makeNode(graph, g_kernelExtZelSVMPredict2Class,
                    {method, degree, gamma, coef0, supportVectors, coefficients, rho, samples, confidences});
}
