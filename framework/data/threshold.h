// What turns pixels into two values.
#pragma once
#include "framework/data/data_object.h"

namespace tvk::openvx {

struct Threshold : DataObject {
    static constexpr u32 vxType = VX_TYPE_THRESHOLD;
    static const std::span<const Attribute> attributes;

    Threshold(Context* context, vx_enum thresholdType, u32 dataType);
    Threshold(Context* context, vx_enum thresholdType, u32 inputFormat, u32 outputFormat);
    Threshold(Graph* graph, vx_enum thresholdType, u32 inputFormat, u32 outputFormat);
    std::unique_ptr<DataObject> copy(Context* context) const override;
    std::unique_ptr<DataObject> like(Context* context, Graph* graph) const override;
    void restore() override {} // nothing in it is left open, and a program may have changed it since

    bool setType(vx_enum newType);
    bool isForWords() const { return dataType == VX_TYPE_INT16 || inputFormat == VX_DF_IMAGE_S16; }

    vx_enum thresholdType;
    u32 dataType = VX_TYPE_UINT8;
    s32 value = 0;            // of VX_THRESHOLD_TYPE_BINARY
    s32 lower = 0, upper = 0; // of VX_THRESHOLD_TYPE_RANGE
    s32 trueValue = 255, falseValue = 0;
    u32 inputFormat = VX_DF_IMAGE_U8, outputFormat = VX_DF_IMAGE_U8;

protected:
    vx_status accepts(const MetaFormat& wanted) const override;
};

} // namespace tvk::openvx
