// The commands that dispatch one type of document to all persons of the list: their questions and their report.
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/bulk/bulk_document_actions.h"
#include "domain/documents/bulk/document_list_walk.h"
#include "domain/documents/delivery/code_list_texts.h"
#include "domain/documents/dispatch/bulk_dispatch_one_person.h"
#include "domain/documents/dispatch/dispatch_conditions.h"
#include "domain/documents/dispatch/dispatch_type_rules.h"
#include "domain/documents/dispatch/dispatch_ways.h"
#include "domain/documents/output/external_generator.h"
#include "domain/rules/dead_people.h"
#include "domain/services/records_service/dispatch_types.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"

// This count still passes without a question: 20 missing files go on silently, 21 make
// AcceptsUploads ask.
static constexpr int kUploadsWithoutAsking = 20;

namespace {
// One object serves one click of the command. The questions run in a fixed order and leave their
// answers in run_, which the code for a single person then reads and fills with results for
// Report. A question that is refused ends the command before the walk through the list starts.
class BulkDispatch {
 public:
  BulkDispatch(const TMenuItem& item, Dataset& list, bool repeated);
  void Run();

 private:
  QString Action(const QString& repeated = "opakované ") const;
  bool ChooseType();
  QString Question() const;
  bool Confirm();
  QStringList ListedAmong(const QString& statement) const;
  bool AcceptsMissingPapers() const;
  bool AcceptsUploads();
  bool AskDate();
  void Report(const DocumentWalkEnd& end) const;

  Dataset& list_;
  const QString code_, caption_;
  const bool served_;  // the faculty of the current row uses the records service
  // Both are set by ChooseType and stay false when it is not called. The first changes the wording
  // of Question, the second lets Confirm skip its own question.
  bool nonstandard_ = false, askedAboutDefault_ = false;
  BulkDispatchRun run_;
};
}  // namespace

// run_ is initialised from code_, so code_ must stay declared before it. ActionWord is filled in
// the body because Action reads run_.Repeated, which has to be set by then.
BulkDispatch::BulkDispatch(const TMenuItem& item, Dataset& list, bool repeated)
    : list_(list),
      code_(item.Hint.toUpper()),
      caption_(item.Caption()),
      served_(IsSpslActive(FacultyOfRecord(CurrentListKey(list)), true)),
      run_{ .Codes = DocumentCodes(code_), .Repeated = repeated } {
  run_.ActionWord = Action();
}

// The caller passes the adjective in the grammatical case that its sentence needs. Without the
// records service the adjective is dropped and the word is plain "doručení", even for a
// repetition.
QString BulkDispatch::Action(const QString& repeated) const {
  return IsSpslActive() ? (run_.Repeated ? repeated : QString()) + "doručení/vypravení" : "doručení";
}

// Asks for the way and turns the choice into the type that the run will use. Returns false when
// the user cancels or when the resolved type is 0.
bool BulkDispatch::ChooseType() {
  QList<int> offered;
  // One type with forbidden ways is enough to withhold the automatic choice from the whole
  // command, since its documents go out under one common choice.
  if (std::ranges::none_of(run_.Codes, HasForbiddenWays)) offered << way::kAutomatic;
  for (const char* way : { "D", "K", "O", "P", "R", "S", "U", "V", "L", "C", "M", "Z", "KD", "PD", "RD", "CD", "ZD" }) {
    const int type = FindTypVypraveni(way);
    // With several codes a way is offered if it is free for all of them: one that is free for the
    // first code but not for the second is left out.
    if (std::ranges::all_of(run_.Codes, [&](const QString& code) { return IsWayFree(type, code); })) offered << type;
  }
  int type = ChooseWay(run_.Repeated ? "Zvolte typ opakovaného vypravení" : "Zvolte typ vypravení", offered);
  if (type == 0) {
    ShowMsg("Vypravení bylo přerušeno.");
    return false;
  }
  // For this decision the first entry on offer stands for the usual way. It becomes post or data
  // box if that is offered, and is not called nonstandard below.
  const bool ofAppeal = RunningProgram == 'O' && code_ == "ROZHOD" && type == offered.first();
  if (ofAppeal && offered.contains(way::kPostOrDataBox)) type = way::kPostOrDataBox;
  const ResolvedDispatch resolved = ResolveDispatchType(
      { .Current = type, .Row = list_, .DocType = code_, .Quiet = true, .Repeated = run_.Repeated });
  run_.Type = resolved.Type;
  askedAboutDefault_ = resolved.Changed;
  const bool forEmployee = IsForEmployee(code_);
  // Through the web application only the student would get it.
  if (forEmployee && type == way::kAutomatic && (run_.Type == way::kAutomatic || run_.Type == way::kWeb))
    run_.Type = way::kMail;
  const bool doctoralMail = run_.Type == way::kMail && forEmployee;
  // An automatic type, a type changed by ResolveDispatchType, the usual way of an appeal and mail
  // for an employee document are not the user's unusual choice, so Question must not warn about
  // them.
  nonstandard_ = run_.Type != way::kAutomatic && !resolved.Changed && !ofAppeal && !doctoralMail;
  return run_.Type != 0;
}

// Builds one of three texts: for conversion, where work remains to be done in the records system,
// for another nonstandard way, and for the usual case. Conversion is tested first because it may
// be nonstandard as well and needs the longer instructions.
QString BulkDispatch::Question() const {
  static const QMap<QString, QString> labels{ { "POZV", "pozvánky" },
                                              { "POZVNT", "pozvánky - náhradní termín" },
                                              { "ROZH", "rozhodnutí" },
                                              { "POZVZAP", "pozvánky k zápisu" } };
  const QString label = run_.Codes.size() > 1 ? Quoted(caption_) : labels.value(code_, "písemnost " + code_);
  const QString warning =
      code_ == "ROZH" && WorksOnApplications() && !IsSpslActive()
          ? "\rAkce je nevratná a " + Action() +
                " bude provedeno jen u uchazečů,\rkteří mají kladnou odpověď a mají aktivované doručování přes Tevor."
          : "\rAkce je nevratná.";
  const QString action = Action("opakovaného "), stressed = "$HROMADNÉHO " + action.toUpper();
  const QString unusual = "Zvolili jste nestandardní způsob";
  if (BaseWay(run_.Type) == way::kConversion) {
    return unusual + (run_.Repeated ? "\r" + stressed + " DOKUMENTU$.\r" : " hromadného vypravení dokumentu. ") +
           "Pokud si skutečně přejete vypravit danou písemnost " + code_ + " " + WayPhrase(run_.Type) +
           ", musíte po potvrzení této volby a po vypravení přejít do ESSS VQ, kde písemnost elektronicky podepíšete a proces jejího vypravení dokončíte." +
           (run_.Repeated ? "\r" : "\r\r") +
           "V případě nejasností kontaktujte lokálního či hlavního správce ESSS VQ.\rSkutečně si přejete spustit akci?" +
           warning;
  }
  if (nonstandard_) {
    return unusual + (run_.Repeated ? "\r\r" + stressed + " DOKUMENTU$\r\r" : " hromadného " + action + " dokumentu ") +
           "pro " + label + ". Skutečně si přejete vypravit dané písemnosti " + WayPhrase(run_.Type) + " ?" + warning;
  }
  return "Skutečně si přejete spustit akci" +
         (run_.Repeated ? "\r\r" + stressed + "$\r\r" : " hromadného " + action + " ") + "pro " + label + " ?" +
         warning;
}

bool BulkDispatch::Confirm() {
  const bool legalForce = HasLegalForceDocument(code_);
  // A changed type counts as already confirmed. A document with legal force is still asked about,
  // because the same dialog brings the answer for InformReferent.
  if (askedAboutDefault_ && !legalForce) return true;
  const DispatchConfirmation answer = ConfirmDispatch(Question(), legalForce);
  run_.InformReferent = answer.InformReferent;
  return answer.Yes;
}

// Of the keys that the statement gives in its column IDENT, those that stand in the list.
QStringList BulkDispatch::ListedAmong(const QString& statement) const {
  const QStringList keys = ListFieldValues(list_, AgendaLetter() + QString("IDENT"));
  const QSet<QString> listed(keys.begin(), keys.end());
  QStringList found;
  for (Dataset& row : Rows(statement + (RunningProgram == 'O' ? " and REKTORATNI = 'A'" : "") + " order by 1",
                           { { "KIND", code_ } })) {
    if (listed.contains(row["IDENT"].Text())) found << row["IDENT"].Text();
  }
  return found;
}

// Asks just for an automatic dispatch of admission decisions to applicants. With other types the
// matter is left to the code for the single document, which refuses some ways and lets others
// pass.
bool BulkDispatch::AcceptsMissingPapers() const {
  if (!IsAdmissionDecision(code_) || run_.Type != way::kAutomatic || !IsSpslActiveApplicant(true)) return true;
  QStringList lines;
  for (const QString& application : ListedAmong(R"(
         select distinct d.UIDENT IDENT from DORUCOVANI d, PRIHLASKA a
          where a.UIDENT = d.UIDENT and nvl(a.UPRIJAT, 'N') <> 'A' and d.TYPSOUBORU = :KIND and d.KLADNEROZH = 'A'
            and d.DATUMODESLANI is null and d.STAV is null and d.STORNO = 'N' and d.CJ like 'VQ%/%/20%')"))
    lines << ReadAddressee(application).Line();
  return lines.isEmpty() ||
         AskWithMemo("Následující uchazeči nemají dodané podklady, přejete si pokračovat ve vypravení?\r\n\r\n" +
                     lines.join("\r\n"));
}

bool BulkDispatch::AcceptsUploads() {
  const int base = BaseWay(run_.Type);
  // An automatic choice may be the post, too, which must not get the former version of a letter.
  const bool leavesAtOnce = run_.Type == way::kAutomatic || IsPostalWay(base) || base == way::kConversion;
  // This is more than a condition for the question below: the code for one person reads it and
  // uploads the missing files before it dispatches. It therefore has to be set even when nothing
  // is asked.
  run_.UploadsMissing = !run_.Repeated && IsSpslActive() && leavesAtOnce;
  if (!run_.UploadsMissing) return true;
  // The commas around both values make whole codes match: TYPSOUBORU "ROZH" is not found in
  // ",ROZH2,", while ",ROZH2," is. Rows are counted, not people, so two waiting files of one
  // student count as two.
  const qsizetype missing = ListedAmong("select " + QString(AgendaLetter()) +
                                        "IDENT IDENT from DORUCOVANI"
                                        " where instr(',' || :KIND || ',', ',' || TYPSOUBORU || ',') > 0 and " +
                                        kAwaitsUpload)
                                .size();
  return missing <= kUploadsWithoutAsking ||
         AskWithButtons(
             { .Text =
                   "Pro dané studenty/uchazeče se vypravování časově protáhne z důvodu nutnosti doplnit do spisovky chybějící PDF soubory v počtu: " +
                   QString::number(missing) +
                   ". \r\nPřejete si pokračovat ve vypravení, nebo počkat na automatické doplnění PDF skriptem a zopakovat akci později?",
               .YesCaption = "Pokračovat",
               .NoCaption = "Počkat" });
}

bool BulkDispatch::AskDate() {
  // The original choice must be kept before Type is overwritten below, since the code for one
  // document still asks whether the run was automatic.
  run_.WasAutomatic = run_.Type == way::kAutomatic;
  // A run with ROZH2 that is automatic or posted becomes post with receipt with one common date.
  // An automatic run thus ends with WasAutomatic true and Type kPostWithReceipt.
  const bool afterAppeal = served_ && run_.Codes.contains("ROZH2") &&
                           (run_.WasAutomatic || run_.Type == way::kPost || run_.Type == way::kPostWithReceipt);
  if (!afterAppeal && run_.Type != way::kInPerson) return true;
  if (afterAppeal) run_.Type = way::kPostWithReceipt;
  run_.Date = AskDispatchTime(afterAppeal ? "Zadejte datum vypravení" : "Zadejte datum předání").value_or(QDateTime());
  // Closing the dialog leaves a null date, which cancels the command instead of dispatching with
  // the current time.
  return !run_.Date.isNull();
}

void BulkDispatch::Report(const DocumentWalkEnd& end) const {
  const QString word = run_.Repeated ? "opakované vypravení" : "vypravení";
  const qsizetype count = run_.Dispatched.size();
  QString text = "Akce " + word +
                 (end.Stopped ? " přerušena"
                              : QString(" dokončena. Celkem provedeno %1 %2")
                                    .arg(count)
                                    .arg(count > 4 ? Action("opakovaných ") : Action()));
  // The length before the lists are added is compared afterwards. If the text grew, it is shown as
  // a memo aligned to the left, otherwise as a short centred message.
  const qsizetype plain = text.size();
  const auto add = [&](const QString& title, const QStringList& lines) {
    if (!lines.isEmpty()) text += "\r\n\r\n" + title + "\r\n\r\n" + lines.join("\r\n");
  };
  // Faults of the walk itself and people without a document join the errors of the run here, so an
  // interrupted run still shows what happened up to that point.
  add("Nepovedlo se provést hromadné " + word + " pro následující studenty/uchazeče: ",
      run_.Errors + end.Faults + run_.WithoutDocument);
  for (const int type : run_.Posted.keys())
    add("Pro následující uchazeče došlo k " + Action() + "\r\n " + Quoted(GetTypVypraveni(type, DispatchForm::Text)) +
            ":",
        run_.Posted[type]);
  add("Pro následující uchazeče došlo k " + Action() + " do společné obálky:", run_.Enveloped);
  add("Pro nasldující studenty nedošlo k " + Action() +
          " kvůli neplatnosti rozhodnutí (nebyl proveden přepočet, nebo datum přepočtu je vyšší, než datum vygenerování rozhodnuti):",
      run_.Invalid);
  const bool lists = text.size() > plain;
  ShowMsg(text, { .Alignment = lists ? Align::Left : Align::Center, .AsMemo = lists });
}

void BulkDispatch::Run() {
  // The order matters. Confirm words its question by the chosen type, and the two checks after it
  // test for the automatic type, which AskDate may replace. AskDate must therefore stay last.
  if ((served_ && !ChooseType()) || !Confirm() || !AcceptsMissingPapers() || !AcceptsUploads() || !AskDate()) return;
  // Read once for the whole run, so that DispatchType can look a person up without a query of its
  // own.
  run_.Dead = DeadPeople();
  Report(WalkDocumentList(list_, { run_.Repeated ? "Hromadné opakované vypravení" : "Hromadné " + Action(), true },
                          [this](const Addressee& person) { DispatchDocumentsOf(person, run_); }));
}

static void DispatchToList(TComponent* sender, bool repeated) {
  const TMenuItem* item = ClickedDocumentItem(sender);
  if (!item) return;
  if (WebAppUrl.isEmpty()) {
    ShowMsg("V Parametrech není nadefinována cesta k webu Tevor, není možné podat žádost o doručení dokumentu.");
    return;
  }
  // The Hint of the menu item carries the document code, and without it there is nothing to select
  // rows by.
  if (item->Hint.isEmpty()) throw Error("Neznámý typ dokumentu");
  FollowFacultyParams();
  BulkDispatch(*item, *DocumentActionList, repeated).Run();
}

void TMenuActions::HromadneDoruceni(TComponent* sender) { DispatchToList(sender, false); }

void TMenuActions::OpakovaneHromadneDoruceni(TComponent* sender) { DispatchToList(sender, true); }
