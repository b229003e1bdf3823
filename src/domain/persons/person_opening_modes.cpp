/*
 * Decides which person the window opens with and whether he is edited at once or only shown.
 * UkazOsoba resets the shared PersonState and branches by mode; the modes for a new record go
 * through ChooseForNewRecord, which looks the person up by birth number or web application and
 * undoes the state when nobody is chosen. The row of the application stays in the window's query
 * QW, from which later steps and a following opening in mode Again read. PersonState.PersonId
 * carries the choice from step to step, at times as a registry key that TakeFromRegistry must
 * first turn into a local one. The last functions keep an open window in step with the main list.
 */
#include "domain/persons/person_opening_modes.h"

#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/agenda/list_way.h"
#include "domain/persons/application_items.h"
#include "domain/persons/birth_code_generator.h"
#include "domain/persons/birth_number_dialog.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "domain/persons/matching_persons.h"
#include "domain/persons/person_host.h"
#include "domain/persons/person_window.h"
#include "domain/rules/duplicate_studies.h"
#include "domain/rules/identifiers.h"
#include "domain/rules/state_register_codes.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// A person whom the registry knows is edited only once the new study or application is saved.
static bool ShowPersonWindow(TFStudos& f) {
  // Set before the person is read; if the reading fails, ChooseForNewRecord takes it back.
  PersonState.EditDeferred = true;
  if (!f.OpenQOsoba(PersonState.PersonId, UsesPersonRegistry)) return false;
  f.Show();
  RefuseDeferredEdit();
  return true;
}

// An empty PersonId means a new person, who is edited at once in any case. A known one is edited
// at once only where no registry is used; otherwise he is shown and the edit waits.
static bool EditOrShow(TFStudos& f) {
  PersonState.Edit.NewPerson = PersonState.PersonId.isEmpty();
  return !UsesPersonRegistry || PersonState.Edit.NewPerson ? f.EditPerson() : ShowPersonWindow(f);
}

// A person whom only the registry knows gets a row here: "-1" is known by the birth number, "*…" by the registry's.
static bool TakeFromRegistry() {
  // A reference, so the local key replaces the registry's in PersonState itself. That makes a
  // second call harmless: an ordinary or empty key returns at once.
  QString& id = PersonState.PersonId;
  if (id != "-1" && !id.startsWith('*')) return true;
  const QString number = PersonState.Entered.BirthNumber;
  const int local = FillStOsoba(id == "-1" ? EditedPerson{ {}, number } : EditedPerson{ "-2", number, id });
  id = QString::number(local);
  PersonState.Edit.TakeFromRegistry = UsesPersonRegistry;
  // On failure "-1" stands in PersonId again, so the caller must stop here and not go on with that
  // key.
  return local != -1;
}

// ---- by the birth number

static void OpenInternRegistration(TFStudos& f, const QString& registration) {
  // The columns are renamed to those of a web application, and the ones this table lacks are added
  // as null, so that code reading QW finds the same names whichever way the person came.
  const char query[] = R"(
    select STFAKULTA UFAK, STSMLOUVA USMLOUVA, STJMENO UJMENO, STPRIJMENI UPRIJMENI, STRODC URODC, STDATNAR UDATNAR,
           STPOHLAVI UPOHL, STRMISTO URMISTO, STOPXPAS, STOP UOP, STOBC UOBC, STEMAIL UMAIL,
           STPREDTELEFON UPREDTELEFON, STTELEFON UTELEFON, STULICE UULICE, STCPORI UCPORI, STMESTO UMESTO, STPSC UPSC,
           STSTAT USTAT, STKROK UKROK, STDT UDUZAVRENO,
           null UROZEN, null UTITULY, null UTITUL, null UTITULZA, null URKROK, null URSTAT,
           null UOBEC, null UOBCIDOS, null UMOBIL, null UPREDMOBIL, null UOREZ1,
           case when STSIDENT is null then 'N' else (select STRVCR from STUD where SIDENT = STSIDENT) end UTRVCR
      from WSTUD
     where STID = :ID)";
  f.QW.SetSql(query, { { "ID", registration.toInt() } });
  // The exception leaves through ChooseForNewRecord, whose guard resets the state and closes the
  // query.
  if (!ExecQuery(f.QW)) throw Abort();
  PersonState.Edit.ApplicationLoaded = !f.QW.Empty();
}

static bool ChooseByBirthNumber(TFStudos& f, const PersonOpening& opening, ChosenPerson& chosen) {
  BirthNumberEntry entry{ .Person = { .BirthNumber = opening.BirthNumber },
                          .FieldId = opening.FieldId,
                          .FromApplication = !opening.BirthNumber.isEmpty() };
  // Reached by trainees of faculties outside InternFaculties; the others go by web application.
  // The first ten characters hold the birth number, padded with blanks if shorter: "123456789 55"
  // gives number 123456789 and registration 55.
  if (opening.Mode == PersonMode::Trainee) {
    entry.Person = { .BirthNumber = opening.Id.left(10).trimmed(), .CitizenshipMarker = kIntern };
    OpenInternRegistration(f, opening.Id.mid(10).trimmed());
  }
  if (!EnterBirthNumber(entry)) return false;
  PersonState.Entered = entry.Person;
  PersonState.PersonId = entry.PersonId;
  chosen.FieldId = entry.FieldId;
  if (!TakeFromRegistry()) return false;
  // A birth date or the foreigner's marker means that the number alone does not settle who it is,
  // so similar persons are searched for. TakeFromRegistry follows once more in case the search
  // leaves a registry key in PersonId; a local key passes through unchanged.
  const bool unsure = entry.Person.BirthDate.isValid() || entry.Person.CitizenshipMarker == kForeigner;
  if ((unsure && !FindMatchingPersons({ .Application = &f.QW })) || !TakeFromRegistry()) return false;
  if (!PersonState.PersonId.isEmpty() && PersonHost.ForgetInboxPerson) PersonHost.ForgetInboxPerson();
  return EditOrShow(f);
}

// ---- from a web application

// An applicant's application counts in the admission year, and from the year before for a second round or a course
// that is not public.
static const char kOfAdmissionYear[] = R"(
   and (w.USKR = :YEAR or w.USKR = :YEAR - 1
        and (w.UBEH = '2' or w.UCZV in (select KOD from CZV where NEVEREJNY in ('P', 'K')))))";

static bool OpenWebApplication(TFStudos& f, const QString& number) {
  const bool intern = PersonState.InternApplicationMode;
  // Items are named without the leading U, which the join below supplies: SKR and SMLOUVA become
  // "w.USKR, w.USMLOUVA". The loop includes group kItemGroups itself.
  QStringList items{ "SKR" };
  if (intern) items += QStringList{ "SMLOUVA", "PHOTO", "IDENT", "PST_OD", "PST_DO" };
  for (int group = 0; group <= kItemGroups; ++group) items += ItemsOfGroup(group);
  QString sql = "select 'x' STOPXPAS, null UDATNAR, w.U" + items.join(", w.U") + " from " +
                (intern ? "WSTAZU" : "WUCHA") +
                " w where w.UIDENT = :ID and w.UPLATNA = 'A' and (:FACULTY is null or w.UFAK = :FACULTY)";
  // An empty faculty switches the faculty condition of the query off, for installations that may
  // transfer applications of all faculties.
  const bool anyFaculty = Settings().AllFacultiesTransferInstallations.Contains(InstallationCode);
  QVariantMap values{ { "ID", number.toLongLong() }, { "FACULTY", anyFaculty ? QString() : CurrentFaculty } };
  if (!intern) {
    // For admission year 2025 this takes all applications of 2025, and of 2024 just those of round
    // 2 or of a course marked P or K.
    sql += kOfAdmissionYear;
    values["YEAR"] = GetFacultyParams().uchSkR;
  }
  f.QW.SetSql(sql, values);
  if (!ExecQuery(f.QW, { .Caption = "Chyba při převodu webové přihlášky" })) return false;
  if (f.QW.Empty()) {
    ShowMsg("Webová přihláška s číslem " + number +
            " nebyla nalezena\r\nnebo ještě není uzavřena (= potvrzena uchazečem).");
    return false;
  }
  const QString year = f.QW["USKR"].Text(), planned = QString::number(GetFacultyParams().pmWStazUchSkr);
  const QString question =
      "Rok přihlášky (%1) se neshoduje s rokem v harmonogramu (%2). Chcete přesto přihlášku převést";
  // Applicants were held to the right year by the query. For interns a different year is a
  // question, and refusing it ends the opening.
  return !intern || year == planned || AskYesNo(question.arg(year, planned), true);
}

// Slovaks born since 1993 come with a substitute code, which differs from application to application.
static bool FindPersonBySlovakId() {
  const EnteredPerson& entered = PersonState.Entered;
  const bool young = BirthNumberToYear(entered.BirthNumber) > "1992";
  // All three must hold: Slovak citizenship, a number that is not a real birth number, and birth
  // in 1993 or later. The years are compared as text, which works for four digits.
  if (entered.CitizenshipMarker != "703" || IsRealBirthNumber(entered.BirthNumber) || !young) return false;
  const QString found =
      Value("select min(OIDENT) from OSOBA where OOBCIDOS = :ID and OOBC = '703'", { { "ID", entered.ForeignId } })
          .toString();
  // PersonId is replaced only on a hit, so the result of the search by birth number survives a
  // miss.
  if (!found.isEmpty()) PersonState.PersonId = found;
  return !found.isEmpty();
}

// A person without a key here cannot have a study yet, so there is nothing to compare. True ends
// the opening in ChooseByWebApplication.
static bool IsDuplicate(Dataset& application) {
  if (PersonState.PersonId.isEmpty()) return false;
  const int year = application["USKR"].AsInt();
  return IsDuplicateStudy({ .OfApplicant = !PersonState.InternApplicationMode,
                            .Person = PersonState.PersonId.toInt(),
                            .Year = year,
                            .Faculty = application["UFAK"].Text(),
                            .Programme = DeriveSimsCodes(application["UFID"].Text(), year).Programme,
                            .Kind = application["UDRUH"].Text(),
                            .Form = application["UFST"].Text(),
                            .Field = application["UOBOR"].Text(),
                            .Course = application["UCZV"].Text() });
}

static bool ChooseByWebApplication(TFStudos& f, const PersonOpening& opening, ChosenPerson& chosen) {
  QString number = opening.Id.trimmed();
  if (PersonState.InternApplicationMode) {
    // In this mode the dialog returns the number of the application in PersonId, not the key of a
    // person.
    BirthNumberEntry entry{ .Person = { .BirthNumber = number, .CitizenshipMarker = kIntern },
                            .FieldId = opening.FieldId };
    if (!EnterBirthNumber(entry)) return false;
    number = entry.PersonId;
    chosen.FieldId = entry.FieldId;
  }
  if (!OpenWebApplication(f, number)) return false;
  PersonState.Entered = { .BirthNumber = f.QW["URODC"].Text(),
                          .ForeignId = f.QW["UOBCIDOS"].Text(),
                          .Sex = f.QW["UPOHL"].Text().left(1),
                          .StudyKind = f.QW["UDRUH"].Text().left(1),
                          .CitizenshipMarker = f.QW["UOBC"].Text() };
  // min gives one row even when nobody matches; the key is then empty and the person counts as
  // new. Of several matches the lowest key is taken.
  PersonState.PersonId =
      Value("select min(OIDENT) from OSOBA where ORODC = :NUMBER", { { "NUMBER", f.QW["URODC"].Text() } }).toString();
  // FindPersonBySlovakId stands first because it also sets PersonId. Citizens with code 203 and
  // Slovaks it has found skip the search for similar persons.
  const bool unsure = !FindPersonBySlovakId() && PersonState.Entered.CitizenshipMarker != "203";
  if (unsure && !FindMatchingPersons({ .For = MatchFor::WebApplication, .RecordId = number, .Application = &f.QW }))
    return false;
  // The order matters: IsDuplicate turns PersonId into a number, and a registry key such as "*12"
  // would become 0.
  if (!TakeFromRegistry() || IsDuplicate(f.QW)) return false;
  chosen.Transfer = StudyItemLines(f.QW, PersonState.InternApplicationMode);
  PersonState.Edit.ApplicationLoaded = true;
  PersonState.BulkImport = opening.BulkImport;
  PersonState.BulkImportActive = opening.BulkImport && PersonState.InternImportLevel < 3;
  return EditOrShow(f);
}

// ---- the modes

static ChosenPerson ChooseForNewRecord(TFStudos& f, const PersonOpening& opening) {
  ChosenPerson chosen{ .FieldId = opening.FieldId };
  bool found = false;
  // Runs on every way out, including an Abort thrown below. Unless a person was found, the state
  // returns to the one still in the window and the application is closed; after success QW stays
  // open for mode Again.
  const auto end = qScopeGuard([&] {
    if (found) return;
    PersonState.NewStudyPersonPending = PersonState.EditDeferred = false;
    PersonState.Edit = {};
    PersonState.PersonId = f.Now("OIDENT");
    f.QW.Close();
  });
  PersonState.NewStudyPersonPending = true;
  if (opening.Mode == PersonMode::WebApplication || PersonState.InternApplicationMode) {
    found = ChooseByWebApplication(f, opening, chosen);
  } else if (opening.Mode == PersonMode::ForNewRecord) {
    found = UsesPersonRegistry ? ShowPersonWindow(f) : f.EditPerson();
  } else {
    found = ChooseByBirthNumber(f, opening, chosen);
  }
  if (!found) return {};
  chosen.Id = PersonState.PersonId;
  return chosen;
}

ChosenPerson UkazOsoba(const PersonOpening& opening) {
  TFStudos& f = PersonWindow();
  // An edit in progress is not disturbed: the window comes to the front, the state is left alone
  // and the caller gets an empty choice.
  if (f.Editing() || (opening.Mode == PersonMode::Show && f.Visible())) {
    f.BringToFront();
    return {};
  }
  PersonWindowState& state = PersonState;
  state.PersonId = opening.Id;
  state.Edit = {};
  // The old deferral is remembered for mode Again, while the live flag is cleared so that the edit
  // can start. Other modes clear the remembered one as well.
  state.EditDeferredAtOpen = std::exchange(state.EditDeferred, false);
  state.NewStudyPersonPending = false;
  // Must come before the resets below: it needs the application still open in QW and the bulk
  // import flags of the opening before.
  if (opening.Mode == PersonMode::Again) {  // goes on with what the opening before it has left
    state.Edit.ApplicationLoaded = f.QW.Active() && !f.QW.Empty();
    state.Entered.CitizenshipMarker.clear();
    f.EditPerson();
    return {};
  }
  state.Entered = {};
  state.BulkImport = state.BulkImportActive = state.EditDeferredAtOpen = false;
  state.InternApplicationMode =
      opening.Mode == PersonMode::Trainee && Settings().InternFaculties.Contains(CurrentFaculty);
  f.QW.Close();
  if (opening.Mode == PersonMode::Show) {
    f.OpenQOsoba(opening.Id);
    f.Show();
  } else if (opening.Mode == PersonMode::Edit) {
    f.eDok = opening.Verified;
    // The verified values belong to this one edit; the guard drops them even if EditPerson ends by
    // an exception.
    const auto forget = qScopeGuard([&] { f.eDok.clear(); });
    f.EditPerson();
  } else {
    return ChooseForNewRecord(f, opening);
  }
  return {};
}

void ShowListedPerson(PersonMode mode) {
  const QString person = ListedValue("OIDENT");
  if (person.isEmpty()) {
    ShowMsg("Není co ...");
  } else {
    if (mode == PersonMode::Edit) NameWhoStandsIn(FStudos);
    UkazOsoba({ .Mode = mode, .Id = person });
  }
}

// ---- beside the main window

static bool IsBrowsing() { return FStudos && FStudos->Visible() && !FStudos->Editing(); }

void FollowListedPerson() {
  // While a person is being chosen for a new study, moving in the list must not replace him in the
  // window.
  if (!IsBrowsing() || PersonState.NewStudyPersonPending) return;
  const QString person = ListedValue("OIDENT");
  if (person != FStudos->Now("OIDENT")) {
    FStudos->OpenQOsoba(person);
    return;
  }
  FStudos->AktualizujZobrDS();  // of another study of the same person
  FStudos->gSouhlas.Repaint();
}

// Unlike FollowListedPerson it reads the person again even when he is the one already shown, and
// it ends a pending choice first.
void CloseShownPerson() {
  PersonState.NewStudyPersonPending = false;
  if (IsBrowsing()) FStudos->OpenQOsoba(ListedValue("OIDENT"));
}

// Rights are set before the person is read. A hidden window is opened with an empty key and so
// holds no person until it is next shown; a window in edit is left as it is.
void ArrangePersonWindow() {
  if (!FStudos || FStudos->Editing()) return;
  FStudos->OsobaNastavPodlePrav(true);
  FStudos->OpenQOsoba(FStudos->Visible() ? ListedValue("OIDENT") : QString());
}
