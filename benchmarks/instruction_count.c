// A plugin for qemu-aarch64 that counts the instructions which a program executes. scripts/count-instructions builds and uses
// it. At the program's end it prints one line: "instructions", their number, and the number in each class.
#include <inttypes.h>
#include <stdio.h>
#include <string.h>

// ---- Version 1 of the emulator's interface, as in QEMU 7.2. Debian has no header for it -------

typedef uint64_t PluginId;
typedef struct qemu_plugin_tb Block;
typedef struct qemu_plugin_insn Instruction;
enum { inlineAdd = 0 };

void qemu_plugin_register_vcpu_tb_trans_cb(PluginId id, void (*translated)(PluginId, Block*));
void qemu_plugin_register_vcpu_insn_exec_inline(Instruction* instruction, int operation, void* counter, uint64_t amount);
void qemu_plugin_register_atexit_cb(PluginId id, void (*ended)(PluginId, void*), void* data);
size_t qemu_plugin_tb_n_insns(const Block* block);
Instruction* qemu_plugin_tb_get_insn(const Block* block, size_t index);
const void* qemu_plugin_insn_data(const Instruction* instruction);
void qemu_plugin_outs(const char* text);

int qemu_plugin_version = 1;

// ---- Counting --------------------------------------------------------------------------------

enum Class { vector, vectorMemory, scalarMemory, branch, scalar, classCount };

/// Not atomic: threads that work at the same time lose counts.
static uint64_t counts[classCount];

/// Bits 28 to 25 of an instruction tell its group:
///
///     x110  loads and stores of vector registers     x111  vector and floating-point arithmetic
///     x100  other loads and stores                   101x  branches and system instructions
static enum Class classOf(uint32_t instruction)
{
    switch (instruction >> 25 & 0xF) {
    case 0x6:
    case 0xE: return vectorMemory;
    case 0x4:
    case 0xC: return scalarMemory;
    case 0x7:
    case 0xF: return vector;
    case 0xA:
    case 0xB: return branch;
    default: return scalar;
    }
}

static void addCounters(PluginId id, Block* block)
{
    for (size_t i = 0; i < qemu_plugin_tb_n_insns(block); ++i) {
        Instruction* const instruction = qemu_plugin_tb_get_insn(block, i);
        uint32_t bits;
        memcpy(&bits, qemu_plugin_insn_data(instruction), sizeof bits);
        qemu_plugin_register_vcpu_insn_exec_inline(instruction, inlineAdd, &counts[classOf(bits)], 1);
    }
}

static void printCounts(PluginId id, void* data)
{
    uint64_t total = 0;
    for (int i = 0; i < classCount; ++i) total += counts[i];
    char line[200];
    snprintf(line, sizeof line, "instructions %" PRIu64 " %" PRIu64 " %" PRIu64 " %" PRIu64 " %" PRIu64 " %" PRIu64 "\n", total,
             counts[vector], counts[vectorMemory], counts[scalarMemory], counts[branch], counts[scalar]);
    qemu_plugin_outs(line);
}

int qemu_plugin_install(PluginId id, const void* emulator, int argumentCount, char** arguments)
{
    qemu_plugin_register_vcpu_tb_trans_cb(id, addCounters);
    qemu_plugin_register_atexit_cb(id, printCounts, NULL);
    return 0;
}
