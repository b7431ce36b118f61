// Serves the methods for objects, contours and pyramids by the portable functions.
#include "tests/fake_dsp.h"
#include "vision/core/rows.h"
#include "zel/zel.h"
#include <bit>

template <class T> static T* data(const RemoteBuffer& buffer) { return static_cast<T*>(buffer.data); }

/// Answers with an object's number and the result of the function that has made it.
static void keep(FakeDsp& device, RemoteCall& call, void* object, s32 result)
{
    const u32 number = device.objects.empty() ? 1 : device.objects.rbegin()->first + 1;
    device.objects[number] = object;
    data<u32>(call.outputs.at(0))[0] = number, data<s32>(call.outputs[0])[1] = result;
}

static auto mserInit(FakeDsp& device, decltype(zelMserNN8InitC)* make)
{
    return [&device, make](RemoteCall& call) {
        void* object = nullptr;
        const s32 result = make(call.word(4), call.word(8), call.word(12), call.word(16), call.word(20),
                                std::bit_cast<f32>(call.word(24)), std::bit_cast<f32>(call.word(28)), &object);
        keep(device, call, object, result);
    };
}

/// Contours that are linked: with holes, their flags are one more output.
template <auto find, bool holes> static void findContours(RemoteCall& call)
{
    const auto output = [&](u32 index) { return data<u32>(call.outputs.at(index + (holes && index))); };
    u32 *const found = output(0), *const points = output(3), most = call.word(20);
    std::vector<u32*> starts(most);
    const auto run = [&](auto... flags) {
        find(data<u8>(call.inputs.at(0)), call.word(8), call.word(12), call.word(16), most, found, flags..., output(1),
             starts.data(), points, call.word(40 + 4 * holes), reinterpret_cast<s32*>(output(4)), call.inputs.at(1).data);
    };
    if constexpr (holes) run(data<u32>(call.outputs.at(1)));
    else run();
    for (u32 i = 0; i < *found; ++i) output(2)[i] = u32(starts[i] - points);
}

template <class T, auto create> static void createPyramid(RemoteCall& call)
{
    const u32 count = call.word(16);
    std::vector<zelPyramidLevel> levels(count);
    for (u32 i = 1; i < count; ++i) levels[i].ptr = call.outputs.at(i + 1).data;
    *data<s32>(call.outputs.at(0)) = create(data<T>(call.inputs.at(0)), call.word(8), call.word(12), count, levels.data());
    for (u32 i = 1; i < count; ++i) {
        u32* const size = data<u32>(call.outputs.at(1)) + 3 * (i - 1);
        size[0] = levels[i].width, size[1] = levels[i].height, size[2] = u32(sizeof(T)) * levels[i].width;
    }
}

void FakeDsp::serveObjects()
{
    methods[293] = mserInit(*this, zelMserInitFxpC), methods[297] = mserInit(*this, zelMserNN8InitC);
    methods[295] = [this](RemoteCall& call) { zelMserReleaseFxpC(objects.extract(call.word(4)).mapped()); };
    methods[491] = [this, kept = std::deque<std::vector<u8>>()](RemoteCall& call) mutable {
        for (const RemoteBuffer& b : call.inputs)   // trees look at their vectors again
            kept.emplace_back(data<u8>(b), data<u8>(b) + b.size);
        void* object = nullptr;
        const s32 result = zelKDTreeCreate36s8f32C(reinterpret_cast<s8*>(kept.end()[-2].data()),
                                                   reinterpret_cast<f32*>(kept.back().data()), s32(call.word(12)), &object);
        keep(*this, call, object, result);
    };
    methods[493] = [this](RemoteCall& call) {
        *data<s32>(call.outputs.at(0)) = zelKDTreeDestroy36s8f32C(objects.extract(call.word(4)).mapped());
    };
    methods[215] = findContours<zelFindContoursExternalu8C, false>;
    methods[217] = findContours<zelFindContoursCcompu8C, true>;
    methods[218] = findContours<zelFindContoursTreeu8C, true>;
    methods[304] = createPyramid<const u8, zelPyramidCreateu8C>;
    methods[305] = createPyramid<const f32, zelPyramidCreatef32C>;
}
