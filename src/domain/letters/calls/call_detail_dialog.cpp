/*
 * Shows one modal form for the details of a call, used for a new call, a stored one, a bulk action
 * and the default values of an import. The constructor builds the layout, fills it from the given
 * detail and then connects the events. From then on each change that matters runs Follow, which
 * sets the page, the labels and the OK button anew. After OK, Answer builds a new detail from the
 * fields, and the caller's detail is replaced only then.
 */
#include "domain/letters/calls/call_detail_dialog.h"

#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/letters/calls/call_records.h"
#include "domain/services/records_service/service_gate.h"
#include "platform/ui/pictures.h"
#include "platform/ui/title_entry.h"
#include "shell/base_window.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"

// The position is used as the index in the list of kinds and as the index of the page, so the
// order must agree with the order of the sheets in pgc1.
QStringList CallKinds() { return { "VYZVY", "VYZVYZ", "VYZVYP" }; }

// A call stores the position, "0" or "1", and not the words. Changing the order would change the
// meaning of calls already stored.
QStringList InterruptionDecisions() {
  return { "Rozhodnutím o ukončení přerušení studia", "Rozhodnutím o přerušení studia" };
}

namespace {

constexpr int kLongestReason = 1333;

// Three constant flags, import_, isNew_ and numbered_, decide which fields are offered, while the
// chosen kind and the tick for a bulk action can change as the form is used. The fields of all
// three kinds exist all the time; only the page of the chosen kind is shown, and only its values
// get into the answer.
struct TFormDetailVyzvy : TVanteroForm {
  UI(TComboBox, cbbTypVyzvy, cbbStavVyzvy, cbbTypRozhVyzvyP)
  UI(TLabel, lblID, lblCJ, lblCJInfo, lblDuvod, lblADuvod)
  UI(TEdit, edtIDVyzvy, edtCJ, edtDnyVyjadreni, edtStavVyzvy)
  UI(TMemo, mmoDuvodVyzvy, mmoADuvodVyzvy)
  UI(TEdit, edtAkRok, edtOpatreni, edtDatumZapisu, edtUredniOD, edtUredniDO, edtMisto, edtMistoEN)
  UI(TEdit, edtDatumZapisuP, edtDatumZapisuPDo, edtUredniODP, edtUredniDOP, edtTerminP)
  UI(TPageControl, pgc1)
  UI(TTabSheet, tsvyzvaukonceni, tsvyzvazapis, tsvyzvapopreruseni)
  UI(TCheckBox, chkHromadne, chkGenerator, chkKontrolaGen)
  UI(TGroupBox, grpGeneratorCJ)
  UI(TEdit, edtPrefix, edtCislo, edtSufix)
  UI(TButton, btnBtnOK, btnBtnCancel)

  TFormDetailVyzvy(const CallDetail& given, bool import);
  CallDetail Answer() const;

 private:
  void Arrange();
  void ShowValues();
  void Follow();
  bool Complete() const;
  bool CheckDates();
  QString Kind() const { return CallKinds().value(cbbTypVyzvy.ItemIndex()); }
  // An import is a bulk action by itself; its check box is hidden and need not be ticked.
  bool Bulk() const { return import_ || chkHromadne.Checked(); }
  // A tick alone is not enough, since the box may keep it while it is hidden or disabled.
  bool Generates() const { return chkGenerator.Visible() && Bulk() && chkGenerator.Checked(); }

  const CallDetail given_;
  const bool import_;
  // Initialised from given_, so it must stay declared after it.
  const bool isNew_ = given_.Id.isEmpty();
  const bool numbered_ = IsSpslActiveStudent();
};

QString Typed(const TControl& field) { return field.Text().trimmed(); }

TFormDetailVyzvy::TFormDetailVyzvy(const CallDetail& given, bool import)
    : TVanteroForm("FormDetailVyzvy", "Detail výzvy"), given_(given), import_(import) {
  // The values are filled in before the events are connected, so that Follow does not run for each
  // field on a form that is only half filled. It is called once at the end instead.
  Arrange();
  ShowValues();
  // The hidden edtStavVyzvy holds the code of the state and the picker stands for it on the
  // screen. Answer reads the code from the edit.
  BindCodeList({ .Table = "STAVVYZVY", .CodeEdit = &edtStavVyzvy, .Picker = &cbbStavVyzvy, .Required = true });
  const Event follow = [this](TComponent*) { Follow(); };
  // The fields that can decide whether the form is complete, and the English reason for the sake
  // of its counter. A field newly required in Complete belongs here too, or the OK button would
  // not follow it.
  for (TControl* field : std::initializer_list<TControl*>{
           &cbbTypVyzvy, &edtCJ, &edtDnyVyjadreni, &mmoDuvodVyzvy, &mmoADuvodVyzvy, &edtOpatreni, &edtDatumZapisu,
           &edtUredniOD, &edtUredniDO, &edtDatumZapisuP, &edtUredniODP, &edtUredniDOP, &edtTerminP, &edtCislo })
    field->OnChange = follow;
  chkHromadne.OnClick = chkGenerator.OnClick = follow;
  // Only printable characters are refused, so that control keys such as Backspace still work.
  edtDnyVyjadreni.OnKeyPress = edtCislo.OnKeyPress = [](TComponent*, QChar& typed) {
    if (typed.isPrint() && !typed.isDigit()) typed = {};
  };
  // The form closes only when both checks pass. The order of dates is checked here and not while
  // typing, because its failure brings up a message.
  btnBtnOK.OnClick = [this](TComponent*) {
    if (Complete() && CheckDates()) ModalResult = mrOk;
  };
  Follow();
  // A reason that is already filled in is the likely thing to edit in a new call of this kind, so
  // the cursor starts there.
  if (isNew_ && Kind() == "VYZVY" && !mmoDuvodVyzvy.Text().isEmpty()) ActiveControl = &mmoDuvodVyzvy;
}

void TFormDetailVyzvy::Arrange() {
  const auto limit = [](int length, std::initializer_list<TEdit*> edits) {
    for (TEdit* edit : edits) edit->SetMaxLength(length);
  };
  // Three characters are just enough for the highest number of days that Complete accepts, 999.
  limit(3, { &edtDnyVyjadreni });
  limit(50, { &edtAkRok, &edtOpatreni, &edtUredniOD, &edtUredniDO, &edtUredniODP, &edtUredniDOP });
  limit(60, { &edtCJ, &edtDatumZapisu, &edtDatumZapisuP, &edtDatumZapisuPDo, &edtTerminP });
  limit(99, { &edtMisto, &edtMistoEN });
  // Both reasons get the same limit and a counter of their own, which Follow fills with text such
  // as "[25/1333]".
  const auto reason = [](const QString& caption, TMemo& memo, TLabel& counter) {
    memo.SetMaxLength(kLongestReason);
    SelectOnEntry(memo);
    memo.SetHeight(60);
    memo.SetFieldLabel(caption);
    return Col({ Row({ Label(caption), Spring, counter }), memo });
  };
  const auto span = [](TEdit& from, TEdit& to) { return Row({ Fill(from), Label("Do:"), Fill(to) }); };
  const Items comment = { Lines({ { Label("Dny k vyjádření:"), edtDnyVyjadreni, Label("Stav výzvy:"), cbbStavVyzvy } }),
                                  edtStavVyzvy, reason("Důvod výzvy", mmoDuvodVyzvy, lblDuvod),
                                  reason("Důvod výzvy pro tisk v angličtině", mmoADuvodVyzvy, lblADuvod) };
  const Item enrolment =
      Lines({
      { Label("Ak.rok harmonogramu:"), edtAkRok },
      { Label("Opatření děkana:"), edtOpatreni },
      { Label("Datum náhradního termínu zápisu:"), edtDatumZapisu },
      { Label("Úřední hodiny studijního oddělení od:"), span(edtUredniOD, edtUredniDO) },
      { Label("Místo konání náhradního zápisu v:"), edtMisto },
      { Label("Místo konání náhradního zápisu v (anglicky):"), edtMistoEN },
  });
  const Item again =
      Lines({
      { Label("Datum náhradního termínu zápisu na SO od:"), span(edtDatumZapisuP, edtDatumZapisuPDo) },
      { Label("Úřední hodiny studijního oddělení od:"), span(edtUredniODP, edtUredniDOP) },
      { Label("Termín opětovného zápisu do studia:"), edtTerminP },
      { Label("Typ rozhodnutí:"), cbbTypRozhVyzvyP },
  });
  const Items generator = {
    Row({ Label("Prefix:"), Fill(edtPrefix), Label("Číslo:"), edtCislo, Label("Sufix:"), Fill(edtSufix) }),
    chkKontrolaGen(
        "Provádět kontrolu a zamezit duplicitě čísla spisu/jednacího čísla (POZOR, může být časově náročnější)")
  };
  Body({ Lines({ { Label("Typ výzvy:"), cbbTypVyzvy }, { lblCJ("Jednací číslo:"), Row({ Fill(edtCJ), Fill(lblCJInfo) }) } }),
         Row({ lblID("ID Výzvy"), edtIDVyzvy, Spring }),
         In(pgc1, { In(tsvyzvaukonceni, comment), In(tsvyzvazapis, { enrolment, Spring }), In(tsvyzvapopreruseni, { again, Spring }) }),
         chkGenerator("Generovat číslo spisu/jednací číslo pro výzvu v případě, že není vyplněno"),
         In(grpGeneratorCJ("Generátor čísel"), generator), Spring,
         Buttons({ chkHromadne("Provést akci hromadně") }, { btnBtnOK("&OK"), btnBtnCancel("&Návrat") }) },
       720);
  // The page is chosen by the kind alone. With visible tabs a user could fill in a page whose
  // values Answer would then leave out.
  pgc1.SetTabsVisible(false);
  edtIDVyzvy.SetReadOnly(true);
  edtIDVyzvy.SetWidth(90);
  edtCislo.SetMaxLength(9);
  edtCJ.SetFieldLabel("Jednací číslo");
  edtStavVyzvy.SetVisible(false);
  lblCJInfo.SetAccelerator(false);
  chkHromadne.SetVisible(!import_);
  // Decided once for the life of the form. Generates asks for this visibility, so a stored call,
  // an import or a numbered_ form never generates numbers here.
  SetVisible({ chkGenerator, grpGeneratorCJ }, isNew_ && !import_ && !numbered_);
}

// The date and the hours of enrolment go to the pages of both later kinds, so that they are there
// whichever of the two is chosen. A state that is empty or "-" is shown as "A".
void TFormDetailVyzvy::ShowValues() {
  const StudentCall& call = given_.Call;
  for (const QString& kind : CallKinds()) cbbTypVyzvy.Add(kind + " - " + GetCodeName("TPISEMNOSTI", kind));
  // An unknown or empty kind is not found, which gives -1, and the first kind is taken instead.
  cbbTypVyzvy.SetItemIndex(std::max(0, int(CallKinds().indexOf(call.Kind.toUpper()))));
  // The kind of a stored call or of an import is fixed.
  cbbTypVyzvy.SetEnabled(isNew_ && !import_);
  const bool enrolment = Kind() == "VYZVYZ";
  cbbTypRozhVyzvyP.SetItems(InterruptionDecisions());
  // The comparison gives the index 0 or 1. In a call to enrol the same Text holds the academic
  // year, and a year such as 2025 would otherwise pick the second decision.
  cbbTypRozhVyzvyP.SetItemIndex(!enrolment && call.Text.toInt() > 0);
  // Note has two uses: Answer writes "-1", "0" or "1" into it for VYZVYZ and a date for VYZVYP.
  // Anything of at most two characters is therefore not shown as a date.
  const bool noteIsSection = call.Note.size() <= 2;  // left by a call to enrol
  const std::pair<TControl*, QString> values[] = {
    { &edtIDVyzvy, given_.Id },
    { &edtCJ, call.ReferenceNumber },
    { &edtStavVyzvy, DefaultIfEmpty(call.State == "-" ? QString() : call.State, "A") },
    { &edtDnyVyjadreni, call.Days },
    { &mmoDuvodVyzvy, call.Reason },
    { &mmoADuvodVyzvy, call.ReasonEn },
    { &edtAkRok, DefaultIfEmpty(enrolment ? call.Text : QString(), QString::number(GetFacultyParams().pmAktSkr)) },
    { &edtOpatreni, call.Measure },
    { &edtDatumZapisu, call.EnrolmentDate },
    { &edtUredniOD, call.HoursFrom },
    { &edtUredniDO, call.HoursTo },
    { &edtMisto, call.Place },
    { &edtMistoEN, call.PlaceEn },
    { &edtDatumZapisuP, call.EnrolmentDate },
    { &edtDatumZapisuPDo, call.ClosingDate },
    { &edtUredniODP, call.HoursFrom },
    { &edtUredniDOP, call.HoursTo },
    { &edtTerminP, noteIsSection ? QString() : call.Note },
    { &edtPrefix, given_.Numbers.Prefix },
    { &edtCislo, given_.Numbers.Number },
    { &edtSufix, given_.Numbers.Suffix },
  };
  for (const auto& [field, value] : values) field->SetText(value);
}

// Derives the whole state of the form from the present values and keeps nothing between calls, so
// it can be run at any time and as often as needed.
void TFormDetailVyzvy::Follow() {
  pgc1.SetPageIndex(cbbTypVyzvy.ItemIndex());
  lblID.SetText(!Bulk() ? "ID Výzvy" : isNew_ ? "Hromadné založení výzev se shodnými údaji" : "Hromadná oprava výzev");
  // In these cases one typed number could not serve all the calls, so the field gives way to a
  // notice. With numbered_ the field is hidden as well, but the notice shows the number already
  // assigned or says that it will be generated.
  const bool fromData = import_ || (Bulk() && !numbered_);
  const QString assigned = isNew_ ? QString() : given_.Call.ReferenceNumber;
  edtIDVyzvy.SetVisible(!fromData);
  edtCJ.SetVisible(!fromData && !numbered_);
  // Just one of the two is shown, the field or the notice.
  lblCJInfo.SetVisible(!edtCJ.Visible());
  lblCJ.SetText(fromData ? "Číslo spisu:" : "Jednací číslo:");
  lblCJInfo.SetText(fromData ? "Bude načteno z dat" : DefaultIfEmpty(assigned, "bude generováno spisovou službou"));
  lblDuvod.SetText(QString("[%1/%2]").arg(mmoDuvodVyzvy.Text().size()).arg(kLongestReason));
  lblADuvod.SetText(QString("[%1/%2]").arg(mmoADuvodVyzvy.Text().size()).arg(kLongestReason));
  chkGenerator.SetEnabled(Bulk());
  SetEnabled({ grpGeneratorCJ, edtPrefix, edtCislo, edtSufix, chkKontrolaGen }, Generates());
  // Must come after the visibility of edtCJ has been set, because Complete requires a number only
  // where the field can be seen.
  btnBtnOK.SetEnabled(Complete());
}

// Gathers the fields that the kind and the mode require and looks for an empty one. Spaces alone
// count as empty, as Typed trims them. The optional end of the enrolment period, the place and the
// academic year are not asked for.
bool TFormDetailVyzvy::Complete() const {
  std::vector<const TControl*> needed;
  if (Kind() == "VYZVY") needed = { &edtDnyVyjadreni, &mmoDuvodVyzvy };
  if (Kind() == "VYZVYZ") needed = { &edtOpatreni, &edtDatumZapisu, &edtUredniOD, &edtUredniDO };
  if (Kind() == "VYZVYP") needed = { &edtTerminP, &edtDatumZapisuP, &edtUredniODP, &edtUredniDOP };
  if (edtCJ.Visible()) needed.push_back(&edtCJ);
  if (Generates()) needed.push_back(&edtCislo);
  return std::ranges::none_of(needed, [](const TControl* field) { return Typed(*field).isEmpty(); }) &&
         (Kind() != "VYZVY" || IsIntegerTextInRange(Typed(edtDnyVyjadreni), 0, 999));
}

// Only VYZVYP has dates that depend on each other. An empty end means a period of one day: from
// 10.9.2026 without an end, the last day is 10.9.2026 too.
bool TFormDetailVyzvy::CheckDates() {
  if (Kind() != "VYZVYP") return true;
  const QDate first = DateOf(Typed(edtDatumZapisuP)), term = DateOf(Typed(edtTerminP));
  const QDate last = Typed(edtDatumZapisuPDo).isEmpty() ? first : DateOf(Typed(edtDatumZapisuPDo));
  // The cursor goes to the beginning if that is no date, and otherwise to the end, which is then
  // either no date or earlier: a period from 10.9. to 5.9. leads to the end.
  if (!first.isValid() || !last.isValid() || last < first) {
    return !ShowMsgAndFocus(first.isValid() ? edtDatumZapisuPDo : edtDatumZapisuP,
                            "Nesprávně vyplněný termín náhradního zápisu. Proveďte kontrolu.");
  }
  // The term may fall on the first day of the period or before it; a later one is refused, as is a
  // text that is no date.
  if (term.isValid() && term <= first) return true;
  return !ShowMsgAndFocus(
      edtTerminP,
      "Nesprávně vyplněný termín opětovného zápisu (termín musí být menší než než náhradní termín od). Proveďte kontrolu.");
}

// Starts from a new call that takes over only the study key and the person, and fills in what
// belongs to the chosen kind. What was typed on another page before the kind was changed does not
// get into it.
CallDetail TFormDetailVyzvy::Answer() const {
  const StudentCall& before = given_.Call;
  StudentCall call{ .Kind = Kind(), .StudyKey = before.StudyKey, .Pid = before.Pid };
  // A typed number counts only while its field is visible. A stored call of a numbered_ form keeps
  // the number it has; in all other cases it is left empty.
  call.ReferenceNumber = edtCJ.Visible() ? Typed(edtCJ) : numbered_ && !isNew_ ? before.ReferenceNumber : QString();
  if (call.Kind == "VYZVY") {
    call.State = edtStavVyzvy.Text();
    call.Days = Typed(edtDnyVyjadreni);
    call.Reason = mmoDuvodVyzvy.Text();
    call.ReasonEn = mmoADuvodVyzvy.Text();
  } else {
    const bool again = call.Kind == "VYZVYP";
    // Comes before the lines below, so that the state of an import and the typed values have the
    // last word over what it writes.
    SetStandardReason(call);
    if (import_) call.State = "-";
    call.EnrolmentDate = Typed(again ? edtDatumZapisuP : edtDatumZapisu);
    call.HoursFrom = Typed(again ? edtUredniODP : edtUredniOD);
    call.HoursTo = Typed(again ? edtUredniDOP : edtUredniDO);
    if (again) {
      call.ClosingDate = Typed(edtDatumZapisuPDo);
      // The index is stored as text, "0" or "1", just as ShowValues reads it back.
      call.Text = QString::number(cbbTypRozhVyzvyP.ItemIndex());
      call.Note = Typed(edtTerminP);
    } else {
      call.Text = Typed(edtAkRok);
      call.Measure = Typed(edtOpatreni);
      call.Place = Typed(edtMisto);
      call.PlaceEn = Typed(edtMistoEN);
      call.Note = import_ ? "-1" : before.Note == "1" ? "1" : "0";  // the kind of section, which nobody is asked for
    }
  }
  // Without generating, the number is emptied expressly, while the prefix and the suffix keep the
  // defaults of their type. Bulk is the tick itself and not Bulk(), so an import alone does not
  // set it.
  return { .Id = given_.Id,
           .Call = call,
           .Numbers = Generates() ? CallNumbers{ edtPrefix.Text(), edtCislo.Text(), edtSufix.Text() }
                                  : CallNumbers{ .Number = {} },
           .Bulk = chkHromadne.Checked(),
           .Generate = Generates(),
           .CheckDuplicates = Generates() && chkKontrolaGen.Checked() };
}

// When the form is left without OK, the caller's detail stays untouched.
bool Ask(CallDetail& detail, bool import) {
  TFormDetailVyzvy form(detail, import);
  if (form.ShowModal() != mrOk) return false;
  detail = form.Answer();
  return true;
}

}  // namespace

bool ShowCallDetail(CallDetail& detail) { return Ask(detail, false); }

// The detail has no ID, so the form treats it as a new call. Only the call itself is handed back;
// the settings for numbers and bulk actions are dropped.
bool AskImportCallDefaults(StudentCall& call) {
  CallDetail detail{ .Call = call };
  if (!Ask(detail, true)) return false;
  call = detail.Call;
  return true;
}

// The key of the picture is the kind of call.
static const Picture picture("FormDetailVyzvy", [](const QString& key) {
  // Without an ID and with import off, the form opens as a new call on the page of the given kind.
  return new TFormDetailVyzvy({ .Call = { .Kind = key, .ReferenceNumber = "UZ/1234/2026" } }, false);
});
