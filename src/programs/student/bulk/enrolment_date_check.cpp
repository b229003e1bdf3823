// "Kontrola termínů zápisu": marks each study of the faculty by whether an open event of the calendar offers its
// student a date of enrolment.
#include <QElapsedTimer>

#include "common/program_kind.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/validation/date_year_checks.h"
#include "platform/house.h"
#include "platform/ui/hourglass.h"
#include "platform/ui/pictures.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "shell/faculty_parameters.h"
#include "shell/list_walk.h"
#include "shell/message_window.h"

namespace {

// Marks the studies of one faculty, or of the whole installation, according to whether an
// enrolment date is on offer to those who still have to enrol. The dialog turns its entries into
// the year, semester and sort of dates, and one transaction does the marking. It first gives a
// starting value by state and enrolment, then goes through the events that have not ended and
// changes "N" to "A" where one applies. That order matters, since the starting values would
// overwrite the results of the events. Ordinary and substitute dates have separate columns, so
// checking one leaves the other's marks alone.
struct DateCheck {
  QString Year = {};
  int Semester = 1;
  bool Substitute = false;  // the dates for those who missed the ordinary ones
};

// "N" means that the student has to enrol and no event was found, "A" that an event was found or
// there is nothing to enrol for. The states in resting get no mark.
void MarkStudies(const DateCheck& check) {
  const QString result = check.Substitute ? "SNTERMOK" : "STERMOK";
  const QString year = SqlLiteral(check.Year);
  const QString faculty = WorksForWholeInstallation() ? QString() : CurrentFaculty;
  // In the first semester the deciding date depends on the study's year. For 2024 a study with
  // SSKR 2023, or with no state, is judged by SDNZAPIS, and one with SSKR 2024 and a state by
  // SDZAPIS. The outer parentheses are needed because "not" is put in front of the whole text
  // below.
  const QString toEnrol = check.Semester == 2 ? "(SDZAPIS2 is null)"
                                              : QString(
                                                    "(SDNZAPIS is null and (SSKR < %1 or SSTAV is null)"
                                                    " or SDZAPIS is null and SSKR >= %1 and SSTAV is not null)")
                                                    .arg(year);
  // Nvl turns a missing state into '-', which is in no list; without it "not" would yield unknown
  // and those studies would get no mark.
  const QString resting = "Nvl(SSTAV, '-') in ('P', 'B', 'U', 'Z', 'A')";
  // Taken once before the updates, so that all studies of one check carry the same time.
  const QString stamp = Clock().toString("dd.MM.yyyy hh:mm:ss  ") + check.Year + "-" + QString::number(check.Semester);
  // Writes the mark and its INFO column together; an empty value clears both. The column name is
  // filled in before the condition is appended, so percent signs in an event's filter are not
  // taken for placeholders.
  const auto mark = [&](const QString& value, const QString& ofFaculty, const QString& condition) {
    Change(QString("update STUDIUM set %1 = :VALUE, %1INFO = :STAMP where (:FAK is null or SFAK = :FAK) and ")
                   .arg(result) +
               condition,
           { { "VALUE", value }, { "STAMP", value.isEmpty() ? QString() : stamp }, { "FAK", ofFaculty } });
  };

  // Commit comes last, so nobody sees the interim state in which everyone still to enrol has "N",
  // and an error on the way does not reach it.
  DbTransaction together;
  mark("N", faculty, "not " + resting + " and " + toEnrol);
  mark("A", faculty, "not " + resting + " and not " + toEnrol);
  // The extra condition spares the rows that have nothing to clear.
  mark({}, faculty, resting + QString(" and (%1 is not null or %1INFO is not null)").arg(result));
  // The left join keeps events without a filter for studies. Adding 1 to the end date lets an
  // event last through its final day: one that ends on the 10th counts until midnight. The
  // beginning is not asked about, so an event still to come counts as well.
  const QString events = R"(
    select FAK, FILTR from HAR left join HARFY on HARFY.HARID = HAR.HARID and TABULKA like 'STUD%'
     where ENUM = :EVENT and SKR = :SKR and SEM = :SEM and "DO" + 1 > sysdate
       and FAK is not null and (:FAK is null or FAK = :FAK))";
  for (Dataset& event : Rows(events, { { "EVENT", check.Substitute ? "TNZAPIS" : "TZAPIS" },
                                       { "SKR", check.Year },
                                       { "SEM", QString::number(check.Semester) },
                                       { "FAK", faculty } })) {
    // An event without a filter applies to its whole faculty. The line break before the
    // parenthesis keeps a "--" comment at the end of a filter from swallowing it.
    const QString filter = event["FILTR"].IsNull() ? QString()
                                                   : " and SIDENT in (select SIDENT from STUD where " +
                                                         PrepareSql(event["FILTR"].Text()) + "\n)";
    // Uses the event's own faculty, which matters when the check runs for the whole installation.
    // Overlapping events do no harm, as each can only set "A" again.
    mark("A", event["FAK"].Text(), "not " + resting + " and " + toEnrol + filter);
  }
  together.Commit();
}

struct TFKontrXS : TVanteroForm {
  UI(TEdit, EAkRok)
  UI(TRadioGroup, RGCoKontr, RGKdy)
  UI(TButton, BPracuj, BZmiz)

  TFKontrXS();

 private:
  void BPracujClick(TComponent*);
};

// The entries start with the current year and semester of the faculty. The order of the radio
// items is fixed by BPracujClick, which reads the semester as index + 1 and the substitute dates
// as index 1.
TFKontrXS::TFKontrXS() : TVanteroForm("FKontrXS", "Kontrolovat ...") {
  Body({ Row({ Label("Akademický rok"), EAkRok, Spring }), Row({ Fill(RGCoKontr("Co kontrolovat")), Fill(RGKdy("Kdy kontrolovat")) }),
         Buttons({}, { BPracuj, BZmiz("&Zmiz") }) },
       440);
  AsksAtEscape = false;
  EAkRok.SetMaxLength(4);
  EAkRok.SetText(QString::number(GetFacultyParams().pmAktSkr));
  RGCoKontr.SetItems({ "Termíny záp&isů", "Termíny &náhradních zápisů" });
  RGCoKontr.SetItemIndex(0);
  RGKdy.SetItems({ "Začátek akademického roku", "Začátek letního semestru" });
  RGKdy.SetItemIndex(GetFacultyParams().pmAktSem == 2 ? 1 : 0);
  const QString faculty = WorksForWholeInstallation() ? QString() : CurrentFaculty;
  // Restricted by faculty in the same way as the updates, so the button shows how many studies the
  // check will look at, resting ones included.
  const QVariant studies =
      Value("select count(*) from STUDIUM where :FAK is null or SFAK = :FAK", { { "FAK", faculty } });
  BPracuj.SetCaption(OnListed("Z&kontrolovat", studies.toInt()));
  ON(BPracuj, Click);
}

void TFKontrXS::BPracujClick(TComponent*) {
  if (!CheckAcademicYear({ EAkRok, "Akademický rok", true })) return;
  QElapsedTimer took;
  took.start();
  try {
    // Lives only inside the try block, so it has been destroyed before either message appears.
    const Hourglass busy;
    MarkStudies({ .Year = EAkRok.Text(), .Semester = RGKdy.ItemIndex() + 1, .Substitute = RGCoKontr.ItemIndex() == 1 });
  } catch (const Error& error) {
    ShowMsg("Kontrola ukončena chybou:" + error.Text);
    return;
  }
  // The milliseconds are added to midnight to be printed as a time: 75000 ms give "0:01:15".
  ShowMsg("Kontrola úspěšně zpracována za " + QTime(0, 0).addMSecs(int(took.elapsed())).toString("h:mm:ss"));
}

}  // namespace

static const StudentCommands commands([](TFStudent& f) {
  f.MKontrola.OnClick = [](TComponent*) {
    TFKontrXS().ShowModal();
    // Called after the dialog closes in whatever way, naming both result columns because either
    // sort of dates may have been checked.
    RefreshIfListed({ "STERMOK", "SNTERMOK" });
  };
});

static const Picture picture("FKontrXS", [](const QString&) { return new TFKontrXS; });
