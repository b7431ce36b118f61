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
    answer[0] = number, answer[1] = u32(result);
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

/// The flags of holes are one more output in the middle. Without a hierarchy the last one is missing.
template <auto find, bool holes, bool hierarchy = true> static void findContours(RemoteCall& call)
{
    const auto output = [&](u32 index) { return data<u32>(call.outputs.at(index + (holes && index))); };
    u32 *const found = output(0), *const points = output(3), most = call.word(20);
    std::vector<u32*> starts(most);
    const auto run = [&](auto... links) {
        const auto search = [&](auto... flags) {
            find(data<u8>(call.inputs.at(0)), call.word(8), call.word(12), call.word(16), most, found, flags..., output(1),
                 starts.data(), points, call.word(40 + 4 * holes), links..., call.inputs.at(1).data);
        };
        if constexpr (holes) search(data<u32>(call.outputs.at(1)));
        else search();
    };
    if constexpr (hierarchy) run(reinterpret_cast<s32*>(output(4)));
    else run();
    for (u32 i = 0; i < *found; ++i) output(2)[i] = u32(starts[i] - points);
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
        size[0] = levels[i].width, size[1] = levels[i].height, size[2] = u32(sizeof(T)) * levels[i].width;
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
    methods[293] = mserInit(*this, zelMserInitFxpC), methods[297] = mserInit(*this, zelMserNN8InitC);
    methods[295] = [this](RemoteCall& call) { zelMserReleaseFxpC(objects.extract(call.word(4)).mapped()); };
    methods[491] = [this, kept = std::deque<std::vector<u8>>()](RemoteCall& call) mutable {
        for (const RemoteBuffer& b : call.inputs) // trees look at their vectors again
            kept.emplace_back(data<u8>(b), data<u8>(b) + b.size);
        void* object = nullptr;
        const s32 result = zelKDTreeCreate36s8f32C(reinterpret_cast<s8*>(kept.end()[-2].data()),
                                                   reinterpret_cast<f32*>(kept.back().data()), s32(call.word(12)), &object);
        keep(*this, data<u32>(call.outputs.at(0)), object, result);
    };
    methods[493] = [this](RemoteCall& call) {
        *data<s32>(call.outputs.at(0)) = zelKDTreeDestroy36s8f32C(objects.extract(call.word(4)).mapped());
    };
    methods[504] = [this](RemoteCall& call) {
        u32* const answer = data<u32>(call.outputs.at(0));
        void* object = nullptr;
        const auto method = zelHOGNormMethod(call.word(28));
        const zelStatus result = zelHOGInitC(call.word(4), call.word(8), call.word(12), call.word(16), call.word(20),
                                             call.word(24), method, answer, &object);
        keep(*this, answer + 1, object, s32(result));
    };
    methods[505] = [this](RemoteCall& call) { zelHOGDeInitC(objects.extract(call.word(4)).mapped()); };
    methods[215] = findContours<zelFindContoursExternalu8C, false>;
    methods[216] = findContours<zelFindContoursListu8C, false, false>;
    methods[217] = findContours<zelFindContoursCcompu8C, true>;
    methods[218] = findContours<zelFindContoursTreeu8C, true>;
    methods[304] = packedPyramid<zelPyramidCreateu8C, u8>, methods[305] = packedPyramid<zelPyramidCreatef32C, f32>;
    methods[314] = [](RemoteCall& call) { stridedPyramid<zelPyramidCreateu8_v2C, u8>(call); };
    methods[315] = [](RemoteCall& call) { stridedPyramid<zelPyramidCreatef32_v2C, f32>(call); };
    methods[316] = [](RemoteCall& call) { stridedPyramid<zelPyramidCreateu8_v3C, u8>(call, zelPyramidScale(call.word(24))); };
}
