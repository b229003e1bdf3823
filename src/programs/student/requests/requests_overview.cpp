// The window "Přehled přezkumů studia": the requests of all studies that the main window lists.
#include "common/forms/rows_window.h"
#include "domain/filters/filtered_list.h"
#include "domain/requests/review_request_editor.h"
#include "domain/rules/study_codes.h"
#include "platform/ui/pictures.h"
#include "programs/student/requests/request_grid.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_commands.h"
#include "programs/student/window/study_datasets.h"

namespace {

struct TFPrehledPrezkumu : RowsWindow {
  UI(TButton, bDetail)
  UI(TShape, shLegZadost01)

  explicit TFPrehledPrezkumu(const QString& studies);

 private:
  void OpenRequest();
};

TFPrehledPrezkumu::TFPrehledPrezkumu(const QString& studies)
    : RowsWindow("FPrehledPrezkumu", "Přehled přezkumů studia", "GPrehledPrezkumu") {
  Body({ Fill(Grid), Legend({ shLegZadost01 }), Buttons({}, { bDetail("DETAIL"), BZmiz("&Zmiz") }) }, 1240, 520);
  Grid.AddColumn("JMENO", "Student", 150);
  // This adds calculated fields to Shown, so it comes before OpenRows().
  SetUpRequestGrid(Grid, Shown, shLegZadost01);
  Grid.SetSearchBar(true);
  // LHUTA_DATUM is the deadline of the lowest step not yet fulfilled: with step 1 done and 2 and 3
  // open, that of step 2. When none is open, the innermost min() is null, KROK matches nothing and
  // the column is null. The min() over the dates keeps the subselect to one value even if a step
  // has several rows.
  const QString sql = R"(
    select P.ID, P.IDENT, P.OBDRZENO, P.CJFAK, P.CJREK, P.TYP, P.STAV, P.DSTAV, P.VYSLEDEKF, P.VYSLEDEKR, P.DVYRIZENI,
           SYSDATE NYNI, OPRIJMENI || ' ' || OJMENO JMENO, SSTAV, SSKR,
           (select min(LHUTA_DATUM) from SPREZPRUCHOD
             where IDSPREZ = P.ID
               and KROK = (select min(KROK) from SPREZPRUCHOD where IDSPREZ = P.ID and DSPLNENO is null)) LHUTA_DATUM
      from SPREZKUMY P join STUDIUM on SIDENT = P.IDENT join OSOBA on OIDENT = SOIDENT
     where P.STAV is not null and P.IDENT in (%1)
     order by P.ID desc)";
  OpenRows(sql.arg(studies), {}, "Nepovedlo se načíst žádosti");
  bDetail.SetEnabled(!Shown.Empty());
  bDetail.OnClick = Grid.OnDblClick = [this](TComponent*) { OpenRequest(); };
}

void TFPrehledPrezkumu::OpenRequest() {
  // A double-click can get here with an empty list; only the button is disabled then.
  if (Shown.Empty()) return;
  const int last = OpenSPrezkumy({ .Id = Shown["ID"].AsInt(),
                                   .Study = Shown["IDENT"].AsInt(),
                                   .NewAllowed = !IsEnded(Shown["SSTAV"].Text()),
                                   .Year = Shown["SSKR"].Text() });
  // The editor may have added a request, so the rows are read again before the one it returned is
  // looked up.
  Shown.Refresh();
  Shown.Locate({ "ID" }, { QString::number(last) });
}

}  // namespace

static const StudentCommands commands([](TFStudent& f) {
  f.MPrezkumystudia.OnClick = [&f](TComponent*) {
    TFPrehledPrezkumu(ListedStudiesSql()).ShowModal();
    // Requests may have changed in the window, so the rows of the detail are dropped; they are
    // loaded again at once only if their tab is the active one.
    f.QSP.Close();
    if (f.SNotes.ActivePage() == &f.TSPrezkumy) SynchronizeDetailDataset(f.QSP, "IDENT");
  };
});

static const Picture picture("FPrehledPrezkumu",
                             [](const QString&) { return new TFPrehledPrezkumu("select SIDENT from STUDIUM"); });
