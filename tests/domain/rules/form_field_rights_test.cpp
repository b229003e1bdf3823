// Rights on groups of fields, as a window shows them.
#include "domain/rules/form_field_rights.h"

#include <doctest/doctest.h>

#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/filter_slots.h"
#include "platform/data/query.h"
#include "platform/ui/forms.h"
#include "shell/rights.h"
#include "shown_messages.h"
#include "test_house.h"

namespace {
struct TFFields : TForm {
  UI(TDBEdit, EditSROC, EditSSKR, EditSREF)
  UI(TDBText, SCJ)
  UI(TDBCheckBox, SKREDITNI)
  UI(TBitBtn, BTSROC, BTSREF, BTNothing)
  TFFields() : TForm("FFields", "") {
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
  form.EditSSKR.Tag = 99999;
  form.EditSSKR.SetReadOnly(false);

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

  ApplyFieldRightsToForm(study, form, 0b0010, 0);
  CHECK(form.EditSROC.ReadOnly());
  CHECK(form.EditSROC.Tag == 0);
  CHECK_FALSE(form.SKREDITNI.Visible());
}

TEST_CASE("records in the filter are counted as the list shows them") {
  TestHouse house;
  CurrentAgendaTable = tbSTUD;
  const QString rights = std::exchange(CurrentRights.UFiltr[tbSTUD], "SFAK = \"90020\" or SFAK = \"90010\"");
  CurrentFilters[tbSTUD].AktualniSQLFiltr = QStringList{ "((SDRUH = \"D\")", ")" };
  ShownMessages said;
  CHECK(CountRecordsInFilter(true) == "1");
  CHECK(said.Take() == "Počet záznamů v aktuálním filtru: 1");
  CurrentFilters[tbSTUD] = {};
  CHECK(CountRecordsInFilter(false) == house.Value("select count(*) from STUD"));
  CurrentRights.UFiltr[tbSTUD] = "NENI = 1";
  CHECK(CountRecordsInFilter(true).isEmpty());
  CHECK(said.Take().starts_with("Chyba při zjišťování počtu záznamů v aktuálním filtru: ORA-00904"));
  CurrentRights.UFiltr[tbSTUD] = rights;
}

TEST_CASE("names of places") {
  TestHouse house;
  LoadCodeListMetadata("TSTUDENT");
  CHECK(GetDistrictByPostcode(" 90010") == "9001");
  for (const char* none : { "9001", "ABC", "" }) CHECK(GetDistrictByPostcode(none).isEmpty());
  CHECK(GetForeignCountryName("203").isEmpty());
  CHECK(GetForeignCountryName("703") == GetCodeName("ZEM", "703"));
}
