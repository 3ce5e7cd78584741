#include "framework/utils/utils_classes.h"

#include <gtest/gtest.h>

#include "base/registry/class_registry.h"
#include "engine/lua/environment.h"
#include "engine/testing/headless_app.h"
#include "framework/describe.h"

namespace rail {
namespace {

TEST(UtilsClasses, ScriptsFormatTimesSizesAndColors) {
    ClassRegistry::Get().Include(DescribeFramework);
    const engine::HeadlessApp app;
    engine::LuaEnvironment().DoString(R"(
        local time, sizes, colors = Game.UtilsTime, Game.UtilsMath, Game.ColorEx
        assert(time.ConvertByFormat(86400000, 'YyyyMmDd', true, true) == '1970/01/02')
        assert(time.GetDisplayDeltaTime(0, 61500) == '1m' and time.ConvertToDisplayTime(61500, false, 2) == '1m 1s')
        assert(not time.CheckDate('-', '2020/01/01', 'YyyyMmDd') and time.CheckDate('2020/01/01', '-'))
        assert(sizes.GetDataDisplaySize(1536) == '1.50 KB' and sizes.GetPercentText(1, 3) == '33%')
        local size, unit = sizes.GetDataSize(sizes.ConvertMbToBytes(1.5))
        assert(size == 1.5 and unit == 'MB')
        local speedText, speed = sizes.CalcDownloadSpeed(4096, 2000)
        assert(speedText == '2.00 KB/s' and speed == 2048)
        assert(sizes.CalcDownloadSpeed(4096, 0) == nil)
        assert(colors.ConvertColorToHexStr(colors.WhiteSmoke) == '#F5F5F5FF')
        assert(Game.UtilsDevices.GetDeviceModel() == 'UnKnown'))");
}

TEST(UtilsClasses, ScriptsCopyAndClearRecords) {
    ClassRegistry::Get().Include(DescribeFramework);
    const engine::HeadlessApp app;
    engine::LuaEnvironment().DoString(R"(
        local installed, offered = Game.SAssetVersion.Create(3, 0, 1), Game.SAssetVersion.Create(0, 2, 1)
        assert(installed:ApplyData(offered) and installed.Dirty and installed.Short == '1.2.0')
        installed:ResetDirty()
        assert(not installed:ApplyData(offered) and not installed.Dirty)
        installed:Clear()
        assert(installed.Short == '0.0.1' and offered.Short == '1.2.0'))");
}

}  // namespace
}  // namespace rail
