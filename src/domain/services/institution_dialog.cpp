/*
 * Builds and wires the dialog that ties an institution named in a request to the code list
 * INSTITUCE, or enters a new one. A nonzero request_ loads the request's values and shows its
 * panel, while zero shows the entry panel alone. entering_ tells whether an entry is under way,
 * and ShowControlState derives the state of the controls from both, so it has to run after either
 * changes. The handlers connected here rely on SetText raising OnChange: setting one field fills
 * those that depend on it.
 */
#include "domain/services/institution_dialog.h"

#include <QRegularExpression>

#include "common/sql/statements.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/services/institution_window.h"
#include "domain/validation/checked_item.h"
#include "platform/ui/pictures.h"
#include "shell/message_window.h"

// The pause after the last keystroke in the address before the register is searched, so that a
// word typed quickly costs one search.
static constexpr int kTypingPause = 400;  // milliseconds

void RegisterFields::Show(const QString& ico, const std::optional<TARESSubjekt>& found) const {
  // When nothing was found, the number asked for stays visible beside the remark, and the other
  // fields are emptied.
  const TARESSubjekt subject =
      found.value_or(TARESSubjekt{ ico, "(subjekt nenalezen)", { .kodStatu = {}, .nazevStatu = {} } });
  Ico.SetText(subject.ico);
  Name.SetText(subject.obchodniJmeno);
  Country.SetText(subject.sidlo.kodStatu);
  CountryName.SetText(subject.sidlo.nazevStatu);
  Point.SetText(subject.sidlo.kodAdresnihoMista);
  Address.SetText(subject.sidlo.textovaAdresa);
}

Item RegisterFields::Layout() const {
  for (TEdit* edit : { &Ico, &Name, &Country, &CountryName, &Point, &Address }) {
    edit->SetReadOnly(true);
    edit->SetTabStop(false);
  }
  return Lines({ { Label("IČO"), Ico }, { Label("Název"), Name }, { Label("Stát"), Coded(Country, CountryName) },
                   { Label("Adresa"), Coded(Point, Address) } });
}

// No value means that no institution matches, which the entry reads as "still free". `column`
// becomes part of the statement's text and has to be a column name fixed in the code, while
// `value` is bound. If several rows match, the one with the lowest KOD decides.
std::optional<QString> TFZadostInstituce::TypeOfInstitution(const QString& column, const QString& value) {
  QueryRows row = Rows("select TYP from INSTITUCE where " + column + " = :VALUE order by KOD", { { "VALUE", value } });
  return row.Empty() ? std::nullopt : std::optional(row["TYP"].Text());
}

// suffix_ keeps the element's name from the double underscore on: "__2" for "vyberInstituci__2",
// nothing for "vyberInstituci". Reading and storing append it, so that both address the elements
// with the same number.
TFZadostInstituce::TFZadostInstituce(int request, const QString& element)
    : TVanteroForm("FZadostInstituce", "Instituce v žádosti"),
      request_(request),
      suffix_(QRegularExpression("__.+$").match(element).captured()) {
  LayOut();
  // Has to precede NactiInstituci, whose SetText on EZNKod fills the institution's name through
  // OnChange.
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
  // SuggestAddresses shows the list and makes room for it once there is an answer.
  CIAdresaText.SetVisible(false);
  // An indicator that the user can't tick. CompanyNumberChanged sets it, and the derived code and
  // the faculty button go by it.
  cbJeVS.SetEnabled(false);
  btnNovaInstituce.SetSymbol(Symbol::Add);
  btnNovaInstituce.SetHint("Nová instituce");
  tmAdresa.SetInterval(kTypingPause);
  tmAdresa.SetEnabled(false);
}

void TFZadostInstituce::Connect() {
  // Adapts work that has no use for the sender to the signature of the events.
  const auto on = [](Event& event, std::function<void()> work) { event = [work](TComponent*) { work(); }; };
  on(EZNKod.OnChange, [this] {
    EZNNazev.SetText(GetCodeName("INSTITUCE", EZNKod.Text().trimmed().toUpper()));
    ShowControlState();
  });
  on(btnZInstituce.OnClick, [this] {
    // A request may be tied to institutions of types E and I. If the student gave an IČO, the
    // offer narrows to that number, stripped of blanks as in the code list.
    Where offered = "TYP in ('E', 'I')";
    if (!EZIco.Text().isEmpty())
      offered = { offered.Text + " and ICO = :ICO", { { "ICO", WithoutBlanks(EZIco.Text()) } } };
    PickCodeIntoControls({ .Table = "INSTITUCE", .Condition = offered }, { &EZNKod, &EZNNazev });
  });
  on(btnNovaInstituce.OnClick, [this] { StartEntry(); });
  // One button for three situations: it saves an entry, stores the request's value, or closes the
  // dialog when a code is merely shown. entering_ is asked first because a new institution without
  // a request also has request_ equal to 0.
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
    // This call and the next one ask AtHome(), under which the code field is locked and its
    // content derived.
    ShowControlState();
    DeriveCode();
  });
  on(EIKod.OnChange, [this] { CodeChanged(); });
  // The register is asked when the typing pauses, or at once by the arrow down, which also leads into the list.
  on(EIAdresaText.OnChange, [this] {
    // Only the user's own typing counts. ChooseFaculty and TakeAddress set this text too, and that
    // must not start a search.
    if (!entering_ || !EIAdresaText.Focused()) return;
    // The typed text no longer belongs to the address point chosen before. With the point empty,
    // the checks refuse a Czech institution until an address is picked again.
    EIAdresa.SetText({});
    tmAdresa.SetEnabled(true);
    tmAdresa.Restart();
  });
  on(tmAdresa.OnTimer, [this] { SuggestAddresses(); });
  on(CIAdresaText.OnDblClick, [this] { TakeSuggestion(); });
  for (TControl* control : std::initializer_list<TControl*>{ &EIAdresaText, &CIAdresaText }) {
    on(control->OnExit, [this] {
      // Put off until the exit is over, so that ActiveControl tells where the focus went; moving
      // between the address and its list must not hide the list. `alive` covers a window that is
      // gone by then.
      Later([this, alive = Life()] {
        if (alive.expired() || ActiveControl == &EIAdresaText || ActiveControl == &CIAdresaText) return;
        tmAdresa.SetEnabled(false);
        CIAdresaText.SetVisible(false);
      });
    });
  }
  // Alt+Down opens the code list that belongs to the field, and for the name that is the list of
  // faculties. A handled key is zeroed at the end, while any other returns before that and keeps
  // its usual effect.
  OnKeyDown = [this](TComponent*, KeyStroke& key) {
    const QHash<TControl*, TButton*> pickers{ { &EZNKod, &btnZInstituce },
                                              { &EIStat, &btnIStat },
                                              { &EINazev, &btnIFakulta } };
    if (TButton* picker = pickers.value(ActiveControl); picker && picker->Enabled() && key.Code == keyDown && key.Alt) {
      picker->Click();
    } else if (ActiveControl == &EIAdresaText && key.Code == keyDown && entering_) {
      // A running timer means that the list is older than the text, so the register is asked now
      // instead of after the pause.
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
  // The message appears only while an entry inside a request is open. An entry without a request
  // can be closed without it.
  OnCloseQuery = [this] { return !(entering_ && request_ != 0 && ShowMsg("Nejprve dokončete opravu instituce")); };
}

// Works everything out anew from entering_, request_, subject_ and the fields, so it can be called
// after any change. While an entry inside a request is open, Enter and Escape belong to that
// entry's own buttons instead of the dialog's.
void TFZadostInstituce::ShowControlState() {
  const bool inRequest = entering_ && request_ != 0;  // the entry then has buttons of its own
  for (TEdit* edit : { &EIStat, &EINazev, &EIAdresaText, &EIIco }) edit->SetReadOnly(!entering_);
  // At home DeriveCode makes the code from the IČO, so it is not typed.
  EIKod.SetReadOnly(!entering_ || AtHome());
  EZNKod.SetReadOnly(entering_);
  SetEnabled({ btnIStat, BVycistit }, entering_);
  SetEnabled({ btnZInstituce, btnNovaInstituce }, !entering_);
  BAres.SetEnabled(entering_ && subject_);
  btnIFakulta.SetEnabled(entering_ && cbJeVS.Checked());
  SetVisible({ BOprOK, BOprNavrat }, inRequest);
  // With a request, OK needs a code that differs from the stored one. If "Z123" is stored, typing
  // " z123 " leaves OK disabled; emptying the field counts as a change.
  bOK.SetEnabled(request_ == 0 || (!entering_ && EZNKod.Text().trimmed().toUpper() != storedCode_));
  bCancel.SetEnabled(!inRequest);
  bOK.SetDefault(!inRequest);
  bCancel.SetCancel(!inRequest);
  BOprOK.SetDefault(inRequest);
  BOprNavrat.SetCancel(inRequest);
}

// ---- the request

QString TFZadostInstituce::VratPrvek(const QString& name, bool corrected) const {
  // With the suffix "__2", "text8" asks for "text8__2". HODNOTAUPR holds the correction that
  // StoreRequestValue writes, HODNOTA the value it leaves alone.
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
  // Set before EZNKod, whose OnChange compares the field with it. Upper case matches the form in
  // which the field is compared and stored.
  storedCode_ = VratPrvek("vyberInstituci", true).toUpper();
  EZNKod.SetText(storedCode_);
  ofRequest_.Show(EZIco.Text(), register_.VratEkonomickySubjekt(WithoutBlanks(EZIco.Text())));
}

void TFZadostInstituce::StoreRequestValue() {
  const QString caption = "Chyba při zápisu do žádosti";
  const QString code = EZNKod.Text().trimmed().toUpper();
  // An empty code passes this check and clears the correction.
  if (!code.isEmpty() && !TypeOfInstitution("KOD", code))
    return void(Refuse({ EZNKod }, "Instituce " + code + " není v číselníku."));
  // A value that has no ZADOST of its own is matched through the SABLONA of its element.
  const int changed =
      Change(R"(
    update SPREZFORM_HODN h
       set HODNOTAUPR = :CODE
     where exists (select 1 from SPREZFORM_PRVKY p
                    where p.ID = h.PRVEK and p.KOD = :ELEMENT and nvl(h.ZADOST, p.SABLONA) = :ID))",
             { { "CODE", code }, { "ELEMENT", "vyberInstituci" + suffix_ }, { "ID", request_ } }, caption);
  // No changed row means that the request lacks the element. The error leaves ModalResult unset,
  // so the caller is not told of a success.
  if (changed == 0) throw Error(caption + "\r\nŽádost tento prvek nemá.");
  ModalResult = mrOk;
}

bool EditRequestInstitution(int request, const QString& element) {
  return TFZadostInstituce(request, element).ShowModal() == mrOk;
}

bool EditInstitution(QString& code) {
  TFZadostInstituce dialog(0, {});
  // An empty code starts an entry. A given one is just put into its field, and because entering_
  // stays false, the fields are read-only and OK merely closes.
  code.isEmpty() ? dialog.StartEntry() : dialog.EIKod.SetText(code);
  const bool entered = dialog.ShowModal() == mrOk;
  // SaveEntry has left the trimmed, upper-case code in this field.
  code = entered ? dialog.EIKod.Text() : QString();
  return entered;
}

// The key is a request; without one a new institution is entered.
static const Picture picture("FZadostInstituce", [](const QString& key) {
  // An empty key converts to 0, which is the mode without a request.
  const auto dialog = new TFZadostInstituce(key.toInt(), "vyberInstituci");
  if (key.isEmpty()) dialog->StartEntry();
  return dialog;
});
