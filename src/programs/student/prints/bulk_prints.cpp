// Prints of the web application over the whole list: plans, evaluations and decrees of doctoral students, and results
// of examinations. Studies go there fifty at a time, and each batch comes back as one file.
#include <QFileInfo>

#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/checks/error_lines_window.h"
#include "domain/rules/dead_people.h"
#include "domain/rules/study_codes.h"
#include "programs/student/bulk/listed_studies.h"
#include "programs/student/dialogs/years_and_semesters_dialog.h"
#include "programs/student/doctoral/plan_print_dialogs.h"
#include "programs/student/doctoral/study_supervisors.h"
#include "programs/student/prints/print_menu.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_commands.h"
#include "programs/student/window/study_header_indicators.h"
#include "programs/student/window/study_tabs.h"
#include "shell/list_walk.h"
#include "shell/message_window.h"
#include "shell/progress_window.h"

namespace {

constexpr int kBatchSize = 50, kResultsPrint = 2;

// One bulk print. Each request carries Address followed by the parts that Study returned for the
// studies of that batch.
struct BatchedPrint {
  int Document = 0;
  QString ProposedFile = {}, Language = "CZE";
  QString Address = {};                                // what stands before the studies
  std::function<QString(Dataset& listed)> Study = {};  // its part of the address; empty = it is not printed
  bool OnlyPassed = false;
};

struct BatchedEnd {
  // Studies put into batches, whether or not their print succeeded.
  int Count = 0;
  bool Stopped = false;
  QString Name = {};
  QStringList Errors = {};  // the web application's: texts, or keys of studies separated by ";"
  bool Faultless() const { return !Stopped && Errors.isEmpty(); }
};

WalkEnd WalkListed(const QString& caption, const WalkStep& step) {
  Dataset& list = FStudent->QStudVyber;
  FStudent->ShowListTab();
  TFPokrok::The().StartAtOnce(caption);
  return WalkInProgressWindow(list, { .Key = "SIDENT", .InTransaction = false, .Name = KeyAndName }, step);
}

// Abort when the user chooses no file.
BatchedEnd PrintInBatches(const BatchedPrint& job) {
  const std::optional<QString> file =
      ChooseSaveFile({ .DefaultExt = "pdf", .Filter = kPdfFilter, .FileName = job.ProposedFile + ".pdf" });
  if (!file) throw Abort();
  BatchedEnd end{ .Name = QFileInfo(*file).completeBaseName() };
  QString batch;
  int number = 0;
  // Sends what has been collected. std::exchange empties the batch at the same moment, so the next
  // studies start a new one, and the number grows with each request: 120 studies make requests 1,
  // 2 and 3 with 50, 50 and 20 studies.
  const auto send = [&](const QString& failure) {
    WebPrint print{ .Record = FStudent->QStudVyber,
                    .Document = job.Document,
                    .Params = job.Address + std::exchange(batch, {}),
                    .Language = job.Language,
                    .Name = end.Name,
                    .ShowMessages = false,
                    .Errors = &end.Errors,
                    .Bulk = true,
                    .SaveFolder = QFileInfo(*file).path(),
                    .SequenceNo = ++number,
                    .OnlyPassed = job.OnlyPassed };
    // An Error doesn't leave send: it is shown to the user, and the callers decide by the returned
    // value whether to go on.
    try {
      return PrintDocumentViaWeb(print);
    } catch (const Error& error) {
      return !ShowMsg(failure + "\r\n" + error.Text);
    }
  };
  const WalkEnd walked = WalkListed("Hromadný tisk PDF", [&](Dataset& listed) {
    const QString part = job.Study(listed);
    // Studies without a part are not counted, so the batches fill up with those that are really
    // sent.
    if (part.isEmpty()) return;
    batch += part;
    // Sends after the 50th, 100th and further such study. A failed batch aborts the walk, and
    // later studies are not tried.
    if (++end.Count % kBatchSize == 0 && !send("Soubor se nepodařilo uložit.")) throw Abort();
  });
  // Faults of the walk join the errors of the web application, so a single one makes Faultless
  // false even when the walk reached its end.
  end.Errors += walked.Faults;
  end.Stopped = walked.Why != WalkEnd::Finished;
  // Sends the rest that didn't fill a batch. After exactly 100 studies the batch is empty and
  // nothing more goes out; after an interrupted walk the rest is dropped.
  if (!end.Stopped && !batch.isEmpty()) {
    const MainWindowLock lock;
    // The text depends on whether an earlier batch was sent: with 30 studies in all this is the
    // only file, not the closing one.
    end.Stopped = !send(number > 0 ? "Nepodařilo se uložit závěrečný soubor." : "Soubor se nepodařilo uložit.");
  }
  return end;
}

void ShowErrorProtocol(const BatchedEnd& end) {
  if (end.Errors.isEmpty()) return;
  QStringList lines{ "Tisk PDF: " + Quoted(end.Name) + " - u následujících studií nebylo možné vytvořit PDF:", "" };
  Dataset& list = FStudent->QStudVyber;
  // Errors may bring bare keys in any order, so the names are gathered beforehand in one pass over
  // the list.
  QHash<QString, QString> names;
  for (int row = 0; row < list.Count(); ++row) {
    const Dataset::RowScope scope(list, row);
    names[list["SIDENT"].Text()] = list["SPRIJMENI"].Text() + " " + list["SJMENO"].Text();
  }
  for (const QString& error : end.Errors) {
    // Works on a copy, so a text keeps its spaces. "1204; 1377;" gives the keys 1204 and 1377 and
    // a line for each. "Chyba 5" becomes "Chyba5", which is no number, and the original text is
    // shown as it came. A blank error gives no keys and no line.
    const QStringList keys = QString(error).remove(' ').split(';', Qt::SkipEmptyParts);
    if (!std::ranges::all_of(keys, [](const QString& key) { return key.toInt() > 0; })) {
      lines << error;
      continue;
    }
    // The key is padded to ten characters to align the names. A key that isn't in the list stands
    // alone.
    for (const QString& key : keys) lines << key.leftJustified(10) + names.value(key);
  }
  ShowErrorLines({ .Lines = lines, .Caption = "Tisk PDF - zjištěné chyby" });
}

void TellEnd(const BatchedEnd& end, const QString& withErrors = "Tisk do PDF dokončen, vyskytly se chyby.") {
  ShowMsg(end.Faultless() ? QString("Tisk do PDF (%1x) úspěšně dokončen.").arg(end.Count) : withErrors);
  ShowErrorProtocol(end);
}

// ---- doctoral students

QStringList YearsToPrint(int kind) {
  QStringList years;
  if (kind == kPlanPrint) {
    // Ten years in ascending order: with 2025 as the current year, back = 8 gives 2017 and back =
    // -1 gives 2026.
    for (int back = 8; back >= -1; --back) years << QString::number(StudyFacultyParams.pmAktSkr - back);
    return years;
  }
  const QString sql =
      "select distinct ROK from PHD_ROCNI where CISLORH is null and ROK is not null and SIDENT in (%1) order by ROK";
  for (Dataset& row : Rows(sql.arg(ListedStudiesSql()), {}, "Chyba při zjišťování akad. roků"))
    years << row["ROK"].Text();
  // Without a year the dialog would have nothing to offer, so the command is refused before it
  // opens.
  if (years.isEmpty()) RefuseCommand("Není co tisknout, vybraní studenti nemají žádné roční hodnocení");
  return years;
}

void PrintPlans(int kind) {
  const std::optional<QString> year = AskIspBulkPrintParams(kind, YearsToPrint(kind));
  if (!year) return;
  // A study of another kind, or one whose plan key is 0, gives an empty part and is passed over. A
  // negative key aborts the whole run. Key 77 of study 1204 gives "&sident[]=1204&planid[]=77".
  const auto withPlan = [](Dataset& listed) {
    const int plan = listed["SDRUH"].Text() == "D" ? GetDoctoralPlanId(listed["SIDENT"].Text()) : 0;
    if (plan < 0) throw Abort();
    return plan ? "&sident[]=" + listed["SIDENT"].Text() + "&planid[]=" + QString::number(plan) : QString();
  };
  TellEnd(PrintInBatches({ .Document = kind,
                           .ProposedFile = kind == kPlanPrint ? "plan ISP" : "rocni hodnoceni ISP",
                           .Address = "?skr=" + *year + "&fak=" + CurrentFaculty,
                           .Study = withPlan }));
}

// Nobody is appointed to a study that has ended, though its teachers stay listed.
bool HasOwnSupervisor(Dataset& listed) {
  // False passes the study over without a word, while LeftOut carries a reason. The order matters:
  // a trainee whose study has ended is passed over silently, because SFINANCE is tested before the
  // state.
  if (listed["SDRUH"].Text() != "D") return false;
  // The state is read from STUDIUM at the moment of printing, not taken from the list, which may
  // have been opened earlier.
  QueryRows study =
      Rows("select SSTAV, SFINANCE, SOIDENT from STUDIUM where SIDENT = :ID", { { "ID", listed["SIDENT"].AsInt() } });
  if (study["SFINANCE"].Text() == "11") return false;  // a visiting trainee has his at home
  if (IsEnded(study["SSTAV"].AsLetter())) throw LeftOut{ "už skončil studium" };
  if (IsDead(study["SOIDENT"].AsInt())) throw LeftOut{ kPersonDied };
  return true;
}

// A missing DOD or DDO is replaced by today and so doesn't limit the assignment on that side. One
// whose DDO is today still counts; one whose DDO was yesterday doesn't. Queries that use this
// condition must give ZAM2STUDIUM the alias s.
constexpr char kAssignedToday[] =  // a condition on ZAM2STUDIUM s
    "trunc(sysdate) between nvl(trunc(s.DOD), trunc(sysdate)) and nvl(s.DDO, trunc(sysdate))";

// The list grows, and the run is repeated for those who are new in it.
bool AskWhetherAgain(const QString& functions) {
  // Counts current assignments with a decree among the chosen functions, by the first letter of
  // TYP. A study with no state counts as running, since nvl turns null into '-'.
  const int appointed = CountListed(
      QString(
          "select count(*) from ZAM2STUDIUM s join STUDIUM t on t.SIDENT = s.SIDENT where s.SIDENT in (%1)"
          " and t.SDRUH = 'D' and nvl(t.SSTAV, '-') not in ('A', 'Z') and instr(:FUNCTIONS, substr(s.TYP, 1, 1)) > 0"
          " and ") +
          kAssignedToday + " and " + HasDecree(),
      { { "FUNCTIONS", functions } });
  // With nobody appointed yet the question is skipped and the answer is false, which changes
  // nothing for the run.
  return appointed > 0 && AskYesNo(QString("Počet školitelů a konzultantů, kteří už jmenovací dekret mají: %1\r\n"
                                           "Chcete ho vytvořit znovu i jim")
                                       .arg(appointed),
                                   true);
}

void PrintDecreesOfStudy(Dataset& listed, const IspDocument& chosen, bool again, QStringList& lines) {
  const QVariantMap key{ { "ID", listed["SIDENT"].AsInt() } };
  QueryRows study = Rows("select * from STUD where SIDENT = :ID", key);
  const QString sql = R"(
    select s.ID, s.TYP, z.JMENO, z.PRIJMENI
      from ZAM2STUDIUM s left join ZAM z on z.KOD = s.ZAMKOD
     where s.SIDENT = :ID and %1
     order by s.ID)";
  // Unless the decrees are to be made again, assignments that have one are left out here, so a
  // repeated run prints only the new ones.
  for (Dataset& assignment : Rows(sql.arg(kAssignedToday + (again ? QString() : " and not " + HasDecree())), key)) {
    // Function holds letters joined by '+'. With "S+K" an assignment of type "K2" or "k" is
    // printed and one of type "X1" is not.
    if (!chosen.Function.split('+').contains(assignment["TYP"].Text().left(1), Qt::CaseInsensitive)) continue;
    QStringList errors;
    WebPrint print{ .Record = study,
                    .Document = kDecreePrint,
                    .Params = "?typ=dekret&zsid=" + assignment["ID"].Text() + "&kdo_zdroj=referent&kdoid=%%%",
                    .Language = chosen.Language,
                    .ShowMessages = false,
                    .Errors = &errors,
                    .Bulk = true,
                    .Signing = chosen.Signing };
    // A failed decree adds a line and the errors of the web application, and the loop goes on to
    // the next assignment of the same study.
    if (PrintDocumentViaWeb(print)) continue;
    lines << KeyAndName(listed) + " - nepodařilo se vygenerovat dekrét pro " + assignment["JMENO"].Text() + " " +
                 assignment["PRIJMENI"].Text();
    lines += errors;
  }
}

void PrintDecreesSingly(const IspDocument& chosen) {
  QStringList lines;
  // Asked once before the walk, because the answer holds for all the studies.
  const bool again = AskWhetherAgain(chosen.Function);
  const WalkEnd end = WalkListed("Generování dekrétu", [&](Dataset& listed) {
    try {
      if (HasOwnSupervisor(listed)) PrintDecreesOfStudy(listed, chosen, again, lines);
    } catch (const Error& error) {
      // Unlike a print that merely fails, an Error ends the whole run; its text is noted first,
      // since Abort carries none.
      lines << KeyAndName(listed) + " - chyba generování, akce bude přerušena" << error.Text;
      throw Abort();
    }
  });
  lines += end.Faults;
  if (end.Why != WalkEnd::Finished) lines << "Akce byla přerušena.";
  // No lines means that nothing went wrong. RefuseCommand gives the message of success and ends
  // the command, so the report below is for runs that have something to tell.
  if (lines.isEmpty()) RefuseCommand("Akce generování dekrétu úspěšně dokončena.");
  ShowMsg("Generování dekrétu\r\n\r\n" + lines.join("\r\n"), { .Alignment = Align::Left, .AsMemo = true });
}

void PrintDecrees() {
  const std::optional<IspDocument> chosen = ChooseIspDocument({});
  if (!chosen) return;
  // Decrees go out one by one, since each assignment has its own; the other documents take whole
  // studies and can be batched.
  if (chosen->Kind == kDecreePrint) return PrintDecreesSingly(*chosen);
  const auto part = [](Dataset& listed) {
    return HasOwnSupervisor(listed) ? "&sident[]=" + listed["SIDENT"].Text() : QString();
  };
  const BatchedEnd end = PrintInBatches(
      { .Document = kAppointmentPrint,
        .ProposedFile = "jmenovani ISP_" + chosen->Language.toLower(),
        .Language = chosen->Language,
        .Address = "?fak=" + CurrentFaculty + "&funkce=" + chosen->Function + "&kdo_zdroj=referent&kdoid=",
        .Study = part });
  TellEnd(end, QString("Tisk do PDF %1, vyskytly se chyby.").arg(end.Stopped ? "přerušen" : "dokončen"));
}

void PrintDoctoralDocuments(int kind) {
  RequireStudy("Není co tisknout");
  RequireWebPrints();
  if (!AskYesNo("Opravdu chcete spustit hromadný tisk PDF\r\npro všechny vyfiltrované studenty", true)) return;
  // The kind stands for a menu command here. Plans and yearly evaluations share PrintPlans, and
  // whether the user wants appointments or decrees is only settled in the dialog of PrintDecrees.
  kind == kAppointmentPrint ? PrintDecrees() : PrintPlans(kind);
}

// ---- results

void PrintAllResults(TFStudent& f) {
  RequireStudy("Není co tisknout");
  RequireWebPrints();
  const QString question =
      "Opravdu chcete spustit hromadný tisk PDF Výsledky zkoušek pro všechny vyfiltrované studenty (%1)";
  if (!AskYesNo(question.arg(f.QStudVyber.Count()), true)) return;
  f.ShowListTab();
  const std::optional<YearsAndSemesters> years = AskYearsOfResults(ListedStudiesSql());
  if (!years) return;
  // The part is never empty, so every study that the walk reaches is counted and sent, whatever
  // its kind or state.
  const BatchedEnd end =
      PrintInBatches({ .Document = kResultsPrint,
                       .ProposedFile = "vysledky_hrom_" + years->Language.toLower(),
                       .Language = years->Language,
                       .Address = YearsInAddress(*years),
                       .Study = [](Dataset& listed) { return "&sident[]=" + listed["SIDENT"].Text(); },
                       .OnlyPassed = years->OnlyPassed });
  ShowMsg(end.Faultless() ? "Tisk do PDF úspěšně dokončen." : "Tisk do PDF dokončen, vyskytly se chyby.");
  ShowErrorProtocol(end);
}

}  // namespace

static const StudentCommands commands([](TFStudent& f) {
  f.MHromTiskISP.OnClick = [](TComponent*) { PrintDoctoralDocuments(kPlanPrint); };
  f.MHromTiskRH.OnClick = [](TComponent*) { PrintDoctoralDocuments(kEvaluationPrint); };
  f.MHromTiskJmenovani.OnClick = [](TComponent*) { PrintDoctoralDocuments(kAppointmentPrint); };
  f.MHromTiskPDFVyslZk.OnClick = [&f](TComponent*) { PrintAllResults(f); };
});
