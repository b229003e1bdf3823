// The protocols of the entrance examination and the control prints of written tests, for the current application or for
// the whole list; and the buttons of the tab "Zkoušky" that make and show the protocol of one term.
#include "common/sql/statements.h"
#include "common/text/conversions.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/exam_summary.h"
#include "domain/applicants/exam_terms.h"
#include "domain/documents/delivery/delivery_files.h"
#include "domain/documents/signing/signing_token.h"
#include "domain/letters/admission/exam_protocol_letter.h"
#include "domain/letters/admission/protocol_check.h"
#include "domain/letters/dispatcher/letters_dispatcher.h"
#include "domain/letters/engine/letter_output.h"
#include "domain/rules/admission_parameters.h"
#include "domain/rules/application_result.h"
#include "domain/rules/letter_texts.h"
#include "platform/house.h"
#include "programs/applicant/admission/decision_letter_storage.h"
#include "programs/applicant/admission/invitation_print_parameters.h"
#include "programs/applicant/admission/listed_applications.h"
#include "programs/applicant/tests/written_test.h"
#include "programs/applicant/tests/written_test_print.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/application_tabs.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/list_walk.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/progress_window.h"
#include "shell/rights.h"

// ---- what the form of the committee says of an application

static QString NameOfSupervisor(Dataset& application) {
  // An application without a supervisor costs no query, and its protocol gets an empty name.
  if (application["UUCIT"].IsNull()) return {};
  QueryRows teacher = Rows("select * from ZAM where KOD = :CODE", { { "CODE", application["UUCIT"].Value() } });
  // A code that ZAM does not hold also gives an empty name instead of an error, so the protocol
  // can still be made.
  return teacher.Empty() ? QString()
                         : FormatNameWithTitles(teacher["JMENO"].Text() + " " + teacher["PRIJMENI"].Text(),
                                                teacher["TITULPRED"].Text(), teacher["TITULZA"].Text());
}

// A distance note outranks a room: an application with both counts as Remotely, one with neither
// as Unset.
static ExamSitting SittingOf(Dataset& application, int term) {
  const TermColumns columns = GetTermColumns(term);
  return { application[columns.Committee].Text(), !application[columns.DistanceNote].IsNull() ? ExamSitting::Remotely
                                                  : !application[columns.Room].IsNull()       ? ExamSitting::InPerson
                                                                                              : ExamSitting::Unset };
}

// The second date wins wherever it is filled. The parameters of this very application must be
// loaded before the call, because the fallback to the first date depends on them.
static QString DateOfProtocol(Dataset& application) {
  const TAdmissionParams& field = AdmissionParams;
  if (!application["UPDAT2"].IsNull()) return DateToText(application["UPDAT2"].AsDay());
  // The first date serves only where the first part stands alone. With ByPoints set, ByOrder not
  // and Types[1] 'P', the protocol bears UPDAT1. With both set and none of K, O, P at that place
  // of UUREZ2, it stays undated until UPDAT2 is filled.
  const bool alone = IsOneOf(GetCharAt(application["UUREZ2"].Text(), 2), "KOP") ||
                     (field.ByPoints && !field.ByOrder && field.Types[1] == 'P') ||
                     (field.ByOrder && !field.ByPoints && field.Types[2] == 'P');
  return alone ? DateToText(application["UPDAT1"].AsDay()) : QString();
}

static ExamProtocol ProtocolOf(Dataset& application) {
  // This must come first: it fills the global AdmissionParams, to which field only refers, and
  // DateOfProtocol reads the same global.
  LoadParamsOfApplication(application);
  const TAdmissionParams& field = AdmissionParams;
  // When the limits do not hold for this application, both maxima stay empty, so no figure from
  // other limits gets onto the form.
  const bool ofHisYear = LimitsHoldFor(application);
  const auto maximum = [&](int part) { return ofHisYear ? QString::number(field.MaxPartPoints[part]) : QString(); };
  ExamProtocol protocol{ .Date = DateOfProtocol(application),
                         .WrittenMaximum = maximum(1),
                         .OralMaximum = maximum(2),
                         .OralType = field.Types[2].isNull() ? QString() : QString(field.Types[2]),
                         .TwoFields = field.TwoFields == "2",
                         .Supervisor = NameOfSupervisor(application) };
  // Sitting holds the latest part and FirstSitting is used only when there are two. With only
  // UPDAT1 filled, term 1 goes to Sitting; with both dates, term 1 goes to FirstSitting and term 2
  // to Sitting.
  const bool first = field.ByPoints && !application["UPDAT1"].IsNull(),
             second = field.ByOrder && !application["UPDAT2"].IsNull();
  if (first) (second ? protocol.FirstSitting : protocol.Sitting) = SittingOf(application, 1);
  if (second) protocol.Sitting = SittingOf(application, 2);
  // A procedure with one part has its points in a written or in an oral one.
  const QString points = application["UZK1"].DisplayText(), order = application["UZK2"].DisplayText();
  // With two parts the place alone decides: UZK1 is written and UZK2 oral, whatever Types says.
  if (field.ByPoints && field.ByOrder) {
    protocol.WrittenPoints = points;
    protocol.OralPoints = order;
  } else {
    // With one part its type decides the column. ByOrder alone with Types[2] 'P' puts UZK2 among
    // the written points; any other type puts it among the oral ones.
    const int part = field.ByPoints ? 1 : 2;
    (field.Types[part] == 'P' ? protocol.WrittenPoints : protocol.OralPoints) = part == 1 ? points : order;
  }
  return protocol;
}

// ---- a run

namespace {

// One run over one or many applications, for the printer or for PDF. Take is called once for each
// application and Finish once at the end. All printed pages go into a single job, opened with the
// first page that is really drawn, whereas each PDF is stored on its own by Store.
class ProtocolRun {
 public:
  ProtocolRun(const ProtocolPrintOptions& options, bool sheets) : options_(options), sheets_(sheets) {}
  void Take(Dataset& listed);
  bool Finish() const;  // false: a page has a gap or broke off, and the job is not sent to the printer
  int WithoutTest() const { return withoutTest_; }

 private:
  bool Prints() const { return options_.Letter.Action == LetterAction::Print; }
  bool English() const { return options_.Letter.English; }
  bool Draw(Dataset& application, const QString& referenceNumber);
  void Store(Dataset& application);
  void StartPage();
  void EndOnEvenPage() const;

  // Only a reference, so the caller's options must outlive the run.
  const ProtocolPrintOptions& options_;
  const bool sheets_;  // control prints of the tests; else protocols
  int withoutTest_ = 0;
  // printing_ says that the job has been begun, whole_ that the last page begun was also
  // completed. whole_ starts as true, so a run that drew nothing does not count as broken.
  bool printing_ = false, whole_ = true;
  // Kept here and not in Store, so that the same object is handed to the storage of each letter in
  // the run.
  LetterRunAnswers answers_;
};

}  // namespace

static bool HasWrittenTests(Dataset& application) {
  return SameCode(Settings().FacultyCodeE, application["UFAK"].Text());
}

static QString YearText(int year) { return QString("%1/%2").arg(year).arg(year + 1); }

// False: the application has no test number, and nothing was drawn.
bool ProtocolRun::Draw(Dataset& application, const QString& referenceNumber) {
  // Control prints skip this branch and need a test number at any faculty. Protocols need one only
  // where HasWrittenTests holds.
  if (!sheets_ && !HasWrittenTests(application)) {
    const ExamProtocol protocol = ProtocolOf(application);
    // For PDF no page is started here, since Store has already opened the document.
    if (Prints()) StartPage();
    PrintExamProtocol(
        { .Person = application, .Code = "PROT", .English = English(), .ReferenceNumber = referenceNumber }, protocol);
    return true;
  }
  const std::optional<PrintedTest> test = TestOfApplication(application);
  // This is tested before StartPage, so an applicant without a test number leaves no empty page in
  // the job and is only counted for the closing message.
  if (!test) {
    ++withoutTest_;
    return false;
  }
  if (Prints()) StartPage();
  if (sheets_) {
    PrintTestSheets(*test);
  } else {
    const TUdaje& signatory = options_.Signatory;
    PrintTestProtocol(application, *test,
                      { YearText(application["USKR"].AsInt()), options_.Date, signatory.Jmeno, signatory.Fce });
  }
  return true;
}

void ProtocolRun::StartPage() {
  // exchange returns the earlier value: the first call finds false and opens the printer job,
  // later calls find true and only add a page.
  if (std::exchange(printing_, true))
    NewLetterPage();
  else if (!CreateLetterPdf({ .Target = LetterTarget::Printer }))
    throw Abort();
  // From here until Take has checked the result the page counts as unfinished; an exception in
  // between leaves it so.
  whole_ = false;
}

void ProtocolRun::EndOnEvenPage() const {
  // Makes the next protocol begin on an odd page. One that ends on page 1 gets an empty page 2 and
  // the next starts on page 3; one that ends on page 2 adds nothing.
  if (options_.OddPages && PrintMetrics.CurrentPage % 2 == 1) NewLetterPage();
}

void ProtocolRun::Store(Dataset& application) {
  // Checked before the reference number is taken, so an application held elsewhere does not use
  // one up.
  if (IsApplicantFileElsewhere(application["USPIS"].Text())) throw LeftOut{ "přihláška je uzamčena pro úpravy" };
  LetterStorage storage({ application, options_.Letter, "PROT", options_.Signatory }, answers_);
  QString number;
  try {
    number = storage.TakeReferenceNumber();
  } catch (const NoReferenceNumber& refusal) {
    // The refusal concerns this application, so it is turned into LeftOut with its own text.
    throw LeftOut{ refusal.Text };
  }
  // Draw starts no page when the action is not Print, so the document must be open before it is
  // called.
  storage.Open(DocumentSlot::Main, English());
  Draw(application, number);
  const LetterEnd end = storage.Store({});
  // A letter that was declined is no error; only one neither saved nor declined is.
  if (!end.Saved && !end.Declined)
    throw Error("Nepovedlo se uložit protokol do spisovky pro uchazeče UIDENT = " + application["UIDENT"].Text());
  storage.HandOver();
  // Comes after HandOver, so the letter just stored is still handed over when the run is to stop.
  if (!end.GoOn) throw Abort();
}

void ProtocolRun::Take(Dataset& listed) {
  // The list gives only the key. The row is read again, because the list may be older than the
  // data.
  QueryRows application = ApplicationRow(listed["UIDENT"].Text());
  if (application.Empty()) throw LeftOut{ "přihlášku mezitím někdo smazal" };
  if (!Prints()) return Store(application);
  // The session counts failed reads, and drawing may go on past one. Comparing the count before
  // and after finds a page with a gap, and the throw leaves whole_ false, so Finish does not send
  // it.
  const int failures = MainSession().Failures();
  // Nothing was drawn, so whole_ keeps the state of the pages before it.
  if (!Draw(application, {})) return;
  if (MainSession().Failures() != failures) throw Error("nepodařilo se načíst všechny údaje");
  whole_ = true;
  if (!sheets_) EndOnEvenPage();
}

bool ProtocolRun::Finish() const {
  // The job is sent only here. Without a page there is nothing to send, yet the result is still
  // true.
  if (printing_ && whole_) FinishLetterOutput();
  return whole_;
}

// ---- the commands

static bool AsksForEnglish(TFUchazec& f) {
  // Both values come from the current row of the list, so in a run over the whole list that one
  // row decides whether the question is asked for all.
  const QString language = f.Listed("UVYJAZYK");
  return SameCode(Settings().TwoPartFaculty, CurrentFaculty) &&
         (f.Listed("UDRUH").startsWith('D') || (!language.isEmpty() && language != "CZE"));
}

// Waits for the start or for "Generovat PDF"; none = the user closed the window.
static std::optional<LetterAction> WaitForPrint(bool sheets) {
  TFPokrok& progress = TFPokrok::The();
  const bool offersPdf = !sheets && SameCode(Settings().TwoPartFaculty, CurrentFaculty);
  const auto put = [&progress](const QString& pdf, bool shown) {
    progress.btnPDF.SetCaption(pdf);
    progress.btnPDF.SetVisible(shown);
  };
  // The progress window is shared with other commands, so its PDF button is put back on every way
  // out, also when the user closes the window.
  const auto back = qScopeGuard([&] { put("P&DF", false); });
  if (offersPdf) put("Generovat P&DF", true);
  const QString button = offersPdf ? "Tisk &protokolu" : sheets ? "&Tisknout testy" : "&Tisknout protokoly";
  if (!progress.WaitForStart(sheets ? "Kontrolní tisk testů" : "Tisk protokolů", "Spusťte tisk", button)) return {};
  // Both buttons end the wait; this flag tells which of them was used.
  return progress.AGenerujPDF ? LetterAction::Pdf : LetterAction::Print;
}

static void PrintWholeList(TFUchazec& f, ProtocolRun& run, bool sheets, bool pdf) {
  TFPokrok::The().Step(QString("Čekejte prosím, ") + (pdf ? "generuji " : "tisknu ") +
                       (sheets ? "testy" : "protokoly") + " ...");
  const ListWalk walk{ .Key = "UIDENT", .InTransaction = false, .Name = NameOfListedApplicant };
  const WalkEnd end = WalkInProgressWindow(f.QUchaVyber, walk, [&](Dataset& listed) { run.Take(listed); });
  // Comes after the walk however it ended: an interrupted run whose last page is complete still
  // sends what it has.
  const bool printed = run.Finish();
  ShowWalkFaults(end);
  QString text = QString("Tisk ") + (sheets ? "testů" : "protokolů") +
                 (end.Why == WalkEnd::Finished ? " dokončen"
                  : printed                    ? " přerušen"
                                               : " zrušen, nevytisklo se nic");
  if (run.WithoutTest() > 0)
    text += QString(", protokol se nevytiskl u %1 uchazečů z důvodu neznámého čísla testu").arg(run.WithoutTest());
  ShowMsg(text);
}

static void PrintProtocols(TFUchazec& f, bool sheets, bool whole) {
  // The question appears only if AsksForEnglish holds; otherwise the text is Czech without asking.
  const bool english = AsksForEnglish(f) && AskYesNo("Chcete protokoly vytisknout v angličtině", true);
  // A single application is always printed; only the run over the whole list can choose PDF, in
  // WaitForPrint.
  std::optional<LetterAction> action = LetterAction::Print;
  if (whole) {
    f.ShowListTab();
    action = WaitForPrint(sheets);
  }
  if (!action) return;
  const bool pdf = *action == LetterAction::Pdf;
  // Set up before the questions about printing, so that cancelling them, or an exception during
  // the run, also closes the window and the output and stops the PIN thread.
  const auto end = qScopeGuard([] {
    TFPokrok::The().Close();
    CloseLetterOutput();
    StopAutoPinThread();
  });
  std::optional<ProtocolPrintOptions> options =
      AskPrintSignParams({ .Title = sheets ? (whole ? "Kontrolní tisk testů" : "Kontrolní tisk testu")
                                           : (whole ? "Protokoly" : "Protokol"),
                           .ToPdf = pdf,
                           .English = english,
                           .Signed = !sheets,
                           .OffersOddPages = !sheets });
  if (!options) return;
  options->Letter.Bulk = whole;
  ProtocolRun run(*options, sheets);
  if (whole) return PrintWholeList(f, run, sheets, pdf);
  // If this throws, Finish is not reached and the page is not sent.
  run.Take(f.QUchaVyber);
  run.Finish();
  if (run.WithoutTest() > 0) ShowMsg("Uchazeč nemá vyplněné číslo testu");
}

static void PrintKeys(const QString& marker) {
  const QString caption = "Kontrolní tisk správných odpovědí";
  TFPokrok& progress = TFPokrok::The();
  if (!progress.WaitForStart(caption, "Spusťte tisk", "&Tisknout odpovědi")) return;
  const auto end = qScopeGuard([&] {
    progress.Close();
    CloseLetterOutput();
  });
  progress.Step("Čekejte prosím, tisknu správné odpovědi ...");
  // Only the consent counts here; the chosen options are not used further.
  if (!AskPrintSignParams({ .Title = caption, .Signed = false })) return;
  if (!CreateLetterPdf({ .Target = LetterTarget::Printer })) return;
  int variant = 1;
  // Step is asked before each variant and can stop the loop. If there were four variants, a full
  // run would leave variant at 5 and a stop before the third at 3, which is how the closing
  // message tells the two apart.
  for (; variant <= kTestVariants && progress.Step(); ++variant) {
    if (variant > 1) NewLetterPage();
    // The variant becomes a single character, so this works only up to nine variants.
    PrintTestSheets(TestOfKey(KeyNumber(QString::number(GetFacultyParams().uchSkR), QChar('0' + variant), marker)));
  }
  RequireWholeLetter();
  FinishLetterOutput();
  ShowMsg(caption + (variant > kTestVariants ? " dokončen" : " přerušen"));
}

// ---- the protocol of a term

static void MakeTermProtocol(TFUchazec& f, int term) {
  if (!CheckProtocolPreconditions(f.QUchaVyber, term, false)) return;
  // RecordId carries the number of the term here, not the key of a record.
  HromadnePIS({ .Code = "PROT", .List = &f.QUchaVyber, .RecordId = QString::number(term) });
}

static void ShowTermProtocol(TFUchazec& f, int term) {
  // The column holds the ID of the stored file. NastavTiskZk shows the button only when that
  // column is filled.
  SaveDeliveryFile(DeliveryFileMode::View, { f.QUcha1[GetTermColumns(term).Protocol].AsInt() });
}

static void NastavTiskZk() {
  TFUchazec& f = *FUchazec;
  const bool there = f.HasRow() && f.QUcha1.Active() && !f.Editing();
  for (int term = 1; term <= kExamTerms; ++term) {
    const TermColumns columns = GetTermColumns(term);
    // A term can have a protocol once it has a committee or a date; both buttons also need the
    // right to write and a row not being edited.
    const bool takes = there && CurrentRights.MayWrite(tbNUCHA) &&
                       !(f.QUcha1[columns.Committee].IsNull() && f.QUcha1[columns.Date].IsNull());
    // Tested apart from there, so a stored protocol stays visible, though disabled, while the row
    // is being edited.
    const QString stored = f.QUcha1.Active() ? f.QUcha1[columns.Protocol].Text() : QString();
    f.btTiskZk[term].SetEnabled(takes && ApplicationIsOpen());
    f.btProt[term].SetVisible(!stored.isEmpty());
    f.btProt[term].SetEnabled(takes);
    f.btProt[term].SetHint(
        QString("Zobrazení existujícího protokolu o zkoušce pro %1. termín\r\n(ID %2)").arg(IntToRoman(term), stored));
  }
}

// Registers itself when the program starts. Changing the tab or loading a new list does not set
// the buttons anew; the other events do.
static const ApplicationFollower follower([](ApplicationEvent event) {
  if (event != ApplicationEvent::Tab && event != ApplicationEvent::NewList) NastavTiskZk();
});

static const ApplicantCommands commands([](TFUchazec& f) {
  // The flags are captured by value, because the handlers outlive this call.
  const auto printing = [](bool sheets, bool whole) {
    return WithApplication([=](TFUchazec& main) { PrintProtocols(main, sheets, whole); }, "Není co tisknout");
  };
  f.MTisk1Test.OnClick = printing(true, false);
  f.MTisk1Prot.OnClick = printing(false, false);
  f.MTiskTesty.OnClick = printing(true, true);
  f.MTiskProt.OnClick = printing(false, true);
  const std::pair<TMenuItem*, QString> keys[] = { { &f.MKontBcKOKLFRV, "8888" },
                                                  { &f.MKontBcPOKLFRV, "PPPP" },
                                                  { &f.MKontAngOKLFRV, "AAAA" },
                                                  { &f.MKontMgrOKLFRV, "XXXX" } };
  // The marker is copied into the handler, since the array ends with this function.
  for (const auto& [item, marker] : keys) item->OnClick = [marker](TComponent*) { PrintKeys(marker); };
  for (int term = 1; term <= kExamTerms; ++term) {
    f.btTiskZk[term].OnClick = Refreshing([term](TFUchazec& main) { MakeTermProtocol(main, term); });
    f.btProt[term].OnClick = WithApplication([term](TFUchazec& main) { ShowTermProtocol(main, term); });
  }
});
