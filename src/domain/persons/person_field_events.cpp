// What the fields of the person window do while they are typed into and left: look-ups of places, values that follow
// from others, filters of keys, and the questions about login and data box.
#include "common/feature_switches.h"
#include "common/forms/form_entries.h"
#include "common/program_kind.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_combos.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/codelists/places.h"
#include "domain/persons/person_host.h"
#include "domain/persons/person_save.h"
#include "domain/persons/person_window.h"
#include "domain/persons/typed_characters.h"
#include "domain/validation/checked_item.h"
#include "domain/validation/personal_data_checks.h"
#include "platform/ui/screen.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

namespace {

// The controls of one address, so that ConnectPlaces can serve both. The handlers copy this
// struct, but its members are references, so the window must outlive them. Permanent makes the
// look-up of the district depend on chbOTrvCR.
struct Places {
  TDBEdit &Country, &District, &Postcode, &Town, &TownCode, &Part;
  TEdit &TownName, &PartName;
  TButton &PickPostcode, &PickTown, &PickPart;
  bool Permanent;
};

}  // namespace

// A handler for the edit mode only.
static Event WhileEditing(TFStudos& f, std::function<void()> handler) {
  // The state is tested when the event comes, not when it is connected, so the handlers can be
  // attached once, before any edit begins.
  return [&f, handler](TComponent*) {
    if (f.QOsoba.Editing()) handler();
  };
}

// Reading the flag also clears it, so one change by the user is handled once and leaving the field
// again does nothing.
static bool TakeModified(TEdit& edit) {
  const bool modified = edit.Modified();
  edit.SetModified(false);
  return modified;
}

static void OpenByAltDown(TEdit& edit, TButton& picker) {
  picker.SetSymbol(Symbol::Pick);
  picker.SetTabStop(false);
  picker.SetHint("Výběr z číselníku (Alt+↓)");
  edit.OnKeyDown = [&picker](TComponent*, KeyStroke& key) {
    // The exchange stands last in the condition, so the key is swallowed only when the picker is
    // really clicked. With a disabled picker it still reaches the field.
    if (key.Code == keyDown && key.Alt && picker.Enabled() && std::exchange(key.Code, 0)) picker.Click();
  };
}

static void ConnectPlaces(TFStudos& f, const Places& p) {
  const auto fillDistrict = [&f, p](bool changed) {
    // In the permanent address the district is left alone while chbOTrvCR is not checked.
    if (p.District.ReadOnly() || (p.Permanent && !f.chbOTrvCR.Checked())) return;
    const QString district = GetDistrictByPostcode(RemoveSpaces(p.Postcode.Text()));
    // A changed postcode replaces the district, an unchanged one only fills an empty district. The
    // spaces are removed for the search, so 602 00 is looked up as 60200. A postcode without a
    // known district never clears the field.
    if ((changed || p.District.Text().isEmpty()) && !district.isEmpty()) p.District.BoundField()->Set(district);
  };
  p.Postcode.OnExit = WhileEditing(f, [=] { fillDistrict(TakeModified(p.Postcode)); });
  p.PickPostcode.OnClick = [=](TComponent*) {
    const QString before = p.Postcode.Text();
    // The district narrows the choice only when the country is 203.
    PickPostcode(p.Country.Text() == "203" ? p.District.Text() : QString(), p.Postcode);
    // The text is compared with the one before the pick, so closing the list without a new
    // postcode leaves the district as it is.
    if (p.Postcode.Text() != before) fillDistrict(true);
  };
  p.PickTown.OnClick = [p](TComponent*) {
    // If the town itself is read-only, the picked name goes to the TownName field instead.
    PickObec(p.Town.Text(), p.District.Text(), { p.TownCode, p.Town.ReadOnly() ? p.TownName : p.Town });
  };
  p.PickPart.OnClick = [p](TComponent*) {
    CodeChoice choice{ .Table = "COBEC", .AllowLiftRestriction = true };
    // With a town code only the parts of that town are offered, without one the whole list.
    if (!p.TownCode.Text().isEmpty()) choice.Condition = { "OBEC = :OBEC", { { "OBEC", p.TownCode.Text() } } };
    PickCodeIntoEdits(choice, { .CodeEdit = &p.Part });
  };
  p.TownCode.OnChange = [p](TComponent*) { p.TownName.SetText(GetCodeName("OBEC", p.TownCode.Text())); };
  p.Part.OnChange = [p](TComponent*) { p.PartName.SetText(GetCodeName("COBEC", p.Part.Text())); };
  OpenByAltDown(p.Postcode, p.PickPostcode);
  OpenByAltDown(p.TownCode, p.PickTown);
  OpenByAltDown(p.Part, p.PickPart);
}

// A district or school at home tells its country.
static Event FillsHomeCountry(TFStudos& f, TDBEdit& code, const QString& abroad, const char* country) {
  return WhileEditing(f, [&f, &code, abroad, country] {
    // Only a code typed by the user, filled and different from the one for abroad, fills the
    // country, and only an empty country. For ORKROK, 7777 leaves ORSTAT alone, and any other
    // district sets it to 203.
    const bool atHome = !code.Text().isEmpty() && code.Text() != abroad;
    if (code.Modified() && atHome && f.Now(country).isEmpty()) f.QOsoba[country].Set("203");
  });
}

// Without the switch, a changed citizenship, qualifier or residence brings up the edit of its date.
static Event OffersChangeDate(TFStudos& f, const char* column, TDBEdit& date) {
  return WhileEditing(f, [&f, column, &date] {
    // The marks are refreshed at every exit during an edit, also where no date is offered below.
    f.ShowMarks();
    const PersonEdit& edit = PersonState.Edit;
    // A date field that is already visible ends this as well. The focus is thus pulled there once,
    // and the user can later leave the column without being sent back.
    if (IsFeatureOn(Feature::DatedPersonChanges) || edit.Fresh() || !edit.PersonHasStudies || !f.Changed(column) ||
        date.Visible())
      return;
    SetVisible({ date, LabelOf(date) }, true);
    date.SetFocus();
  });
}

static void ConfirmLogin(TFStudos& f) {
  // This is a reference, so the assignment below changes the state of the edit and the same login
  // is not asked about again.
  QString& accepted = PersonState.Edit.AcceptedLogin;
  const QString login = f.Now("OLOGIN");
  if (login == accepted || AtInstallation(Settings().OwnLoginInstallation)) return;
  // An emptied login is accepted without a question. A refusal returns to the last accepted login,
  // not to the first one: after a was changed to b with consent, refusing c brings back b,
  // although the question names a as the old value.
  if (login.isEmpty() || AskYesNo("Opravdu chcete změnit login\rz " + f.Before("OLOGIN") + " na " + login, true)) {
    accepted = login;
  } else {
    f.QOsoba["OLOGIN"].Set(accepted);
  }
}

// The contact address follows the data box. An applicant's cannot be set by hand, so the user is asked.
static void ApplyDataBoxContactRule(TFStudos& f, const QString& before) {
  const QString box = TrimEntry(f.editODS);
  // Only the step between empty and filled matters; replacing one box by another changes nothing
  // here. TakeModified stands first so that the flag is cleared in either case.
  if (!TakeModified(f.editODS) || box.isEmpty() == before.isEmpty()) return;
  const bool asks = WorksOnApplications() && !AtUniversity();
  const QString filled =
      "UPOZORNĚNÍ!\r\nVyplněním datové schránky se položka\r\n\"%1\" nastaví na \"datová schránka\".\r\nSouhlasíte?\r\n(Při nesouhlasu se položka \"%2\" vymaže.)";
  const QString emptied =
      "UPOZORNĚNÍ!\r\nVymazáním datové schránky se položka\r\n\"%1\" nastaví na \"trvalá\".\r\nSouhlasíte?\r\n(Při nesouhlasu se do položky \"%2\" vrátí původní hodnota.)";
  if (asks &&
      !AskYesNo((box.isEmpty() ? emptied : filled).arg(f.rgOJakaAdr.Text().trimmed(), LabelOf(f.editODS).Text()))) {
    // Refusal undoes the edit of the box: a newly filled one becomes empty again, an emptied one
    // gets its former value.
    f.QOsoba["ODS"].Set(before);
  } else if (asks || !box.isEmpty()) {
    // With consent the contact becomes S for a filled box and T for an emptied one. Where nobody
    // is asked, only filling has an effect, and after emptying the contact stays as it was.
    f.QOsoba["OJAKAADR"].Set(box.isEmpty() ? "T" : "S");
    // When the field was left for BOK, the question came in between, so the save is started from
    // here.
    if (asks && f.ActiveControl == &f.BOK) SaveAfterQuestion();
  }
}

static void ConnectDataBox(TFStudos& f) {
  // Shared by both handlers, because the text noted on entering is needed on leaving, long after
  // this function has returned.
  const auto entered = std::make_shared<QString>();
  f.editODS.OnEnter = [&f, entered](TComponent*) { *entered = f.editODS.Text().trimmed(); };
  f.editODS.OnExit = WhileEditing(f, [&f, entered] { ApplyDataBoxContactRule(f, *entered); });
  f.rgOJakaAdr.OnClick = WhileEditing(f, [&f] {
    // While there is a data box, any other choice is turned back to index 3. The test for 3 also
    // ends a repeated call, should setting the index raise the click again.
    if (f.Now("ODS").trimmed().isEmpty() || f.rgOJakaAdr.ItemIndex() == 3) return;
    f.rgOJakaAdr.SetItemIndex(3);
    f.QOsoba["OJAKAADR"].Set("S");
  });
}

void CheckPastedText(TFStudos& f, KeyStroke& key) {
  const bool pastes = (key.Ctrl && key.Code == 'V') || (key.Shift && key.Code == keyInsert);
  const auto* bound = dynamic_cast<BoundControl*>(f.ActiveControl);
  const Field* field = pastes && bound && bound->FieldEditable() ? bound->BoundField() : nullptr;
  // The length is taken without surrounding spaces and may equal the size: for a field of 10, ten
  // characters pass and eleven do not.
  if (!field || field->Type != DataType::Text || ClipboardText().trimmed().size() <= field->Size) return;
  const QString tooLong = QString("Pozor! Vkládaný text je delší než povolených %1 znaků, ").arg(field->Size);
  const bool cut = f.ActiveControl == &f.MemoOPoZdravi;
  // Clearing the code stops the paste. MemoOPoZdravi is the exception, where the key goes through
  // and the message speaks of cutting.
  if (!cut) key.Code = 0;
  // The message waits until the key has been handled. The lambda copies its values, because the
  // locals are gone by then.
  Later([=] { ShowMsg(tooLong + (cut ? "došlo k jeho ořezání" : "proto nebyl vložen")); });
}

// Before the code lists are bound, which run these handlers after their own.
void ConnectPersonFields(TFStudos& f) {
  // The controls are matched to the members of Places by position, so their order here must follow
  // the struct.
  ConnectPlaces(f, { f.EditOStat, f.EditOKrok, f.EditOPsc, f.EditOMesto, f.EditOObec, f.EditOCobec, f.EOObec, f.EOCobec,
                     f.BTOPsc, f.BTOObec, f.BTOCobec, true });
  ConnectPlaces(f, { f.EditOStatP, f.EditOKrokP, f.EditOPscP, f.EditOMestoP, f.EditOObecP, f.EditOCobecP, f.EOObecP,
                     f.EOCobecP, f.BTOPscP, f.BTOObecP, f.BTOCobecP, false });
  for (TEdit* shown : { &f.EOObec, &f.EOCobec, &f.EOObecP, &f.EOCobecP, &f.edtVerDS, &f.eEmail, &f.eEmailZZZL }) {
    shown->SetReadOnly(true);
    shown->SetTabStop(false);
  }
  f.EditORKrok.OnExit = FillsHomeCountry(f, f.EditORKrok, "7777", "ORSTAT");
  f.EditOICO.OnExit = FillsHomeCountry(f, f.EditOICO, "999999999", "OSTATSS");
  f.EditORMisto.OnKeyPress = [](TComponent*, QChar& typed) {
    if (typed.isDigit()) typed = QChar();
  };
  for (TEdit* number : { &f.EditOMobil, &f.EditOTelef1, &f.EditOTelef2 }) number->OnKeyPress = AcceptsDigitsAnd(" S");
  for (TEdit* prefix : { &f.EditOPredMobil, &f.EditOPredTelef1, &f.EditOPredTelef2 })
    prefix->OnKeyPress = AcceptsDigitsAnd("+S");
  f.editODZPojistovna.OnKeyPress = AcceptsDigitsAnd(" .S");
  // The same handler serves the field and its button, so a citizenship picked from the list offers
  // the date too.
  f.EditOObc.OnExit = f.btOObc.OnClick = OffersChangeDate(f, "OOBC", f.EditODObc);
  f.EditOObcQ.OnExit = OffersChangeDate(f, "OOBCQ", f.EditODObcQ);
  f.chbOTrvCR.OnExit = OffersChangeDate(f, "OTRVCR", f.EditODTrvCR);
  f.EditOLogin.OnExit = WhileEditing(f, [&f] { ConfirmLogin(f); });
  f.CBOPrukStav.OnChange = WhileEditing(f, [&f] {
    const QString before = f.Before("OPRUKSTAV");
    // If the check rejects the new state, the combo returns to the one from the beginning of the
    // edit.
    if (!CheckIdCardStateChange(GetCharAt(before, 1), f.CBOPrukStav, "Stav průkazu"))
      SelectComboCode("PRUKST", before, f.CBOPrukStav);
  });
  ConnectDataBox(f);
  // How many characters fit in UTF-8 depends on the text, since an accented letter takes two
  // bytes, so the limit is set anew at each change.
  f.MemoOPoznamka.OnChange =
      WhileEditing(f, [&f] { SetMemoMaxLengthUtf8(f.MemoOPoznamka, f.QOsoba["OPOZNAMKA"].Size); });
}
