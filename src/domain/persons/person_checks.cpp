/*
 * Runs the checks of a person before a save and then settles the documents and dates of what has
 * changed. ValidatePersonBeforeSave joins them with &&, so the first that returns false ends the
 * chain and the later ones don't run. They read current values through f.Now and earlier ones
 * through f.Before, and some write corrections into f.QOsoba, which later checks and the report
 * then see. PersonState tells them whether the edit is fresh and which person it concerns. At the
 * end CompilePersonChanges lists the differences and AskDocument writes the dates that belong to
 * them.
 */
#include "domain/persons/person_checks.h"

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "domain/persons/change_date_dialog.h"
#include "domain/persons/change_document_dialog.h"
#include "domain/persons/person_change_report.h"
#include "domain/persons/person_window.h"
#include "domain/rules/person_studies.h"
#include "domain/staff/web_logins.h"
#include "domain/validation/personal_data_checks.h"
#include "domain/validation/study_record_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/one_of.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

static int PersonNumber() { return PersonState.PersonId.toInt(); }
// Looks at the main citizenship only; a Czech second one doesn't count. SwapCitizenshipByPriority
// can change the answer, so checks that rely on it come after the swap.
static bool IsCitizen(TFStudos& f) { return f.Now("OOBC") == "203"; }
static bool DatesAreAsked() {
  return IsFeatureOn(Feature::DatedPersonChanges);
}  // with the document, instead of item by item
static CheckedItem Labelled(TControl& control, bool required = false) {
  return { control, LabelOf(control).Text(), required };
}

// ---- citizenship

static bool CheckCitizenshipDates(TFStudos& f) {
  // When the dates come with the document, AskDocument fills them later and there is nothing to
  // check yet.
  if (DatesAreAsked() || PersonState.Edit.Fresh() || !PersonState.Edit.PersonHasStudies) return true;
  const auto check = [&](TDBEdit& date, const char* column, const QString& name, const QString& subtype) {
    const bool dateChanged = f.Changed(qPrintable(ColumnOf(date)));
    // The date field is brought up as soon as the value or the date itself has changed, so that
    // the user can see and correct what the history check is about. The labels are then matched to
    // the fields now visible.
    if (f.Changed(column) || dateChanged) date.SetVisible(true);
    ShowLabelsOfVisibleFields(f);
    return CheckHistoryValidFrom({ date, name }, { .Table = 'O',
                                                   .Id = PersonNumber(),
                                                   .Type = "M",
                                                   .Subtype = subtype,
                                                   .ValueChanged = f.Changed(column),
                                                   .DateChanged = dateChanged });
  };
  // The three run in turn, so the date of a later item is not brought up until the earlier ones
  // have passed.
  return check(f.EditODObc, "OOBC", "občanství", "S") && check(f.EditODObcQ, "OOBCQ", "kvalifikátor občanství", "Q") &&
         check(f.EditODTrvCR, "OTRVCR", "trvalý pobyt v ČR", "T");
}

static bool CheckCitizenshipQualifier(TFStudos& f) {
  // The letter is the ninth character of the birth number. If the number is shorter, mid gives an
  // empty string, which sorts before "A" and so never counts as a letter below.
  const QString qualifier = f.Now("OOBCQ").left(1), letter = f.Now("ORODC").mid(8, 1);
  const bool stateless = f.Now("OOBC") == "999";
  const auto refuse = [&](const QString& fault) { return Refuse({ f.EditOObc }, fault); };
  // Only the first character of the qualifier decides: 0 and 9 demand the citizenship 999, while 1
  // forbids it and 2 forbids the Czech one.
  if (IsOneOf(qualifier, "09") && !stateless)
    return refuse("U kvalifikátoru \"bez občanství\" nebo \"neznámo\" zadejte občanství 999");
  if (qualifier == "1" && stateless) return refuse("U kvalifikátoru \"občan\" nesmí být občanství 999");
  if (qualifier == "2" && IsCitizen(f)) return refuse("U kvalifikátoru \"uprchlík\" nesmí být občanství ČR");
  if (IsCitizen(f) && letter >= "A" && letter <= "Z") {
    return refuse("Člověk s uměle vytvořeným rodným kódem (s písmenem) nesmí mít občanství ČR");
  }
  return true;
}

// Of two citizenships the main one is that whose category of countries comes first.
static bool SwapCitizenshipByPriority(TFStudos& f) {
  // Both codes are read before anything is written, so the exchange below loses neither. Two equal
  // codes are left alone here and refused later by CheckSecondCitizenship.
  const QString main = f.Now("OOBC"), second = f.Now("OOBC2");
  if (second.isEmpty() || main == second) return true;
  // The database puts the two countries in order by category, then name, then code, and the first
  // one should be the main citizenship.
  const QString first = Value("select KOD from ZEM where KOD in (:MAIN, :SECOND) order by KATEGORIE, NAZEV, KOD",
                              { { "MAIN", main }, { "SECOND", second } }, "Chyba při změně hlavního občanství")
                            .toString();
  // If the query yields nothing, the empty text differs from the second citizenship, which is
  // filled at this point, and nothing is exchanged.
  if (first != second) return true;
  f.QOsoba["OOBC"].Set(second);
  f.QOsoba["OOBC2"].Set(main);
  LeadTo(f.EditOObc);
  ShowMsg("Stát dalšího občanství (" + GetCodeName("ZEM", second) +
          ") má vyšší prioritu a byl přenastaven jako hlavní občanství");
  // The exchange is a correction, not a fault: the user is told and the save goes on with the new
  // order.
  return true;
}

static bool CheckSecondCitizenship(TFStudos& f) {
  if (f.Now("OOBC2") == "999") return Refuse({ f.EditOObc2 }, "U dalšího občanství nemůže být občanství 999");
  return f.Now("OOBC2") != f.Now("OOBC") ||
         Refuse({ f.EditOObc2 }, "Další občanství nemůže být shodné s hlavním občanstvím");
}

// The main citizenship is settled first, for the others are checked against it.
static bool CheckCitizenship(TFStudos& f) {
  // The codes are checked against their lists before the swap looks them up. The dates, the
  // qualifier and the second citizenship follow it, so that they judge the values that will be
  // saved.
  return CheckCodeListBinding(f.btOObc, "stát - občanství") &&
         CheckCodeListBinding(f.btOObc2, "stát - další občanství") &&
         CheckItemSelected(f.CBOobcq, f.Now("OOBCQ"), "kvalifikátor občanství") && SwapCitizenshipByPriority(f) &&
         CheckCitizenshipDates(f) && CheckCitizenshipQualifier(f) && CheckSecondCitizenship(f);
}

// ---- identity

static bool CheckBirthWithoutNumber(TFStudos& f) {
  if (!f.Now("ORODC").isEmpty()) return true;
  // A missing date is an invalid QDate, which is less than the lower limit and so fails like one
  // before 1900. Today by the server's clock still passes.
  const QDate born = f.QOsoba["ODATNAR"].AsDay();
  const bool dated = born >= QDate(1900, 1, 1) && born <= GetServerDateTime().date();
  if (dated && !f.Now("OPOHL").isEmpty()) return true;
  // The date is asked for first. The field for the sex is shown only when the date is already in
  // order.
  TControl& missing = dated ? static_cast<TControl&>(f.rgOPohl) : f.EditODatNar;
  return Refuse({ missing }, "Pokud není vyplněno RČ, je nutné vyplnit datum narození a pohlaví.");
}

static bool CheckCardAndHealthDates(TFStudos& f) {
  const QChar oldState = GetCharAt(f.Before("OPRUKSTAV"), 1);
  if (f.CBOPrukStav.Tag == -1 && !CheckIdCardStateChange(oldState, f.CBOPrukStav, "Stav průkazu")) return false;
  // Only at the university, and only in the card states listed here, must the date of the state be
  // filled. Otherwise it may be empty but is still checked.
  const bool dated = AtUniversity() && IsOneOf(f.Now("OPRUKSTAV"), "CDFLUV");
  // A read-only date is skipped, for the user could not correct it. The date of the signed consent
  // is required only while its box is ticked.
  return (f.EditODPrukStav.ReadOnly() || CheckDateEdit(Labelled(f.EditODPrukStav, dated))) &&
         CheckDateEdit(Labelled(f.EditODPrezkouseniZStavu)) &&
         (!f.chbOPodepsalISouhlas.Checked() ||
          CheckDateEdit({ f.EditODPodepsalISouhlas, "datum podepsání informovaného souhlasu", true }));
}

static bool CheckNames(TFStudos& f) {
  // A foreigner may have no first name, so this only asks. At the university a Czech citizen
  // without one has already been caught by RequiredOfPerson.
  if (!IsCitizen(f) && f.Now("OJMENO").isEmpty() &&
      !Ask({ f.EditOJmeno }, "Cizinec nemá vyplněné jméno. Opravdu ho chcete nechat prázdné")) {
    return false;
  }
  // The allowed kinds of characters are flags joined by |. The place of birth adds the marks used
  // in addresses, and brackets.
  constexpr int names = Chars::Ascii | Chars::Czech | Chars::Latin | Chars::NameMarks;
  return !AtUniversity() || (CheckEditChars({ f.EditOJmeno, "Jméno", IsCitizen(f) }, names, " ") &&
                             CheckEditChars({ f.EditOPrijmeni, "Příjmení" }, names, " ") &&
                             CheckEditChars({ f.EditORozen, "Rodné příjmení" }, names, " ") &&
                             CheckEditChars({ f.EditORMisto, "Obec narození" }, names | Chars::AddressMarks, ")(") &&
                             CheckAddressCharacters(f));
}

static bool CheckLogin(TFStudos& f) {
  const QString login = f.Now("OLOGIN"), before = f.Before("OLOGIN");
  // An unchanged login passes at once, so neither the question nor the test for a free login
  // troubles those who edit something else.
  if (login == before) return true;
  if (login.isEmpty()) return Ask({ f.EditOLogin }, "Opravdu chcete zrušit přístup do Tevor loginu " + before);
  if (IsLoginFree(login, 'S')) return true;
  LeadTo(f.EditOLogin);
  return false;
}

static bool CheckForeignIdAndDeath(TFStudos& f) {
  // Built from the current values, so a citizenship exchanged earlier in the chain is the one the
  // foreign id is checked against.
  const ForeignIdentity identity{ f.Now("OOBC"), f.Now("ORODC"), f.Now("OPOHL"), PersonNumber() };
  return (!AtUniversity() || CheckForeignPersonId(Labelled(f.EditOObcIdOs), identity)) &&
         CheckDateEdit({ f.EditODZemrel, "Datum úmrtí" }, { .After = Future::Refused });
}

// ---- contacts

static bool CheckMailFlags(TFStudos& f) {
  // Without an address both flags make no sense and are reset to "N". This comes before the test
  // of OMAILNE below, which then passes.
  if (f.Now("OMAIL").isEmpty()) {
    for (const char* flag : { "OCHMAIL", "OMAILNE" }) f.QOsoba[flag].Set("N");
  }
  if (!f.EditOMail.Visible() || f.Now("OMAILNE") != "A" || !CountPersonStudies(PersonNumber(), 'S').Any) return true;
  const QString box = '"' + f.chbOMailNe.Text() + '"';
  // An enabled box can be unticked by the user, so the save is refused until he does so. If it is
  // disabled he has no way to comply and gets only a notice.
  if (f.chbOMailNe.Enabled())
    return Refuse({ f.chbOMailNe }, "Položku " + box + " nelze nastavit. Osoba má aktivní studium.");
  return ShowMsg("Upozornění: Položka " + box + " by neměla být zaškrtnutá. Osoba má aktivní studium.");
}

static bool CheckMailAndPhones(TFStudos& f) {
  const auto mail = [](TDBEdit& edit) {
    // A field that takes no entry is passed over, since the user could not mend a fault in it.
    return !TakesEntry(edit) || CheckEmailField({ .Text = edit.Text(), .Control = &edit });
  };
  const auto phone = [](TDBEdit& number, TControl& prefix, const QString& of, const QString& name) {
    // The prefix is checked together with its number, and both are skipped when the number is
    // read-only.
    return number.ReadOnly() ||
           (CheckCodeListBinding(prefix, "předvolba " + name) && CheckDigitChars(number, "číslo " + of));
  };
  return mail(f.EditOMail) && mail(f.EditOUMail) && CheckMailFlags(f) &&
         phone(f.EditOMobil, f.BTMobil, "mobilu", "mobil") &&
         phone(f.EditOTelef1, f.BTTelef1, "telefonu 1", "telefon 1") &&
         phone(f.EditOTelef2, f.BTTelef2, "telefonu 2", "telefon 2");
}

static bool CheckInsurance(TFStudos& f) {
  // The insurance company and its date of change are checked only if the company can be edited.
  // The insured person's number below is checked in either case.
  if (!f.EditOZPojistovna.ReadOnly() && !(CheckCodeListBinding(f.btOZPojistovna, "Zdravotní pojišťovna") &&
                                          CheckDateEdit({ f.editODZPojistovna, "Datum změny ZP" }))) {
    return false;
  }
  if (f.Now("OVZPREGC").isEmpty()) return true;
  const CheckedItem number = Labelled(f.EditOVZPRegC);
  if (IsCitizen(f)) return Refuse(number, number.Label + " nelze vyplnit u občanů ČR.");
  // The person's own row is left out of the search; otherwise each later save would find the
  // number already taken by himself.
  return CheckUniqueValue(number, { "OSOBA", "OVZPREGC", { "OIDENT <> :PERSON", { { "PERSON", PersonNumber() } } } });
}

// ---- accounts

static QString PanelName(const TGroupBox& box) { return box.Text().mid(4).simplified(); }  // without its "&1. "

static bool CheckHomeAccount(TFStudos& f) {
  // Bank and account need each other: an account without a bank is refused here, a bank without an
  // account below. Both may be empty.
  return (f.Now("OUCET").isEmpty() || CheckFilled(f.EditOBanka, "Banka")) &&
         CheckCodeListBinding(f.BTOBanka, "banka") &&
         (f.Now("OBANKA").isEmpty() || (CheckFilled(f.EditOUcet, "Účet") && CheckBankAccount(f.EditOUcet, "Účet")));
}

static bool CheckCurrencyAccount(TFStudos& f) {
  // The three values are joined only to see whether one of them is filled. If so, bank, account
  // and currency are all required.
  if ((f.Now("OCBANKA") + f.Now("OCUCET") + f.Now("OCMENA")).isEmpty()) return true;
  const QString currency = "Měna\r\n(" + PanelName(f.gbUcetCizi) + ")";
  return CheckFilled(f.EditOCBanka, "Banka") && CheckCodeListBinding(f.BTOCBanka, "banka") &&
         CheckFilled(f.EditOCUcet, "Účet") && CheckBankAccount(f.EditOCUcet, "Účet") &&
         CheckFilled(f.EditOCMena, currency) && CheckCodeListBinding(f.cbOCMena, currency);
}

static bool CheckAccountAbroad(TFStudos& f) {
  // With an IBAN the transfer also needs the SWIFT code and the owner; the other columns may stay
  // empty.
  if (!f.Now("OZIBAN").isEmpty())
    return CheckFilled(f.EditOZSwift, "\"SWIFT\"") && CheckFilled(f.EditOZMajitel, "\"Vlastník účtu\"");
  // These are the columns of the panel that are of no use without an IBAN. The same list serves to
  // test whether something is filled and to clear it, so a column added here takes part in both.
  const auto columns = { "OZBANKANAZEV", "OZUCET", "OZMENA", "OZMAJITEL", "OZSWIFT", "OZMESTO", "OZADRESA" };
  if (std::all_of(columns.begin(), columns.end(), [&](const char* column) { return f.Now(column).isEmpty(); }))
    return true;
  LeadTo(f.EditOZIBAN);
  const QString question =
      "Není vyplněn \"IBAN\". Všechny vyplněné hodnoty na panelu\r\n\"%1\" budou vymazány.\r\nSouhlasíte";
  // Nothing is cleared before the user agrees. If he doesn't, the save stops at the IBAN field
  // with the values kept.
  if (!Ask({ f.EditOZIBAN }, question.arg(PanelName(f.gbUcetZahr)))) return false;
  for (const char* column : columns) f.QOsoba[column].Clear();
  return true;
}

// ---- the rest

static bool CheckDiagnosisOrder(TFStudos& f) {
  const QString first = f.Now("OZDRAVI"), second = f.Now("OZDRAVI2"), third = f.Now("OZDRAVI3");
  // Finds a gap in the order. With the 1st and 3rd filled and the 2nd empty, the second part holds
  // and the user is led to the 2nd; with the 1st empty he is led to the 1st.
  if ((first.isEmpty() && !(second + third).isEmpty()) || (second.isEmpty() && !third.isEmpty())) {
    return Refuse({ first.isEmpty() ? f.cbOZdravi : f.cbOZdravi2 },
                  "Vyplňujte diagnózy ve správném pořadí (1., 2., 3.)");
  }
  // No gaps are left here, so a filled 2nd diagnosis has a filled 1st to be compared with, and a
  // filled 3rd has both.
  if (!second.isEmpty() && second == first) return Refuse({ f.cbOZdravi2 }, "Změňte 2. diagnózu - je už zadaná.");
  return third.isEmpty() || (third != first && third != second) ||
         Refuse({ f.cbOZdravi3 }, "Změňte 3. diagnózu - je už zadaná.");
}

static bool CheckChipNumber(TFStudos& f) {
  const QString chip = f.Now("OCIPCISLO");
  // The count below doesn't leave out the person's own row, so it may run only for a changed
  // number. An unchanged one would be found on the person himself and refused.
  if (!TakesEntry(f.EditOCipCislo) || chip.isEmpty() || !f.Changed("OCIPCISLO")) return true;
  return Value("select count(*) from OSOBA where OCIPCISLO = :CHIP", { { "CHIP", chip } }).toInt() == 0 ||
         Refuse({ f.EditOCipCislo }, "Číslo čipu " + chip + " už má jiná osoba");
}

static bool CheckSchool(TFStudos& f) {
  if (WorksOnApplications()) return CheckCodeListBinding(f.btOStatSS, "Stát SŠ");
  if (!CheckAcademicYear({ f.EditORMat, "rok maturity" })) return false;
  // The school code is required only of those whose graduation year equals the faculty's uchSkR,
  // unless the faculty is listed among those that go without it.
  const bool schoolNeeded = f.Now("ORMAT") == QString::number(GetFacultyParams().uchSkR) &&
                            !Settings().NoSchoolCodeFaculties.Contains(CurrentFaculty);
  return CheckIcoCode({ f.EditOICO, "IZO střední školy", schoolNeeded }) &&
         CheckCodeListBinding(f.btOStatSS, "Stát SŠ") && CheckSchoolCountry({ f.EditOStatSS, "Stát SŠ" }, f.EditOICO);
}

static bool CheckPlaceOfBirth(TFStudos& f) {
  const PersonEdit& edit = PersonState.Edit;
  const QString district = f.Now("ORKROK"), country = f.Now("ORSTAT");
  const bool districtRemoved = district.isEmpty() && !f.Before("ORKROK").isEmpty();
  // The country of birth becomes required when a district that was filled before has been removed,
  // at the university and for a person with studies of kind 'N'. A new person also needs a birth
  // state from the application.
  const bool needed = AtUniversity() && (!edit.NewPerson || !edit.ApplicationBirthState.isEmpty()) && districtRemoved &&
                      CountPersonStudies(PersonNumber(), 'N').Any;
  if (!CheckCode({ f.EditORStat, "stát narození", needed }, { "ZEM" })) return false;
  // District 7777 stands for a birth outside the country, so exactly one of the two comparisons
  // must hold. 7777 with 203 makes both true and is refused; another district with a country other
  // than 203 makes both false and is refused too. If either is empty there is nothing to compare.
  return district.isEmpty() || country.isEmpty() || (district == "7777") != (country == "203") ||
         Refuse({ f.EditORKrok }, "Okres a stát narození musí být oba v ČR\r\nnebo oba mimo ČR");
}

// ---- questions about what has changed

static bool AskSince(TFStudos& f, const QString& caption, const char* column, TControl& focus) {
  const std::optional<QDate> since = AskChangeDate({ .Caption = caption,
                                                     .Date = f.QOsoba[column].AsDay(),
                                                     .Column = column,
                                                     .Person = PersonNumber(),
                                                     .ShowHint = true });
  // The date goes into the record only when it was given. Without one the user is led back to the
  // changed item and the false result stops the save.
  if (since) {
    f.QOsoba[column].Set(*since);
  } else {
    LeadTo(focus);
  }
  return since.has_value();
}

// Decides both whether a date is asked for and whether the report mentions education, so the two
// can't disagree.
static bool EducationChanged(TFStudos& f) {
  return PersonState.Facts.RegisterRelevant && AtUniversity() && f.Changed("OVZDPR");
}

static bool AskChangeDates(TFStudos& f) {
  if (DatesAreAsked() || PersonState.Edit.Fresh()) return true;
  const auto moved = [&](const char* suffix) {
    // The suffix picks the address, as in OULICE and OULICEP. The codes of district and town are
    // not among these columns, so a change in them alone doesn't ask for a date.
    const auto columns = { "OULICE", "OCPORI", "OMESTO", "OPSC", "OSTAT" };
    const auto changed = [&](const char* column) { return f.Changed(QByteArray(column) + suffix); };
    return std::any_of(columns.begin(), columns.end(), changed) &&
           (AtUniversity() || CountPersonStudies(PersonNumber(), 'P').Any);
  };
  // Each part reads "not changed, or a date was given", so one dialogue follows another and the
  // first one cancelled ends the save.
  return (!moved("") || AskSince(f, "Změnila se trvalá adresa", "ODADR", f.EditOMesto)) &&
         (WorksOnApplications() || !moved("P") ||
          AskSince(f, "Změnila se doručovací adresa", "ODADRP", f.EditOMestoP)) &&
         (!EducationChanged(f) || AskSince(f, "Změnilo se nejvyšší dosažené vzdělání", "ODVZDPR", f.CBOVzdPr));
}

static bool ConfirmDeclinedNameForms(TFStudos& f) {
  QStringList names;
  TControl* first = nullptr;
  const auto note = [&](const char* column, const QString& name, TDBEdit& second, TDBEdit& third) {
    // The declined forms may no longer fit a changed name, but only if at least one of them is
    // filled.
    if (PersonState.Edit.Fresh() || !f.Changed(column) || (second.Text() + third.Text()).isEmpty()) return;
    names << '"' + name + '"';
    // Keeps the first filled form of the first changed name, where the cursor goes. It also tells
    // below whether there is something to ask.
    if (!first) first = second.Text().isEmpty() ? &third : &second;
  };
  note("OJMENO", "Jméno", f.EditOJmeno2, f.EditOJmeno3);
  note("OPRIJMENI", "Příjmení", f.EditOPrijmeni2, f.EditOPrijmeni3);
  if (!first) return true;
  LeadTo(*first);
  return Ask({ *first },
             QString("Změnilo se %1.\r\nJsou položky %1 ve 2. / 3. pádu\" v pořádku").arg(names.join(", ")));
}

static bool ConfirmTitles(TFStudos& f) {
  // The education codes are compared as text: from "N" on they agree with a title. An empty code
  // sorts before "N", so a person with a title and no education is asked about as well.
  return !PersonState.Facts.RegisterRelevant || (f.Now("OTITUL") + f.Now("OTITULZA")).isEmpty() ||
         f.Now("OVZDPR") >= "N" ||
         Ask({ f.CBOVzdPr }, "Nejvyšší dosažené vzdělání neodpovídá vyplněným titulům.\r\nJe to tak v pořádku");
}

static bool AskDocument(TFStudos& f, const PersonChanges& changes) {
  // Changes of items without a date column, such as the bank account, leave the summary empty.
  // They are reported, but no document is asked for.
  if (changes.Summary.isEmpty()) return true;
  const std::optional<ChangeDocument> document = AskChangeDocument(
      { .Items = changes.Summary, .Preset = f.eDok.isEmpty() ? "" : "D", .Previous = changes.PreviousChangeDate });
  if (!document) return false;
  f.QOsoba["ODUVODZMEN"].Set(document->Code);
  // A correction says that the old value was wrong, not that something happened on a certain day.
  // Its code is stored, but the dates of change stay as they are.
  if (document->IsCorrection()) return true;
  for (const ChangeDateItem& item : ChangeDateItems()) {
    // An item with a date field of its own has had its date settled by the earlier checks, and it
    // must not be overwritten. When dates are asked with the document, those checks were skipped
    // and each changed item gets its date here.
    const bool askedBefore = item.HasEdit && !DatesAreAsked();
    if (!askedBefore && changes.DateColumns.contains(item.Column)) f.QOsoba[item.Column].Set(document->Since);
  }
  return true;
}

std::vector<CheckedItem> RequiredOfPerson(TFStudos& f) {
  // An empty country counts as home, so leaving it out doesn't release the user from the house
  // number and postcode.
  const bool atHome = f.Now("OSTAT").isEmpty() || f.Now("OSTAT") == "203";
  std::vector<CheckedItem> items;
  const auto need = [&items](TControl& control, const QString& label) { items.push_back({ control, label }); };
  if (AtUniversity() && IsCitizen(f)) need(f.EditOJmeno, "jméno");
  need(f.EditOPrijmeni, "příjmení");
  if (AtUniversity() && atHome) need(f.EditOCPori, "číslo popisné trvalé adresy");
  need(f.EditOMesto, "obec trvalé adresy");
  if (atHome) need(f.EditOPsc, "PSČ trvalé adresy");
  need(f.EditOStat, "stát trvalé adresy");
  need(f.EditOKrok, "okres trvalé adresy");
  if (PersonState.Facts.RegisterRelevant) need(f.EditOObec, "kód obce trvalé adresy");
  return items;
}

std::optional<QString> ValidatePersonBeforeSave(TFStudos& f, bool townCodeDefaulted) {
  // The questions about changes stand at the end, so that the user isn't asked for dates while a
  // fault in the values can still stop the save.
  const bool passed =
      CheckAllFilled(RequiredOfPerson(f)) && CheckCitizenship(f) && CheckPermanentAddress(f) &&
      (f.EditODPrukaz.ReadOnly() || CheckDateEdit(Labelled(f.EditODPrukaz))) && CheckBirthWithoutNumber(f) &&
      CheckCardAndHealthDates(f) && CheckNames(f) && CheckLogin(f) && CheckAddresses(f) &&
      CheckDeliveryCodesAndDataBox(f) && CheckForeignIdAndDeath(f) && CheckMailAndPhones(f) && CheckInsurance(f) &&
      CheckHomeAccount(f) && CheckCurrencyAccount(f) && CheckAccountAbroad(f) && CheckDiagnosisOrder(f) &&
      CheckCodeListBinding(f.BTOORez1, "dopl.údaj 1") && CheckCodeListBinding(f.BTOORez2, "dopl.údaj 2") &&
      CheckChipNumber(f) && CheckSchool(f) &&
      (!PersonState.Facts.RegisterRelevant || CheckCodeListBinding(f.CBOVzdPr, "Nejvyšší dosažené vzdělání")) &&
      CheckDeliveryTown(f) && CheckPlaceOfBirth(f) && AskChangeDates(f) && ConfirmDeclinedNameForms(f) &&
      ConfirmTitles(f);
  if (!passed) return {};
  // An empty report is still a result and lets the save go on; only the missing optional above
  // refuses it.
  if (PersonState.Edit.Fresh()) return QString();
  // Compiled after the checks, so that the report also shows what they have corrected, such as
  // exchanged citizenships or a cleared account.
  const PersonChanges changes = CompilePersonChanges(
      f.QOsoba, PersonState.Edit.Before,
      { .TownCode = !townCodeDefaulted, .Education = EducationChanged(f), .ApplicantMail = f.EditOUMail.Visible() });
  return AskDocument(f, changes) ? std::optional(changes.Report) : std::nullopt;
}
