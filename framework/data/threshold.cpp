/*
 * Holds a threshold type with its limits and the two output values, but no pixels. It is made
 * either from a data type or from two image formats, and only the second way chooses `trueValue`
 * by the output format. copy() carries over all settings, while like() keeps just the type, the
 * data type and the formats.
 */
#include "framework/data/threshold.h"
#include "framework/base/exception.h"
#include "framework/data/image_format.h"

namespace tvk::openvx {

static constexpr Attribute table[] = {
    setting<&Threshold::thresholdType, &MetaFormat::thresholdType, &Threshold::setType>(VX_THRESHOLD_TYPE),
    setting<&Threshold::value>(VX_THRESHOLD_THRESHOLD_VALUE),
    setting<&Threshold::lower>(VX_THRESHOLD_THRESHOLD_LOWER),
    setting<&Threshold::upper>(VX_THRESHOLD_THRESHOLD_UPPER),
    setting<&Threshold::trueValue>(VX_THRESHOLD_TRUE_VALUE),
    setting<&Threshold::falseValue>(VX_THRESHOLD_FALSE_VALUE),
    attribute<&Threshold::dataType>(VX_THRESHOLD_DATA_TYPE),
    setting<&Threshold::inputFormat>(VX_THRESHOLD_INPUT_FORMAT),
    setting<&Threshold::outputFormat>(VX_THRESHOLD_OUTPUT_FORMAT),
};
constinit const std::span<const Attribute> Threshold::attributes = table;

static bool isType(vx_enum type) { return type == VX_THRESHOLD_TYPE_BINARY || type == VX_THRESHOLD_TYPE_RANGE; }

// `thresholdType` is declared before the other settings and so is initialised first: a wrong type
// is reported before a wrong output format or data type.
static vx_enum checkedType(vx_enum type)
{
    if (isType(type)) return type;
    throw Exception(VX_ERROR_INVALID_PARAMETERS, "Threshold: ctor: invalid threshold type");
}

/// The highest value of the pixels that are written.
static s32 trueValueOf(u32 outputFormat)
{
    switch (outputFormat) {
    case U008:
    case RGB:
    case RGBX:
    case NV12:
    case NV21:
    case YUYV:
    case UYVY:
    case IYUV:
    case YUV4: return 255;
    case U016: return 65535;
    case S016:
    case U032:
    // An s32 can't hold the highest U032 value, 4294967295, as a number, but -1 has the same 32
    // bits.
    case S032: return -1;
    }
    throw Exception(VX_ERROR_INVALID_PARAMETERS, "Threshold: ctor: invalid threshold type");
}

Threshold::Threshold(Context* context, vx_enum thresholdType, u32 dataType)
    : DataObject(context, vxType), thresholdType(checkedType(thresholdType)), dataType(dataType)
{
    // For both data types `trueValue` stays 255 and the formats stay U8; isForWords() recognises
    // VX_TYPE_INT16 by `dataType` alone.
    if (dataType != VX_TYPE_UINT8 && dataType != VX_TYPE_INT16)
        throw Exception(VX_ERROR_INVALID_TYPE, "Threshold: invalid data type in OpenVX 1.0");
}

Threshold::Threshold(Context* context, vx_enum thresholdType, u32 inputFormat, u32 outputFormat)
    : DataObject(context, vxType), thresholdType(checkedType(thresholdType)), trueValue(trueValueOf(outputFormat)),
      inputFormat(inputFormat), outputFormat(outputFormat)
{
}

Threshold::Threshold(Graph* graph, vx_enum thresholdType, u32 inputFormat, u32 outputFormat)
    : DataObject(graph, vxType), thresholdType(checkedType(thresholdType)), trueValue(trueValueOf(outputFormat)),
      inputFormat(inputFormat), outputFormat(outputFormat)
{
}

vx_status Threshold::accepts(const MetaFormat& wanted) const
{
    // Limits, output values and formats may differ; they play no part in the answer.
    return vx_enum(wanted.thresholdType) == thresholdType ? VX_SUCCESS : VX_ERROR_INVALID_TYPE;
}

std::unique_ptr<DataObject> Threshold::copy(Context* context) const
{
    // This constructor takes only the two types, so the other settings are copied one by one. A
    // field added to the struct needs its own line here, or copies would silently get its default.
    auto copy = std::make_unique<Threshold>(context, thresholdType, dataType);
    copy->value = value;
    copy->lower = lower;
    copy->upper = upper;
    copy->trueValue = trueValue;
    copy->falseValue = falseValue;
    copy->inputFormat = inputFormat;
    copy->outputFormat = outputFormat;
    return copy;
}

std::unique_ptr<DataObject> Threshold::like(Context* context, Graph* graph) const
{
    auto made = makeLike<Threshold>(context, graph, thresholdType, inputFormat, outputFormat);
    // The constructors that take formats leave `dataType` at VX_TYPE_UINT8, so it is set
    // afterwards. The limits aren't carried over: after a threshold with `value` 100 comes one
    // with 0, and `trueValue` again follows from the output format.
    static_cast<Threshold&>(*made).dataType = dataType;
    return made;
}

// The attribute table names this as the setter for VX_THRESHOLD_TYPE. An unknown type gives false
// and leaves the old one in place.
bool Threshold::setType(vx_enum newType)
{
    if (!isType(newType)) return false;
    thresholdType = newType;
    return true;
}

} // namespace tvk::openvx
