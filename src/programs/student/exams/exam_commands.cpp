// The buttons of the tab "Zkoušky" that show more about the current examination, edit it, or send and print something
// about it.
#include "common/sql/statements.h"
#include "domain/checks/catalogue_reader.h"
#include "domain/checks/check_settings.h"
#include "domain/checks/obligation_evaluation.h"
#include "domain/checks/requisites.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/mail/templated_mail.h"
#include "domain/filters/filter_slots.h"
#include "domain/letters/dispatcher/letters_dispatcher.h"
#include "domain/services/web_application/web_prints.h"
#include "domain/subjects/subject_names.h"
#include "programs/student/dialogs/subject_document_choice.h"
#include "programs/student/dialogs/timetable_signup_history.h"
#include "programs/student/exams/exam_history_windows.h"
#include "programs/student/exams/exam_marks.h"
#include "programs/student/exams/exam_query.h"
#include "programs/student/exams/exam_record_editor.h"
#include "programs/student/exams/exam_results_grid.h"
#include "programs/student/exams/exam_tab_rules.h"
#include "programs/student/exams/term_signups.h"
#include "programs/student/exams/web_enrolment_windows.h"
#include "programs/student/record/history_editor.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "programs/student/window/study_tabs.h"
#include "shell/icon_message_windows.h"
#include "shell/message_window.h"

// Reads the row on which the dataset stands at the moment of the call, so a loop over marks must
// move to the right row first.
static QString OfExam(const char* column) { return FStudent->QZkous[column].Text(); }
static QString OfStudy(const char* column) { return FStudent->QStudVyber[column].Text(); }
// Gives 0 when no study is current, since an empty key does not convert to a number; OnStudy
// relies on this.
static int Study() { return FStudent->CurrentKey().toInt(); }

// ---- fulfilled otherwise

static QStringList SubjectsFulfilledOtherwise(const ExamRecords& records) {
  // Looks at first parts that are not fulfilled themselves. A subject that also stands among the
  // fulfilled lines gets "*1", for instance after a second enrolment; one whose obligation those
  // lines meet with interchangeable subjects allowed gets "*2". The first test wins, so a subject
  // enters the list with one mark per record.
  ExamLines fulfilled = MakeExamLines(records, 'S');
  QSet<QString> passed;
  for (const ExamLine& line : fulfilled) passed << line.Subject;
  QStringList lines;
  for (const ExamRecord& record : records) {
    if (record.Part != 1 || record.Fulfilment == 'S') continue;
    const ObligationQuery query{
      .Code = record.Subject, .Year = ExamCheckSettings.ROK, .Study = Study(), .UseInterchangeable = true
    };
    if (passed.contains(record.Subject)) {
      lines << record.Subject + "*1";
    } else if (IsObligationMet(query, fulfilled)) {
      lines << record.Subject + "*2";
    }
  }
  return lines;
}

static void TSplnilPovClick() {
  // Emptied before the work starts, so an error leaves no marks from an earlier run.
  FulfilledOtherwiseList.clear();
  QString outcome = "Hotovo";
  try {
    const CatalogueReader catalogue;
    const ExamRecords records = LoadExamRecords(Study());
    if (records.empty()) outcome = "Student nemá žádné zkoušky";
    // The key of the study goes first and the marked subjects after it; when there is nothing to
    // mark, the list stays empty without the key.
    if (const QStringList lines = SubjectsFulfilledOtherwise(records); !lines.isEmpty())
      FulfilledOtherwiseList << FStudent->CurrentKey() << lines;
  } catch (const Error& error) {
    outcome = "Chyba při zjišťování splnění povinností: " + error.Text;
  }
  // Repainted after an error as well, so that old marks disappear from the grid.
  FStudent->GZkous.Repaint();
  ShowMsg(outcome);
}

// ---- documents and mails

static void bZkPDFSylabusClick() {
  constexpr int kSubjectDocuments = 8;
  TFStudent& f = *FStudent;
  if (!HasExams()) return ShowInformation("Není co tisknout");
  if (f.LBzkousky.Count() == 0) return Beep();
  RequireWebPrints();
  const std::optional<SubjectDocument> document = AskSubjectDocumentPrint(StudyFacultyParams.pmAktSkr);
  if (!document) return;
  QStringList subjects;
  for (const QString& mark : f.LBzkousky.Items()) {
    const SelectionLine marked = ReadSelectionLine(mark);
    // Moves the dataset to the marked examination, which OfExam reads on the next line. A mark
    // whose examination is no longer in the dataset is left out.
    if (!f.QZkous.Locate({ "ZPOVINN", "ZMARX" }, { marked.Subject, marked.Pair })) continue;
    const QString year = document->OfEnrolmentYear ? OfExam("ZSKR") : QString::number(StudyFacultyParams.pmAktSkr);
    subjects << "&kod[]=" + marked.Subject + ":" + year;
  }
  // Two marked parts of one subject give the same text, such as "&kod[]=X:2023" twice, and are
  // printed once. As the year is part of the text, enrolments in different years remain apart when
  // the year of enrolment was chosen.
  subjects.removeDuplicates();
  WebPrint print{ .Record = f.QStudVyber,
                  .Document = kSubjectDocuments,
                  .Params = subjects.join("") + "&type=" + document->Kind + "&fakulta=" + OfStudy("SFAK") +
                            (document->English ? "&jazyk=en" : "&jazyk=cs"),
                  .Language = document->English ? "ENG" : "CZE",
                  .Name = document->FileSuffix };
  PrintDocumentViaWeb(print);
}

static int CountFutureStateExamSignups() {
  // ZTSTCAS decides where it is filled in, otherwise ZTDATUM. The comparison is with the current
  // time and not just the day, so a term earlier today no longer counts.
  return Value(R"(
    select count(*) from ZKTRMST join ZKTERMIN on TERMIN = ZTID
     where STUDENT = :STUDY and ZTSTZPOV = :SUBJECT and ZTSKR = :SKR and nvl(ZTSTCAS, ZTDATUM) > sysdate)",
               { { "STUDY", Study() }, { "SUBJECT", OfExam("ZPOVINN") }, { "SKR", OfExam("ZSKR2") } },
               "Chyba při zjišťování přihlášení k budoucímu termínu SZ")
      .toInt();
}

static std::vector<MailTag> TagsOfFailedCheck() {
  // An empty, zero or unreadable ZSKR2 becomes 9999, so the names are never looked up for year 0.
  const int year = OfExam("ZSKR2").toInt() ? OfExam("ZSKR2").toInt() : 9999;
  std::vector<MailTag> tags{ { "<predmet>", OfExam("ZPOVINN") },
                             { "<pnazev>", GetSubjectColumn("PNAZEV", OfExam("ZPOVINN"), year) },
                             { "<panazev>", GetSubjectColumn("PANAZEV", OfExam("ZPOVINN"), year) } };
  // Each call adds two tags, for instance <fakulta> and <fakulta_en>. The head goes before both
  // names; only the field of study uses it, to show its code and a dash.
  const auto addNames = [&](const QString& tag, const QString& table, const QString& code, const QString& head) {
    tags.push_back({ "<" + tag + ">", head + GetCodeName(table, code) });
    tags.push_back({ "<" + tag + "_en>", head + GetCodeNameEn(table, code) });
  };
  addNames("fakulta", "FAK", OfStudy("SFAK"), {});
  addNames("druh", "DRUH", OfStudy("SDRUH"), {});
  addNames("fst", "FST", OfStudy("SFST"), {});
  addNames("obor", "OBOR", OfStudy("SOBOR"), OfStudy("SOBOR") + " - ");
  return tags;
}

static void bMailSZClick() {
  // Checked before the question, so the user is not asked about a mail that would not be sent.
  if (CountFutureStateExamSignups() == 0)
    return ShowWarning("E-mail nebude odeslán.\r\nStudent není přihlášen na budoucí termín SZ.");
  if (!AskYesNo("Má se studentovi odeslat e-mail\r\no neúspěšné kontrole před SZ", true)) return;
  // Stays false when SendMailNG throws inside Attempt, so the closing message then reports a
  // failure.
  bool sent = false;
  Attempt([&] {
    sent = SendMailNG({ .Application = "student",
                        .Template = "e_kontrola_sz",
                        .Faculty = CurrentFaculty,
                        .Tags = TagsOfFailedCheck(),
                        .Persons = { OfStudy("SOIDENT") },
                        .Studies = { OfExam("ZIDENT") } });
  });
  ShowMsg(sent ? "E-mail byl odeslán." : "Odeslání e-mailu se nezdařilo.");
}

static void btnPRSEClick() {
  const QVariantMap keys{ { "STUDY", Study() }, { "PERSON", OfStudy("SOIDENT").toInt() } };
  // A null STAV is replaced by X, because comparing null with 'S' would drop the row and a
  // document already sent would go unnoticed.
  const QString dispatched = R"(
    select count(*) from DORUCOVANI
     where SIDENT = :STUDY and TYPSOUBORU = 'PRSE' and DATUMODESLANI is not null and nvl(STAV, 'X') <> 'S'
       and STORNO = 'N')";
  // Searches by person and leaves out the current study, so a document made for this study does
  // not prevent making it again.
  const QString ofOtherStudy =
      "select count(*) from KVALIFIKACE where QOIDENT = :PERSON and QTYP = 'PRSE' and QSIDENT <> :STUDY";
  if (Value(dispatched, keys).toInt() > 0)
    return ShowWarning("Písemnost není možné znovu vygenerovat, již byla odeslána studentovi");
  if (Value(ofOtherStudy, keys).toInt() > 0)
    return ShowWarning("Písemnost není možné znovu vygenerovat, již byla vygenerována pro jiné studium");
  const QString question =
      "Splnil student všechny podmínky pro vydání osvědčení\r\na chcete vygenerovat osvedčení o přiznání kvalifikace\r\n\"Praktická sestra\" k předmětu %1 - %2";
  if (!AskYesNo(question.arg(OfExam("ZPOVINN"), OfExam("PREDMET")), true)) return;
  // The name is looked up for the year ZSKR of the enrolment, whereas the question above shows
  // PREDMET from the grid.
  HromadnePIS({ .Code = "PRSE",
                .Examination = { .Subject = OfExam("ZPOVINN"),
                                 .Name = GetSubjectName(OfExam("ZPOVINN"), {}, OfExam("ZSKR").toInt()),
                                 .Date = OfExam("CDATUM") } });
}

// ---- changing examinations

static void MZkEditClick() {
  if (!HasExams()) return ShowInformation("Student nemá žádné zkoušky");
  if (!RefusalOfOtherFaculty({}, OfExam("PFAKULTA")).isEmpty())
    return ShowWarning("Smíte opravovat jen zkoušky druhé fakulty studenta");
  // The pending edit of the grid has to be stored before the editor opens; if that fails, the
  // editor is not shown. The examinations are read again only when the editor returns true.
  if (PostPendingExamEdit() && EditExamRecord()) ReopenExams();
}

static void MZkVyplnovaniClick() {
  if (!PostPendingExamEdit()) return;
  ReopenExams();  // the grid begins with what is stored now
  if (!ShowExamResultsOfStudy()) return;
  // Read a second time to show what was entered in the window. The flag of changed examinations is
  // then dropped, as they have just been reloaded.
  ReopenExams();
  CurrentFilters[tbZKOUS].Zmeneno = false;
  // Reads and resets the flag in one step, so the history is rebuilt only if it was marked as
  // changed, and not once more for the same change.
  if (std::exchange(CurrentFilters[tbHIST].Zmeneno, false)) {
    BuildHistoryQuery();
    ShowStudyHistoryAt();
  }
}

// The study is tested at each click, not when the handler is set up. The parameter is a plain
// function pointer, so lambdas given to it cannot capture anything and reach the window through
// FStudent instead of f.
static Event OnStudy(void (*command)()) {
  return [command](TComponent*) { Study() ? command() : Beep(); };
}

// As OnStudy, but for commands that read fields of the current examination and therefore need at
// least one.
static Event OnExam(void (*command)()) {
  return [command](TComponent*) { HasExams() ? command() : Beep(); };
}

static const StudentCommands commands([](TFStudent& f) {
  f.bZapisWeb.OnClick = OnStudy([] { ShowWebEnrolledSubjects(Study()); });
  f.bZapisZkHist.OnClick = OnExam([] { ShowExamWriteHistory(FStudent->QZkous); });
  f.bRLHist.OnClick = OnExam([] { ShowRlSignupHistory(FStudent->QZkous); });
  f.bTerminZk.OnClick = OnExam([] { ShowExamTermSignups(FStudent->QZkous); });
  f.bTerminZkHist.OnClick = OnExam([] { ShowExamTermHistory(FStudent->QZkous, OfStudy("SSKR")); });
  f.bPov1.OnClick = OnExam([] { ShowWhereSubjectUsed(OfExam("ZPOVINN")); });
  f.TChybiANazev.OnClick = OnStudy([] { CheckEnglishNames(Study()); });
  f.TSplnilPov.OnClick = OnStudy(TSplnilPovClick);
  // Bound by study although it needs examinations: the command tests that itself and shows a
  // message where OnExam would only beep. The same holds for MZkEditClick.
  f.bZkPDFSylabus.OnClick = f.bZkPDFAkredit.OnClick = f.MZkPDFSylabus.OnClick = OnStudy(bZkPDFSylabusClick);
  f.bMailSZ.OnClick = OnExam(bMailSZClick);
  f.btnPRSE.OnClick = OnExam(btnPRSEClick);
  f.MZkEdit.OnClick = f.TZkEdit.OnClick = OnStudy(MZkEditClick);
  f.MZkVyplnovani.OnClick = f.TZkVyplnovani.OnClick = OnStudy(MZkVyplnovaniClick);
});
