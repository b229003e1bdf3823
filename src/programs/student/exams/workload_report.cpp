/*
 * Shows the live rows of VYTIZEN in a modal window and stores copies of them in an archive of two
 * tables: a head in VYTIZENARCH and its rows in VYTIZENA, tied together by VAID. Load fills the
 * grid through the filter and remembers the newest head of the current faculty. Archive relies on
 * that head when it replaces the last state, and calls Load again when it is done. The copy
 * ignores the filter: it takes the rows of the whole faculty, or of all faculties for a user who
 * isn't bound to one.
 */
#include "programs/student/exams/workload_report.h"

#include "common/program_kind.h"
#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/filters/filtered_list.h"
#include "domain/reports/report_chooser.h"
#include "platform/ui/pictures.h"
#include "programs/student/window/main_window.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"

// The statement is about the last semester that has run for forty days.
static QString SemesterOfStatement(const QString& year) {
  // An aggregate returns a row even when nothing matches, so a missing semester arrives as null
  // and the faculty's own setting takes its place. A semester that began 30 days ago is passed
  // over in favour of an earlier one of the same year.
  const QVariant semester = Value(R"(
    select max(SEM) from HAR where ENUM = 'AKADSEM' and SKR = :SKR and FAK = :FACULTY and OD < sysdate - 40)",
                                  { { "SKR", year }, { "FACULTY", CurrentFaculty } });
  return semester.isNull() ? QString::number(GetFacultyParams().pmAktSem) : semester.toString();
}

static void CopyWorkloadToArchive(const QVariant& archive) {
  // The condition is never true, so the query brings no rows, only the names of the columns that
  // VYTIZEN has in this installation. VYTIZENA must have them all under the same names.
  QueryRows shape = Rows("select * from VYTIZEN where 1 = 0");
  QString columns;
  for (const Field* field : shape.Fields()) columns += ", " + field->Name;
  const bool allFaculties = !WorksForOneFaculty();
  const QString sql = R"(
    insert into VYTIZENA (VZAID, VAID%1)
    select 0, :ARCHIVE%1 from VYTIZEN where :EVERYBODY = 1 or FAKULTA = :FACULTY)";
  // arg puts the list in both places of %1. With columns A and B the statement reads "(VZAID,
  // VAID, A, B) select 0, :ARCHIVE, A, B", so the order of columns in the two tables doesn't
  // matter.
  Change(sql.arg(columns),
         { { "ARCHIVE", archive }, { "EVERYBODY", int(allFaculties) }, { "FACULTY", CurrentFaculty } });
}

namespace {

// Members are initialised in the order of declaration: AktSem is worked out from AktSkr and must
// stay behind it.
struct TFVytiZen : TVanteroForm {
  UI(TOraQuery, QVytiZen)
  DataSource SVytiZen{ &QVytiZen };
  FilterLines Filter{ { { tbVYTIZEN } } };
  UI(TDBGrid, GVytiZen)
  UI(TLabel, LSkRSem, LLast)
  UI(TEdit, EPozn)
  UI(TButton, BTisk, BNovyArch, BOpravArch, BZmiz)
  const QString AktSkr = QString::number(GetFacultyParams().pmAktSkr), AktSem = SemesterOfStatement(AktSkr);
  // Key of the newest archive of the faculty, set by Load; Archive needs it to save again.
  QVariant AktVAId;
  QString LastSemester;  // year and semester of the last archive

  TFVytiZen();

 private:
  void Load();
  void NameColumns();
  void Archive(bool again);
};

TFVytiZen::TFVytiZen() : TVanteroForm("FVytiZen", "Příprava a tisk výkazu vytíženosti") {
  Body({ Filter.Layout(), Fill(GVytiZen), Row({ Label("Rok a semestr:"), LSkRSem(AktSkr + " - " + AktSem), Gap(24), Fill(LLast) }),
         Row({ Label("&Poznámka"), Fill(EPozn) }),
         Buttons({ BTisk("&Tisk výkazu"), BNovyArch("&Uložit výkaz"), BOpravArch("Zn&ovu uložit") }, { BZmiz("&Zmiz") }) },
       820, 520);
  LSkRSem.SetBold();
  LLast.SetAccelerator(false);
  QVytiZen.ReadOnly = true;
  // Must be set before the first Load, or the grid would open without the titles from the
  // catalogue.
  QVytiZen.AfterOpen = [this] { NameColumns(); };
  GVytiZen.SetDataSource(&SVytiZen);
  Filter.OnChange = [this] { Load(); };
  OnKeyDown = [this](TComponent*, KeyStroke& key) { Filter.TakeKey(key); };
  BTisk.OnClick = [this](TComponent*) {
    if (QVytiZen.Active() && !QVytiZen.Empty()) {
      PrintAgendaReports({ .Agenda = tbVYTIZEN });
    } else {
      ShowMsg("Není co tisknout ... ");
    }
  };
  BNovyArch.OnClick = BOpravArch.OnClick = [this](TComponent* sender) { Archive(sender == &BOpravArch); };
  Load();
}

// An installation may give the statement other columns; the field catalogue has their titles.
void TFVytiZen::NameColumns() {
  for (Dataset& item : Rows("select SQL, NAZEV from FF where TYP = 'P' and VSELE = 'VYTIZEN' and FUNKCE is null")) {
    // The catalogue may list columns that this query doesn't return; those are skipped.
    if (Field* field = QVytiZen.FindField(item["SQL"].Text())) field->Label = item["NAZEV"].Text();
  }
}

void TFVytiZen::Load() {
  Filter.Show();
  QueryRows last = Rows(R"(
    select VAID, VASKR, VASEM, VADT, VAPOZN
      from VYTIZENARCH
     where VAID = (select max(VAID) from VYTIZENARCH where VAFAKULTA = :FACULTY))",
                        { { "FACULTY", CurrentFaculty } });
  AktVAId = last["VAID"].Value();
  LastSemester = last["VASKR"].Text() + " - " + last["VASEM"].Text();
  // Without an archive the label stays blank and saving again is disabled below, so Archive(true)
  // can't start from a key that doesn't exist.
  LLast.SetText(
      last.Empty()
          ? QString()
          : QString("Poslední archiv: %1 (%2) %3").arg(LastSemester, last["VADT"].Text(), last["VAPOZN"].Text()));
  BOpravArch.SetEnabled(!last.Empty());
  QVytiZen.Close();
  // The condition "1 = 1" is there so that the filter's conditions can simply be appended.
  QVytiZen.SetSql("select * from VYTIZEN where 1 = 1" + AndListConditions(tbVYTIZEN) +
                  OrderOfList(tbVYTIZEN, "1, 2, 3"));
  ExecQuery(QVytiZen);
}

void TFVytiZen::Archive(bool again) {
  // Figures of a former semester cannot be made again.
  const QString now = AktSkr + " - " + AktSem, lost = LastSemester == now ? "" : " za " + LastSemester;
  // The semester is named only when the last archive is of another one: with "2024 - 1" archived
  // and "2024 - 2" current, the question says " za 2024 - 1".
  const QString question = again
                               ? "Opravdu chcete data posledního výkazu" + lost + " smazat a znovu uložit aktuální stav"
                               : QString("Opravdu chcete aktuální stav výkazu uložit jako novou položku archivu");
  if (!AskYesNo(question, true)) return;
  const QString failure = "Archivní výkaz se nepodařilo uložit";
  // The head, the deletion of old rows and the copy belong together; an error in any of them
  // leaves the method before Commit.
  DbTransaction together;
  Query head;
  // For a new archive the key 0 only opens a record set to insert into.
  head.SetSql("select * from VYTIZENARCH where VAID = :ID", { { "ID", again ? AktVAId : 0 } });
  RunQuery(head, failure);
  if (again && head.Empty()) throw Error(failure + "\r\nZáznam mezitím někdo smazal.");
  again ? head.Edit() : head.Insert();
  // Runs on every way out, and before head is destroyed because it is declared after it.
  const auto giveUp = qScopeGuard([&head] { head.Cancel(); });
  const QVariantMap values{
    { "VAFAKULTA", CurrentFaculty },      { "VASKR", AktSkr },       { "VASEM", AktSem },
    { "VAPOZN", EPozn.Text().trimmed() }, { "VAKDO", CurrentLogin }, { "VADT", GetServerDateTime() }
  };
  for (const auto& [column, value] : values.asKeyValueRange()) head[column].Set(value);
  try {
    head.Post();
  } catch (const Error& error) {
    throw Error(failure + "\r\n" + error.Text);
  }
  // Clears the old rows before a repeated save; otherwise the archive would hold both states. The
  // key is read from head only after Post.
  Change("delete from VYTIZENA where VAID = :ID", { { "ID", head["VAID"].Value() } }, failure);
  CopyWorkloadToArchive(head["VAID"].Value());
  together.Commit();
  if (!again) EPozn.SetText({});
  Load();
}

}  // namespace

void ShowWorkloadReport() { TFVytiZen().ShowModal(); }

static const StudentCommands commands([](TFStudent& f) {
  f.MVytiZen.OnClick = [](TComponent*) { ShowWorkloadReport(); };
});

static const Picture picture("FVytiZen", [](const QString&) { return new TFVytiZen; });
