// How objects are counted, owned and ended, and the memory that they have.
#include "framework/base/buffer.h"
#include "framework/base/exception.h"
#include "framework/context/context.h"
#include "zel/zel_core.h"
#include <gtest/gtest.h>
#include <thread>
#include <vector>

using namespace tvk::openvx;

namespace {

/// Counts those that live and those that were asked to finish. Holds others, as images hold their parents, and owns children.
struct Thing : Reference {
    static inline std::atomic<int> alive{0}, finished{0};

    explicit Thing(Context& context) : Reference(&context, VX_TYPE_IMAGE) { ++alive; }
    ~Thing() override
    {
        --alive;
        for (Reference* child : children) letGo(*child);
        for (Reference* other : held) giveBack(*other);
    }
    void finish() override { ++finished; }
    void unlink() override
    {
        for (Reference* child : children) orphan(*child);
        children.clear();
        held.clear();
    }
    Thing& addChild()
    {
        auto* child = new Thing(*context);
        child->owner = this;
        children.push_back(child);
        return *child;
    }
    void holdOther(Reference& other)
    {
        hold(other);
        held.push_back(&other);
    }

    std::vector<Reference*> children, held;
};

struct ObjectTest : testing::Test {
    ObjectTest() { Thing::finished = 0; }
    ~ObjectTest() override
    {
        context.reset();
        EXPECT_EQ(Thing::alive, 0);
    }

    Thing& make() { return static_cast<Thing&>(context->enrol(std::make_unique<Thing>(*context))); }
    vx_status release(Reference& object)
    {
        return statusOf([&] {
            releaseObject(object);
            return VX_SUCCESS;
        });
    }

    std::unique_ptr<Context> context = std::make_unique<Context>();
};

} // namespace

TEST_F(ObjectTest, EndsWithItsLastCount)
{
    Thing& thing = make();
    retain(thing);
    EXPECT_EQ(context->store.getCount(), 1u);
    EXPECT_EQ(release(thing), VX_SUCCESS);
    EXPECT_EQ(Thing::alive, 1);
    EXPECT_EQ(release(thing), VX_SUCCESS);
    EXPECT_EQ(Thing::alive, 0);
    EXPECT_EQ(context->store.getCount(), 0u);
}

TEST_F(ObjectTest, OwnerKeepsItsCountOfAChildUntilItGoes)
{
    Thing& owner = make();
    Thing &free = owner.addChild(), &held = owner.addChild();
    retain(held);
    EXPECT_EQ(release(free), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(free.count, 1u);

    EXPECT_EQ(release(owner), VX_SUCCESS);
    EXPECT_EQ(Thing::alive, 1);
    EXPECT_EQ(held.count, 1u);
    EXPECT_EQ(held.owner, nullptr);
    EXPECT_EQ(context->store.getCount(), 1u);
    EXPECT_EQ(release(held), VX_SUCCESS);
}

TEST_F(ObjectTest, StaysForOthersThatNeedItButWithoutHandles)
{
    Thing &user = make(), &thing = make(), &revoked = make();
    user.holdOther(thing);
    user.holdOther(revoked);
    use(thing);
    EXPECT_EQ(thing.count, 2u);
    for (int i = 0; i < 2; ++i) EXPECT_EQ(release(thing), VX_SUCCESS); // the second one was not the program's
    EXPECT_EQ(thing.magic, 0u);
    EXPECT_EQ(release(thing), VX_ERROR_INVALID_PARAMETERS);
    revoke(revoked);
    EXPECT_EQ(revoked.magic, 0u);
    EXPECT_EQ(Thing::alive, 3);

    EXPECT_EQ(release(user), VX_SUCCESS);
    EXPECT_EQ(Thing::alive, 1);
    unuse(thing);
}

TEST_F(ObjectTest, ContextEndsObjectsThatHoldEachOther)
{
    Thing &first = make(), &second = make();
    first.holdOther(second);
    second.holdOther(first);
    Thing& child = first.addChild();
    second.holdOther(child);
    child.addChild().holdOther(first);
    context.reset();
    EXPECT_EQ(Thing::alive, 0);
    EXPECT_EQ(Thing::finished, 2);
}

TEST_F(ObjectTest, ErrorObjectsStay)
{
    for (vx_status status = VX_FAILURE; status >= VX_STATUS_MIN; --status)
        EXPECT_EQ(context->getErrorObject(status)->status, status);
    Error* const error = context->getErrorObject(VX_FAILURE);
    EXPECT_EQ(release(*error), VX_SUCCESS);
    EXPECT_EQ(error->count, 1u);
    EXPECT_EQ(context->getErrorObject(VX_SUCCESS), nullptr);
    EXPECT_EQ(context->getErrorObject(VX_STATUS_MIN - 1), nullptr);
}

/// An owner goes while others take and release its children, each on a thread of its own.
TEST_F(ObjectTest, ThreadsMayReleaseAtTheSameTime)
{
    for (int round = 0; round < 200; ++round) {
        Thing& owner = make();
        std::vector<Thing*> children;
        for (int i = 0; i < 3; ++i) children.push_back(&owner.addChild());
        std::vector<std::thread> threads;
        for (int i = 0; i < 3; ++i) {
            for (Thing* child : children) retain(*child);
            threads.emplace_back([&] {
                for (Thing* child : children) {
                    retain(*child);
                    release(*child);
                    release(*child);
                }
            });
        }
        release(owner);
        for (std::thread& thread : threads) thread.join();
        ASSERT_EQ(Thing::alive, 0);
    }
}

TEST_F(ObjectTest, CommonAttributes)
{
    Thing& thing = make();
    thing.name = "left";
    u32 number = 0;
    const char* name = nullptr;
    EXPECT_EQ(thing.getAttribute(VX_REFERENCE_COUNT, &number, 4), VX_SUCCESS);
    EXPECT_EQ(number, 1u);
    EXPECT_EQ(thing.getAttribute(VX_REFERENCE_TYPE, &number, 4), VX_SUCCESS);
    EXPECT_EQ(number, u32(VX_TYPE_IMAGE));
    EXPECT_EQ(thing.getAttribute(VX_REFERENCE_NAME, &name, 8), VX_SUCCESS);
    EXPECT_STREQ(name, "left");
    EXPECT_EQ(thing.getAttribute(VX_REFERENCE_NAME, &name, 4), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(thing.getAttribute(VX_REFERENCE_COUNT, reinterpret_cast<char*>(&number) + 1, 4), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(thing.getAttribute(VX_REFERENCE_COUNT, nullptr, 4), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(thing.getAttribute(VX_IMAGE_WIDTH, &number, 4), VX_ERROR_NOT_SUPPORTED);
}

TEST(ObjectExceptionTest, SaysItsStatus)
{
    EXPECT_STREQ(Exception(VX_ERROR_INVALID_TYPE, "no such type").what(), "no such type. Status Code = -17");
    for (const char* none : {"", static_cast<const char*>(nullptr)})
        EXPECT_STREQ(Exception(VX_FAILURE, none).what(), "OpenVX error. Status Code = -1");
}

/// An allocator that an application has installed is asked first, and gets back what it gave.
TEST(ObjectMemoryTest, ComesFromTheApplication)
{
    alignas(16) static u8 block[4096];
    static int freed;
    std::fill(std::begin(block), std::end(block), 1);
    zelSharedMemAlloc_ = [](u32 bytes, u32) -> void* { return bytes <= sizeof block ? block : nullptr; };
    zelSharedMemFree_ = [](void* memory) {
        ++freed;
        return memory == block ? 0 : 1;
    };
    {
        Buffer tiny, fitting, large;
        tiny.allocate({4095}); // leaves the allocator to images
        fitting.allocate({64, 64});
        large.allocate({4097});
        EXPECT_EQ(fitting.data(), block);
        EXPECT_EQ(std::count(fitting.begin(), fitting.end(), 0), 4096);
        zelDeInitSharedMem();
    }
    EXPECT_EQ(freed, 1);
}

TEST(ObjectMemoryTest, IsZeroAlignedAndUsedAgain)
{
    Buffer buffer;
    EXPECT_EQ(buffer.data(), nullptr);
    buffer.allocate({5, 7, 3});
    ASSERT_EQ(buffer.size(), 105u);
    EXPECT_EQ(reinterpret_cast<std::uintptr_t>(buffer.data()) % 16, 0u);
    EXPECT_EQ(std::count(buffer.begin(), buffer.end(), 0), 105);

    const u8* const memory = buffer.data();
    buffer.park();
    EXPECT_EQ(buffer.data(), nullptr);
    EXPECT_EQ(buffer.size(), 0u);
    EXPECT_THROW(buffer.allocate({std::size_t(1) << 40, std::size_t(1) << 30}), Exception); // 0 in 64 bits
    EXPECT_EQ(buffer.data(), nullptr);
    buffer.allocate({0});
    EXPECT_EQ(buffer.data(), memory);
    EXPECT_TRUE(buffer.empty());
}
