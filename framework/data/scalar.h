// One value of a simple type.
#pragma once
#include "framework/data/data_object.h"
#include <stdexcept>

namespace tvk::openvx {

struct Scalar : DataObject {
    static constexpr u32 vxType = VX_TYPE_SCALAR;
    static const std::span<const Attribute> attributes;

    Scalar(Context* context, u32 dataType, const void* value); // keeps it as it is, also a boolean of 2; null: 0
    std::unique_ptr<DataObject> copy(Context* context) const override;
    std::unique_ptr<DataObject> like(Context* context, Graph* graph) const override;

    /// Takes a value of its own type from memory; null: 0. Booleans become 0 or 1.
    void setRaw(const void* value);
    vx_status copyFrom(const Scalar& source);

    /// Whether a value of this type may be stored. A size also takes 32 bits.
    template <class T>
        requires std::is_arithmetic_v<T>
    bool accepts(T) const
    {
        if constexpr (std::is_same_v<T, f32>) return dataType == VX_TYPE_FLOAT32;
        else if constexpr (std::is_same_v<T, f64>) return dataType == VX_TYPE_FLOAT64;
        else if constexpr (std::is_same_v<T, s8>) return dataType == VX_TYPE_INT8;
        else if constexpr (std::is_same_v<T, u8>) return dataType == VX_TYPE_UINT8;
        else if constexpr (std::is_same_v<T, s16>) return dataType == VX_TYPE_INT16;
        else if constexpr (std::is_same_v<T, u16>) return dataType == VX_TYPE_UINT16;
        else if constexpr (std::is_same_v<T, s32>) return dataType == VX_TYPE_INT32;
        else if constexpr (std::is_same_v<T, u32>) return dataType == VX_TYPE_UINT32 || dataType == VX_TYPE_SIZE;
        else if constexpr (std::is_same_v<T, s64>) return dataType == VX_TYPE_INT64;
        else if constexpr (std::is_same_v<T, bool>) return dataType == VX_TYPE_BOOL;
        else {
            static_assert(std::is_same_v<T, u64>);
            return dataType == VX_TYPE_UINT64 || dataType == VX_TYPE_SIZE;
        }
    }

    /// Enumerations and booleans are read as vx_enum and vx_bool.
    template <class T> T getValue() const
    {
        const bool isEnum = dataType == VX_TYPE_ENUM || dataType == VX_TYPE_BOOL;
        const bool fits = sizeof(T) == sizeof bits || dataType != VX_TYPE_SIZE || bits <= UINT32_MAX;
        if (!fits || (!accepts(T()) && !(std::is_same_v<T, s32> && isEnum))) throw std::runtime_error("Scalar: type mismatch");
        T value;
        std::memcpy(&value, &bits, sizeof value);
        return value;
    }
    template <class T> void set(T value)
    {
        if (!accepts(value)) throw std::runtime_error("Scalar::checkType(): type not match");
        bits = 0;
        std::memcpy(&bits, &value, sizeof value);
    }

    u32 dataType;
    u64 bits = 0; // the value, from the lowest byte on

protected:
    vx_status accepts(const MetaFormat& wanted) const override;
};

} // namespace tvk::openvx
