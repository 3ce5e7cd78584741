/*
 * Checks the attributes that describe how a settings field is edited: which abilities follow from
 * their options, and that the rows of a record carry them.
 */
#include "framework/settings/field_attributes.h"

#include <gtest/gtest.h>

#include "framework/settings/game_settings.h"

namespace rail {
namespace {

using Gui = GUIOperateOptions;

TEST(FieldAttributes, SomeOptionsImplyOthers) {
    EXPECT_TRUE(ListViewAttribute("", "", Gui::Pageable, 30, false, true).Pageable());
    // The fifth argument turns paging on by itself, without the option.
    EXPECT_TRUE(ListViewAttribute("", "", Gui::None, 30, true, true).Pageable());
    EXPECT_FALSE(SVersionAttribute("", Gui::VersionReadonly).Expandable());
    EXPECT_TRUE(SVersionAttribute("", Gui::Version).Expandable());
    EXPECT_TRUE(GUIAttribute("", "", "", Gui::Removable).Editable());
    EXPECT_FALSE(DateTimeAttribute().Editable());
    EXPECT_TRUE(GenericFieldAttribute().Editable());
}

TEST(FieldAttributes, AreAttachedToRecordFields) {
    // Rows are found by position, so a field added or moved ahead of this one breaks the test.
    const RecordRow& threads = DownloadSettings().Rows().rows[2];
    // The cast gives null for another kind of editor, hence the check before it is used.
    const auto* slider = dynamic_cast<const IntSlideMinMaxAttribute*>(threads.marks.editor.get());
    ASSERT_NE(slider, nullptr);
    EXPECT_EQ(slider->Max, 10);
    EXPECT_TRUE(slider->DrawProperty());
    const RecordRow& checkCode = recordRowsOf<SAsset>.rows[1];
    EXPECT_TRUE(checkCode.marks.editor->ReadOnly());
}

}  // namespace
}  // namespace rail
