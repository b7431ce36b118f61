// Runs every method of functions.def by the portable function of its row, on the DSP's own copies of the arguments.
#include "tests/support/fake_dsp.h"
#include "tests/support/on_dsp.h"
#include "vision/rdsp/offload.h"
#include "vision/rdsp/shapes.h"
#include <gtest/gtest.h>
#include <set>

using namespace zel::dsp;
using zel::core::AnyFunction;

/// Methods that a test wants to run, with their names, and those that have run.
static std::map<u32, const char*> wanted;
static std::set<u32> reached;

/// Takes a method's arguments from a call, in order.
struct Reader {
    FakeDsp& device;
    RemoteCall& call;
    u32 output; // the next array that comes back
    u32 end = call.firstArgument(), input = 0, returned = 0;
    f32 extra = 0; // what the DSP got in place of an argument
    std::deque<std::vector<u8>> memory = {};
    std::vector<std::function<void()>> after = {};

    template <class T> static u32 next(u32& end)
    {
        const u32 at = (end + alignof(T) - 1) / alignof(T) * alignof(T);
        end = at + sizeof(T);
        return at;
    }
    template <class T> T value()
    {
        T v;
        const u32 at = next<T>(end);
        if (end > call.values.size()) std::abort();
        std::memcpy(&v, call.values.data() + at, sizeof v);
        return v;
    }
    template <class T> T* back() { return reinterpret_cast<T*>(static_cast<u8*>(call.outputs.at(0).data) + next<T>(returned)); }
    template <class T> T* update()
    {
        const T v = value<T>();
        return &(*back<T>() = v);
    }

    /// What the function takes for the last `extra`. Turns travel as quarters less one.
    template <class T> T kept() const
    {
        if constexpr (std::is_pointer_v<T>) return nullptr;
        else return T(extra + std::is_same_v<T, zelRotateDegree>);
    }

    void skipCount() { value<u32>(); }
    template <class T> T* next() { return static_cast<T*>(call.inputs.at(input++).data); }
    template <class T> T* in()
    {
        skipCount();
        return next<T>();
    }
    template <class T> T* inOut()
    {
        ++output; // the same memory
        skipCount();
        return in<T>();
    }
    template <class T> T* out()
    {
        skipCount();
        return static_cast<T*>(call.outputs.at(output++).data);
    }

    /// Records in the form that the function takes.
    template <class T> T* records(std::size_t count)
    {
        return reinterpret_cast<T*>(memory.emplace_back(count * sizeof(T) + 1).data());
    }
    const zelPointCorrespondenceSet* corrs()
    {
        const u32* word = in<u32>();
        auto* set = records<zelPointCorrespondenceSet>(1);
        set->from = next<f32>();
        set->to = next<f32>();
        set->indices = next<u16>();
        set->fromStride = word[2];
        set->toStride = word[3];
        set->numCorrespondences = word[4];
        set->numIndices = word[6];
        return set;
    }
    template <class T> const T** vectors()
    {
        const u32 count = value<u32>();
        next<u32>();
        const T** vectors = records<const T*>(count);
        for (u32 i = 0; i < count; ++i) vectors[i] = next<T>();
        return vectors;
    }
    u32** starts()
    {
        const u32 count = value<u32>(), *indexes = next<u32>();
        auto* points = static_cast<u32*>(call.inputs.at(input).data); // the next array
        u32** starts = records<u32*>(count);
        for (u32 i = 0; i < count; ++i) starts[i] = points + indexes[i];
        return starts;
    }
    template <class L> static void put(L& level, void* data, const u32* size)
    {
        level.ptr = data;
        level.width = size[0];
        level.height = size[1];
        if constexpr (requires { level.stride; }) level.stride = size[2];
    }
    template <class L> L* levels()
    {
        const u32 count = value<u32>(), *words = next<u32>();
        L* levels = records<L>(count);
        for (u32 i = 0; i < count; ++i) put(levels[i], next<u8>(), words + 4 * i + 1);
        return levels;
    }
    template <class L> L* newLevels()
    {
        const u32 count = value<u32>();
        next<u32>();
        auto* words = static_cast<u32*>(call.outputs.at(output++).data);
        L* levels = records<L>(count);
        for (u32 i = 0; i < count; ++i) levels[i].ptr = call.outputs.at(output++).data;
        after.push_back([=] {
            for (u32 i = 0; i < count; ++i) {
                words[3 * i] = levels[i].width;
                words[3 * i + 1] = levels[i].height;
            }
        });
        return levels;
    }

    template <class Row> void run(auto... arguments)
    {
        const auto function = reinterpret_cast<typename Row::Signature*>(zel::core::Place<Row>::functions[ZEL_IMPL_CPU]);
        if constexpr (std::is_void_v<Returned<Row>>) function(arguments...);
        else *back<Returned<Row>>() = function(arguments...);
        for (const auto& last : after) last();
    }
};

// Each argument of the function, from the call.
#define READ_value(T, x) T x = r.value<T>();
#define READ_stride(x, packed) u32 x = r.value<u32>();
#define READ_in(T, x, n) T* x = r.in<T>();
#define READ_work READ_in
#define READ_inAs(T, U, x, n) U* x = r.in<U>();
#define READ_out(T, x, n) T* x = r.out<T>();
#define READ_inOut(T, x, n) T* x = r.inOut<T>();
#define READ_changed READ_inOut
#define READ_masked READ_inOut
#define READ_own READ_inOut
#define READ_inOutAs(T, U, x, n) U* x = r.inOut<U>();
#define READ_again(T, x, of, n) r.in<T>();
#define READ_back(T, x, of, n) r.out<T>();
#define READ_record READ_value
#define READ_result(T, x) T* x = r.back<T>();
#define READ_update(T, x) T* x = r.update<T>();
#define READ_returns(T)
#define READ_extra(T, x, e) r.extra = f32(r.value<T>());
#define READ_kept(T, x) T x = r.kept<T>();
#define READ_found(T, x, most) T* x = r.back<T>();
#define READ_holds(...)
#define READ_object(x) void* x = device.objects[r.value<u32>()];
#define READ_corrs(x) auto* x = r.corrs();
#define READ_vectors(T, x, length, n) auto* x = r.vectors<T>();
#define READ_starts(x, points, n, size) auto* x = r.starts();
#define READ_levels(L, x, n) L* x = r.levels<L>();
#define READ_levelsOf(i, s, L, x, n) L* x = r.levels<L>();
#define READ_newLevels(T, L, x, n) L* x = r.newLevels<L>();

// The arguments are read twice. The first pass only counts the arrays that come back: if the call has one more output, that is
// the primary one with the values, and the arrays begin behind it.
#define OFFLOAD(method, row, function, ...)                             \
    methods[method] = [&device = *this](RemoteCall& call) {             \
        for (u32 pass = 0, firstArray = 0; pass < 2; ++pass) {          \
            Reader r{device, call, firstArray};                         \
            EACH_ELEMENT(READ_, __VA_ARGS__)                            \
            if (pass == 0) firstArray = call.outputs.size() > r.output; \
            else r.run<row>(ELEMENT_LIST(NAME_, __VA_ARGS__));          \
        }                                                               \
        reached.insert(method);                                         \
    };
#define OFFLOAD_BY_HAND(...)
#define KEPT_ON_CPU(...)
#define NOT_OFFLOADED(...)
void FakeDsp::serveRows()
{
#include "vision/rdsp/functions.def"
}

std::shared_ptr<void> serveDsp(bool spoiling)
{
    struct ServedDsp {
        FakeDsp device;
        ServedDsp()
        {
            device.serveRows();
            device.serveObjects();
            device.serveKernels();
            device.recording = false;
            visionModule[ZELVI_RDSP_CDSP].open();
            openvxModule[ZELVI_RDSP_CDSP].open();
            wanted.clear();
            reached.clear();
        }
        ~ServedDsp()
        {
            visionModule[ZELVI_RDSP_CDSP].close();
            openvxModule[ZELVI_RDSP_CDSP].close();
            for (const auto& [method, name] : wanted) EXPECT_TRUE(reached.contains(method)) << name << " never reached the DSP";
        }
    };
    static std::weak_ptr<ServedDsp> current; // two of them would take each other's calls
    auto served = current.lock();
    if (!served) current = served = std::make_shared<ServedDsp>();
    served->device.spoiling = spoiling;
    return served;
}

AnyFunction portableVersion(AnyFunction simd)
{
    static const std::map<AnyFunction, AnyFunction> versions{
#define ZEL_ROW(row, portable, simd, mark, ...) {reinterpret_cast<AnyFunction>(simd), reinterpret_cast<AnyFunction>(portable)},
#define ZEL_INTERNAL_ROW ZEL_ROW
#include "vision/core/rows.def"
    };
    const auto found = versions.find(simd);
    return found == versions.end() ? simd : found->second;
}

AnyFunction onDsp(AnyFunction portable)
{
    struct Offloaded {
        u32 method; // 0: written by hand, or kept on the CPU
        const char* name;
        AnyFunction function;
    };
    static const std::multimap<AnyFunction, Offloaded> functions{
#define OFFLOAD(method, row, function, ...)                     \
    {zel::core::Place<zel::core::row>::functions[ZEL_IMPL_CPU], \
     {method, #function, reinterpret_cast<AnyFunction>(function##Qc)}},
#define OFFLOAD_BY_HAND(row, function, ...) OFFLOAD(0, row, function)
#define KEPT_ON_CPU(method, row, function, ...) OFFLOAD(0, row, function)
#define NOT_OFFLOADED(...)
#include "vision/rdsp/functions.def"
    };
    const auto [first, end] = functions.equal_range(portable);
    for (auto i = first; i != end; ++i) // those that share a portable version take turns
        if (i->second.method && wanted.emplace(i->second.method, i->second.name).second) return i->second.function;
    return first == end ? nullptr : first->second.function;
}
