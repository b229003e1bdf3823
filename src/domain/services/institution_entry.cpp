// The entry of a new institution: what the business register says of it, its address, its checks and its save.
#include <QRegularExpression>

#include "common/sql/row_merging.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/services/institution_window.h"
#include "domain/validation/checked_item.h"
#include "platform/one_of.h"
#include "shell/message_window.h"

// kSuggestions is how many addresses one search asks for. kLongestText limits both the name and
// the address. The message in CheckCode spells out the 10 of kLongestCode, so the two have to
// change together.
static constexpr int kSuggestions = 20, kLongestCode = 10, kLongestText = 200;

// Keeps the tables of addresses current. A part that the address does not have is left out.
static void UlozAdrMisto(const TARESAdresa& a) {
  const auto merge = [](const QString& what, const char* table, const std::pair<QString, QString>& key,
                        const QVariantMap& values) {
    // Each table is merged on its own. A failure is reported and the remaining tables still get
    // their turn, so it does not stop the entry of the institution.
    try {
      if (!key.second.isEmpty()) MergeRow(table, { key }, values);
    } catch (const Error& error) {
      ShowMsg("Nepodařilo se aktualizovat údaje o " + what + "\r\n" + error.Text);
    }
  };
  // The rows go from the town to its part to the address point, since each later one carries the
  // keys of those before it.
  QVariantMap town{ { "NAZEV", a.nazevObce }, { "PSC", a.psc } };
  if (!a.kodOkresu.isEmpty()) town["KROK"] = a.kodOkresu;  // the capital has none there, and keeps its own
  merge("obci [" + a.kodObce + "] " + a.nazevObce, "OBEC", { "KOD", a.kodObce }, town);
  merge("části obce [" + a.kodCastiObce + "] " + a.nazevCastiObce, "COBEC", { "KOD", a.kodCastiObce },
        { { "NAZEV", a.nazevCastiObce }, { "OBEC", a.kodObce } });
  // ATYPSO takes the type of the building and, where that is empty, the type of the house number.
  merge("adresním místu [" + a.kodAdresnihoMista + "] " + a.textovaAdresa, "ADRMISTO", { "AKOD", a.kodAdresnihoMista },
        { { "AOBEC", a.kodObce },
          { "ACOBEC", a.kodCastiObce },
          { "AULICE", a.kodUlice },
          { "ANAZEVULICE", a.nazevUlice },
          { "ATYPSO", DefaultIfEmpty(a.typStavebnihoObjektu, a.typCisloDomovni) },
          { "ACDOM", a.cisloDomovni },
          { "ACORI", a.cisloOrientacni },
          { "AZNAKCORI", a.cisloOrientacniPismeno },
          { "APSC", a.psc } });
}

// The texts are for a value that is unknown, of an institution of type E or I, and of another type.
static void ShowState(TLabel& label, const std::optional<QString>& type, const std::array<const char*, 3>& texts) {
  // The state picks both the text and the colour. Green is for a value not used yet, which is what
  // a new institution needs; red is for one taken by another type.
  const int state = !type ? 0 : IsOneOf(*type, "EI") ? 1 : 2;
  label.SetText(texts[state]);
  label.SetInk(std::array{ clGreen, clWindowText, clRed }[state]);
}

// Emptying a field raises its OnChange as well, so the register's panel and the remarks beside the
// IČO and the code follow.
void TFZadostInstituce::ClearEntryFields() {
  for (TEdit* edit : { &EIStat, &EIIco, &EIKod, &EINazev, &EIFakulta, &EIFakultaText, &EIAdresaText, &EIAdresa })
    edit->SetText({});
}

void TFZadostInstituce::StartEntry() {
  entering_ = true;
  ClearEntryFields();
  // The number from the request starts the lookup in the register through OnChange. Without a
  // request EZIco is empty, and so is this field.
  EIIco.SetText(WithoutBlanks(EZIco.Text()));
  panInstituce.SetVisible(true);
  ShowControlState();
  // EditInstitution calls this before the window is shown, when it is too early to fit the height
  // or move the focus.
  if (!Visible()) return;
  FitHeight();
  EIIco.SetFocus();
}

// Ends the entry whether it was saved or given up. The fields are emptied, so whatever is still
// needed from them has to be read before.
void TFZadostInstituce::EndEntry() {
  entering_ = false;
  ClearEntryFields();
  panInstituce.SetVisible(false);
  ShowControlState();
  FitHeight();
  EZNKod.SetFocus();
}

void TFZadostInstituce::CompanyNumberChanged() {
  const QString ico = EIIco.Text();
  if (ico != WithoutBlanks(ico)) {
    // The caret moves back by the blanks removed to its left: in "12 345" with the caret at 4, "12
    // 3" keeps three characters, so it goes to 3. SetText raises this event again with the cleaned
    // number, and that inner call does the lookup, which is why this one returns.
    const int caret = int(WithoutBlanks(ico.left(EIIco.Caret())).size());
    EIIco.SetText(WithoutBlanks(ico));
    return EIIco.SetCaret(caret);
  }
  // Asked again at each change of the number, so subject_ belongs to what the field holds now. It
  // is empty when the register gave no subject, and its users have to test that first.
  subject_ = register_.VratEkonomickySubjekt(ico);
  ofEntry_.Show(ico, subject_);
  cbJeVS.SetChecked(!Value("select 1 from VYSKOLA_EXE where ICO = :ICO", { { "ICO", ico } }).isNull());
  ShowState(
      lICOStav, TypeOfInstitution("ICO", ico),
      { "IČO není v číselníku.", "IČO odpovídá instituci typu E nebo I.", "IČO je použito pro jiný typ instituce." });
  // These two calls read subject_ and cbJeVS, so they come after both have been set.
  ShowControlState();
  DeriveCode();
}

void TFZadostInstituce::CodeChanged() {
  ShowState(lIKodStav, TypeOfInstitution("KOD", EIKod.Text().trimmed().toUpper()),
            { "Zkratka (kód) není v číselníku.", "Zkratka (kód) odpovídá instituci typu E nebo I.",
              "Zkratka (kód) je použita pro jiný typ instituce." });
}

// Abroad the user types the code, and this leaves it alone. At home it is 'Z' and the IČO, so
// 12345678 gives "Z12345678", or for a school 'S' and the code of the faculty.
void TFZadostInstituce::DeriveCode() {
  if (!AtHome()) return;
  const QString ico = EIIco.Text();
  if (!cbJeVS.Checked()) {
    EIFakulta.SetText({});
    EIFakultaText.SetText({});
    return EIKod.SetText(ico.isEmpty() ? QString() : 'Z' + ico);
  }
  QString school = EIFakulta.Text();
  if (school.isEmpty()) {
    // No faculty chosen means the school as a whole, taken as its lowest code with '0' in the
    // third place. A code of four characters gets another zero: "9900" becomes "99000" and the
    // result "S99000".
    school = Value("select min(KOD) from VYSKOLA_EXE where ICO = :ICO and substr(KOD, 3, 1) = '0'", { { "ICO", ico } })
                 .toString();
    if (school.size() == 4) school += '0';
  }
  EIKod.SetText('S' + school);
}

void TFZadostInstituce::ChooseFaculty() {
  // The offer is limited to the faculties listed under the entered IČO.
  if (!PickCodeIntoControls({ .Table = "VYSKOLA_EXE", .Condition = { "ICO = :ICO", { { "ICO", EIIco.Text() } } } },
                            { &EIFakulta, &EIFakultaText })) {
    return;
  }
  if (!EIFakulta.Text().isEmpty()) {
    EINazev.SetText(EIFakultaText.Text());
    // The code list gives the faculty's address as plain text, so the old point is dropped and the
    // text is looked up in the register.
    EIAdresa.SetText({});
    EIAdresaText.SetText(GetCodeListColumn("VYSKOLA_EXE", EIFakulta.Text(), "ADRESA"));
    const std::optional<TARESSeznamAdres> found = register_.VyhledejAdresu(EIAdresaText.Text(), 0, kSuggestions);
    // Taken without asking only when the match is unique. Otherwise the point stays empty and the
    // user has to pick an address.
    if (found && found->uspech && found->celkem == 1 && !found->AdresyList.empty()) TakeAddress(found->AdresyList[0]);
  }
  DeriveCode();
}

void TFZadostInstituce::SuggestAddresses() {
  // One search for each pause: the timer stays off until the user types again.
  tmAdresa.SetEnabled(false);
  const TARESSeznamAdres found =
      register_.VyhledejAdresu(EIAdresaText.Text(), 0, kSuggestions).value_or(TARESSeznamAdres());
  // The position in the visible list is also the index here, so the addresses come first and a
  // remark may only follow them.
  suggested_ = found.uspech ? found.AdresyList : std::vector<TARESAdresa>();
  QStringList lines;
  for (const TARESAdresa& address : suggested_) lines << '[' + address.kodAdresnihoMista + "] " + address.textovaAdresa;
  // At most one remark is added, and an error takes precedence over an empty result. With 57
  // matches and 20 of them listed, it says that there are 37 more.
  if (found.kodChyby != chkUspech) {
    lines << (found.subKod == schkPrilisMnohoVysledku ? "(příliš mnoho výsledků)" : "(chyba při ověřování adresy)");
  } else if (!found.uspech) {
    lines << "(adresa nenalezena)";
  } else if (found.celkem > lines.size()) {
    lines << QString("(a dalších %1)").arg(found.celkem - lines.size());
  }
  CIAdresaText.SetItems(lines);
  if (CIAdresaText.Visible()) return;
  CIAdresaText.SetVisible(true);
  FitHeight();
}

// The order matters: if the address field has the focus, SetText raises a change that empties
// EIAdresa and starts the timer. The point is therefore set after the text, and the timer is
// stopped last.
void TFZadostInstituce::TakeAddress(const TARESAdresa& address) {
  // The address tables are updated as soon as an address is taken, even if the institution is not
  // saved in the end.
  UlozAdrMisto(address);
  EIAdresaText.SetText(address.textovaAdresa);
  EIAdresa.SetText(address.kodAdresnihoMista);
  tmAdresa.SetEnabled(false);
}

void TFZadostInstituce::TakeSuggestion() {
  const int chosen = CIAdresaText.ItemIndex();
  if (chosen < 0 || chosen >= int(suggested_.size())) return;  // a remark in parentheses
  TakeAddress(suggested_[chosen]);
  // The focus moves before the list disappears, as hiding a focused control would send it
  // elsewhere.
  EIAdresaText.SetFocus();
  CIAdresaText.SetVisible(false);
}

void TFZadostInstituce::TakeFromRegister() {
  if (!subject_) return;
  EINazev.SetText(subject_->obchodniJmeno);
  // Setting the country raises OnChange, which locks the code field and derives the code from the
  // IČO.
  EIStat.SetText(kHomeCountry);
  TakeAddress(subject_->sidlo);
}

// Has to run before CheckNameAndAddress: when it passes for a home institution, subject_ is set,
// and that method uses it without a test of its own.
bool TFZadostInstituce::CheckCountryAndNumber() {
  const QString ico = EIIco.Text();
  if (EIStat.Text().isEmpty()) return Refuse({ EIStat }, "Stát musí být vyplněn");
  if (!CodeExists({ .Table = "ZEM", .Code = EIStat.Text() })) return Refuse({ EIStat }, "Kód státu není v číselníku");
  if (!AtHome()) return ico.isEmpty() || Refuse({ EIIco }, "IČO vyplňte pouze u českých institucí");
  if (ico.isEmpty()) return Refuse({ EIIco }, "U české instituce je potřeba vyplnit IČO");
  if (!subject_) CompanyNumberChanged();  // the register may have been out of reach
  if (!subject_) return Refuse({ EIIco }, "IČO nebylo nalezeno v rejstříku (ARES)");
  // Faculties are listed under the IČO of their school, so a number already in use is no obstacle
  // once a faculty is chosen. Without one, an existing row with no FAKULTA means that the
  // institution is already there.
  const bool known =
      EIFakulta.Text().isEmpty() &&
      !Value("select 1 from INSTITUCE where ICO = :ICO and FAKULTA is null", { { "ICO", ico } }).isNull();
  return !known || Refuse({ EIKod }, "Instituce s tímto IČO již existuje, vyberte ji z číselníku");
}

bool TFZadostInstituce::CheckNameAndAddress() {
  const QString tooLong = QString(" může mít nejvýše %1 znaků").arg(kLongestText);
  if (EINazev.Text().isEmpty()) return Refuse({ EINazev }, "Název musí být vyplněn");
  if (EINazev.Text().size() > kLongestText) return Refuse({ EINazev }, "Název" + tooLong);
  // A difference from the register is a question, not a refusal, so the user may keep his own
  // wording.
  if (AtHome() && EINazev.Text() != subject_->obchodniJmeno &&
      !Ask({ EINazev }, "Název instituce neodpovídá údajům v ARES, chcete jej opavdu použít")) {
    return false;
  }
  // The IČO can be changed after the faculty was picked, so the two are compared again here.
  const QString ofFaculty = GetCodeListColumn("VYSKOLA_EXE", EIFakulta.Text(), "ICO");
  if (!EIFakulta.Text().isEmpty() && ofFaculty != EIIco.Text())
    return Refuse({ EIFakulta },
                  QString("IČO fakulty (%1) neodpovídá IČO instituce (%2)").arg(ofFaculty, EIIco.Text()));
  if (EIAdresaText.Text().trimmed().isEmpty()) return Refuse({ EIAdresaText }, "Adresa musí být vyplněna");
  if (EIAdresaText.Text().size() > kLongestText) return Refuse({ EIAdresaText }, "Adresa" + tooLong);
  // The address point is required at home. Abroad the text of the address is enough.
  if (!AtHome()) return true;
  if (EIAdresa.Text().isEmpty())
    return Refuse({ EIAdresaText }, "Pro instituce v ČR musí být vyplněno adresní místo, vyberte adresu z našeptávače");
  return EIAdresa.Text() == subject_->sidlo.kodAdresnihoMista ||
         Ask({ EIAdresaText }, "Adresa instituce neodpovídá údajům v ARES, chcete ji opavdu použít");
}

// Expects the code as SaveEntry has prepared it, trimmed and in upper case, because it is compared
// with the code list as it stands.
bool TFZadostInstituce::CheckCode() {
  const QString code = EIKod.Text();
  if (const std::optional<QString> type = TypeOfInstitution("KOD", code)) {
    return Refuse({ EIKod }, IsOneOf(*type, "EI") ? "Instituce s tímto kódem již existuje, vyberte ji z číselníku"
                                                  : "Kód už je použit pro instituci jiného typu, zadejte jiný");
  }
  // Letters and digits pass: "AB1" is accepted, while "AB-1" and "AB 1" are refused.
  if (code.contains(QRegularExpression(R"([[:punct:]]|\s)")))
    return Refuse({ EIKod }, "Kód smí obsahovat pouze písmena a číslice");
  if (code.size() > kLongestCode) return Refuse({ EIKod }, "Kód může mít nejvýše 10 znaků");
  return !code.isEmpty() || Refuse({ EIKod }, "Kód nemůže být prázdný");
}

void TFZadostInstituce::SaveEntry() {
  // A pending search must not open the list of suggestions in the middle of the checks and
  // questions.
  tmAdresa.SetEnabled(false);
  // Tidied before the checks, so that what was checked is what gets inserted.
  EIKod.SetText(EIKod.Text().trimmed().toUpper());
  for (TEdit* edit : { &EIStat, &EINazev }) edit->SetText(edit->Text().trimmed());
  // The first refusal ends the save with the entry still open and the fields as they are. The
  // order is fixed, since the second check builds on the first.
  if (!CheckCountryAndNumber() || !CheckNameAndAddress() || !CheckCode()) return;
  if (!AskYesNo("Ukládáte novou instituci, zadané údaji již nebudete moci opravit, chcete pokračovat", true)) return;
  const QString code = EIKod.Text();
  // Type E puts the new institution among those that the request's code list offers.
  Change(R"(
    insert into INSTITUCE (KOD, NAZEV, ICO, ZEM, ADRESA, ADRMISTO, TYP)
    values (:CODE, :NAME, :ICO, :COUNTRY, :ADDRESS, :POINT, 'E'))",
         { { "CODE", code },
           { "NAME", EINazev.Text() },
           { "ICO", EIIco.Text() },
           { "COUNTRY", EIStat.Text() },
           { "ADDRESS", EIAdresaText.Text() },
           { "POINT", EIAdresa.Text() } },
         "Chyba při vytváření instituce");
  // Reloaded before EZNKod is set below, because its OnChange looks up the name of the new code.
  ReloadCachedCodeList("INSTITUCE");
  entering_ = false;
  // Without a request the fields are left filled, as EditInstitution still reads the code from
  // EIKod.
  if (request_ == 0) return void(ModalResult = mrOk);
  EndEntry();
  // Set from the local copy, since EndEntry has emptied EIKod. The request itself is not changed
  // yet: the user still has to confirm with OK, which calls StoreRequestValue.
  EZNKod.SetText(code);
}
