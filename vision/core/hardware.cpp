#include "vision/core/hardware.h"
#include "platform/properties.h"
#include "vision/core/log.h"
#include "vision/core/rows.h"
#include "vision/core/word.h"
#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <fcntl.h>
#include <string>
#include <unistd.h>

using namespace zel::core;

u32 defaultDSP = ZELVI_RDSP_CDSP, RDSP_initflag, GPU_initflag;

void setDefaultDSPValue(ZELVI_RDSP_DOMAINS domain) { store(defaultDSP, domain); }

// ---- The processor ---------------------------------------------------------------------------

/// The value in a line "name : value". Empty when there is none.
static std::string field(std::string_view text, std::string_view name)
{
    while (!text.empty()) {
        const std::string_view line = text.substr(0, text.find('\n'));
        text.remove_prefix(std::min(text.size(), line.size() + 1));
        if (!line.starts_with(name)) continue;
        const std::size_t colon = line.find(':', name.size());
        return std::string(line.substr(std::min(colon, line.size()), 2) == ": " ? line.substr(colon + 2) : "");
    }
    return {};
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
    if (std::atoi(field(text, "CPU architecture").c_str()) >= 7) info.hardware |= ZELVIHW_ARCH7;
    const std::string features = field(text, "Features"), chip = field(text, "Hardware");
    if (lists(features, "vfp") || lists(features, "fp")) info.hardware |= ZELVIHW_VFP;
    if (lists(features, "neon") || lists(features, "asimd")) info.hardware |= ZELVIHW_NEON;
    const auto implementer = std::strtoul(field(text, "CPU implementer").c_str(), nullptr, 0);
    if (implementer == 0x41 || implementer == 0x4F) info.hardware |= ZELVIHW_VENDOR_CPU;
    for (const char* name : {"ZR100", "ZR101", "ZR102", "ZR103"}) info.cpuOnly |= chip.find(name) != chip.npos;
    return info;
}

/// The first 4096 bytes of /proc/cpuinfo, or nothing.
static std::string cpuInfoText()
{
    std::string text(4096, 0);
    const int file = open("/proc/cpuinfo", O_RDONLY | O_CLOEXEC);
    if (file < 0) return {};
    ssize_t length;
    do length = read(file, text.data(), text.size());
    while (length < 0 && errno == EINTR);
    close(file);
    text.resize(std::max<ssize_t>(length, 0));
    return text;
}

static const CpuInfo& cpuInfo()
{
    static const CpuInfo info = readCpuInfo(cpuInfoText());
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

static std::string property(const char* name)
{
    char value[PROP_VALUE_MAX] = "";
    __system_property_get(name, value);
    return value;
}

void zel::core::readLogSwitch() { store(libLogPrint, std::atoi(property("vendor.runtime.zelvi.log").c_str()) != 0); }

/// Whether the board belongs to a family whose DSP and GPU the library can use.
static bool onKnownBoard()
{
    const std::string family = property("ro.board.platform").substr(0, 3);
    return family == "zra" || family == "zrb" || family == "zrc" || family == "zrd";
}

u16 zelAvailableHardware(zelOperationMode mode)
{
    readLogSwitch();
    u32 hardware = cpuInfo().hardware;
    if (!(hardware & ZELVIHW_VENDOR_CPU) && onKnownBoard()) hardware |= ZELVIHW_VENDOR_CPU;
    if (!(hardware & ZELVIHW_VENDOR_CPU)) return hardware;
    for (const u32 onCpu : {u32{ZELVI_OP_CPU_PERFORMANCE}, 0x80000001, 0x80000002, 0x80000004})
        if (mode == onCpu) return hardware;

    if (zelCheckRemoteLibSupport()) hardware |= ZELVIHW_REMOTE_LIB;
    hardware |= zelRemoteLibAvailableHWComponent(mode);
    store(RDSP_initflag, !!(hardware & ZELVIHW_DSP));
    store(GPU_initflag, !!(hardware & ZELVIHW_GPU));
    return hardware;
}
