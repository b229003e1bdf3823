/*
 * Keeps the periods of conditional expulsion of one study in STUD2PODMINKA, in a grid with a panel
 * for editing. RecordEditor drives the buttons and calls back into the form: Check judges the
 * edited dates, Store writes them and OpenPeriods reads the list anew. The overlap with other
 * periods is tested in Check, to tell the user early, and again in Store, where the table is
 * locked and the answer can no longer change.
 */
#include "programs/student/dialogs/conditional_expulsion.h"

#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/validation/date_year_checks.h"
#include "platform/house.h"
#include "platform/ui/pictures.h"
#include "programs/student/window/main_window.h"
#include "shell/message_window.h"
#include "shell/record_editor.h"
#include "shell/session_state.h"

namespace {

// Both limits are allowed lengths themselves.
constexpr int kShortestMonths = 6, kLongestMonths = 36;

struct TFPodminka : TVanteroForm {
  UI(TOraQuery, QPodminka)
  UI(TDBGrid, GPodminka)
  UI(TPanel, pEdit)
  UI(TDBEdit, EditOD, EditDO, EditPOZNAMKA)
  UI(TButton, bNovy, bOprava, bSmazat, bOK, bNavrat, bZmiz)

  TFPodminka(const QString& sident, bool mayEdit);
  void OpenPeriods(const QString& id);

 private:
  bool Check();
  bool CheckLength(const QDate& from, const QDate& to);
  QString OverlapFault();
  void Store();

  const int study_;
  // Holds on to the controls above, so it must stay declared after them: it is then built later
  // and destroyed earlier than they are.
  RecordEditor editor_{ { .Rows = QPodminka,
                          .Key = "ID",
                          .Ok = bOK,
                          .Cancel = bNavrat,
                          .New = &bNovy,
                          .Edit = &bOprava,
                          .Delete = &bSmazat,
                          .Grid = &GPodminka,
                          .Fields = &pEdit,
                          .FirstField = &EditOD,
                          .Added = [this] { QPodminka["SIDENT"].Set(study_); },
                          .Save = { .Check = [this] { return Check(); }, .Store = [this](QStringList&) { Store(); } },
                          .Reopen = [this](const QString& id) { OpenPeriods(id); },
                          .ModeChanged = [this](bool editing) { pEdit.SetVisible(editing); } } };
};

TFPodminka::TFPodminka(const QString& sident, bool mayEdit)
    : TVanteroForm("FPodminka", "Podmíněné vyloučení ze studia"), study_(sident.toInt()) {
  const Item fields =
      Lines({
      { Label("Od"), EditOD, Row({ Label("Do"), EditDO, Spring }) },
      { Label("Poznámka"), EditPOZNAMKA },
  });
  Body({ Fill(GPodminka), In(pEdit, { fields }),
         Buttons({ bNovy("No&vý"), bOprava("O&prava"), bSmazat("&Smazat") },
                 { bOK("&OK"), bNavrat("&Návrat"), bZmiz("&Zmiz") }) },
       560, 320);
  AsksAtEscape = false;  // the editor asks
  for (TDBEdit* date : { &EditOD, &EditDO }) date->SetWidth(86);
  GPodminka.AddColumn("OD", "Od", 86, Align::Center);
  GPodminka.AddColumn("DO", "Do", 86, Align::Center);
  GPodminka.AddColumn("POZNAMKA", "Poznámka", 320);
  GPodminka.OnCellStyle = [this](Field&, CellStyle& style) {
    const QDate today = Clock().date();
    // Both end days belong to the period, so it is still green on its last day.
    if (QPodminka["OD"].AsDay() <= today && today <= QPodminka["DO"].AsDay()) style.Ground = clMoneyGreen;
  };
  // The rows are opened before the editor starts to work on them.
  OpenPeriods({});
  editor_.Start(mayEdit);
}

// The ID at the end of the order keeps periods with equal dates in a fixed sequence. After a
// reload the given record is looked up again, but only if the query succeeded.
void TFPodminka::OpenPeriods(const QString& id) {
  QPodminka.Close();
  QPodminka.SetSql(R"(select * from STUD2PODMINKA where SIDENT = :STUDY order by OD, "DO", ID)",
                   { { "STUDY", study_ } });
  if (ExecQuery(QPodminka, { .Caption = "Nelze načíst data podmíněného vyloučení" })) {
    QPodminka.Locate({ "ID" }, { id });
  }
}

bool TFPodminka::CheckLength(const QDate& from, const QDate& to) {
  // The last day counts as part of the period, hence the day taken off. From 1 January 2025 the
  // end may lie between 30 June 2025 and 31 December 2027.
  const QDate earliest = from.addMonths(kShortestMonths).addDays(-1);
  const QDate latest = from.addMonths(kLongestMonths).addDays(-1);
  if (earliest <= to && to <= latest) return true;
  // The message spells out 6 months and 3 years, so it has to change together with the two
  // constants.
  const QString fault = "\"Do\": Období musí být v rozmezí\r\nmin. 6 měsíců (%1), max. 3 roky (%2)";
  return Refuse({ EditDO }, fault.arg(DateToText(earliest), DateToText(latest)));
}

// The text is empty when the edited period overlaps no other.
QString TFPodminka::OverlapFault() {
  const QDate from = QPodminka["OD"].AsDay();
  const QDate to = QPodminka["DO"].AsDay();
  const QVariantMap values{
    { "STUDY", study_ }, { "ID", QPodminka["ID"].AsInt() }, { "SINCE", from }, { "UNTIL", to }
  };
  // Two periods overlap when each begins no later than the other ends. A shared day is enough:
  // after a period up to 30 June the next may begin on 1 July, not on 30 June. The edited record
  // is left out by its ID, and trunc drops the time of day.
  const QVariant others = Value(R"(
    select count(*) from STUD2PODMINKA
     where SIDENT = :STUDY and ID <> :ID and trunc(OD) <= :UNTIL and trunc("DO") >= :SINCE)",
                                values);
  if (others.toInt() == 0) return {};
  const QString fault = "Zadané období\r\nod: %1  do: %2\r\nse překrývá s jiným obdobím.\r\nZáznam nelze uložit.";
  return fault.arg(DateToText(from), DateToText(to));
}

// The order matters: both dates must be filled in and valid before their distance and overlap are
// worked out. Only "Do" is given leave to lie in the future.
bool TFPodminka::Check() {
  if (!CheckDateEdit({ EditOD, "\"Od\"", true })) return false;
  if (!CheckDateEdit({ EditDO, "\"Do\"", true }, { .After = Future::Allowed })) return false;
  if (!CheckLength(QPodminka["OD"].AsDay(), QPodminka["DO"].AsDay())) return false;
  const QString overlap = OverlapFault();
  return overlap.isEmpty() || Refuse({ EditOD }, overlap);
}

void TFPodminka::Store() {
  // A colleague may have saved a period since the check.
  Change("lock table STUD2PODMINKA in share row exclusive mode");
  // The lock lasts until the transaction ends, so no other session can add a period between this
  // count and the commit. The exception keeps Post from running.
  if (const QString overlap = OverlapFault(); !overlap.isEmpty()) throw Error(overlap);
  QPodminka["KDO"].Set(CurrentUserId);
  QPodminka["DT"].Set(Clock());
  QPodminka.Post();
}

}  // namespace

bool ShowConditionalExpulsion(const QString& sident, bool mayEdit) {
  TFPodminka(sident, mayEdit).ShowModal();
  return true;
}

static const StudentCommands commands([](TFStudent& f) {
  f.TPodminka.OnClick = [&f](TComponent*) {
    const QString study = f.CurrentKey();
    if (study.isEmpty()) return;
    // The right to edit is taken from the state of the button TStEdit.
    ShowConditionalExpulsion(study, f.TStEdit.Enabled());
    // Uses the key read before the dialog and runs after every closing, changed or not.
    f.RefreshList(study);
  };
});

// The key of the picture is that of a study.
static const Picture picture("FPodminka",
                             [](const QString& key) { return new TFPodminka(key.isEmpty() ? "1" : key, true); });
