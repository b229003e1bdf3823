// Two appeals on their way through both programs. Every step is one that the office takes in its windows.
#include "../workshop/partners/web_application.h"
#include "domain/documents/window/documents_window.h"
#include "programs/appeals/running_appeals_window.h"
#include "programs/applicant/applicant_window.h"
#include "records_service_in_use.h"
#include "window_hand.h"

// 801 and 802 have appealed against the decisions of the dean.
static const QString kLodged = kApplications + R"(;
  delete from UPREZKUM; delete from UZADOSTI; delete from DORUCOVANI;
  update KVIRREAL set STAV = 'A' where KVIR_ID = 28007;
  update PRIHLASKA set UVPR = '30', UDROZH = date '2026-12-01', UPREZKUM = 'A', UPDPRIJETI = date '2026-12-05',
                       UVZDELANI = 'A', UPODKLADY = 'A'
   where UIDENT in (801, 802);
  insert into UZADOSTI (ID, UIDENT, TYP, STAV, CJZ, PREDANO, SPSLPODID, SPSLPODZDROJ)
  values (61, 801, 'P', '0', 'VQVESK/61', 'N', 'P61', 'TmapEss'), (62, 802, 'P', '0', 'VQVESK/62', 'N', 'P62', 'TmapEss'))";

namespace {

struct Faculty : ApplicantWindow {
  Faculty() : ApplicantWindow({ "Ano" }) {}
  void OpenFiles() {
    for (const int application : { 801, 802 }) {
      LocateApplication(application);
      FUchazec->MZalozeniSpisu.Click();
    }
  }
  void HandOver() {
    const InWindow dialog("FHrVypPrez", [](TForm& form) {
      Click(form, "btnVse");
      Click(form, "BPredat");
    });
    FUchazec->MHromPrezkumPredan.Click();
    CHECK(dialog.Shown == 1);
  }
};

struct Rectorate : AppealsWindow {
  const QString FacultyBefore = std::exchange(CurrentFaculty, InstallationCode);
  Rectorate() : AppealsWindow(3, 2, { "Ano" }) { FOdvolani->RefreshList(); }
  ~Rectorate() { CurrentFaculty = FacultyBefore; }

  void Edit(int application, const QVariantMap& typed) {
    REQUIRE(FOdvolani->LocateRecord(QString::number(application)));
    FOdvolani->MStEdit.Click();
    REQUIRE(FOdvolani->EditingAppeal());
    for (const auto& [column, value] : typed.asKeyValueRange()) FOdvolani->QUPrezkum[column].Set(value);
  }
  void Save() {
    FOdvolani->BUchaPostRefresh.Click();
    INFO(Said.Take());
    REQUIRE_FALSE(FOdvolani->EditingAppeal());
  }
  void PrintAndDispatch() {
    const InWindow signatory("frmTiskVyzvy", [](TForm& form) {
      Fill(form, "eProdekanVL", "Jan Malý");
      Click(form, "btnTisk");
    });
    FOdvolani->NastavActivePage(FOdvolani->TSioduvod);
    FOdvolani->btnPDF.Click();
    FOdvolani->NastavActivePage(FOdvolani->tsPisemnosti);
    FOdvolani->FPisemnosti->btnDorucitPis.Click();
  }
};

}  // namespace

TEST_CASE("appeals go from the faculty to the rectorate: one is decided, the other cancelled and lodged again") {
  TestHouse house(kLodged);
  WebApplicationStandIn web(house.File());
  RecordsServiceInUse service(house);
  service.AddDataBox({ { "dbID", "advokat" }, { "pnLastName", "Paragraf" } });
  for (const char* id : { "P61", "P62" }) service.Receive(id, {}, "odvolání");
  const auto states = [&](const char* columns) {
    return house.Rows(QString("select %1 from PRIHLASKA where UIDENT in (801, 802) order by UIDENT").arg(columns));
  };
  const QVariantMap received{ { "UPDPRIJETIVESK", QDate(2026, 12, 10) },
                              { "UPREFERENT", house.Value("select min(KOD) from ZAM_BEZ_RC") } };
  {
    Faculty faculty;
    faculty.OpenFiles();
    faculty.HandOver();
  }
  CHECK(states("UPREZKUMPREDAN, UVPRPREZKUM") == QStringList{ "A|X", "A|X" });
  {
    Rectorate rectorate;
    rectorate.Edit(801, received);
    rectorate->QUPrezkum["UPMTYPOSOBY"].Set("2");
    rectorate->QUPrezkum["UPMJMENOZAST"].Set("JUDr. Paragraf");
    rectorate->QUPrezkum["UPMDS"].Set("advokat");
    rectorate.Save();
    rectorate.Edit(801, { { "UPDVYSLEDEK", QDate(2026, 12, 20) }, { "UPZVEREJNIT", "A" } });
    rectorate->BGeneruj.Click();
    rectorate.Save();
    CHECK(house.Value("select UIODUVOD from UPREZKUM").contains("minimální počet bodů"));
    CHECK(states("UVPRPREZKUM, UPRIJAT") == QStringList{ "N|N", "X|N" });
    CHECK(house.Rows("select VYSLEDEKZ from UZADOSTI order by ID") == QStringList{ "Z", "" });
    rectorate.PrintAndDispatch();
    CHECK(house.Rows("select TYPSOUBORU, UIDENT from DORUCOVANI") == QStringList("ROZHOD|801"));
    const QString decision = "PISEMNOST-" + InstallationCode + "-" + house.Value("select ID from DORUCOVANI");
    CHECK(service.Dispatch(decision)["IdDb"] == "advokat");

    rectorate.Edit(802, received);
    rectorate->QUPrezkum["UPVRACENONAFAKST"].Set("A");
    rectorate.Save();
    CHECK_FALSE(rectorate->LocateRecord("802"));
    CHECK(states("UPREZKUMPREDAN") == QStringList{ "A", "N" });
  }
  Faculty().HandOver();
  Rectorate rectorate;
  rectorate.Edit(802, received);
  rectorate->QUPrezkum["UPVRACENONAFAK"].Set("A");
  rectorate.Save();
  REQUIRE(rectorate->LocateRecord("802"));
  CHECK_FALSE(rectorate->MStEdit.Enabled());
  CHECK(house.Rows("select UPUIDENT, UPNEPLATNY, UPVRACENONAFAK from UPREZKUM order by UPUIDENT, UPID") ==
        QStringList{ "801|N|", "802|A|", "802|N|A" });
}
