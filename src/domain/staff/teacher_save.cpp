// "&OK" of the teacher window: what a valid staff person is, and the one transaction that stores person and teacher.
#include "common/feature_switches.h"
#include "common/forms/form_entries.h"
#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/persons/accounts_and_used_values.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "domain/staff/login_names.h"
#include "domain/staff/teacher_window.h"
#include "domain/staff/web_access_dialog.h"
#include "domain/staff/web_logins.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/email_checks.h"
#include "domain/validation/personal_data_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/one_of.h"
#include "shell/faculty_parameters.h"
#include "shell/login_account.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "shell/safe_save.h"

// The first letter of the column picks the dataset: "U" reads the teacher's row, anything else the
// person's. The value is the one being edited, not the one stored in the database.
static QString Now(TUcitEdit& f, const char* column) { return (column[0] == 'U' ? f.QUcit : f.QOsoba)[column].Text(); }
static bool Has(TUcitEdit& f, const char* column) { return !Now(f, column).isEmpty(); }
// Either the flag or a date of death is enough.
static bool IsDead(TUcitEdit& f) { return Now(f, "OZEMREL") == "A" || Has(f, "ODZEMREL"); }
// Differ and Same both ignore case and both answer false when one side is empty: "" against "123"
// neither differs nor agrees. A missing value therefore raises no conflict by itself.
static bool Differ(const QString& a, const QString& b) {
  return !a.isEmpty() && !b.isEmpty() && a.toUpper() != b.toUpper();
}
static bool Same(const QString& a, const QString& b) { return !a.isEmpty() && a.toUpper() == b.toUpper(); }

// ---- identity

static bool CheckTeacherCode(TUcitEdit& f) {
  TDBEdit& code = f.CodeEdit();
  // A read-only code is accepted as it stands; only a code that can be typed must be filled in and
  // unused.
  if (!code.ReadOnly()) {
    if (!CheckFilled(code, "kód")) return false;
    if (Value("select count(*) from UCITNUM where UKOD = :CODE", { { "CODE", Now(f, "UKOD") } }).toInt() > 0) {
      return Refuse({ code }, "Učitel s tímto kódem již existuje!");
    }
  }
  // With this feature a person may have only one record for a faculty and department. The record
  // being saved is left out by its own code, so saving it again raises no conflict.
  if (!IsFeatureOn(Feature::TeachersArePersons) || !f.SingleRecord) return true;
  const QVariantMap values{
    { "CODE", Now(f, "UKOD") }, { "ID", f.Opening.Person.Id }, { "FAK", f.Faculty() }, { "USTAV", Now(f, "UUSTAV") }
  };
  const QVariant others = Value(
      "select count(*) from UCITNUM where UKOD <> :CODE and UOIDENT = :ID and UFAKULTA = :FAK and UUSTAV = :USTAV",
      values);
  return others.toInt() == 0 || Refuse({ f.EditUstav }, "Učitel na této fakultě a ústavu již existuje!");
}

static bool CheckMinimumIdentity(TUcitEdit& f) {
  // Applies only in the faculty that enters persons, and only to a new record or an active
  // teacher. Elsewhere an incomplete identity passes.
  const bool needed = GetFacultyParams(f.Faculty()).pmBlokOsoba &&
                      SameCode(Settings().PersonEntryFaculty, f.Faculty()) &&
                      (f.Opening.New || (f.SingleRecord && f.chbAktivni.Checked()));
  // A birth number can stand in for birth date and sex, but the citizenship is still needed. For
  // example, date and sex without citizenship are refused unless there is a person number.
  const bool born = Has(f, "ORODC") || (Has(f, "ODATNAR") && Has(f, "OPOHL"));
  if (!needed || Has(f, "OIDOS") || (born && Has(f, "OOBC"))) return true;
  const QString fault =
      "Pro uložení %1osoby je třeba vyplnit:\r\n1. \"Osobní číslo (ID osoby)\"\r\nnebo\r\n2. \"Rodné číslo\" a \"Stát - občanství\"\r\nnebo\r\n3. \"Datum narození\", \"Pohlaví\" a \"Stát - občanství\"";
  return Refuse({ f.editRodC }, fault.arg(f.Opening.New ? "nové " : ""));
}

static bool CheckBirth(TUcitEdit& f) {
  const QString number = Now(f, "ORODC");
  if (CheckDateEdit({ f.editDatNar, "datum narození" }) && Has(f, "ODATNAR") && !number.isEmpty() &&
      f.QOsoba["ODATNAR"].AsDay() != BirthNumberToDate(number)) {
    return Refuse({ f.editRodC }, "Datum narození neodpovídá rodnému číslu.");
  }
  // The citizenship decides whether the birth number may hold digits only, so at the university it
  // must be filled in whenever there is a number.
  return (!AtUniversity() || number.isEmpty() || CheckFilled(f.editOObc, "Stát - občanství")) &&
         CheckCodeListBinding(f.bOobc, "Stát - občanství") &&
         CheckBirthNumber(
             { f.editRodC, "Rodné číslo" },
             { .Sex = Now(f, "OPOHL"), .DigitsOnly = Now(f, "OOBC") == "203", .Accepted = &f.BirthNoConfirmed });
}

static bool CheckDeath(TUcitEdit& f) {
  if (!CheckDateEdit({ f.editODZemrel, "Datum úmrtí" }, { .After = Future::Refused })) return false;
  if (!IsDead(f)) return true;
  // A date of death alone also sets the flag, so the stored row is marked even if the user filled
  // in only the date. The search window later refuses a person with this flag.
  f.QOsoba["OZEMREL"].Set("A");
  QString question = "Upozornění! Po označení osoby za zesnulou\r\nnepůjde osobu již editovat!\r\n";
  // The warning announces what the save will do: CheckTeacher clears the box and EndAllRecords
  // ends the person's records and web roles.
  if (f.chbAktivni.Checked()) {
    question += "\r\nZruší se příznak \"Aktivní\" (učiteli budou odebrány všechny\r\nrole pro přístup do www aplikací.";
  }
  if (!Has(f, "ODZEMREL")) question += "\r\nPoložka \"Datum úmrtí\" není vyplněna. Je to v pořádku?";
  LeadTo(f.editODZemrel);
  return AskYesNo(question + "\r\n\r\nChcete pokračovat v ukládání", true);
}

static bool CheckAddress(TUcitEdit& f) {
  // A town or a postcode makes the state compulsory, because the postcode is checked by the rules
  // of that state.
  return (!(Has(f, "OMESTO") || Has(f, "OPSC")) || CheckFilled(f.editOStat, "Stát")) &&
         CheckCodeListBinding(f.bOStat, "Stát") &&
         CheckPostcode({ f.EditPSC, "PSČ", Now(f, "OSTAT") == "203" }, Now(f, "OSTAT"));
}

static bool CheckPersonNumber(TUcitEdit& f) {
  const QString number = Now(f, "OIDOS");
  if (!AtUniversity() || number.isEmpty()) return true;
  if (number.size() != 8 || !CheckDigits({ .Control = f.editOIdos, .Label = "Osobní číslo", .ShowErrors = false })) {
    return Refuse({ f.editOIdos }, "Osobní číslo musí být přesně osmiciferné!");
  }
  // The database is asked about validity only when the window opened without a person number.
  if (!f.PersonNoAtStart.isEmpty()) return true;
  const QVariant valid = Value("select STDOWNER.VESK_JE_PLATNE_CISLO_OSOBY(:OIDOS) from DUAL",
                               { { "OIDOS", number.toInt() } }, "Chyba kontroly platnosti čísla osoby: ");
  return valid.toInt() == 1 || Refuse({ f.editOIdos }, "Neplatné osobní číslo");
}

static bool CheckFacultyFree(TUcitEdit& f) {
  // The faculties come from the search for a new teacher. For an existing record the list is
  // empty, so this check lets it through.
  return !f.SingleRecord || !f.Opening.Person.Faculties.contains(f.Faculty()) ||
         Refuse({ f.cbUFakulta }, "Osoba již existuje na této fakultě jako učitel!");
}

// ---- login and contacts

static bool CheckLogin(TUcitEdit& f) {
  // A missing login is fetched from the central service before the checks below read it, so an
  // assigned login goes through the same tests as a typed one. When the service has none, the save
  // goes on without it.
  if (AtUniversity() && IsFeatureOn(Feature::CentralLogins) && !Has(f, "OLOGIN")) {
    if (const std::optional<QString> assigned = GetCasLogin(Now(f, "OIDOS").toInt())) {
      f.TakeCasLogin(*assigned);
      ShowMsg("CAS: Uživateli byl přidělen login " + *assigned);
    }
  }
  const bool administration = AgendaLetter() == 'X';
  if (administration && !CheckFilled(f.EditLogin, "login")) return false;
  const QString login = Now(f, "OLOGIN");
  const auto refuse = [&](const QString& fault) { return Refuse({ f.EditLogin }, fault); };
  // This stands before the test for an unchanged login, so the record of a reserved account is
  // refused even if its login was not touched.
  if (!login.isEmpty() && IsReservedLogin(login)) return refuse("Nelze editovat/přidávat speciálního uživatele");
  // The rules below concern only a change of login; an old login that would break them does not
  // block other edits.
  if (login == f.LoginAtStart) return true;
  if (!login.isEmpty()) {
    if (f.HasDb) return refuse("Login DB uživatele nelze měnit");
    if (administration && !IsValidIdentifier(LoginToDbUser(login), true)) {
      return refuse("Login v tomto tvaru není možné nastavit. Prosím zadejte jiný login");
    }
    // At the university CheckPersonCollisions compares logins instead, since there a match with
    // the same person's student row can be legitimate.
    if (!AtUniversity() && !IsLoginFree(login, 'U')) return refuse("Zadaný login již existuje. Zadejte jiný!");
  }
  // The first login is accepted without a question; only replacing or removing an earlier one has
  // to be confirmed.
  return f.LoginAtStart.isEmpty() || Ask({ f.EditLogin }, "Došlo ke změně loginu. Je to tak správně");
}

static bool CheckMail(TDBEdit& address, Field& wrong) {
  // The mark of a wrong address belongs to the address that was removed, so it is cleared with it.
  if (address.Text().isEmpty() && wrong.AsFlag()) wrong.Set("N");
  return CheckEmailField({ .Text = address.Text(), .Control = &address });
}

// ---- other persons with the same birth number, person number or login

static bool CheckAgainstStaff(TUcitEdit& f, Dataset& other) {
  const std::tuple<const char*, TDBEdit*, QString> items[] = {
    { "ORODC", &f.editRodC, "Zadané rodné číslo již existuje." },
    { "OIDOS", &f.editOIdos, "Zadané osobní číslo již existuje." },
    { "OLOGIN", &f.EditLogin, "Zadaný login již existuje." },
  };
  QString fault = "Osobu nelze uložit!";
  TDBEdit* first = nullptr;
  for (const auto& [column, edit, text] : items) {
    if (!Same(Now(f, column), other[column].Text())) continue;
    fault += "\r\n" + text;
    if (!first) first = edit;
  }
  return Refuse({ first ? *first : f.editRodC }, fault);
}

static bool CheckBirthAgainstStudent(TUcitEdit& f, Dataset& student) {
  const QDate born = f.QOsoba["ODATNAR"].AsDay();
  // Needed only when the user gave a birth date without a birth number; with a number, the numbers
  // themselves are compared.
  if (Has(f, "ORODC") || !born.isValid()) return true;
  const QString number = student["ORODC"].Text();
  const QDate byNumber = BirthNumberToDate(number);
  const QDate stored = student["ODATNAR"].AsDay();
  // The typed date must agree with both the date derived from the student's number and the stored
  // one, as far as each is valid.
  if ((byNumber.isValid() && byNumber != born) || (stored.isValid() && stored != born)) {
    QString fault = "Neshoda data narození s datem v tab. OSOBA";
    if (byNumber.isValid()) fault += "\r\nNalezené r.č.: " + number;
    if (stored.isValid()) fault += "\r\nNalezené datum nar.: " + DateToText(stored);
    return Refuse({ f.editDatNar }, fault + "\r\nZadané datum nar.: " + DateToText(born));
  }
  // A sex stored with the student takes precedence over the one derived from the birth number. The
  // comparison is skipped when the number yields no valid date.
  const QString sex = student["OPOHL"].IsNull() ? SexOfBirthNumber(number) : student["OPOHL"].Text();
  return !byNumber.isValid() || sex == Now(f, "OPOHL") ||
         Refuse({ f.rgPohl }, "Neshoda pohlaví s rodným číslem v tab. OSOBA\r\nNalezené r.č.: " + number);
}

static bool OfferPersonNumber(TUcitEdit& f, Dataset& student) {
  if (Has(f, "OIDOS") || student["OIDOS"].IsNull()) return true;
  const QString name = student["OPRIJMENI"].Text() + ' ' + student["OJMENO"].Text();
  // Declining is no error: the save goes on and the person number stays empty.
  if (!AskYesNo("Chcete přenést Osobní číslo této osoby\r\n= " + name + " =\r\nz tabulky OSOBA?", true)) return true;
  f.QOsoba["OIDOS"].Set(student["OIDOS"].Text());
  // The collision query ran while the number was still empty, so the number just copied must be
  // looked up among the staff separately.
  const QVariant holders = Value("select count(*) from OSOBAUZIV where OIDOS = :OIDOS",
                                 { { "OIDOS", Now(f, "OIDOS") } }, "Chyba při kontrole os. čísla: ");
  return holders.toInt() == 0 || Refuse({ f.editOIdos }, "Zadané osobní číslo už existuje!");
}

// One shared value suggests the same human being, so the remaining values must not contradict it.
// For someone entered as wholly new, any shared value is refused, because the person should have
// been picked in the search.
static bool CheckAgainstStudent(TUcitEdit& f, Dataset& student) {
  const bool newPerson = f.Opening.Person.Id.isEmpty() && f.Opening.Person.StudentId.isEmpty();
  const auto same = [&](const char* column) { return Same(Now(f, column), student[column].Text()); };
  const auto agrees = [&](TDBEdit& edit, const QString& shared, const QString& fault, bool alsoEmpty = false) {
    const QString found = student[edit.DataField].Text();
    const QString given = edit.BoundField()->Text();
    // Normally two filled values must differ to be refused. With alsoEmpty a missing value counts
    // too: "" against "12345678" is a conflict, and the comparison then respects case.
    return !(alsoEmpty ? found != given : Differ(found, given)) || Refuse({ edit }, fault.arg(shared, found, given));
  };
  const QString birthNumbers =
      "Neshoda rodných čísel!\r\nNalezena osoba se shodným %1, ale s jiným r.č.\r\nNalezené r.č.: %2\r\nZadané r.č.: %3";
  const QString numbers =
      "Neshoda osobních čísel!\r\nNalezena osoba se shodným %1, ale s jiným os. číslem.\r\nNalezené os.č.: %2\r\nZadané os.č.: %3";
  const QString logins =
      "Neshoda loginů!\r\nNalezena osoba se shodným %1, ale s jiným loginem.\r\nNalezený login: %2\r\nZadaný login: %3";
  // Where the faculty allows duplicate logins, different logins under the same person number or
  // birth number are no conflict.
  const bool anyLogin = GetFacultyParams(f.Faculty()).pmLzeDuplLogin;
  if (same("OLOGIN")) {
    if (newPerson) return Refuse({ f.EditLogin }, "Zadaný login již existuje!");
    if (!agrees(f.editRodC, "LOGINEM", birthNumbers) || !agrees(f.editOIdos, "LOGINEM", numbers, true)) return false;
  }
  if (same("OIDOS")) {
    if (newPerson) return Refuse({ f.editOIdos }, "Zadané osobní číslo již existuje!");
    if (!agrees(f.editRodC, "OSOBNÍM ČÍSLEM", birthNumbers) || !CheckBirthAgainstStudent(f, student)) return false;
    if (!anyLogin && !agrees(f.EditLogin, "OSOBNÍM ČÍSLEM", logins)) return false;
  }
  if (!same("ORODC")) return true;
  if (newPerson) return Refuse({ f.editRodC }, "Zadané rodné číslo již existuje!");
  // The offer comes last, when nothing speaks against the two rows being one person, and only a
  // shared birth number leads to it.
  return agrees(f.editOIdos, "RODNÝM ČÍSLEM", numbers) && (anyLogin || agrees(f.EditLogin, "RODNÝM ČÍSLEM", logins)) &&
         OfferPersonNumber(f, student);
}

// An empty value is bound as NULL and so matches nobody. Students' logins may be stored in small letters.
static bool CheckPersonCollisions(TUcitEdit& f) {
  if (!AtUniversity()) return true;
  const QString matching = " where (ORODC = :RODC or OIDOS = :OIDOS or upper(OLOGIN) = upper(:LOGIN)) order by OIDENT";
  const QVariantMap values{ { "RODC", Now(f, "ORODC") }, { "OIDOS", Now(f, "OIDOS") }, { "LOGIN", Now(f, "OLOGIN") } };
  for (Dataset& other : Rows("select OIDENT, OIDOS, OLOGIN, ORODC from OSOBAUZIV" + matching, values)) {
    // The person's own row is skipped, and the first row of somebody else ends the whole check. A
    // new person has an empty key, so no row is skipped then.
    if (other["OIDENT"].Text() != f.Opening.Person.Id) return CheckAgainstStaff(f, other);
  }
  for (Dataset& student :
       Rows("select OLOGIN, ORODC, OIDOS, OPRIJMENI, OJMENO, ODATNAR, OPOHL from OSOBA" + matching, values)) {
    // Unlike staff, a matching student may be the same person, so each row is examined until one
    // of them conflicts.
    if (!CheckAgainstStudent(f, student)) return false;
  }
  return true;
}

// ---- the teacher record and the names

static bool CheckTeacherRecord(TUcitEdit& f) {
  if (!f.SingleRecord) return true;
  const bool valid = (!IsMultiFaculty || CheckCodeListBinding(f.cbUFakulta, "Fakultu")) &&
                     CheckCodeListBinding(f.bUstav2, "Mateřský ústav") &&
                     CheckCodeEdit({ f.EditUstav, "Ústav", true }, { "USTAV" }, &f.editUFakulta) &&
                     CheckIntRange({ f.EditUMaxPracVedouci, "\"Max. počet prací: Vedoucí\"" }, 0, 999) &&
                     CheckIntRange({ f.EditUMaxPracOponent, "\"Max. počet prací: Oponent\"" }, 0, 999);
  const QString department = Now(f, "UUSTAV");
  // The question is for users who manage logins and enter a department outside their reach: they
  // may save, but could not manage the teacher's password and roles afterwards.
  if (!valid || !CurrentRights.akULoginy || f.EditUstav.ReadOnly() || MayEditOtherDepartment('L', department))
    return valid;
  return Ask({ f.EditUstav }, "U učitele s ústavem " + department +
                                  " nebudete moci upravovat heslo a role pro web.\r\nOpravdu chcete zadat tento ústav");
}

static bool CheckNameChange(TUcitEdit& f) {
  const auto replaced = [&](const char* column) {
    const QString before = f.QOsoba[column].OldText().trimmed();
    // Outside the university, filling in a name that was empty is not a change; at the university
    // it is.
    return before != Now(f, column) && (AtUniversity() || !before.isEmpty());
  };
  // Both names may change only in two separate saves. Changing "Jana Nová" to "Jana Malá" passes,
  // to "Eva Malá" does not. A new record is exempt.
  if (!f.Opening.New && replaced("OPRIJMENI") && replaced("OJMENO")) {
    return Refuse({ f.EditOPrijmeni },
                  "Nelze provést změnu jména a příjmení najednou.\rZměňte buď jméno nebo příjmení.");
  }
  constexpr int letters = Chars::Ascii | Chars::Czech | Chars::Latin | Chars::NameMarks;
  return !AtUniversity() || (CheckEditChars({ f.EditOJmeno, "Jméno" }, letters, " ") &&
                             CheckEditChars({ f.EditOPrijmeni, "Příjmení", true }, letters, " ") &&
                             CheckEditChars({ f.EditOPrijmeniDriv, "Rodné příjmení" }, letters, " "));
}

static bool CheckTeacher(TUcitEdit& f) {
  // Trimming comes first, so that comparisons, length tests and the stored values all work with
  // the same text.
  TrimDataSetFields(f.QOsoba);
  if (f.SingleRecord) TrimDataSetFields(f.QUcit);
  // The central service has answered for the values with which the window opened.
  if (Now(f, "OIDOS") != f.PersonNoAtStart || Now(f, "OLOGIN") != f.LoginAtStart) f.CheckCasLogin(false);
  // The chain stops at the first refusal, so the user meets one message at a time. CheckLogin must
  // stay before CheckPersonCollisions, because it may fill in a login that has to be compared with
  // other persons.
  const bool passed = CheckTeacherCode(f) && CheckMinimumIdentity(f) && CheckBirth(f) && CheckDeath(f) &&
                      CheckAddress(f) && CheckPersonNumber(f) && CheckFacultyFree(f) && CheckLogin(f) &&
                      CheckMail(f.EditOMail, f.QOsoba["OCHMAIL"]) &&
                      (!f.SingleRecord || CheckMail(f.EditUMail, f.QUcit["UCHMAIL"])) && CheckPersonCollisions(f) &&
                      CheckFilled(f.EditOPrijmeni, "příjmení") && CheckFilled(f.EditONazev, "název") &&
                      CheckTeacherRecord(f) && CheckNameChange(f);
  // The box is cleared only after these checks, so a refusal leaves the user's tick alone.
  // StoreTeacherRecord then sees a teacher who ceased to be active.
  if (passed && IsDead(f)) f.chbAktivni.SetChecked(false);
  return passed && CheckByRegexRule({ .Value = Now(f, "OURL"), .Rule = "url", .Control = &f.EditOUrl });
}

// Returns the role that the new teacher is to get; empty = none.
static QString AskDefaultRole(TUcitEdit& f) {
  const QString role = GetFacultyParams(f.Faculty()).pmRoleUcit;
  const bool teaches = f.SingleRecord && f.chbAktivni.Checked() && !f.chbNeuci.Checked();
  // The role is offered only for a new, active, teaching record, and only where this program
  // manages web access and the faculty names a default role.
  if (!f.Opening.New || !ProgramManagesWebAccess() || role.isEmpty() || !teaches) return {};
  // Without a login or a person number the person has nothing to be identified by on the web, so
  // no question is asked.
  if (!Has(f, "OLOGIN") && !Has(f, "OIDOS")) return {};
  const QString name = Value("select RNAZEV from ROLEWEB where RID = :ID", { { "ID", role } }).toString();
  return AskYesNo("Chcete pro nového učitele založit defaultní roli pro web\r\n \"" + name + '"', true) ? role
                                                                                                        : QString();
}

// ---- writing

// A teacher may have a record for each department. While another one of the faculty goes on, it keeps its roles.
static WebRoles RolesThatEnd(TUcitEdit& f, const QString& othersGoOn) {
  WebRoles ended{ .PersonId = Now(f, "OIDENT"), .Faculty = f.Faculty() };
  const QVariantMap values{ { "ID", ended.PersonId }, { "FAK", ended.Faculty }, { "CODE", Now(f, "UKOD") } };
  const QString others =
      "select count(*) from UCITNUM where UOIDENT = :ID and UFAKULTA = :FAK and UKOD <> :CODE and UAKTIVNI = 'T'";
  // With active records A and B in one faculty, ending A sets Code to A and limits the removal to
  // it. When no other record goes on, Code stays empty and the removal covers the whole faculty.
  if (Value(others + othersGoOn, values).toInt() > 0) ended.Code = Now(f, "UKOD");
  return ended;
}

// Reaches the person's records in all faculties, not just the one in the window. Records that were
// already inactive keep their old author and time.
static void EndAllRecords(const QString& person, const QDateTime& now) {
  Change("update UCITNUM set UAKTIVNI = null, UKDO = :WHO, UDT = :NOW where UOIDENT = :ID and UAKTIVNI = 'T'",
         { { "ID", person }, { "WHO", CurrentLogin }, { "NOW", now } });
  RemoveWebRoles({ .PersonId = person });
}

static void StoreTeacherRecord(TUcitEdit& f, const QDateTime& now) {
  Dataset& teacher = f.QUcit;
  const QString person = Now(f, "OIDENT");
  if (teacher.State() == DatasetState::Edit) {
    // Compares the row's old value with the box, so it must run before the fields are set below;
    // afterwards the two would agree and the roles would stay.
    if (Now(f, "UAKTIVNI") == "T" && !f.chbAktivni.Checked()) RemoveWebRoles(RolesThatEnd(f, {}));
    if (Now(f, "UNEUCI") != "T" && f.chbNeuci.Checked()) {
      // Another record keeps the teaching roles alive only if it is active and also teaches. The
      // nvl is needed because an unticked box is stored as an empty value, which Oracle holds as
      // NULL.
      WebRoles ended = RolesThatEnd(f, " and nvl(UNEUCI, 'N') <> 'T'");
      ended.OfTeachersOnly = true;
      RemoveWebRoles(ended);
    }
  }
  teacher["UEXTERNI"].Set(f.chbExterni.Checked() ? "T" : "");
  teacher["UAKTIVNI"].Set(f.chbAktivni.Checked() ? "T" : "");
  teacher["UNEUCI"].Set(f.chbNeuci.Checked() ? "T" : "");
  // The person's row has been posted by now, so a new person already has the key that links the
  // teacher to it.
  teacher["UOIDENT"].Set(person);
  teacher["UKDO"].Set(CurrentLogin);
  teacher["UDT"].Set(now);
  teacher.Post();
}

static void StoreTeacher(TUcitEdit& f, const QString& role) {
  // One reading of the server clock stamps both the person and the teacher.
  const QDateTime now = GetServerDateTime();
  f.QOsoba["OKDO"].Set(CurrentLogin);
  f.QOsoba["ODT"].Set(now);
  // The person goes first, because the teacher's record, the directory login and the roles all
  // need OIDENT.
  f.QOsoba.Post();
  const QString person = Now(f, "OIDENT");
  // An empty key also converts to 0. The exception abandons the save before anything is tied to an
  // unknown person.
  if (person.toInt() == 0) throw Error("Nepodařilo se zjistit identifikaci osoby, akci zopakujte");
  if (f.Opening.New && AtUniversity() && AgendaLetter() != 'X') CreateDirectoryLogin(person);
  if (f.SingleRecord) StoreTeacherRecord(f, now);
  // Follows the teacher's own row, so that the update also finds the state just posted.
  if (IsDead(f)) EndAllRecords(person, now);  // as the question before the save has told
  if (role.isEmpty()) return;
  const WebUser user{
    .Code = Now(f, "UKOD"), .PersonId = person, .Faculty = f.Faculty(), .Department = Now(f, "UUSTAV")
  };
  StoreWebRole(user, role, DefaultRoleDepartment(user));
}

bool SaveTeacher(TUcitEdit& f) {
  // The answer is obtained during the checks and used during the writing, so the user is not asked
  // while records are being stored.
  QString role;
  std::optional<Dataset::KeptEdit> teacher;  // SaveRecord keeps only the person's row
  const auto check = [&] {
    // Text still being typed in a control has to reach the teacher's row first, since the checks
    // read the datasets.
    if (f.SingleRecord) f.QUcit.StoreTypedText();
    if (!CheckTeacher(f)) return false;
    role = AskDefaultRole(f);
    return true;
  };
  const auto store = [&](QStringList& notes) {
    // The copy is taken before StoreTeacher changes and posts the row.
    if (f.SingleRecord) teacher.emplace(f.QUcit);
    StoreTeacher(f, role);
    if (!Has(f, "OMAIL") && Now(f, "OLOGIN") != f.LoginAtStart) {
      notes
          << "Uživateli byl změněn login a nemá vyplněn e-mail, tudíž mu nemůže být odeslán informační e-mail. Je nutné ho o změně loginu informovat jinými prostředky!";
    }
  };
  const bool saved =
      SaveRecord(f.QOsoba, { .Check = check, .Store = store, .Failure = "Nepodařilo se záznam uložit: " });
  // After a failed write the teacher's row returns to its edited state, and the user can correct
  // it and try again. If the checks refused, no copy was made and there is nothing to return.
  if (!saved && teacher) teacher->PutBack();
  return saved;
}
