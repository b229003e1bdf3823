// Rights on groups of fields, as a window shows them.
#include "domain/rules/form_field_rights.h"

#include <doctest/doctest.h>

#include "platform/data/query.h"
#include "platform/ui/forms.h"
#include "test_house.h"

namespace {
struct TFFields : TForm {
  UI(TDBEdit, EditSROC, EditSSKR, EditSREF)
  UI(TDBText, SCJ)
  UI(TDBCheckBox, SKREDITNI)
  UI(TBitBtn, BTSROC, BTSREF, BTNothing)
  TFFields() : TForm("FFields", "") {
    // Controls are tied to columns by their names: EditSROC and BTSROC both go with SROC, and SCJ
    // has the bare column name. BTNothing goes with no column.
    Body({ EditSROC, EditSSKR, EditSREF, SCJ, SKREDITNI, BTSROC, BTSREF, BTNothing });
  }
};
}  // namespace

TEST_CASE("fields of a window follow the rights on their groups") {
  TestHouse house;
  Query study;
  study.SetSql("select * from STUDIUM where SIDENT = 1");
  study.Open();
  for (const auto& [column, group] :
       { std::pair("SROC", 1), { "SSKR", 2 }, { "SREF", 17 }, { "SCJ", 3 }, { "SKREDITNI", 2 } })
    study[column].Group = group;
  TFFields form;
  DataSource source(&study);
  BindFields(form, source);
  for (TBitBtn* picker : { &form.BTSROC, &form.BTSREF, &form.BTNothing }) picker->Tag = 50;
  // The tag 99999 exempts a control. Group 2 may not be edited below, yet EditSSKR stays writable
  // and keeps its tag.
  form.EditSSKR.Tag = 99999;
  form.EditSSKR.SetReadOnly(false);

  // Bit n of a mask stands for group n, so 0b0110 shows groups 1 and 2. Groups 3 and 17 have no
  // bit set, which hides SCJ, EditSREF and its button.
  ApplyFieldRightsToForm(study, form, 0b0110, 0b0010);  // groups 1 and 2 are seen, group 1 may be edited
  CHECK(form.EditSROC.Visible());
  CHECK(form.EditSROC.Tag == -1);
  CHECK_FALSE(form.EditSROC.ReadOnly());
  CHECK(form.BTSROC.Tag == -1);
  CHECK_FALSE(form.EditSREF.Visible());
  CHECK_FALSE(form.BTSREF.Visible());
  CHECK(form.BTNothing.Tag == 50);
  CHECK_FALSE(form.SCJ.Visible());
  CHECK(form.SKREDITNI.Visible());
  CHECK_FALSE(form.SKREDITNI.Enabled());
  CHECK(form.EditSSKR.Tag == 99999);
  CHECK_FALSE(form.EditSSKR.ReadOnly());

  // The same form is used again, so rights must also be taken back: the tag of EditSROC falls from
  // -1 to 0 and group 2 disappears.
  ApplyFieldRightsToForm(study, form, 0b0010, 0);
  CHECK(form.EditSROC.ReadOnly());
  CHECK(form.EditSROC.Tag == 0);
  CHECK_FALSE(form.SKREDITNI.Visible());
}
