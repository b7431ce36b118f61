// The exported functions of thresholds.
#include "framework/data/threshold.h"
#include "api/frame.h"
#include "framework/data/image_format.h"

using namespace tvk::openvx;

VX_API vx_threshold vxCreateThreshold(vx_context context, vx_enum thresh_type, vx_enum data_type)
{
    return create<vx_threshold>(context, thresh_type, data_type);
}

VX_API vx_threshold vxCreateThresholdForImage(vx_context context, vx_enum thresh_type, vx_df_image input_format,
                                              vx_df_image output_format)
{
    return create<vx_threshold>(context, thresh_type, input_format, output_format);
}

VX_API vx_threshold vxCreateVirtualThresholdForImage(vx_graph graph, vx_enum thresh_type, vx_df_image input_format,
                                                     vx_df_image output_format)
{
    return create<vx_threshold>(graph, thresh_type, input_format, output_format);
}

VX_API vx_status vxReleaseThreshold(vx_threshold* thresh) { return release(thresh); }

VX_API vx_status vxQueryThreshold(vx_threshold thresh, vx_enum attribute, void* ptr, vx_size size)
{
    return query(thresh, attribute, ptr, size);
}

VX_API vx_status vxSetThresholdAttribute(vx_threshold thresh, vx_enum attribute, const void* ptr, vx_size size)
{
    return set(thresh, attribute, ptr, size);
}

using Values = std::initializer_list<std::pair<s32&, vx_pixel_value_t*>>; // of the threshold, and of the program

/// Copies values in the direction of the usage. `numberIn` tells which number a program has written.
static vx_status copyValues(vx_enum usage, Values values, auto numberIn)
{
    if (usage != VX_READ_ONLY && usage != VX_WRITE_ONLY) return VX_ERROR_INVALID_PARAMETERS;
    for (auto [own, user] : values)
        if (!user) return VX_ERROR_INVALID_PARAMETERS;
    for (auto [own, user] : values)
        if (usage == VX_READ_ONLY) user->S32 = own;
        else own = numberIn(*user);
    return VX_SUCCESS;
}

/// A limit that a program has set through S32, or through the member of the format that the threshold is for.
static s32 limitIn(const vx_pixel_value_t& value, const Threshold& threshold)
{
    // Gradients go up to 163,200. A number beyond this is a shorter member, with what its variable held before.
    constexpr s32 largest = 1 << 24;
    const s32 number = value.S32;
    const bool isOpen = number == INT32_MIN || number == INT32_MAX;
    const bool hasOldBytes = !isOpen && (number < -largest || number > largest);
    const bool isNegativeWord = number > INT16_MAX && number <= UINT16_MAX; // in a variable that was cleared
    switch (threshold.isForWords() ? S016 : threshold.inputFormat) {
    case U008: return hasOldBytes ? u8(number) : number;
    case U016: return hasOldBytes ? u16(number) : number;
    case S016: return hasOldBytes || isNegativeWord ? s16(number) : number;
    }
    return number;
}

static vx_status copyLimits(const Threshold& threshold, vx_enum usage, Values values)
{
    return copyValues(usage, values, [&](const vx_pixel_value_t& value) { return limitIn(value, threshold); });
}

VX_API vx_status vxCopyThresholdValue(vx_threshold handle, vx_pixel_value_t* value_ptr, vx_enum usage, vx_enum)
{
    return with(handle, [&](Threshold& threshold) -> vx_status {
        if (threshold.thresholdType != VX_THRESHOLD_TYPE_BINARY) return VX_ERROR_NOT_COMPATIBLE;
        return copyLimits(threshold, usage, {{threshold.value, value_ptr}});
    });
}

VX_API vx_status vxCopyThresholdRange(vx_threshold handle, vx_pixel_value_t* lower_value_ptr, vx_pixel_value_t* upper_value_ptr,
                                      vx_enum usage, vx_enum)
{
    return with(handle, [&](Threshold& threshold) -> vx_status {
        if (threshold.thresholdType != VX_THRESHOLD_TYPE_RANGE) return VX_ERROR_NOT_COMPATIBLE;
        return copyLimits(threshold, usage, {{threshold.lower, lower_value_ptr}, {threshold.upper, upper_value_ptr}});
    });
}

VX_API vx_status vxCopyThresholdOutput(vx_threshold handle, vx_pixel_value_t* true_value_ptr, vx_pixel_value_t* false_value_ptr,
                                       vx_enum usage, vx_enum)
{
    return with(handle, [&](Threshold& threshold) {
        return copyValues(usage, {{threshold.trueValue, true_value_ptr}, {threshold.falseValue, false_value_ptr}},
                          [](const vx_pixel_value_t& value) { return value.S32; });
    });
}
