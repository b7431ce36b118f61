// Serves the methods for objects, contours and pyramids by the portable functions.
#include "tests/support/fake_dsp.h"
#include "vision/core/rows.h"
#include "zel/zel.h"
#include <bit>

template <class T> static T* data(const RemoteBuffer& buffer) { return static_cast<T*>(buffer.data); }

/// Answers with an object's number and the result of the function that has made it.
static void keep(FakeDsp& device, u32* answer, void* object, s32 result)
{
    const u32 number = device.objects.empty() ? 1 : device.objects.rbegin()->first + 1;
    device.objects[number] = object;
    answer[0] = number;
    answer[1] = u32(result);
}

static auto mserInit(FakeDsp& device, decltype(zelMserNN8InitC)* make)
{
    return [&device, make](RemoteCall& call) {
        void* object = nullptr;
        const s32 result = make(call.word(4), call.word(8), call.word(12), call.word(16), call.word(20),
                                std::bit_cast<f32>(call.word(24)), std::bit_cast<f32>(call.word(28)), &object);
        keep(device, data<u32>(call.outputs.at(0)), object, result);
    };
}

enum class Holes { absent, flagged };
enum class Hierarchy { absent, linked };

/// The flags of holes are one more output in the middle. Without a hierarchy the last one is missing.
template <auto find, Holes holes, Hierarchy hierarchy> static void findContours(RemoteCall& call)
{
    constexpr u32 holeOutputs = holes == Holes::flagged ? 1 : 0;
    const auto output = [&](u32 index) { return data<u32>(call.outputs.at(index)); };
    u32 *const found = output(0), *const lengths = output(holeOutputs + 1);
    u32 *const indexes = output(holeOutputs + 2), *const points = output(holeOutputs + 3);
    u8* const src = data<u8>(call.inputs.at(0));
    void* const offsets = call.inputs.at(1).data;
    const u32 width = call.word(8), height = call.word(12), stride = call.word(16), most = call.word(20);
    const u32 size = call.word(40 + 4 * holeOutputs);
    std::vector<u32*> starts(most);
    if constexpr (hierarchy == Hierarchy::absent) {
        find(src, width, height, stride, most, found, lengths, starts.data(), points, size, offsets);
    } else {
        s32* const links = data<s32>(call.outputs.at(holeOutputs + 4));
        if constexpr (holes == Holes::absent)
            find(src, width, height, stride, most, found, lengths, starts.data(), points, size, links, offsets);
        else find(src, width, height, stride, most, found, output(1), lengths, starts.data(), points, size, links, offsets);
    }
    for (u32 i = 0; i < *found; ++i) indexes[i] = u32(starts[i] - points);
}

/// Level 0 is the image. The others get the DSP's memory and, if they have strides, those of the records that came along.
template <class Level, class T> static void createPyramid(RemoteCall& call, u32 count, auto create)
{
    std::vector<Level> levels(count);
    for (u32 i = 1; i < count; ++i) {
        levels[i].ptr = call.outputs.at(i + 1).data;
        if constexpr (requires { levels[i].stride; })
            if (call.inputs.size() > 2) levels[i].stride = data<u32>(call.inputs[1])[4 * i - 1];
    }
    *data<s32>(call.outputs.at(0)) = s32(create(data<const T>(call.inputs.at(0)), levels.data()));
    for (u32 i = 1; i < count; ++i) {
        u32* const size = data<u32>(call.outputs.at(1)) + 3 * (i - 1);
        size[0] = levels[i].width;
        size[1] = levels[i].height;
        size[2] = u32(sizeof(T)) * levels[i].width;
        if constexpr (requires { levels[i].stride; }) size[2] = levels[i].stride;
    }
}
template <auto create, class T> static void packedPyramid(RemoteCall& call)
{
    createPyramid<zelPyramidLevel, T>(call, call.word(16), [&](const T* src, auto* levels) {
        return create(src, call.word(8), call.word(12), call.word(16), levels);
    });
}
template <auto create, class T> static void stridedPyramid(RemoteCall& call, auto... scale)
{
    createPyramid<zelPyramidLevel_v2, T>(call, call.word(20), [&](const T* src, auto* levels) {
        return create(src, call.word(8), call.word(12), call.word(16), call.word(20), scale..., levels);
    });
}

void FakeDsp::serveObjects()
{
    methods[visionMethod::mserInit] = mserInit(*this, zelMserInitFxpC);
    methods[visionMethod::mserNN8Init] = mserInit(*this, zelMserNN8InitC);
    methods[visionMethod::mserRelease] = [this](RemoteCall& call) {
        zelMserReleaseFxpC(objects.extract(call.word(4)).mapped());
    };
    methods[visionMethod::kdTreeCreate] = [this, kept = std::deque<std::vector<u8>>()](RemoteCall& call) mutable {
        for (const RemoteBuffer& b : call.inputs) // trees look at their vectors again
            kept.emplace_back(data<u8>(b), data<u8>(b) + b.size);
        void* object = nullptr;
        const s32 result = zelKDTreeCreate36s8f32C(reinterpret_cast<s8*>(kept.end()[-2].data()),
                                                   reinterpret_cast<f32*>(kept.back().data()), s32(call.word(12)), &object);
        keep(*this, data<u32>(call.outputs.at(0)), object, result);
    };
    methods[visionMethod::kdTreeDestroy] = [this](RemoteCall& call) {
        *data<s32>(call.outputs.at(0)) = zelKDTreeDestroy36s8f32C(objects.extract(call.word(4)).mapped());
    };
    methods[visionMethod::hogInit] = [this](RemoteCall& call) {
        u32* const answer = data<u32>(call.outputs.at(0));
        void* object = nullptr;
        const auto method = zelHOGNormMethod(call.word(28));
        const zelStatus result = zelHOGInitC(call.word(4), call.word(8), call.word(12), call.word(16), call.word(20),
                                             call.word(24), method, answer, &object);
        keep(*this, answer + 1, object, s32(result));
    };
    methods[visionMethod::hogDeInit] = [this](RemoteCall& call) { zelHOGDeInitC(objects.extract(call.word(4)).mapped()); };
    methods[visionMethod::findContoursExternal] = findContours<zelFindContoursExternalu8C, Holes::absent, Hierarchy::linked>;
    methods[visionMethod::findContoursList] = findContours<zelFindContoursListu8C, Holes::absent, Hierarchy::absent>;
    methods[visionMethod::findContoursCcomp] = findContours<zelFindContoursCcompu8C, Holes::flagged, Hierarchy::linked>;
    methods[visionMethod::findContoursTree] = findContours<zelFindContoursTreeu8C, Holes::flagged, Hierarchy::linked>;
    methods[visionMethod::pyramidCreateu8] = packedPyramid<zelPyramidCreateu8C, u8>;
    methods[visionMethod::pyramidCreatef32] = packedPyramid<zelPyramidCreatef32C, f32>;
    methods[visionMethod::pyramidCreateu8_v2] = [](RemoteCall& call) { stridedPyramid<zelPyramidCreateu8_v2C, u8>(call); };
    methods[visionMethod::pyramidCreatef32_v2] = [](RemoteCall& call) { stridedPyramid<zelPyramidCreatef32_v2C, f32>(call); };
    methods[visionMethod::pyramidCreateu8_v3] = [](RemoteCall& call) {
        stridedPyramid<zelPyramidCreateu8_v3C, u8>(call, zelPyramidScale(call.word(24)));
    };
}
