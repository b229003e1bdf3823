// Buttons of the tab "Informace": the average to a day, also for the whole list, the insurance, and events.
#include "common/sql/statements.h"
#include "domain/calendar/person_reservations.h"
#include "domain/calendar/reservations_page.h"
#include "domain/checks/error_lines_window.h"
#include "domain/persons/change_date_dialog.h"
#include "domain/rules/study_averages.h"
#include "programs/student/checks/study_points.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "shell/list_walk.h"
#include "shell/message_window.h"
#include "shell/progress_window.h"
#include "shell/session_state.h"

// An empty result stands for a refusal as well as for a dialog without a date, so callers need
// just one test. While records are being edited, that reason is given even if no study is current.
static std::optional<QDateTime> AskDayOfAverage(TFStudent& f) {
  if (f.CurrentKey().isEmpty() || f.Editing()) {
    ShowMsg(f.Editing() ? "Záznam(y) se upravuje(í), není možné provést výpočet." : "Není komu počítat průměr!");
    return {};
  }
  return AskDate({ .Label = "ke kterému chcete spočítat průměr" });
}

static int AverageUntil(Dataset& study, const QDateTime& day) {
  return ComputeStudyAverage({ .Study = study["SIDENT"].AsInt(), .Faculty = study["SFAK"].Text(), .Until = day });
}

static void StoreAverageOfStudy(TFStudent& f) {
  const std::optional<QDateTime> day = AskDayOfAverage(f);
  // The day and the average are stored together, because the number holds only for that day.
  // Without a day nothing is computed, and the study is read again only after a successful write.
  if (day && StoreInStudy(f.QStud1, { { "SDPRUMFSV", *day }, { "SPRUMFSV", AverageUntil(f.QStud1, *day) } }))
    ReloadCurrentStudy();
}

// The clerk may have put the average to this day right, as for subjects from abroad.
static QString DescribeReplacedAverage(const QVariant& study, const QDateTime& day, int now) {
  // Looks for an average stored for exactly this day; one for another day is replaced without a
  // remark. Stored 152 and now 148 gives the text with both numbers, 152 and 152 gives an empty
  // one.
  const QVariant before = Value("select SPRUMFSV from STUDIUM where SIDENT = :STUDY and SDPRUMFSV = :DEN",
                                { { "STUDY", study }, { "DEN", day } });
  return before.isNull() || before.toInt() == now ? QString()
                                                  : QString(": průměr byl %1, nově je %2").arg(before.toInt()).arg(now);
}

static void StoreAveragesOfList(TFStudent& f) {
  const std::optional<QDateTime> day = AskDayOfAverage(f);
  if (!day) return;
  // Remembered before the walk, which moves through the list, so that the refresh can return to
  // the same study.
  const int current = f.CurrentKey().toInt();
  f.ShowListTab();
  TFPokrok::The().StartAtOnce("Výpočet průměru ke dni");
  QStringList replaced;
  const ListWalk walk{ .Key = "SIDENT", .Name = [](Dataset& study) { return study["CJMENO"].Text(); } };
  const WalkEnd end = WalkInProgressWindow(f.QStudVyber, walk, [&](Dataset& study) {
    const int average = AverageUntil(study, *day);
    // Must be read before the update below, which overwrites the average it compares with.
    const QString change = DescribeReplacedAverage(study["SIDENT"].Value(), *day, average);
    const QVariantMap values{
      { "DEN", *day }, { "PRUMER", average }, { "LOGIN", CurrentLogin }, { "STUDY", study["SIDENT"].Value() }
    };
    const QString sql =
        "update STUDIUM set SDPRUMFSV = :DEN, SPRUMFSV = :PRUMER, SKDO = :LOGIN, SDT = sysdate where SIDENT = :STUDY";
    // No changed row means that the study has disappeared since the list was loaded; it is
    // reported as left out.
    if (Change(sql, values, "Nepodařil se zápis do databáze") == 0) throw LeftOut{ "studium mezitím někdo smazal" };
    // Noted only after the write, so a study whose update failed is not listed as replaced.
    if (!change.isEmpty()) replaced << NameOfListedStudent(study) + change;
  });
  // The open study may still hold the old average, so it is closed before the list is read again
  // and set on the remembered study.
  f.QStud1.Close();
  RefreshStudentList({ .Sident = current });
  ShowWalkFaults(end);
  ShowErrorLines({ .Lines = replaced, .Caption = "Průměr k tomuto dni byl už uložen jiný" });
}

// Who is insured by the state is a matter of law that the program does not know.
static void ShowStoredInsurance(Dataset& study) {
  const QString stored = study["SPOJIST"].Text();
  ShowMsg(
      (stored.isEmpty() ? "U studia není zapsán žádný údaj o pojištění." : "U studia je zapsáno pojištění: " + stored) +
      "\r\nProgram pojištění nepočítá.");
}

static const StudentCommands commands([](TFStudent& f) {
  f.bbPrumKeDni.OnClick = [&f](TComponent*) { StoreAverageOfStudy(f); };
  f.MStudPrumKeDni.OnClick = [&f](TComponent*) { StoreAveragesOfList(f); };
  // Without a current study there is no row to read, so the button only beeps; TAkce does the same
  // because it needs the key.
  f.Tpojist.OnClick = [&f](TComponent*) { f.CurrentKey().isEmpty() ? Beep() : ShowStoredInsurance(f.QStud1); };
  f.TAkce.OnClick = [&f](TComponent*) {
    f.CurrentKey().isEmpty() ? Beep() : OpenReservationRecords('S', f.CurrentKey().toInt());
  };
  // Goes by the faculty and not by a person, so it needs no current study.
  f.MRezSystem.OnClick = [](TComponent*) { ShowReservations(CurrentFaculty, 'S'); };
});
