#include "domain/services/institution_dialog.h"

#include <QRegularExpression>

#include "common/sql/row_merging.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/services/business_register.h"
#include "domain/validation/checked_item.h"
#include "platform/one_of.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"

namespace {

const QString kHomeCountry = "203";
constexpr int kSuggestions = 20, kTypingPause = 400, kLongestCode = 10, kLongestText = 200;

QString WithoutBlanks(const QString& text) { return text.simplified().remove(' '); }

// Keeps the tables of addresses current. A part that the address does not have is left out.
void UlozAdrMisto(const TARESAdresa& a) {
  const auto merge = [](const QString& what, const char* table, const std::pair<QString, QString>& key,
                        const QVariantMap& values) {
    try {
      if (!key.second.isEmpty()) MergeRow(table, { key }, values);
    } catch (const Error& error) {
      ShowMsg("Nepodařilo se aktualizovat údaje o " + what + "\r\n" + error.Text);
    }
  };
  merge("obci [" + a.kodObce + "] " + a.nazevObce, "OBEC", { "KOD", a.kodObce },
        { { "NAZEV", a.nazevObce }, { "KROK", a.kodOkresu }, { "PSC", a.psc } });
  merge("části obce [" + a.kodCastiObce + "] " + a.nazevCastiObce, "COBEC", { "KOD", a.kodCastiObce },
        { { "NAZEV", a.nazevCastiObce }, { "OBEC", a.kodObce } });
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

// The type of the first institution with this value in the column: none when there is no such institution.
std::optional<QString> TypeOfInstitution(const QString& column, const QString& value) {
  QueryRows row = Rows("select TYP from INSTITUCE where " + column + " = :VALUE order by KOD", { { "VALUE", value } });
  return row.Empty() ? std::nullopt : std::optional(row["TYP"].Text());
}

// The texts are for a value that is unknown, of an institution of type E or I, and of another type.
void ShowState(TLabel& label, const std::optional<QString>& type, const std::array<const char*, 3>& texts) {
  const int state = !type ? 0 : IsOneOf(*type, "EI") ? 1 : 2;
  label.SetText(texts[state]);
  label.SetInk(std::array{ clGreen, clWindowText, clRed }[state]);
}

struct RegisterFields {  // what the register says about a company number
  TEdit &Ico, &Name, &Country, &CountryName, &Point, &Address;

  void Show(const QString& ico, const std::optional<TARESSubjekt>& found) const {
    const TARESSubjekt subject =
        found.value_or(TARESSubjekt{ ico, "(subjekt nenalezen)", { .kodStatu = {}, .nazevStatu = {} } });
    Ico.SetText(subject.ico);
    Name.SetText(subject.obchodniJmeno);
    Country.SetText(subject.sidlo.kodStatu);
    CountryName.SetText(subject.sidlo.nazevStatu);
    Point.SetText(subject.sidlo.kodAdresnihoMista);
    Address.SetText(subject.sidlo.textovaAdresa);
  }
  Item Layout() const {
    for (TEdit* edit : { &Ico, &Name, &Country, &CountryName, &Point, &Address }) {
      edit->SetReadOnly(true);
      edit->SetTabStop(false);
    }
    return Lines({ { Label("IČO"), Ico }, { Label("Název"), Name }, { Label("Stát"), Coded(Country, CountryName) },
                   { Label("Adresa"), Coded(Point, Address) } });
  }
};

struct TFZadostInstituce : TVanteroForm {
  UI(TPanel, panZadost, panInstituce)
  UI(TGroupBox, gbZadost, gbAres, gbInstituce, gbAres2)
  UI(TEdit, EZIco, EZKod, EZNazev, EAIco, EANazev, EAStat, EAStatText, EAAdresa, EAAdresaText, EZNKod, EZNNazev)
  UI(TMemo, EZAdresa)
  UI(TEdit, EIIco, EIKod, EINazev, EIFakulta, EIFakultaText, EIStat, EIStatText, EIAdresa, EIAdresaText)
  UI(TEdit, EAIco2, EAnazev2, EAStat2, EAStatText2, EAAdresa2, EAAdresaText2)
  UI(TLabel, lIKodStav, lICOStav)
  UI(TListBox, CIAdresaText)
  UI(TCheckBox, cbJeVS)
  UI(TButton, btnZInstituce, btnNovaInstituce, btnIFakulta, btnIStat, BAres, BVycistit, BOprOK, BOprNavrat, bOK,
     bCancel)
  UI(TTimer, tmAdresa)

  // Without a request the dialog only enters an institution.
  TFZadostInstituce(int request, const QString& element);
  void StartEntry();

 private:
  void LayOut();
  void Connect();
  QString VratPrvek(const QString& name, bool corrected) const;
  void NactiInstituci();
  void StoreRequestValue();
  void EndEntry();
  void ClearEntryFields();
  void ShowControlState();
  bool AtHome() const { return EIStat.Text().trimmed() == kHomeCountry; }
  void CompanyNumberChanged();
  void DeriveCode();
  void ChooseFaculty();
  void SuggestAddresses();
  void TakeSuggestion();
  void TakeAddress(const TARESAdresa& address);
  void TakeFromRegister();
  bool CheckCountryAndNumber();
  bool CheckNameAndAddress();
  bool CheckCode();
  void SaveEntry();

  const int request_;
  const QString suffix_;
  const RegisterFields ofRequest_{ EAIco, EANazev, EAStat, EAStatText, EAAdresa, EAAdresaText };
  const RegisterFields ofEntry_{ EAIco2, EAnazev2, EAStat2, EAStatText2, EAAdresa2, EAAdresaText2 };
  TARESApi register_;
  std::optional<TARESSubjekt> subject_;  // of the company number that is being entered
  std::vector<TARESAdresa> suggested_;
  QString storedCode_;
  bool entering_ = false;
};

TFZadostInstituce::TFZadostInstituce(int request, const QString& element)
    : TVanteroForm("FZadostInstituce", "Instituce v žádosti"),
      request_(request),
      suffix_(QRegularExpression("__.+$").match(element).captured()) {
  LayOut();
  Connect();
  panZadost.SetVisible(request != 0);
  panInstituce.SetVisible(request == 0);
  if (request != 0) NactiInstituci();
  ShowControlState();
}

void TFZadostInstituce::LayOut() {
  for (TEdit* code : { &EAStat, &EAStat2, &EIStat }) code->SetMaxLength(3);
  const Item named =
      Lines({ { Label("IČO"), EZIco }, { Label("Zkratka"), EZKod }, { Label("Název"), EZNazev }, { Label("Adresa"), EZAdresa } });
  const Item entry = Lines({ { Label("IČO"), Row({ EIIco, Fill(lICOStav) }) },
                             { Label("Stát"), Coded(EIStat, EIStatText, btnIStat) },
                             { Label("Zkratka"), Row({ EIKod, Fill(lIKodStav) }) },
                             { Label("Název"), EINazev },
                             { Label("Fakulta"), Coded(EIFakulta, EIFakultaText, btnIFakulta) },
                             { Label("Adresa"), Coded(EIAdresa, EIAdresaText) } });
  Body({ In(panZadost, { Grid(2, { In(gbZadost("Žádost"), { named }), In(gbAres("ARES (podle IČO v žádosti)"), { ofRequest_.Layout(), Spring }) }),
                         Row({ Label("Změnit na"), Fill(Coded(EZNKod, EZNNazev, btnZInstituce)), btnNovaInstituce }) }),
         In(panInstituce,
            { Grid(2, { In(gbInstituce("Čísleník institucí"),
                           { entry, CIAdresaText,
                             Row({ BAres("&Převzít z ARES"), BVycistit("&Vyčistit"), Spring, BOprOK("&OK"), BOprNavrat("&Návrat") }) }),
                        In(gbAres2("ARES (podle IČO vybrané instituce)"), { ofEntry_.Layout(), cbJeVS("VŠ v České republice"), Spring }) }) }),
         Spring, Buttons({}, { bOK("&OK"), bCancel("&Návrat") }) },
       1000);
  for (TEdit* edit : { &EZIco, &EZKod, &EZNazev, &EZNNazev, &EIFakulta, &EIFakultaText, &EIStatText, &EIAdresa }) {
    edit->SetReadOnly(true);
    edit->SetTabStop(false);
  }
  for (TEdit* edit : { &EIIco, &EIKod }) edit->SetWidth(96);
  EZAdresa.SetReadOnly(true);
  EZAdresa.SetTabStop(false);
  EZAdresa.SetHeight(44);
  EIAdresaText.SetFieldLabel("Text adresy");
  CIAdresaText.SetFieldLabel("Nalezené adresy");
  CIAdresaText.SetHeight(90);
  CIAdresaText.SetVisible(false);
  cbJeVS.SetEnabled(false);
  btnNovaInstituce.SetSymbol(Symbol::Add);
  btnNovaInstituce.SetHint("Nová instituce");
  tmAdresa.SetInterval(kTypingPause);
  tmAdresa.SetEnabled(false);
}

void TFZadostInstituce::Connect() {
  const auto on = [](Event& event, std::function<void()> work) { event = [work](TComponent*) { work(); }; };
  on(EZNKod.OnChange, [this] {
    EZNNazev.SetText(GetCodeName("INSTITUCE", EZNKod.Text().trimmed().toUpper()));
    ShowControlState();
  });
  on(btnZInstituce.OnClick, [this] {
    Where offered = "TYP in ('E', 'I')";
    if (!EZIco.Text().isEmpty())
      offered = { offered.Text + " and ICO = :ICO", { { "ICO", WithoutBlanks(EZIco.Text()) } } };
    PickCodeIntoControls({ .Table = "INSTITUCE", .Condition = offered }, { &EZNKod, &EZNNazev });
  });
  on(btnNovaInstituce.OnClick, [this] { StartEntry(); });
  on(bOK.OnClick, [this] { entering_ ? SaveEntry() : request_ != 0 ? StoreRequestValue() : void(ModalResult = mrOk); });
  on(BOprOK.OnClick, [this] { SaveEntry(); });
  on(BOprNavrat.OnClick, [this] { EndEntry(); });
  on(BVycistit.OnClick, [this] { ClearEntryFields(); });
  on(BAres.OnClick, [this] { TakeFromRegister(); });
  on(btnIFakulta.OnClick, [this] { ChooseFaculty(); });
  on(btnIStat.OnClick, [this] { PickCodeIntoControls({ .Table = "ZEM" }, { &EIStat, &EIStatText }); });
  on(EIIco.OnChange, [this] { CompanyNumberChanged(); });
  on(EIStat.OnChange, [this] {
    EIStatText.SetText(GetCodeName("ZEM", EIStat.Text().trimmed()));
    ShowControlState();
    DeriveCode();
  });
  on(EIKod.OnChange, [this] {
    ShowState(lIKodStav, TypeOfInstitution("KOD", EIKod.Text().trimmed().toUpper()),
              { "Zkratka (kód) není v číselníku.", "Zkratka (kód) odpovídá instituci typu E nebo I.",
                "Zkratka (kód) je použita pro jiný typ instituce." });
  });
  // The register is asked when the typing pauses, or at once by the arrow down, which also leads into the list.
  on(EIAdresaText.OnChange, [this] {
    if (!entering_ || !EIAdresaText.Focused()) return;
    EIAdresa.SetText({});
    tmAdresa.SetEnabled(true);
    tmAdresa.Restart();
  });
  on(tmAdresa.OnTimer, [this] { SuggestAddresses(); });
  on(CIAdresaText.OnDblClick, [this] { TakeSuggestion(); });
  for (TControl* control : std::initializer_list<TControl*>{ &EIAdresaText, &CIAdresaText }) {
    on(control->OnExit, [this] {
      Later([this, alive = Life()] {
        if (alive.expired() || ActiveControl == &EIAdresaText || ActiveControl == &CIAdresaText) return;
        tmAdresa.SetEnabled(false);
        CIAdresaText.SetVisible(false);
      });
    });
  }
  OnKeyDown = [this](TComponent*, KeyStroke& key) {
    const QHash<TControl*, TButton*> pickers{ { &EZNKod, &btnZInstituce },
                                              { &EIStat, &btnIStat },
                                              { &EINazev, &btnIFakulta } };
    if (TButton* picker = pickers.value(ActiveControl); picker && picker->Enabled() && key.Code == keyDown && key.Alt) {
      picker->Click();
    } else if (ActiveControl == &EIAdresaText && key.Code == keyDown && entering_) {
      if (tmAdresa.Enabled() || !CIAdresaText.Visible()) SuggestAddresses();
      CIAdresaText.SetFocus();
      CIAdresaText.SetItemIndex(0);
    } else if (ActiveControl == &CIAdresaText && key.Code == keyEnter) {
      TakeSuggestion();
    } else {
      return;
    }
    key.Code = 0;
  };
  OnCloseQuery = [this] { return !(entering_ && request_ != 0 && ShowMsg("Nejprve dokončete opravu instituce")); };
}

void TFZadostInstituce::ShowControlState() {
  const bool inRequest = entering_ && request_ != 0;  // the entry then has buttons of its own
  for (TEdit* edit : { &EIStat, &EINazev, &EIAdresaText, &EIIco }) edit->SetReadOnly(!entering_);
  EIKod.SetReadOnly(!entering_ || AtHome());
  EZNKod.SetReadOnly(entering_);
  SetEnabled({ btnIStat, BVycistit }, entering_);
  SetEnabled({ btnZInstituce, btnNovaInstituce }, !entering_);
  BAres.SetEnabled(entering_ && subject_);
  btnIFakulta.SetEnabled(entering_ && cbJeVS.Checked());
  SetVisible({ BOprOK, BOprNavrat }, inRequest);
  bOK.SetEnabled(request_ == 0 || (!entering_ && EZNKod.Text().trimmed().toUpper() != storedCode_));
  bCancel.SetEnabled(!inRequest);
  bOK.SetDefault(!inRequest);
  bCancel.SetCancel(!inRequest);
  BOprOK.SetDefault(inRequest);
  BOprNavrat.SetCancel(inRequest);
}

// ---- the request

QString TFZadostInstituce::VratPrvek(const QString& name, bool corrected) const {
  return Rows("select * from table(pckg_szadosti.VRAT_HODNOTY(p_idzadosti => :ID, p_prvek => :ELEMENT))",
              { { "ID", request_ }, { "ELEMENT", name + suffix_ } })[corrected ? "HODNOTAUPR" : "HODNOTA"]
      .Text()
      .trimmed();
}

void TFZadostInstituce::NactiInstituci() {
  EZIco.SetText(VratPrvek("text8", false));
  EZKod.SetText(VratPrvek("vyberInstituci", false));
  EZNazev.SetText(VratPrvek("text200", false));
  EZAdresa.SetText(VratPrvek("textarea", false));
  storedCode_ = VratPrvek("vyberInstituci", true).toUpper();
  EZNKod.SetText(storedCode_);
  ofRequest_.Show(EZIco.Text(), register_.VratEkonomickySubjekt(WithoutBlanks(EZIco.Text())));
}

void TFZadostInstituce::StoreRequestValue() {
  const QString caption = "Chyba při zápisu do žádosti";
  const QString code = EZNKod.Text().trimmed().toUpper();
  if (!code.isEmpty() && !TypeOfInstitution("KOD", code))
    return void(Refuse({ EZNKod }, "Instituce " + code + " není v číselníku."));
  const int changed =
      Change(R"(
    update SPREZFORM_HODN h
       set HODNOTAUPR = :CODE
     where exists (select 1 from SPREZFORM_PRVKY p
                    where p.ID = h.PRVEK and p.KOD = :ELEMENT and nvl(h.ZADOST, p.SABLONA) = :ID))",
             { { "CODE", code }, { "ELEMENT", "vyberInstituci" + suffix_ }, { "ID", request_ } }, caption);
  if (changed == 0) throw Error(caption + "\r\nŽádost tento prvek nemá.");
  ModalResult = mrOk;
}

// ---- a new institution

void TFZadostInstituce::ClearEntryFields() {
  for (TEdit* edit : { &EIStat, &EIIco, &EIKod, &EINazev, &EIFakulta, &EIFakultaText, &EIAdresaText, &EIAdresa })
    edit->SetText({});
}

void TFZadostInstituce::StartEntry() {
  entering_ = true;
  ClearEntryFields();
  EIIco.SetText(WithoutBlanks(EZIco.Text()));
  panInstituce.SetVisible(true);
  ShowControlState();
  if (!Visible()) return;
  FitHeight();
  EIIco.SetFocus();
}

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
    const int caret = int(WithoutBlanks(ico.left(EIIco.Caret())).size());
    EIIco.SetText(WithoutBlanks(ico));
    return EIIco.SetCaret(caret);
  }
  subject_ = register_.VratEkonomickySubjekt(ico);
  ofEntry_.Show(ico, subject_);
  cbJeVS.SetChecked(!Value("select 1 from VYSKOLA_EXE where ICO = :ICO", { { "ICO", ico } }).isNull());
  ShowState(
      lICOStav, TypeOfInstitution("ICO", ico),
      { "IČO není v číselníku.", "IČO odpovídá instituci typu E nebo I.", "IČO je použito pro jiný typ instituce." });
  ShowControlState();
  DeriveCode();
}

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
    school = Value("select min(KOD) from VYSKOLA_EXE where ICO = :ICO and substr(KOD, 3, 1) = '0'", { { "ICO", ico } })
                 .toString();
    if (school.size() == 4) school += '0';
  }
  EIKod.SetText('S' + school);
}

void TFZadostInstituce::ChooseFaculty() {
  if (!PickCodeIntoControls({ .Table = "VYSKOLA_EXE", .Condition = { "ICO = :ICO", { { "ICO", EIIco.Text() } } } },
                            { &EIFakulta, &EIFakultaText })) {
    return;
  }
  if (!EIFakulta.Text().isEmpty()) {
    EINazev.SetText(EIFakultaText.Text());
    EIAdresa.SetText({});
    EIAdresaText.SetText(GetCodeListColumn("VYSKOLA_EXE", EIFakulta.Text(), "ADRESA"));
    const std::optional<TARESSeznamAdres> found = register_.VyhledejAdresu(EIAdresaText.Text(), 0, kSuggestions);
    if (found && found->uspech && found->celkem == 1 && !found->AdresyList.empty()) TakeAddress(found->AdresyList[0]);
  }
  DeriveCode();
}

void TFZadostInstituce::SuggestAddresses() {
  tmAdresa.SetEnabled(false);
  const TARESSeznamAdres found =
      register_.VyhledejAdresu(EIAdresaText.Text(), 0, kSuggestions).value_or(TARESSeznamAdres());
  suggested_ = found.uspech ? found.AdresyList : std::vector<TARESAdresa>();
  QStringList lines;
  for (const TARESAdresa& address : suggested_) lines << '[' + address.kodAdresnihoMista + "] " + address.textovaAdresa;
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

void TFZadostInstituce::TakeAddress(const TARESAdresa& address) {
  UlozAdrMisto(address);
  EIAdresaText.SetText(address.textovaAdresa);
  EIAdresa.SetText(address.kodAdresnihoMista);
  tmAdresa.SetEnabled(false);
}

void TFZadostInstituce::TakeSuggestion() {
  const int chosen = CIAdresaText.ItemIndex();
  if (chosen < 0 || chosen >= int(suggested_.size())) return;  // a remark in parentheses
  TakeAddress(suggested_[chosen]);
  EIAdresaText.SetFocus();
  CIAdresaText.SetVisible(false);
}

void TFZadostInstituce::TakeFromRegister() {
  if (!subject_) return;
  EINazev.SetText(subject_->obchodniJmeno);
  EIStat.SetText(kHomeCountry);
  TakeAddress(subject_->sidlo);
}

bool TFZadostInstituce::CheckCountryAndNumber() {
  const QString ico = EIIco.Text();
  if (EIStat.Text().isEmpty()) return Refuse({ EIStat }, "Stát musí být vyplněn");
  if (!CodeExists({ .Table = "ZEM", .Code = EIStat.Text() })) return Refuse({ EIStat }, "Kód státu není v číselníku");
  if (!AtHome()) return ico.isEmpty() || Refuse({ EIIco }, "IČO vyplňte pouze u českých institucí");
  if (ico.isEmpty()) return Refuse({ EIIco }, "U české instituce je potřeba vyplnit IČO");
  if (!subject_) CompanyNumberChanged();  // the register may have been out of reach
  if (!subject_) return Refuse({ EIIco }, "IČO nebylo nalezeno v rejstříku (ARES)");
  const bool known =
      EIFakulta.Text().isEmpty() &&
      !Value("select 1 from INSTITUCE where ICO = :ICO and FAKULTA is null", { { "ICO", ico } }).isNull();
  return !known || Refuse({ EIKod }, "Instituce s tímto IČO již existuje, vyberte ji z číselníku");
}

bool TFZadostInstituce::CheckNameAndAddress() {
  const QString tooLong = QString(" může mít nejvýše %1 znaků").arg(kLongestText);
  if (EINazev.Text().isEmpty()) return Refuse({ EINazev }, "Název musí být vyplněn");
  if (EINazev.Text().size() > kLongestText) return Refuse({ EINazev }, "Název" + tooLong);
  if (AtHome() && EINazev.Text() != subject_->obchodniJmeno &&
      !Ask({ EINazev }, "Název instituce neodpovídá údajům v ARES, chcete jej opavdu použít")) {
    return false;
  }
  const QString ofFaculty = GetCodeListColumn("VYSKOLA_EXE", EIFakulta.Text(), "ICO");
  if (!EIFakulta.Text().isEmpty() && ofFaculty != EIIco.Text())
    return Refuse({ EIFakulta },
                  QString("IČO fakulty (%1) neodpovídá IČO instituce (%2)").arg(ofFaculty, EIIco.Text()));
  if (EIAdresaText.Text().trimmed().isEmpty()) return Refuse({ EIAdresaText }, "Adresa musí být vyplněna");
  if (EIAdresaText.Text().size() > kLongestText) return Refuse({ EIAdresaText }, "Adresa" + tooLong);
  if (!AtHome()) return true;
  if (EIAdresa.Text().isEmpty())
    return Refuse({ EIAdresaText }, "Pro instituce v ČR musí být vyplněno adresní místo, vyberte adresu z našeptávače");
  return EIAdresa.Text() == subject_->sidlo.kodAdresnihoMista ||
         Ask({ EIAdresaText }, "Adresa instituce neodpovídá údajům v ARES, chcete ji opavdu použít");
}

bool TFZadostInstituce::CheckCode() {
  const QString code = EIKod.Text();
  if (const std::optional<QString> type = TypeOfInstitution("KOD", code)) {
    return Refuse({ EIKod }, IsOneOf(*type, "EI") ? "Instituce s tímto kódem již existuje, vyberte ji z číselníku"
                                                  : "Kód už je použit pro instituci jiného typu, zadejte jiný");
  }
  if (code.contains(QRegularExpression(R"([[:punct:]]|\s)")))
    return Refuse({ EIKod }, "Kód smí obsahovat pouze písmena a číslice");
  if (code.size() > kLongestCode) return Refuse({ EIKod }, "Kód může mít nejvýše 10 znaků");
  return !code.isEmpty() || Refuse({ EIKod }, "Kód nemůže být prázdný");
}

void TFZadostInstituce::SaveEntry() {
  tmAdresa.SetEnabled(false);
  EIKod.SetText(EIKod.Text().trimmed().toUpper());
  for (TEdit* edit : { &EIStat, &EINazev }) edit->SetText(edit->Text().trimmed());
  if (!CheckCountryAndNumber() || !CheckNameAndAddress() || !CheckCode()) return;
  if (!AskYesNo("Ukládáte novou instituci, zadané údaji již nebudete moci opravit, chcete pokračovat", true)) return;
  const QString code = EIKod.Text();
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
  ReloadCachedCodeList("INSTITUCE");
  entering_ = false;
  if (request_ == 0) return void(ModalResult = mrOk);
  EndEntry();
  EZNKod.SetText(code);
}

}  // namespace

bool EditRequestInstitution(int request, const QString& element) {
  return TFZadostInstituce(request, element).ShowModal() == mrOk;
}

bool EditInstitution(QString& code) {
  TFZadostInstituce dialog(0, {});
  code.isEmpty() ? dialog.StartEntry() : dialog.EIKod.SetText(code);
  const bool entered = dialog.ShowModal() == mrOk;
  code = entered ? dialog.EIKod.Text() : QString();
  return entered;
}

// The key is a request; without one a new institution is entered.
static const Picture picture("FZadostInstituce", [](const QString& key) {
  const auto dialog = new TFZadostInstituce(key.toInt(), "vyberInstituci");
  if (key.isEmpty()) dialog->StartEntry();
  return dialog;
});
