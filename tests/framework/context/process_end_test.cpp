// exit() ends a process whatever the library is doing.
#include "VX/vx.h"
#include "vision/core/scratch.h"
#include "zel/zel_core.h"
#include <gtest/gtest.h>
#include <thread>
#include <unistd.h>

/// Leaves the process as a child finds it that is forked during a run: a buffer is out, and nobody will return it.
static void lendForEver()
{
    constexpr unsigned patienceInSeconds = 30;
    alarm(patienceInSeconds);
    vx_context context = vxCreateContext();
    vxReleaseContext(&context);
    zelGetScratchBufferAligned_(100, 16);
}

static void exitWithBufferOut()
{
    lendForEver();
    std::exit(0);
}

static void exitWhilePoolEnds()
{
    lendForEver();
    std::thread([] {
        zelMemDeInit();
        _exit(1); // it has not waited for the buffer
    }).detach();
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    std::exit(0);
}

TEST(ProcessEnd, DoesNotWaitForScratchBuffers) { EXPECT_EXIT(exitWithBufferOut(), testing::ExitedWithCode(0), ""); }

TEST(ProcessEnd, DoesNotWaitForAThreadThatDoes) { EXPECT_EXIT(exitWhilePoolEnds(), testing::ExitedWithCode(0), ""); }
