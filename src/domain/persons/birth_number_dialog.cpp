/*
 * Asks in one modal window for a field of study and a birth number, or a date of birth instead.
 * What it is given decides between three uses: a new record, the correction of a known person, and
 * the number of an intern's application. The chosen field fills the labels, decides whether a date
 * is offered and enables the number panel. OK checks the field, then the entries, then looks the
 * person up, and writes the results into Entry, the window's own copy. EnterBirthNumber passes
 * that copy to the caller when the window was closed with OK.
 */
#include "domain/persons/birth_number_dialog.h"

#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/statements.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/persons/accounts_and_used_values.h"
#include "domain/persons/birth_code_generator.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "domain/persons/person_host.h"
#include "domain/persons/person_payments_window.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/personal_data_checks.h"
#include "platform/one_of.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

namespace {

struct TFRC : TVanteroForm {
  UI(TGroupBox, pFid)
  UI(TEdit, eFidKod, LFidNazev)
  UI(TBitBtn, btFidObor)
  UI(TLabel, LDruh2, LFst2, LFak2, LeObor)
  UI(TPanel, PanelRC)
  UI(TLabel, LRC, LDatNar, LObcId, LtextRC)
  UI(TEdit, eRC, eDatNar, eObcId)
  UI(TCheckBox, chbObcanstvi, chbMalaPismena)
  UI(TButton, TPlatby, BOK, BCancel)

  BirthNumberEntry Entry;
  explicit TFRC(const BirthNumberEntry& entry);

 private:
  void SetUpNumber();
  void ShowWhatToEnter();
  Where OfferedFields() const;
  QString TypedField() const;
  void btFidOborClick(TComponent*);
  void eFidKodChange(TComponent*);
  void eRCExit(TComponent*);
  bool LoadInternApplication(const QString& number);
  bool CheckField();
  bool CheckEntered();
  bool LookUpNumber();
  bool CheckCorrectedNumber(const QString& sex);
  bool CheckSlovakId(const QString& sex);
  void BOKClick(TComponent*);

  // Members are initialised in the order of their declaration, so Entry has to stay above these,
  // and intern_ above byApplication_. They also keep the state at opening: SetUpNumber later
  // overwrites an intern's marker with kForeigner.
  const bool corrects_ = !Entry.PersonId.isEmpty(), intern_ = Entry.Person.CitizenshipMarker == kIntern;
  const bool byApplication_ = intern_ && PersonState.InternApplicationMode;
  const QString before_ = Entry.Person.BirthNumber.trimmed();
  QVariantMap application_;  // of the intern: its columns UFAK, UDRUH, UFST, UOBOR and URODC
  QString lookedUp_;         // its number
  // A member rather than a local variable, because CheckBirthNumber receives its address at each
  // attempt to confirm a corrected number.
  bool numberAccepted_ = false;
};

}  // namespace

TFRC::TFRC(const BirthNumberEntry& entry) : TVanteroForm("FRC", "Rodné číslo"), Entry(entry) {
  eFidKod.SetMaxLength(10);
  const Item field = In(pFid, { Lines({
                                  { Label("Obor studia"), Coded(eFidKod, LFidNazev, btFidObor) },
                                  { Label("Obor:"), Row({ LeObor }), Label("Fakulta:"), Row({ LFak2 }) },
                                  { Label("Druh:"), Row({ LDruh2 }), Label("Forma:"), Row({ LFst2 }) },
                              }) });
  const Item number =
      In(PanelRC, { Lines({
                                        { LRC(byApplication_ ? "Zadejte číslo přihlášky" : "Zadejte rodné číslo"), eRC,
                                          Spring },
                                        { LDatNar("nebo datum narození"), eDatNar, Spring },
                                        { LObcId("ID osoby v zemi občanství"), eObcId, Spring },
                                    }),
                                    chbObcanstvi("Je to občan ČR nebo cizinec s rodným číslem?"),
                                    chbMalaPismena("Zadat malá písmena v rodném kódu kvůli matrice SIMS"),
                                    LtextRC });
  // With an application the number comes first, since the field of study is derived from it.
  Body({ byApplication_ ? number : field, byApplication_ ? field : number,
         Buttons({ TPlatby("Přijaté platby") }, { BOK("&OK"), BCancel("&Návrat") }) },
       corrects_ ? 400 : 580);
  if (byApplication_) SetCaption("Číslo přihlášky");
  AsksAtEscape = false;
  pFid.SetVisible(!corrects_);
  LFidNazev.SetReadOnly(true);
  LFidNazev.SetTabStop(false);
  for (TControl* control : std::initializer_list<TControl*>{ &eFidKod, &btFidObor }) {
    control->SetHint(
        "Vybírá se z povolených záznamů v Parametrech oborů.\r\nSoučasně s oborem se dosadí i fakulta, druh a forma studia.");
  }
  TPlatby.SetHint("Zobrazení přijatých plateb osoby");
  TPlatby.SetVisible(IsFacultyView && Settings().PaymentsFaculties.Contains(CurrentFaculty));
  SetUpNumber();

  ON(btFidObor, Click);
  ON(eFidKod, Change);
  // Leaving the field replaces a typed short code by the numeric one. When the code has no single
  // match, the text stays as typed.
  eFidKod.OnExit = [this](TComponent*) {
    if (const QString code = TypedField(); !code.isEmpty()) eFidKod.SetText(code);
  };
  ON(eRC, Exit);
  ON(BOK, Click);
  eFidKod.OnKeyDown = [this](TComponent*, KeyStroke& key) {
    // Alt+Down opens the list. The exchange returns the old nonzero code, so the condition holds,
    // and leaves 0 behind so that the edit does not handle the key as well.
    if (key.Code == keyDown && key.Alt && std::exchange(key.Code, 0)) btFidObor.Click();
  };
  TPlatby.OnClick = [this](TComponent*) {
    if (!eRC.Text().isEmpty()) ShowPersonPayments({ .Key = eRC.Text(), .Faculty = CurrentFaculty });
  };
  eFidKod.SetText(Entry.FieldId);
  // Called directly too, so that the labels and the enabled state of PanelRC are right even if
  // setting the text changed nothing, as with an empty FieldId. OnShow relies on that state to
  // choose the focus.
  eFidKodChange(nullptr);
  OnShow = [this] { (PanelRC.Enabled() ? eRC : eFidKod).SetFocus(); };
}

void TFRC::ShowWhatToEnter() {
  LtextRC.SetText(chbObcanstvi.Checked() ? "Občanům SR narozeným po 1992 zadávejte rodný kód nebo v ČR přidělené RČ"
                                         : "Rodný kód cizince: RRMMDD (u žen měsíc + 50), " + InstallationCode.left(2) +
                                               ", písmeno a číslice");
}

void TFRC::SetUpNumber() {
  QString& marker = Entry.Person.CitizenshipMarker;
  for (TEdit* edit : { &eRC, &eDatNar, &eObcId }) {
    edit->SetMaxLength(10);
    edit->SetLetters(Letters::Upper);
  }
  SetVisible({ chbObcanstvi, LtextRC }, marker.isEmpty() && !corrects_);
  SetVisible({ LObcId, eObcId, LDatNar, eDatNar }, false);
  // The box starts ticked exactly when the question is shown. LookUpNumber uses the same
  // visibility to decide whether the box has a say.
  chbObcanstvi.SetChecked(chbObcanstvi.Visible());
  chbObcanstvi.OnClick = [this](TComponent*) { ShowWhatToEnter(); };
  ShowWhatToEnter();
  chbMalaPismena.SetVisible(corrects_ && marker != "203");
  chbMalaPismena.OnClick = [this](TComponent*) {
    eRC.SetLetters(chbMalaPismena.Checked() ? Letters::AsTyped : Letters::Upper);
  };
  // Ticked when the number already holds a lower-case letter, that is, when it differs from its
  // upper-case form. A number made of digits alone leaves the box unticked.
  chbMalaPismena.SetChecked(before_ != before_.toUpper());
  eRC.SetText(before_);

  eObcId.SetText(Entry.Person.ForeignId);
  // Comes last, as the visibility of the boxes above is decided by the marker the caller gave.
  if (intern_) marker = kForeigner;
}

// ---- the field of study

Where TFRC::OfferedFields() const {
  Where offered(WorksOnApplications() ? "UPLATI = 'T'" : "SPLATI = 'T'");
  // A loaded application narrows the offer to its faculty, kind and form. Its UOBOR is left out,
  // so another field within these three can still be chosen.
  if (!application_.isEmpty()) {
    const QVariantMap values{ { "FAK", application_["UFAK"] },
                              { "DRUH", application_["UDRUH"] },
                              { "FST", application_["UFST"] } };
    AddCondition(offered, { "FAKULTA = :FAK and DRUH = :DRUH and FST = :FST", values });
  }
  return offered;
}

// The code of a field of study, "BINF", stands for its only offer.
QString TFRC::TypedField() const {
  const QString code = eFidKod.Text().trimmed().toUpper();
  // A positive number is returned as typed, without asking whether it exists; the callers check
  // that themselves.
  if (code.isEmpty() || code.toInt() > 0) return code;
  Where offered = OfferedFields();
  AddCondition(offered, { "OBOR = :TYPED", { { "TYPED", code } } });
  if (!WorksForAllFaculties()) AddCondition(offered, { "FAKULTA = :OWN", { { "OWN", CurrentFaculty } } });
  QueryRows found = Rows("select KOD from FDOP where " + offered.Sql(), offered.Values);
  // Typing "binf" looks for BINF among the offered fields. One row with KOD 1234 gives "1234"; no
  // row, or two, gives an empty text, which counts as no field chosen.
  return found.Count() == 1 ? found["KOD"].Text() : QString();
}

void TFRC::btFidOborClick(TComponent*) {
  CodeChoice choice{
    .Table = "FDOP", .Condition = OfferedFields(), .Required = true, .IgnoreFaculty = WorksForAllFaculties()
  };
  if (PickCodeIntoEdits(choice, { .CodeEdit = &eFidKod }) && PanelRC.Enabled()) eRC.SetFocus();
}

void TFRC::eFidKodChange(TComponent*) {
  const QString code = TypedField();
  const bool known = code.toInt() > 0 && CodeExists({ .Table = "FDOP", .Code = code });
  const auto of = [&](const char* column) { return known ? GetCodeListColumn("FDOP", code, column) : QString(); };
  const QString kind = of("DRUH").left(1);
  // An unknown code empties the kind, and CheckField takes an empty kind as no field chosen.
  Entry.Person.StudyKind = kind;
  LFidNazev.SetText(of("NAZEV"));
  LeObor.SetText(of("OBOR"));
  LFak2.SetText(GetCodeName("FAK", of("FAKULTA")));
  LDruh2.SetText(GetCodeName("DRUH", kind));
  LFst2.SetText(GetCodeName("FST", of("FST")));
  const bool byDate = AtUniversity() && IsOneOf(kind, "OUV") && !byApplication_;
  // The date is emptied whenever its field appears or disappears. Otherwise a hidden date could
  // remain, and BOKClick would go by it instead of looking up the number.
  if (byDate != eDatNar.Visible()) eDatNar.SetText({});
  SetVisible({ LDatNar, eDatNar }, byDate);
  PanelRC.SetEnabled(corrects_ || byApplication_ || known);
}

bool TFRC::CheckField() {
  if (corrects_) return true;
  const CodeQuestion chosen{ .Table = "FDOP",
                             .Code = TypedField(),
                             .Faculty = WorksForAllFaculties() ? QString() : CurrentFaculty,
                             .Condition = OfferedFields(),
                             .Required = true };
  return (!Entry.Person.StudyKind.isEmpty() && CodeExists(chosen)) || Refuse({ eFidKod }, "Vyberte obor studia");
}

// ---- an intern's application

bool TFRC::LoadInternApplication(const QString& number) {
  // STUDY is null unless a study with the identifier USIDENT really exists, so a USIDENT without
  // its study does not count as transferred. A null :FACULTY switches the faculty condition off.
  const char query[] = R"(
    select URODC, UPLATNA, UFAK, UDRUH, UFST, UOBOR, (select SIDENT from STUDIUM where SIDENT = USIDENT) STUDY
      from WSTAZU
     where UIDENT = :ID and (:FACULTY is null or UFAK = :FACULTY))";
  const bool anyFaculty = Settings().AllFacultiesTransferInstallations.Contains(InstallationCode);
  // Text that is not a number is converted to 0 and searched for as such.
  QueryRows row = Rows(query, { { "ID", number.toLongLong() }, { "FACULTY", anyFaculty ? QString() : CurrentFaculty } },
                       "Chyba při zjišťování dat o stážistovi");
  // Emptied before the refusals, so that a refused number does not leave the former application
  // limiting the offered fields.
  application_.clear();
  if (row.Empty()) return Refuse({ eRC }, "Přihláška č. " + number + " nenalezena.");
  if (!row["UPLATNA"].AsFlag()) return Refuse({ eRC }, "Přihláška č. " + number + " nebyla ještě uzavřena.");
  if (const QString study = row["STUDY"].Text(); !study.isEmpty())
    return Refuse({ eRC }, "Přihláška č. " + number + " už je převedena (ID studia " + study + ").");
  for (const Field* field : row.Fields()) application_[field->Name] = field->Text();
  return true;
}

void TFRC::eRCExit(TComponent*) {
  // The text is remembered before the lookup, so leaving the field again with the same text does
  // nothing, even after a refusal. A field of study changed by hand thus survives until another
  // number is entered. BOKClick loads the application again itself, which repeats the refusal if
  // there is one.
  if (!byApplication_ || eRC.Text().isEmpty() || std::exchange(lookedUp_, eRC.Text()) == eRC.Text()) return;
  // The exception ends the whole event, also when BOKClick was the caller.
  if (!LoadInternApplication(eRC.Text().trimmed())) throw Abort();
  const char query[] =
      "select min(KOD) from FDOP where FAKULTA = :UFAK and DRUH = :UDRUH and FST = :UFST and OBOR = :UOBOR";
  // Several matching fields give the lowest code. With none the text becomes empty and CheckField
  // asks for a choice.
  eFidKod.SetText(Value(query, application_).toString());
}

// ---- the number

bool TFRC::CheckEntered() {
  const bool number = !TrimEntry(eRC).isEmpty(), date = !TrimEntry(eDatNar).isEmpty();
  if (!number && !date) {
    return Refuse({ eDatNar.Visible() ? eDatNar : eRC },
                  LRC.Text() + (eDatNar.Visible() ? " nebo datum narození" : ""));
  }
  // Without a date the number decides. A correction must differ from the number the window opened
  // with, which was trimmed just as the entry has been here.
  if (!date) return !corrects_ || eRC.Text() != before_ || Refuse({ eRC }, "Rodné číslo se nezměnilo, zadejte ho");
  // From here a date is present. If there is a number too, Yes empties the date and No empties the
  // number, so one of the two remains. BOKClick depends on this when it takes an empty date to
  // mean a lookup by number.
  const QString both =
      "Vyplnili jste \"rodné číslo\" i \"datum narození\".\r\nPro nalezení osoby či založení nové osoby bude přednostně využit údaj \"rodné číslo\".\r\nSouhlasíte";
  (number && AskYesNo(both, true) ? eDatNar : eRC).SetText({});
  return CheckDateEdit({ eDatNar, "Datum narození" }, { .After = Future::Refused });
}

// Slovaks born since 1993 keep their own birth number beside ours.
bool TFRC::CheckSlovakId(const QString& sex) {
  const QString number = eRC.Text();
  // Years are compared as text, which works for four digits. A number without a valid date gives
  // an empty year, which sorts before them all.
  if (AtUniversity() && BirthNumberToYear(number) > "1992") {
    SetVisible({ LObcId, eObcId }, true);
    const bool gotNumber = !IsRealBirthNumber(before_) && IsRealBirthNumber(number);
    return CheckForeignPersonId({ eObcId, "ID osoby v zemi obč.", gotNumber },
                                { "703", number, sex, Entry.PersonId.toInt() });
  }
  // The question is reached when an identifier is filled in and the correction moves the birth
  // year from 1993 or later to 1992 or earlier, say from 1995 to 1975. Yes empties the identifier,
  // No refuses the entry.
  if (eObcId.Text().isEmpty() || BirthNumberToYear(before_) < "1993" || BirthNumberToYear(number) > "1992") return true;
  const QString question =
      "Osoba má vyplněné \"ID osoby v zemi občanství\" (%1).\r\nToto číslo již nelze u nového RČ evidovat,\r\na proto bude smazáno.\r\n\r\nMám pokračovat";
  if (!Ask({ eRC }, question.arg(eObcId.Text()))) return false;
  eObcId.SetText({});
  return true;
}

bool TFRC::CheckCorrectedNumber(const QString& sex) {
  const QString& citizenship = Entry.Person.CitizenshipMarker;
  if (CheckUsedBirthNumbers && !IsValueUnused(eRC.Text(), UsedValue::BirthCode)) {
    LeadTo(eRC);
    return false;
  }
  const BirthNumberRules rules{ .Sex = sex, .DigitsOnly = citizenship == "203", .Accepted = &numberAccepted_ };
  if (!CheckBirthNumber({ eRC, "Rodné číslo", true }, rules)) return false;
  const QString question = "Zadáním nového RČ se mění pohlaví na \"%1\".\rOpravdu chcete změnit i pohlaví";
  if (sex != Entry.Person.Sex && !Ask({ eRC }, question.arg(sex == "2" ? "ŽENA" : "MUŽ"))) return false;
  if (citizenship == "703" && !CheckSlovakId(sex)) return false;
  // Written after all the checks. If it were set earlier, a refused attempt would pass for the
  // stored sex, and the next one would change it without asking.
  Entry.Person.Sex = sex;
  return true;
}

bool TFRC::LookUpNumber() {
  const QString number = eRC.Text();
  if (chbObcanstvi.Visible()) {
    // Nine or more characters that form no real birth number untick the citizen's box; a shorter
    // entry leaves it alone. The marker is then set anew from the box, so an earlier attempt has
    // no lasting effect.
    if (number.size() >= 9 && !IsRealBirthNumber(number)) chbObcanstvi.SetChecked(false);
    Entry.Person.CitizenshipMarker = chbObcanstvi.Checked() ? QString() : kForeigner;
  }
  QueryRows known =
      Rows("select OIDENT, OPOHL from OSOBA where ORODC = :NUMBER order by OIDENT", { { "NUMBER", number } });
  if (!known.Empty()) {
    if (corrects_) return Refuse({ eRC }, "Zadané rodné číslo už existuje");
    // The first row counts, and the rows are sorted by OIDENT. A number found here is accepted
    // without the checks of its form further down.
    Entry.PersonId = UsesPersonRegistry && known["OIDENT"].IsNull() ? "-1" : known["OIDENT"].Text();
    Entry.Person.Sex = known["OPOHL"].Text().left(1);
    return true;
  }
  const QString sex = SexOfBirthNumber(number);
  if (corrects_) return CheckCorrectedNumber(sex);
  // If the box is not shown, the number itself decides: 8501019991 has 999 in its seventh to ninth
  // place, so it is not held to digits only.
  const bool czech =
      chbObcanstvi.Visible() ? chbObcanstvi.Checked() : IsRealBirthNumber(number) && number.mid(6, 3) != "999";
  Entry.PersonId.clear();
  // An intern keeps the sex that came with the entry.
  if (!intern_) Entry.Person.Sex = sex;
  return CheckBirthNumber({ eRC, "Rodné číslo", true }, { .Sex = sex, .DigitsOnly = czech });
}

void TFRC::BOKClick(TComponent*) {
  // OK can be reached without leaving the number field, so the lookup is made up for here.
  if (byApplication_) eRCExit(nullptr);
  if (!CheckField() || !CheckEntered()) return;
  const QString typed = eRC.Text();
  if (byApplication_) {
    if (!LoadInternApplication(typed)) return;
    // LookUpNumber and its checks read eRC, so the birth number of the application stands there
    // for a while. The guard below puts the application number back on each way out, after the
    // results have been read.
    eRC.SetText(application_["URODC"].toString().trimmed());
  }
  const auto numberBack = qScopeGuard([&] {
    if (byApplication_) eRC.SetText(typed);
  });
  if (eDatNar.Text().isEmpty()) {
    if (!LookUpNumber()) return;
  } else {  // nothing of a number that was refused before counts
    Entry.PersonId.clear();
    Entry.Person.Sex.clear();
  }
  // Replaces the identifier that LookUpNumber may have found: for an application the caller
  // expects its number.
  if (byApplication_) Entry.PersonId = typed;
  Entry.Person.BirthNumber = eRC.Text();
  Entry.Person.BirthDate = EnteredDate(eDatNar).date();
  Entry.Person.ForeignId = eObcId.Text().trimmed();
  Entry.FieldId = TypedField();
  ModalResult = mrOk;
}

bool EnterBirthNumber(BirthNumberEntry& entry) {
  TFRC window(entry);
  if (window.ShowModal() != mrOk) return false;
  // The number was fixed by the application, so a different one is reported and the caller's entry
  // stays unchanged.
  if (entry.FromApplication && window.Entry.Person.BirthNumber != entry.Person.BirthNumber.trimmed()) {
    ShowMsg(
        "Akce načítání přihlášky bude přerušena.  V případě, že je nutná změna rodného čísla, vraťte záznam na podatelnu.");
    return false;
  }
  entry = window.Entry;
  return true;
}

static const Picture picture("FRC",
                             [](const QString& key) { return new TFRC({ .FieldId = key.isEmpty() ? "1" : key }); });
