/*
 * Asks for the values of a student call in a print dialog and returns them as LetterOptions. The
 * defaults are built in layers: the values remembered for the faculty and kind, the referent's
 * office texts, and at the university the stored call if one is printed again. One of three pages
 * then edits these options through references into them, and Read adds what has no field of its
 * own. Completed adjusts the result, for a preview as well as at the end, and Remember keeps the
 * call for the next dialog. The remembered values are static, so one dialog affects the defaults
 * of later ones.
 */
#include "domain/letters/options/enrolment_call_options.h"

#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/letters/calls/call_detail_dialog.h"
#include "domain/letters/calls/call_records.h"
#include "domain/letters/options/print_dialog_form.h"
#include "domain/services/records_service/service_gate.h"
#include "domain/validation/date_year_checks.h"
#include "shell/faculty_parameters.h"
#include "shell/icon_message_windows.h"
#include "shell/organisation_settings.h"

namespace {

// Outside the university the calls keep their values in a window of their own, and the pages do not ask for them.
struct OfCall : LetterPage {
  // When this is true the reference number is not typed: Number shows a label in place of the
  // edit, and Complete does not ask for it.
  const bool Numbered = IsSpslActiveStudent();
  StudentCall& Call = Options.Call;
  using LetterPage::LetterPage;

  // The pending text is only shown, never stored: Call.ReferenceNumber stays empty until a real
  // number is there.
  Item Number(TEdit& edit, const QString& pending) {
    edit.SetMaxLength(60);
    return Numbered ? Label(DefaultIfEmpty(Call.ReferenceNumber, pending)) : Keeps(edit, Call.ReferenceNumber);
  }
  TControl& Short(TEdit& edit, QString& value) {
    edit.SetMaxLength(60);
    return Keeps(edit, value);
  }
  // Outside the university the pages have no fields for these values, so they must not hold up the
  // dialog and count as complete.
  bool Complete(const QStringList& values) const {
    return !AtUniversity() || (Filled(values) && (Numbered || !Call.ReferenceNumber.isEmpty()));
  }
};

struct Comment : OfCall {
  UI(TEdit, edtAdresa, edtMistnost, edtUredniHodiny, edtAUredniHodiny, edtDnyVyjadreni, edtCJ, edtStavVyzvy)
  UI(TComboBox, cbbStavVyzvy)
  UI(TMemo, mmoDuvodVyzvy, mmoADuvodVyzvy)
  UI(TLabel, lblDuvodVyzvyCounter, lblADuvodVyzvyCounter)
  OfficeTexts Single = Options.Office;  // a bulk run names each student's own office
  using OfCall::OfCall;

  // Reason comes first, because the handler that the memo has after it is kept and called before
  // the counter is refreshed. Assigning OnChange without keeping it would cut that handler off.
  // The first count() shows the length of the text that is already there.
  Item Counted(TMemo& memo, TLabel& counter, QString& value) {
    memo.SetMaxLength(1333);
    Reason(memo, value, 2);
    const auto count = [&memo, &counter] { counter.SetText(QString("[%1/1333]").arg(memo.Text().size())); };
    count();
    memo.OnChange = [count, keep = memo.OnChange](TComponent* sender) {
      keep(sender);
      count();
    };
    return Row({ Fill(memo), counter });
  }
  Items Layout() override {
    OfficeTexts& office = Options.Office;
    edtAdresa.SetReadOnly(true);
    for (TEdit* edit : { &edtMistnost, &edtUredniHodiny, &edtAUredniHodiny }) edit->SetMaxLength(250);
    std::vector<Items> lines = {
      { Label("Adresa:"), Keeps(edtAdresa, office.Address), Label("Místnost:"), Keeps(edtMistnost, office.Room) },
      { Label("Úřední hodiny:"), Keeps(edtUredniHodiny, office.Hours.Czech) },
      { Label("Úřední hodiny (pro tisk v angličtině):"), Keeps(edtAUredniHodiny, office.Hours.English) }
    };
    if (!AtUniversity()) return { Lines(lines) };
    edtDnyVyjadreni.SetMaxLength(3);
    // The code of the state lives in this hidden edit, which SetUp ties to the visible picker. It
    // still has to be part of the layout.
    Keeps(edtStavVyzvy, Call.State).SetVisible(false);
    lines.push_back({ Label("Jednací číslo:"), Number(edtCJ, "bude generováno ESS") });
    lines.push_back(
        { Label("Dny k vyjádření:"), Keeps(edtDnyVyjadreni, Call.Days), Label("Stav výzvy:"), cbbStavVyzvy });
    lines.push_back({ Label("Důvod výzvy v CZ:"), Counted(mmoDuvodVyzvy, lblDuvodVyzvyCounter, Call.Reason) });
    lines.push_back({ Label("Důvod výzvy v EN:"), Counted(mmoADuvodVyzvy, lblADuvodVyzvyCounter, Call.ReasonEn) });
    return { Lines(lines), edtStavVyzvy };
  }
  void SetUp() override {
    if (AtUniversity())
      BindCodeList({ .Table = "STAVVYZVY", .CodeEdit = &edtStavVyzvy, .Picker = &cbbStavVyzvy, .Required = true });
  }
  void BulkChanged() override {
    // An enabled room field means that the page has shown the single texts until now, so they are
    // saved before being blanked. On the way back from bulk the field is still disabled, the blank
    // texts do not overwrite Single, and the saved ones return. SetEnabled must therefore stay
    // last.
    if (edtMistnost.Enabled()) Single = Options.Office;
    const OfficeTexts shown = Options.Bulk ? OfficeTexts() : Single;
    edtAdresa.SetText(shown.Address);
    edtMistnost.SetText(shown.Room);
    edtUredniHodiny.SetText(shown.Hours.Czech);
    edtAUredniHodiny.SetText(shown.Hours.English);
    SetEnabled({ edtAdresa, edtMistnost, edtUredniHodiny, edtAUredniHodiny }, !Options.Bulk);
  }
  bool Ready() const override { return Complete({ Call.Days, Call.Reason }); }
  // An empty code keeps the state that the call came with, which is "A" for a new one.
  void Read() override { Call.State = DefaultIfEmpty(edtStavVyzvy.Text(), Call.State); }
};

struct Enrolment : OfCall {
  UI(TEdit, edtAkRok, edtOpatreni, edtCJZ, edtDatumZapisu, edtUredniOD, edtUredniDO, edtMisto, edtMistoEN)
  using OfCall::OfCall;

  Items Layout() override {
    if (!AtUniversity()) return {};
    edtMisto.SetMaxLength(100);
    edtMistoEN.SetMaxLength(100);
    return { Lines(
        { { Label("Ak.rok harmonogramu:"), Short(edtAkRok, Call.Text), Label("Opatření děkana:"),
            Short(edtOpatreni, Call.Measure) },
          { Label("Jednací číslo:"), Number(edtCJZ, "bude generováno spisovou službou") },
          { Label("Datum náhradního termínu zápisu:"), Short(edtDatumZapisu, Call.EnrolmentDate) },
          { Label("Úřední hodiny studijního oddělení od:"), Short(edtUredniOD, Call.HoursFrom), Label("Do:"),
            Short(edtUredniDO, Call.HoursTo) },
          { Label("Místo konání náhradního zápisu v (6.p):"), Keeps(edtMisto, Call.Place) },
          { Label("Místo konání náhradního zápisu v anglicky (6.p):"), Keeps(edtMistoEN, Call.PlaceEn) } }) };
  }
  // The year and both places may stay empty; the measure, the date and the hours may not.
  bool Ready() const override { return Complete({ Call.Measure, Call.EnrolmentDate, Call.HoursFrom, Call.HoursTo }); }
};

// The term of re-enrolment is split into From and To for editing and joined again in Read. "od
// 1.9.2026 do 5.9.2026" gives 1.9.2026 and 5.9.2026, while "na 1.9.2026" has no " do " and leaves
// To empty.
struct Reenrolment : OfCall {
  UI(TEdit, edtDatumZapisuP, edtDatumZapisuPDo, edtCJP, edtUredniODP, edtUredniDOP, editTerminPOd, editTerminPDo)
  UI(TComboBox, cbbTypRozhVyzvyP)
  // The call keeps them as one text: "od 1.9.2026 do 5.9.2026", or "na 1.9.2026".
  QString From = Call.Note.section(" do ", 0, 0).remove("od ").remove("na "), To = Call.Note.section(" do ", 1);
  using OfCall::OfCall;

  Items Layout() override {
    if (!AtUniversity()) return {};
    cbbTypRozhVyzvyP.SetItems(InterruptionDecisions());
    // The comparison serves as the index: "1" selects the second decision, and any other text,
    // also an empty one, the first. Read writes the index back as text.
    cbbTypRozhVyzvyP.SetItemIndex(Call.Text == "1");
    return { Lines({ { Label("Datum náhradního termínu zápisu na SO od:"), Short(edtDatumZapisuP, Call.EnrolmentDate),
                       Label("Do:"), Short(edtDatumZapisuPDo, Call.ClosingDate) },
                     { Label("Jednací číslo:"), Number(edtCJP, "bude generováno spisovou službou") },
                     { Label("Úřední hodiny studijního oddělení od:"), Short(edtUredniODP, Call.HoursFrom), Label("Do:"),
                       Short(edtUredniDOP, Call.HoursTo) },
                     { Label("Typ rozhodnutí:"), cbbTypRozhVyzvyP },
                     { Label("Termín opětovného zápisu do studia od:"), Short(editTerminPOd, From), Label("Do:"),
                       Short(editTerminPDo, To) } }) };
  }
  // To and the closing date are not required, since leaving them empty means a single day.
  bool Ready() const override { return Complete({ From, Call.EnrolmentDate, Call.HoursFrom, Call.HoursTo }); }

  // Returns the text of the first fault found, or an empty string. Both dates are checked on their
  // own before they are compared with each other and with the substitute date.
  QString TermFault() {
    QStringList faults;
    const auto item = [&](TEdit& edit, const QString& end) {
      return CheckedItem{ edit, "\r\n" + Quoted("Termín opětovného zápisu do studia - " + end), end == "OD", true,
                          &faults };
    };
    CheckDateEdit(item(editTerminPOd, "OD"), { .After = Future::Allowed });
    CheckDateEdit(item(editTerminPDo, "DO"), { .After = Future::Allowed });
    if (!faults.isEmpty()) return faults.join("\r\n");
    // Equal dates are refused as well: a term of one day is entered by leaving To empty.
    if (!To.isEmpty() && DateOf(From) >= DateOf(To))
      return Quoted("Termín opětovného zápisu do studia od-do") + ": datum DO zadejte větší než datum OD";
    // The term must end before the substitute enrolment begins. With a substitute date of 6.9.2026
    // a term to 5.9.2026 passes, one to 6.9.2026 does not. Without To the single day is compared,
    // and the message then leaves out "DO".
    if (DateOf(DefaultIfEmpty(To, From)) < DateOf(Call.EnrolmentDate)) return {};
    return QString(
               "Nesprávně vyplněný termín opětovného zápisu %1(termín %1musí být menší než náhradní termín OD). "
               "Proveďte kontrolu.")
        .arg(To.isEmpty() ? "" : "DO ");
  }
  bool Check() override {
    if (!AtUniversity()) return true;
    // An empty closing date makes the first day also the last. The two may be equal here, unlike
    // the ends of the term, and TermFault runs only once these dates hold, as it compares with the
    // first of them.
    const QDate first = DateOf(Call.EnrolmentDate), last = DateOf(DefaultIfEmpty(Call.ClosingDate, Call.EnrolmentDate));
    const QString fault = first.isValid() && last.isValid() && first <= last
                              ? TermFault()
                              : "Nesprávně vyplněný termín náhradního zápisu. Proveďte kontrolu.";
    if (!fault.isEmpty()) ShowWarning(fault);
    return fault.isEmpty();
  }
  void Read() override {
    if (!AtUniversity()) return;
    Call.Note = !To.isEmpty() ? "od " + From + " do " + To : From.isEmpty() ? QString() : "na " + From;
    Call.Text = QString::number(cbbTypRozhVyzvyP.ItemIndex());
  }
};

}  // namespace

std::unique_ptr<LetterPage> CallPage(TfrmTiskVyzvy& form) { return MakePage<Comment>(form); }
std::unique_ptr<LetterPage> EnrolmentCallPage(TfrmTiskVyzvy& form) { return MakePage<Enrolment>(form); }
std::unique_ptr<LetterPage> ReenrolmentCallPage(TfrmTiskVyzvy& form) { return MakePage<Reenrolment>(form); }

// What was entered last for each kind of call, until the program ends. Whoever works for several faculties is not
// offered the place, the hours and the dean's measure of another one.
static std::map<QString, std::map<QString, StudentCall>> RememberedCallValues;  // by faculty, then kind
static OfferedCalls Offered;

// The hours of VYZVYZ and VYZVYP are shared: entering them for one offers them for the other,
// whose remaining values stay as they were. VYZVY leaves before that, so its call never changes
// the hours of the other two.
static void Remember(const StudentCall& call, const QString& faculty) {
  auto& ofFaculty = RememberedCallValues[faculty];
  ofFaculty[call.Kind] = call;
  if (call.Kind == "VYZVY") return;
  for (const char* kind : { "VYZVYZ", "VYZVYP" }) {
    ofFaculty[kind].HoursFrom = call.HoursFrom;
    ofFaculty[kind].HoursTo = call.HoursTo;
  }
}

// Starts from the remembered call, or from an empty one if there is none, and clears what belongs
// to one call alone, such as its number and PID. For VYZVYZ the text is taken afresh from the
// faculty's parameters each time, while a remembered measure wins over it.
static StudentCall NewCall(const EnrolmentCallDialog& dialog, const QString& faculty) {
  StudentCall call = RememberedCallValues[faculty][dialog.Code];
  call.Kind = dialog.Code;
  call.StudyKey = dialog.StudyId;
  call.State = "A";
  call.ReferenceNumber.clear();
  call.Pid.clear();
  if (dialog.Code != "VYZVYZ") return call;
  call.Text = QString::number(GetFacultyParams().pmAktSkr);
  call.Measure = DefaultIfEmpty(call.Measure, call.Text);
  call.Note = "0";
  return call;
}

// A stored call replaces the defaults as a whole, its number included. An empty Kind means that
// nothing was read, and then the defaults stay.
static void LoadCallRecord(const QString& id, StudentCall& call) {
  if (const StudentCall stored = ReadStudentCall(id); !stored.Kind.isEmpty()) call = stored;
}

static OfficeTexts LoadReferentPrintData(const QString& referent) {
  QueryRows row = Rows("select KONTAKTTISK, MISTOTISK, UREDKYTISK, AUREDKYTISK from REFERENT where KOD = :KOD",
                       { { "KOD", referent } });
  return { row["KONTAKTTISK"].Text(),
           row["MISTOTISK"].Text(),
           { row["UREDKYTISK"].Text(), row["AUREDKYTISK"].Text() } };
}

// Works on a copy, so a preview from the open dialog does not empty the office texts that the form
// still holds.
static LetterOptions Completed(LetterOptions options) {
  options.Responsible = CurrentUserName;
  if (options.Bulk) options.Office = {};
  if (options.Bulk && IsSpslActiveStudent()) options.Call.ReferenceNumber.clear();
  return options;
}

LetterOptions ShowEnrolmentCallDialog(const EnrolmentCallDialog& dialog) {
  // An empty id or "0" forces bulk. The default "-1" does neither that nor load a record, and an
  // id such as "17" loads call 17 at the university.
  const bool wholeList = dialog.CallId.isEmpty() || dialog.CallId == "0";
  const QString faculty = FacultyOfRecord(dialog.StudyId);
  LetterOptions defaults{ .Call = NewCall(dialog, faculty), .Office = LoadReferentPrintData(dialog.ReferentCode) };
  if (AtUniversity() && dialog.CallId.toInt() > 0) LoadCallRecord(dialog.CallId, defaults.Call);
  const QString referent = dialog.ReferentName.isEmpty() ? QString() : " - Referent : " + dialog.ReferentName;
  std::function<void(const LetterOptions&)> preview;
  // The dialog is captured by reference, which holds because the form lives only inside this
  // function. Without a callback the function stays empty.
  if (dialog.Preview) preview = [&dialog](const LetterOptions& options) { dialog.Preview(Completed(options)); };
  TfrmTiskVyzvy form({ .Kind = dialog.Code == "VYZVYZ"   ? LetterKind::EnrolmentCall
                               : dialog.Code == "VYZVYP" ? LetterKind::ReenrolmentCall
                                                         : LetterKind::Call,
                       .Code = dialog.Code,
                       .Caption = "Tisk výzvy " + dialog.Code + referent,
                       .Ident = dialog.StudyId,
                       .AllowPdf = dialog.Editable,
                       .ForceBulk = wholeList,
                       .Preview = preview },
                     defaults);
  form.Ask();
  const LetterOptions options = Completed(form.Options);
  // A call may have a day or a reason of its own.
  const bool exists = dialog.CallId.toInt() > 0, cancelled = options.Action == LetterAction::Cancelled;
  // After a cancel the values are kept only if no existing call was open, so that an old call's
  // data are not offered for a new one. Otherwise Offered decides, and it is not asked at all
  // after a cancel.
  if (cancelled ? !exists : Offered.Take(dialog.Code, exists, options.Bulk)) Remember(options.Call, faculty);
  return options;
}
