#include "tests/support/fake_dsp.h"
#include <algorithm>

static FakeDsp* device;

s32 remote_handle64_open(const char* uri, u64* handle) { return device ? device->open(uri, handle) : -1; }
s32 remote_handle64_invoke(u64 handle, u32 scalars, RemoteBuffer* buffers)
{
    return device ? device->invoke(handle, scalars, buffers) : -1;
}
s32 remote_handle64_close(u64 handle) { return device ? device->close(handle) : -1; }
s32 remote_handle_open(const char*, u32* handle)
{
    if (!device) return -1;
    *handle = 1;
    return 0;
}
s32 remote_handle_invoke(u32, u32 scalars, RemoteBuffer* buffers)
{
    return device ? device->invokeService(scalars, buffers) : -1;
}
s32 remote_handle_close(u32) { return 0; }
bool remoteClientMissing() { return !device; }

FakeDsp::FakeDsp()
{
    device = this;
    methods[visionMethod::getVersion] = [](RemoteCall& call) { std::memcpy(call.outputs.at(0).data, "1.7.1", 6); };
}
FakeDsp::~FakeDsp() { device = nullptr; }

u32 FakeDsp::count(u32 method) const { return u32(std::ranges::count(calls, method, &RemoteCall::method)); }
void FakeDsp::restart()
{
    const std::lock_guard lock(mutex_);
    dead_.merge(handles);
}
s32 FakeDsp::open(const char* uri, u64* handle)
{
    const std::lock_guard lock(mutex_);
    const std::string module = uri;
    handles[*handle = next_++] = module.substr(module.find("_dom=") + 5);
    if (module.find("openvxdsp") != module.npos) kernelHandles_.insert(*handle);
    return 0;
}
s32 FakeDsp::close(u64 handle)
{
    const std::lock_guard lock(mutex_);
    return handles.erase(handle) || dead_.erase(handle) ? 0 : -1;
}

static u32 methodOf(u32 scalars) { return scalars >> 24 & 31; }
static u32 inputsOf(u32 scalars) { return scalars >> 16 & 255; }
static u32 outputsOf(u32 scalars) { return scalars >> 8 & 255; }

static void spoil(const std::vector<RemoteBuffer>& outputs)
{
    for (const RemoteBuffer& b : outputs) std::fill_n(static_cast<u8*>(b.data), b.size, 0x55);
}

s32 FakeDsp::invoke(u64 handle, u32 scalars, RemoteBuffer* buffers)
{
    const std::lock_guard lock(mutex_);
    const u32 inputs = inputsOf(scalars), outputs = outputsOf(scalars);
    RemoteBuffer *const back = buffers + inputs, *const end = back + outputs;
    RemoteCall call{handle, scalars, methodOf(scalars), kernelHandles_.contains(handle), {}, {buffers, back}, {back, end}};
    if (inputs) {
        const auto* first = static_cast<u8*>(buffers->data);
        call.values.assign(first, first + buffers->size);
        call.inputs.erase(call.inputs.begin());
    }
    if (call.method == RemoteCall::methodInWord) call.method = call.word(0);
    if (recording) calls.push_back(call);

    s32 result = handles.contains(handle) ? 0 : dead_.contains(handle) ? restarted : -1;
    if (!results.empty()) result = takeResult();
    const auto& served = call.forKernels ? kernelMethods : methods;
    const auto method = served.find(call.method);
    if (result && writingBeforeFailure) spoil(call.outputs);
    if (result) return result;
    if (answer) {
        answer(call);
        return 0;
    }
    if (method == served.end()) return call.forKernels && !kernelMethods.empty() ? -1 : 0; // some are served, but not this one

    // The DSP has memory of its own: blocks of exactly the announced sizes.
    const auto callers = call.outputs;
    std::map<void*, std::vector<u8>> blocks;
    for (auto* list : {&call.inputs, &call.outputs})
        for (const RemoteBuffer& b : *list) {
            const auto* data = static_cast<u8*>(b.data);
            if (auto& block = blocks[b.data]; b.size > block.size()) block.assign(data, data + b.size);
        }
    for (auto* list : {&call.inputs, &call.outputs})
        for (RemoteBuffer& b : *list) b.data = b.size ? blocks[b.data].data() : nullptr;
    if (call.forKernels && spoiling) {
        spoil(call.outputs);
    } else {
        method->second(call);
    }
    for (std::size_t i = 0; i < callers.size(); ++i)
        if (callers[i].size) std::memcpy(callers[i].data, call.outputs[i].data, callers[i].size);
    return 0;
}

s32 FakeDsp::invokeService(u32 scalars, RemoteBuffer* buffers)
{
    const std::lock_guard lock(mutex_);
    ServiceCall& call = serviceCalls.emplace_back(scalars);
    for (u32 i = 0; i < inputsOf(scalars); ++i) {
        const auto* words = static_cast<u32*>(buffers[i].data);
        call.words.insert(call.words.end(), words, words + buffers[i].size / 4);
    }
    return results.empty() ? 0 : takeResult();
}

s32 FakeDsp::takeResult()
{
    const s32 result = results.front();
    results.pop_front();
    return result;
}
