/*
 * Shows one person row, from OSOBA or from the registry copy STOSOBA, and refreshes what depends
 * on it. OpenQOsoba is the centre: it replaces the row in QOsoba, finds the facts, reopens
 * consents and recognitions, applies the rights, and then fills the labels, photograph and
 * caption. The constructor ends with that same path for nobody, and PersonWindow() hands out the
 * one registered instance. ShowForEdit and EditDetail run an edit modally in this same window.
 * PersonState is shared with the dialogs and the windows that open a person, so its PersonId and
 * Facts must be current before marks and related rows are drawn.
 */
#include "domain/persons/person_window.h"

#include <QImage>

#include "common/forms/form_entries.h"
#include "common/program_kind.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/agenda/agenda_fields.h"
#include "domain/agenda/beside_list.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/persons/birth_number_change.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "domain/persons/field_history.h"
#include "domain/persons/person_facts.h"
#include "domain/persons/person_host.h"
#include "domain/persons/person_last_change.h"
#include "domain/persons/person_save.h"
#include "domain/persons/specific_needs_summary.h"
#include "domain/persons/visas.h"
#include "domain/rules/identifiers.h"
#include "domain/rules/person_studies.h"
#include "domain/staff/login_names.h"
#include "platform/drawing/photograph.h"
#include "platform/ui/pictures.h"
#include "platform/ui/screen.h"
#include "platform/ui/tab_stops.h"
#include "shell/faculty_parameters.h"
#include "shell/form_edit_modes.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/program_variant.h"
#include "shell/rights.h"
#include "shell/session_state.h"
#include "shell/window_list_window.h"

// The frame beside the tabs in unscaled points; ShowPersonPhoto asks for the picture at twice this
// size.
static constexpr QSize kPhotoSize(120, 150);

// Lays out the column beside the tabs. ShowMarks decides which marks are seen, while
// ShowParenthoodCount and ShowRelatedRows supply the count and the summaries. The doubled
// ampersand in "Kdo && Kdy" shows as one, since a single one marks the shortcut letter.
Item TFStudos::SidePanel() {
  return In(PanelFoto,
            { Row({ Spring, In(PFoto, { Foto }), Spring }), LMatricni, LSdeleni("Lze zasílat sdělení"),
              LPracuje("Zaměstnanec VQ"), LVizovaPovinnost("Vízová povinnost v ČR!"), LRodic,
              Col({ TRodic("Rodičovství...") }), LZdravOmez, Col({ TZdravOmez("Specifické potřeby...") }), LVizum,
              Col({ TVizum("Víza..."), TUvazky("Úvazky..."), TPlatby("Přijaté platby"), TStud("Studia..."),
                    TNUcha("Přihlášky..."), TAUcha("Archiv uchazečů..."), TExterniOsData("Údaje v externím IS"),
                    bKdoKdyLog("Kdo && Kdy") }),
              Spring, In(pZmena, { Label("Posl. úpravu provedl:"), DBTOKdo, DBTODT, eJmeno, eEmail }),
              In(pInfoZZZL, { Label("Posl. úpravu provedl:"), LKdoZZZL, LDTzzzl, LJmenoZZZL, eEmailZZZL }) });
}

TFStudos::TFStudos() : TVanteroForm("FStudos", "Evidence") {
  // Registered before anything else, so that code reached from the rest of this constructor
  // through PersonWindow() finds this object instead of building a second one.
  FStudos = this;
  ClosesWithMainWindow = true;
  dsOsoba.AutoEdit = false;
  DBTOKdo.DataField = "OKDO";
  DBTODT.DataField = "ODT";
  PFoto.SetWidth(kPhotoSize.width());
  PFoto.SetHeight(kPhotoSize.height());
  Foto.SetStretch(true);
  PFoto.SetGround(clWindow);
  PanelFoto.SetWidth(216);
  OsobaNastavColor();
  Body({ Fill(Row({ Fill(In(Notes, { AddressPage(), IdentityPage(), AccountsPage(), OtherPage(), RecognitionsPage(),
                                     ConsentsPage() })),
                    SidePanel() })),
         In(PanelZmiz, { Buttons({ TPodpora, Bprior("Předcházející"), Bnext("Další") },
                                 { BOprava("&Oprava"), BOprRC("Oprava &rod.čísla"), bRKod("Změna r.č. na rodný kód"),
                                   BZmiz("&Zmiz") }) }),
In(PanelOKCanc, { Buttons({}, { BOK("&OK"), BCancel("&Návrat") }) }) },
       1260, 790);
  BindFields(*this, dsOsoba);
  for (TLabel* label : { &LRodic, &LZdravOmez, &eJmeno, &LJmenoZZZL }) label->SetWordWrap(true);
  for (TLabel* label : { &LMatricni, &LPracuje, &LVizovaPovinnost }) label->SetBold();
  LVizovaPovinnost.SetInk(clMaroon);
  PersonState.VisaTracking = IsDebugAccount() && IsTestDbHost;

  ConnectPersonFields(*this);
  ConnectPersonTools(*this);
  ConnectRecognitions();
  ConnectConsents();
  // Works for a label whose focus control is bound to the person row; labels of consents,
  // recognitions or plain controls fall out at the source test. A person who is new or just
  // prepared from the registry is skipped as well, since the journal is searched by the OIDENT of
  // the shown row.
  const Event showHistory = [this](TComponent* label) {
    if (!HasPerson() || PersonState.Edit.Fresh()) return;
    const auto* bound = dynamic_cast<BoundControl*>(static_cast<TLabel*>(label)->FocusControl());
    if (!bound || bound->Source() != &dsOsoba) return;
    ShowFieldHistory({ .Label = label,
                       .JournalTable = "ZZZL_OSOBA",
                       .Record = { "OIDENT = :ID", { { "ID", Now("OIDENT") } } },
                       .ReasonColumn = "ODUVODZMEN" });
  };
  HookLabelHelp(*this, showHistory, "ZZZL_OSOBA");
  BOprava.SetDefault(false);  // an Enter for the document of a change comes here when nothing has changed
  ON(BOprava, Click);
  BOprRC.OnClick = [](TComponent*) { CorrectBirthNumber(); };
  bRKod.OnClick = [](TComponent*) { ReplaceBirthNumberByCode(); };
  BOK.OnClick = [](TComponent*) { SaveEditedPerson(); };
  BCancel.OnClick = [](TComponent*) { AbandonEditedPerson(); };
  BZmiz.OnClick = [this](TComponent*) { Close(); };
  // Returning false keeps the current page. An unfinished recognition or consent holds the user
  // there, but an edit of the person itself does not, because its fields are spread over several
  // pages.
  Notes.OnChanging = [this] {
    const bool held = qUznani.Editing() || qSouhlas.Editing();
    if (held) Beep();
    return !held;
  };
  KeepCommandsBesideList(*this, [this] { return Editing() || PersonState.NewStudyPersonPending; });
  OnCloseQuery = [this] { return MayCloseInMode(Editing()); };
  OnActivate = [this] { AktualizujZobrDS(); };
  OnKeyDown = [this](TComponent*, KeyStroke& key) { FormKeyDown(key); };
  // The full pass over the rights is done here once; OpenQOsoba repeats just the part that depends
  // on the person.
  OsobaNastavPodlePrav(true);
  OpenQOsoba({});
}

// Clearing the pointer lets the next PersonWindow() build a new window instead of returning a dead
// one.
TFStudos::~TFStudos() { FStudos = nullptr; }

// The result of new is not lost: the constructor stores it in FStudos. Callers get a reference and
// must not delete it.
TFStudos& PersonWindow() { return FStudos ? *FStudos : *new TFStudos; }

void TFStudos::OsobaNastavColor() {
  for (TPanel* panel : { &PanelFoto, &PanelZmiz, &PanelOKCanc }) panel->SetGround(RoleGround());
}

// Takes the first editable TDBEdit, in component order, that lies on the active page. The inner
// loop climbs the parents until it meets that page or runs out, so a null page means the field is
// elsewhere. Without a match the result is null and ShowForEdit leaves the focus alone.
static TControl* FirstEntryField(TFStudos& f) {
  for (TComponent* component : f.Components) {
    auto* edit = dynamic_cast<TDBEdit*>(component);
    const TComponent* page = component;
    while (page && page != f.Notes.ActivePage()) page = page->Parent;
    if (edit && page && !edit->ReadOnly() && edit->CanFocus()) return edit;
  }
  return nullptr;
}

// The window is shown before it becomes modal, so that it stays an ordinary one: as a dialog it would go on covering
// the main window after the edit.
int TFStudos::ShowForEdit(TControl* first) {
  Show();
  ForgetTyping();
  // The focus goes to the caller's field, else to the field the user pointed at, else to the first
  // entry field of the page. For the person of a new study the pointed field is not considered.
  const bool pointed = !first && !PersonState.NewStudyPersonPending && GoToPointedField(*Notes.ActivePage());
  if (!first && !pointed) first = FirstEntryField(*this);
  if (first) first->SetFocus();
  if (PersonState.BulkImportActive && QOsoba.Editing()) {
    // Deferred, because the click has to arrive when ShowModal below is already running; clicked
    // here directly, it would end the edit before the modal part began.
    Later([this] { BOK.Click(); });  // once: what an import cannot confirm waits for the user
  }
  const int result = ShowModal();
  ForgetTyping();
  AktualizujZobrDS();
  return result;
}

// Expects rows to be in edit already. The buttons of the page confirm or cancel the rows; whatever
// is still in edit when the window ends is cancelled by the guard, also after an exception. The
// second Show brings the window back as an ordinary one once the modal part is over.
void TFStudos::EditDetail(Dataset& rows, TControl& first) {
  SetEnabled({ PanelFoto, PanelZmiz }, false);
  // Remembered, since the button may have been disabled before and must not come back enabled.
  const bool counts = TDuplicStud.Enabled();
  TDuplicStud.SetEnabled(false);  // it reads the person and all that belongs to him anew
  const auto end = qScopeGuard([&] {
    if (rows.Editing()) rows.Cancel();
    SetEnabled({ PanelFoto, PanelZmiz }, true);
    TDuplicStud.SetEnabled(counts);
  });
  ShowForEdit(&first);
  Show();
}

// ---- the person

static void FindFacts(TFStudos& f) {
  // Everything is reset first, so that without a person, or after an early return, no fact of the
  // previous one remains.
  PersonFacts& facts = PersonState.Facts;
  facts = {};
  f.LMatricni.SetText({});
  if (!f.HasPerson()) return;
  const int person = f.QOsoba["OIDENT"].AsInt();
  facts.IsEmployee = GetStudentEmployment(f.Now("OIDOS"), facts.EmploymentText);
  facts.IsActiveStudent = WorksOnApplications() && GetActiveStudiesOfPerson(person, facts.ActiveStudiesText);
  // The kind 'C' is counted only when 'O' finds nothing, because one hit is enough for
  // RegisterRelevant.
  const PersonStudies degrees = CountPersonStudies(person, 'O');
  facts.RegisterStudent = degrees.Any;
  facts.RegisterRelevant = degrees.Any || CountPersonStudies(person, 'C').Any;
  // Any can be true while Count is 0; the label then reads "Matriční uchazeč". ShowMarks later
  // hides the label unless RegisterStudent is set.
  f.LMatricni.SetText(degrees.Count > 0 ? "Matriční student" : "Matriční uchazeč");
}

// With fromRegistry the row is first prepared in STOSOBA. The preparation has to give the number
// asked for: for "123" a result of 123 goes on, while 124 or -1 returns false before PersonState
// or the shown row is touched. An empty id accepts whatever number was prepared. A false result
// after that point means the query found nobody and the window stands empty.
bool TFStudos::OpenQOsoba(const QString& id, bool fromRegistry) {
  QString person = id;  // id may be PersonState's own
  if (fromRegistry) {
    const int prepared = FillStOsoba({ .Id = person, .BirthNumber = PersonState.Entered.BirthNumber });
    if (prepared == -1 || (!person.isEmpty() && prepared != person.toInt())) return false;
    person = QString::number(prepared);
  }
  PersonState.PersonId = person;
  {
    // The inner block ends the hold before the steps below read the new row.
    const Dataset::Hold hold(QOsoba);
    QOsoba.Close();
    // An empty id is looked up as -1, the same number that ShowRelatedRows uses for no person, so
    // the query is still opened and the window simply has no row.
    QOsoba.SetSql(QString("select * from %1 where OIDENT = :ID").arg(fromRegistry ? "STOSOBA" : "OSOBA"),
                  { { "ID", person.isEmpty() ? "-1" : person } });
    if (ExecQuery(QOsoba)) ApplyFieldGroupTags(QOsoba, FieldGroups);
  }
  // The facts come first because ShowMarks draws from them, and the rights are applied after
  // consents and recognitions have been reopened.
  FindFacts(*this);
  OpenConsents();
  OpenRecognitions();
  OsobaNastavPodlePrav(false);
  SetEditMode(false);
  ShowRelatedRows();
  ShowMarks();
  ShowCaption(true);
  // The host is told last, when the row, the rights and the labels already agree.
  if (PersonHost.PersonShown) PersonHost.PersonShown();
  return HasPerson();
}

// What the university's systems entitle the person to.
static QString Entitlements(const QString& personNumber) {
  // Cards have no validity, so their two date columns are null and only licences get a range. The
  // descending order puts "průkaz" before "licence".
  const char query[] = R"(
    select 'průkaz ' || decode(DRUH, 'STUD', 'studenta', 'STAZ', 'stážisty', DRUH) NAROK, null DOD, null DDO
      from VESK_NAROK_PRUKAZ where CISLO_VQ = :NUMBER
     union all
    select 'licence ' || DRUH, to_char(DOD, 'dd.mm.yyyy'), to_char(DDO, 'dd.mm.yyyy')
      from VESK_NAROK_LICENCE where CISLO_VQ = :NUMBER
     order by 1 desc, 2)";
  Query rows;
  rows.SetSql(query, { { "NUMBER", personNumber } });
  if (!ExecQuery(rows)) return {};
  QStringList all;
  for (; !rows.Eof(); rows.Next()) {
    const QString from = rows["DOD"].Text(), to = rows["DDO"].Text();
    // One filled end is enough for the brackets; a licence with a start but no end reads "licence
    // X (start - )".
    all << rows["NAROK"].Text() + ((from + to).isEmpty() ? QString() : " (" + from + " - " + to + ")");
  }
  return all.isEmpty() ? QString() : "Nárok: " + all.join(", ");
}

void TFStudos::ShowRelatedRows() {
  // The queries below run without a person too, with -1, so that their labels and groups are
  // emptied rather than left from the previous one.
  const int person = HasPerson() ? QOsoba["OIDENT"].AsInt() : -1;
  if (!AtUniversity()) ShowWebLoginPerson(Now("OKDO"), eEmail, eJmeno);
  if (pInfoZZZL.Visible()) KdoKdyLog(false);
  LNaroky.SetText(AtUniversity() && HasPerson() ? Entitlements(Now("OIDOS")) : QString());
  LZdravOmez.SetText(GetSpecificNeedsSummary({ .Kind = "O", .Person = person }));
  ShowParenthoodCount();
  ShowVisaValidity(PersonState.PersonId, LVizum);
  ShowPersonPhoto();
  AktualizujZobrDS();

  const char tests[] = R"(
    select * from SCIOTEST
     where SCOIDENT = :ID and SCSKR = nvl(:YEAR, (select max(SCSKR) from SCIOTEST where SCOIDENT = :ID)))";
  // With a year the query returns the tests of that admission year. Without one nvl falls back to
  // the highest SCSKR that the person has, which gives the latest tests.
  const QString year = Variant().Persons.TestsOfAdmissionYear ? QString::number(GetFacultyParams().uchSkR) : QString();
  QSCIO.Close();
  QSCIO.SetSql(tests, { { "ID", person }, { "YEAR", year } });
  gbSCIO.SetVisible(ExecQuery(QSCIO) && !QSCIO.Empty());
}

void TFStudos::ShowPersonPhoto() {
  // Hidden before any return, so that the previous person's face cannot stay beside a new name.
  Foto.SetVisible(false);
  if (!HasPerson()) return;
  Query photo;
  photo.SetSql("select FOTO from STUDFOTO where OIDENT = :ID and FSIZE = 'L'", { { "ID", Now("OIDENT") } });
  if (!ExecQuery(photo, { .Caption = "Chyba při načítání fotografie" }) || photo.Empty() || photo["FOTO"].IsNull())
    return;
  try {
    // At a scale of 1 this asks for 240 x 300 points, twice the frame. A picture that cannot be
    // read leaves the image hidden and the rest of the window usable.
    Foto.SetPicture(ReadPicture(photo["FOTO"].AsBytes(), kPhotoSize * 2 * Scale()));
    Foto.SetVisible(true);
  } catch (const Error& error) {
    ShowMsg("Nelze zobrazit fotografii: " + error.Text);
  }
}

void TFStudos::ShowParenthoodCount() {
  const Where valid("ROIDENT = :ID and PLATNY = 'A'", { { "ID", Now("OIDENT") } });
  // Nobody is asked for without a person, and a count that could not be obtained is shown as 0.
  const int count = HasPerson() ? CountRows("OSOBA2RODIC", valid).value_or(0) : 0;
  LRodic.SetText(QString("Uznaná doba rodičovství (%1 zázn.)").arg(count));
}

// Reads PersonState.Facts and the current row, so FindFacts must have run for this person. Now()
// gives an empty text while the dataset is closed, which hides the marks that wait for "A".
void TFStudos::ShowMarks() {
  LMatricni.SetVisible(PersonState.Facts.RegisterStudent);
  LSdeleni.SetVisible(Now("OSDELENI") == "A");
  LPracuje.SetVisible(PersonState.Facts.IsEmployee);
  LVizovaPovinnost.SetVisible(HasPerson() && HasVisaObligation(Now("OOBC"), Now("OTRVCR") == "A"));
  LPohlNazev.SetText(GetCodeName("POHL", Now("OPOHL")));
  LISIC.SetText(Now("OISIC") == "A" ? "Průkaz ISIC: ano" : "Průkaz ISIC: ne");
  LZPzkr.SetText(Now("OZPOJISTOVNA").isEmpty() ? QString() : GetCodeListColumn("ZPOJ", Now("OZPOJISTOVNA"), "ZKRATKA"));
  for (TDBEdit* note : { &EditOPoznMobil, &EditOPoznTelef1, &EditOPoznTelef2 }) note->SetHint(note->Text());
}

// The birth number decides the date of birth when there is one, and ODATNAR serves otherwise. With
// known false the person is still being entered, so the caption carries the number or the date
// instead of a name.
void TFStudos::ShowCaption(bool known) {
  const QString number = Now("ORODC");
  const QString born = number.isEmpty() ? Now("ODATNAR") : BirthNumberToDateText(number);
  if (!known) return SetCaption("Nová osoba " + (number.isEmpty() ? born : number));
  SetCaption(HasPerson() ? Now("OPRIJMENI") + " " + Now("OJMENO") + " - " + born : "Evidence");
}

// The value belongs to the list, not to this window, so it is taken over only while the list
// stands on the same OIDENT. The list can move meanwhile, hence the repeat on activation and after
// each edit.
void TFStudos::AktualizujZobrDS() {
  const QString verified = ListedValue("OIDENT") == PersonState.PersonId ? ListedValue("DS") : QString();
  edtVerDS.SetText(verified.isEmpty() ? "---" : verified);
}

// ---- events

void TFStudos::FormKeyDown(KeyStroke& key) {
  // The order of the branches matters. Pasted text is checked first and may swallow the key;
  // changing pages and Escape work during an edit; everything below the Editing() test is for a
  // window at rest.
  CheckPastedText(*this, key);
  const bool ctrl = key.Ctrl && !key.Shift && !key.Alt;
  if (ctrl && (key.Code == keyPageUp || key.Code == keyPageDown)) {
    // The exchange reads the old code and clears it at once, so the focused control does not act
    // on the key again.
    Notes.SelectNext(std::exchange(key.Code, 0) == keyPageDown);
  } else if (key.Code == keyEscape && Editing()) {
    // Escape presses the cancel button of whatever is in edit. Editing() covers three datasets, so
    // when neither the person nor a recognition is in edit, it must be a consent.
    key.Code = 0;
    (QOsoba.Editing() ? BCancel : qUznani.Editing() ? bUznCancel : bSouhlCancel).Click();
  } else if (Editing() || dynamic_cast<TComboBox*>(ActiveControl)) {
    // The key stays untouched, since arrows belong to the field being edited or to the open combo
    // box.
    return;
  } else if (ctrl && (key.Code == keyLeft || key.Code == keyUp || key.Code == keyRight || key.Code == keyDown)) {
    TButton& step = key.Code == keyLeft || key.Code == keyUp ? Bprior : Bnext;
    // Cleared even when the button is hidden; the key then does nothing at all.
    key.Code = 0;
    if (step.Visible()) step.Click();
  } else if (key.Code == keyF3 && PersonHost.QuickSelection) {
    key.Code = 0;
    PersonHost.QuickSelection();
  } else if (key.Code == keyF9) {
    TFOkna::Ukaz(this);
  } else if (key.Code == keyF11 && HostMainWindow) {
    HostMainWindow->Form().BringToFront();
  }
}

// The key is that of a person; with "edit" before it the person is being edited.
static const Picture picture("FStudos", [](QString key) {
  TFStudos& window = PersonWindow();
  // Must be read before remove() changes the key: "edit123" opens person 123 and begins an edit,
  // while "edit" alone or an empty key takes the default person.
  const bool edit = key.startsWith("edit");
  window.OpenQOsoba(key.remove("edit").isEmpty() ? "1000001" : key);
  if (edit) window.BeginPersonEdit();
  return &window;
});
