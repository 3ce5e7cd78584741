#pragma once

#include <cstdint>

namespace rail {

// Bit flags that select which file formats a settings asset clears, imports or exports.
struct SAssetOperateOptions {
    enum : std::int32_t {
        None = 0,
        Clear = 0x1,  // only the values, no files
        ForceClearJson = 0x2,
        ForceClearJsonAes = 0x4,
        ForceClearJsonDes = 0x8,
        ForceClearJsonAll = 0xE,
        ForceClearTokenHs256 = 0x10,
        ForceClearTokenHs384 = 0x20,
        ForceClearTokenHs512 = 0x40,
        ForceClearTokenAll = 0x70,
        ForceClearBinary = 0x80,
        ForceClearBinaryAes = 0x100,  // encrypted binary files don't exist, so these have no effect
        ForceClearBinaryDes = 0x200,
        ForceClearBinaryAll = 0x380,
        ForceClearAll = 0x3FE,
        ImportJson = 0x400,
        ImportJsonAes = 0x800,
        ImportJsonDes = 0x1000,
        ImportJsonAll = 0x1C00,
        ImportTokenHs256 = 0x2000,
        ImportTokenHs384 = 0x4000,
        ImportTokenHs512 = 0x8000,
        ImportTokenAll = 0xE000,
        ImportBinary = 0x10000,
        ImportBinaryAes = 0x20000,
        ImportBinaryDes = 0x40000,
        ImportBinaryAll = 0x70000,
        ImportAll = 0x7FC00,
        ExportJson = 0x80000,
        ExportJsonAes = 0x100000,
        ExportJsonDes = 0x200000,
        ExportJsonAll = 0x380000,
        ExportTokenHs256 = 0x400000,
        ExportTokenHs384 = 0x800000,
        ExportTokenHs512 = 0x1000000,
        ExportTokenAll = 0x1C00000,
        ExportBinary = 0x2000000,
        ExportBinaryAes = 0x4000000,
        ExportBinaryDes = 0x8000000,
        ExportBinaryAll = 0xE000000,
        ExportAll = 0xFF80000,
        Default = 0xFFFFFFF,  // these three are for the editor window
        Helpful = 0x10000000,
        WindowDefaultOptions = 0x1FFFFFFF,
    };
};

}  // namespace rail
