// Nothing here takes memory from the heap: the functions that ask have no way to report that there is none.
#include "vision/core/hardware.h"
#include "platform/properties.h"
#include "vision/core/log.h"
#include "vision/core/rows.h"
#include "vision/core/special_modes.h"
#include "vision/core/word.h"
#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <fcntl.h>
#include <span>
#include <unistd.h>

using namespace zel::core;

u32 defaultDSP = ZELVI_RDSP_CDSP, RDSP_initflag, GPU_initflag;

void setDefaultDSPValue(ZELVI_RDSP_DOMAINS domain) { store(defaultDSP, domain); }

// ---- The processor ---------------------------------------------------------------------------

/// The value in a line "name : value". Empty when there is none.
static std::string_view field(std::string_view text, std::string_view name)
{
    while (!text.empty()) {
        const std::string_view line = text.substr(0, text.find('\n'));
        text.remove_prefix(std::min(text.size(), line.size() + 1));
        if (!line.starts_with(name)) continue;
        const std::size_t colon = line.find(':', name.size());
        return line.substr(std::min(colon, line.size()), 2) == ": " ? line.substr(colon + 2) : "";
    }
    return {};
}

/// The number at the start of a text, as strtol reads it.
static long numberIn(std::string_view text, int base)
{
    char terminated[32] = "";
    text.copy(terminated, sizeof terminated - 1);
    return std::strtol(terminated, nullptr, base);
}

/// Whether one of the words between blanks and tabs is the wanted one.
static bool lists(std::string_view words, std::string_view wanted)
{
    while (!words.empty()) {
        const std::string_view first = words.substr(0, words.find_first_of(" \t"));
        if (first == wanted) return true;
        words.remove_prefix(std::min(words.size(), first.size() + 1));
    }
    return false;
}

CpuInfo zel::core::readCpuInfo(std::string_view text)
{
    CpuInfo info;
    if (numberIn(field(text, "CPU architecture"), 10) >= 7) info.hardware |= ZELVIHW_ARCH7;
    const std::string_view features = field(text, "Features"), chip = field(text, "Hardware");
    if (lists(features, "vfp") || lists(features, "fp")) info.hardware |= ZELVIHW_VFP;
    if (lists(features, "neon") || lists(features, "asimd")) info.hardware |= ZELVIHW_NEON;
    const long implementer = numberIn(field(text, "CPU implementer"), 0);
    constexpr long knownImplementers[] = {0x41, 0x4F};
    if (std::ranges::count(knownImplementers, implementer)) info.hardware |= ZELVIHW_VENDOR_CPU;
    for (const char* name : {"ZR100", "ZR101", "ZR102", "ZR103"}) info.cpuOnly |= chip.find(name) != chip.npos;
    return info;
}

/// Reads as much of /proc/cpuinfo as fits into a buffer. Empty when it can't be read.
static std::string_view cpuInfoText(std::span<char> buffer)
{
    const int file = open("/proc/cpuinfo", O_RDONLY | O_CLOEXEC);
    if (file < 0) return {};
    ssize_t length;
    do length = read(file, buffer.data(), buffer.size());
    while (length < 0 && errno == EINTR);
    close(file);
    return {buffer.data(), std::size_t(std::max<ssize_t>(length, 0))};
}

static const CpuInfo& cpuInfo()
{
    char buffer[4096];
    static const CpuInfo info = readCpuInfo(cpuInfoText(buffer));
    return info;
}

u8 zel_check_only_cpu() { return cpuInfo().cpuOnly; }

u32 zelAvailableProcessors()
{
    const long processors = sysconf(_SC_NPROCESSORS_ONLN);
    if (processors > 0) return u32(processors);
    ZEL_LOG(ERROR, "%s", "Error in getting the number of available processor");
    return 1;
}

u64 zelGetTime()
{
    using namespace std::chrono;
    return duration_cast<microseconds>(system_clock::now().time_since_epoch()).count();
}

// ---- The device ------------------------------------------------------------------------------

void zel::core::readLogSwitch()
{
    char value[PROP_VALUE_MAX] = "";
    __system_property_get("vendor.runtime.zelvi.log", value);
    store(libLogPrint, std::atoi(value) != 0);
}

/// Whether the board belongs to a family whose DSP and GPU the library can use.
static bool onKnownBoard()
{
    char board[PROP_VALUE_MAX] = "";
    __system_property_get("ro.board.platform", board);
    const std::string_view family = std::string_view(board).substr(0, 3);
    return family == "zra" || family == "zrb" || family == "zrc" || family == "zrd";
}

u16 zelAvailableHardware(zelOperationMode mode)
{
    readLogSwitch();
    u32 hardware = cpuInfo().hardware;
    if (!(hardware & ZELVIHW_VENDOR_CPU) && onKnownBoard()) hardware |= ZELVIHW_VENDOR_CPU;
    if (!(hardware & ZELVIHW_VENDOR_CPU)) return hardware;
    for (const u32 onCpu : {u32{ZELVI_OP_CPU_PERFORMANCE}, simdMode, portableMode, otherSimdMode})
        if (mode == onCpu) return hardware;

    if (zelCheckRemoteLibSupport()) hardware |= ZELVIHW_REMOTE_LIB;
    hardware |= zelRemoteLibAvailableHWComponent(mode);
    store(RDSP_initflag, !!(hardware & ZELVIHW_DSP));
    store(GPU_initflag, !!(hardware & ZELVIHW_GPU));
    return hardware;
}
