/*
 * Runs the modal search for a person and turns the selected row into a StaffPerson. Search builds
 * the condition from the filters and opens QOsobaUziv; each change of row passes through ShowRow,
 * which decides what the buttons allow. UseSelected then fills chosen_ by way of ReadFaculties and
 * TakeStudentPerson, and ends the window with mrOk only when both agree. The caller may show the
 * same window repeatedly, so chosen_ has to be cleared before each new choice.
 */
#include "domain/staff/person_choice.h"

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/house.h"
#include "platform/ui/pictures.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"

bool IsCasLoginDifferent(const QString& personId, const QString& personNumber) {
  // The person's key wins when it is given; the person number serves only as a substitute. A
  // missing OCASLOGIN counts as different because nvl turns it into 'F'.
  const QString key = personId.isEmpty() ? "OIDOS" : "OIDENT";
  return Value("select count(*) from OSOBAUZIV where nvl(OCASLOGIN, 'F') <> 'T' and " + key + " = :PERSON",
               { { "PERSON", personId.isEmpty() ? personNumber : personId } },
               "Nepodařilo se otevřít dotaz do tabulky OSOBAUZIV (CASLOGIN)")
             .toInt() > 0;
}

Where AnyColumnContains(const QStringList& columns, const QString& text, bool exact) {
  QStringList alternatives;
  QVariantMap values;
  for (const QString& column : columns) {
    Where one;
    AddSearchCondition(one, { .Column = column, .Value = text, .Exact = exact });
    alternatives << one.Text;
    values = one.Values;
  }
  // The brackets hold the alternatives together when the caller joins them to other conditions
  // with "and".
  return { '(' + alternatives.join(" or ") + ')', values };
}

void AcceptOnlyKeys(TEdit& edit, const QString& characters) {
  edit.OnKeyPress = [characters](TComponent*, QChar& typed) {
    if (typed.isPrint() && !characters.contains(typed)) typed = QChar();
  };
}

TFUcitNew::TFUcitNew(const QString& faculty, bool byPerson)
    : TVanteroForm("FUcitNew", "Nová osoba"),
      faculty_(faculty),
      byPerson_(byPerson),
      allowWithoutNumber_(CurrentRights.akUBezOidos || AgendaLetter() == 'X') {
  Body({ lPozor("POZOR!  Musíte se ujistit hledáním, že vámi zadávaná nová osoba neexistuje, nebo použijte osobu již existující !!"),
         Lines({
             { Label("Příjmení / Název obsahuje"), ePrijmeni, chbPrijmeniDriv("+ rodné příjmení"), Label("Jméno obsahuje"), EJmeno },
             { Label("Login obsahuje"), eLogin, Label("Os. číslo obsahuje"), eOidos },
             { Label("Rok / Datum nar."), eNar, chbJenDatNar("zobrazit jen uživatele s vyplněným datem nar.") },
         }),
         Row({ chbNemaFak("zobrazit jen uživatele, kteří nejsou učitelé"),
               chbJenUcitele("hledat pouze mezi existujícími učiteli v IS Tevor"), Spring, bHledej("Hledej") }),
         Fill(gOsoby),
         Row({ lBezCisla("Nelze použít osobu bez osobního čísla"), Spring,
               lCasLogin("Osoba má odlišný login v CAS a IS Tevor") }),
         Buttons({}, { bPouzit("&Použít vybranou osobu"), bNova("Založit &novou osobu"), bZmiz("&Zmiz") }) },
       1100, 540);
  AsksAtEscape = false;
  // Enter starts a search, so it cannot accept the selected person by accident.
  bPouzit.SetDefault(false);
  bHledej.SetDefault(true);
  lPozor.SetBold();
  lBezCisla.SetVisible(!allowWithoutNumber_);
  SetVisible({ lCasLogin, chbJenDatNar }, false);
  SetEnabled({ bPouzit, bNova }, false);
  chbPrijmeniDriv.SetHint("Příjmení / Název / Rodné příjmení obsahuje");
  eLogin.SetLetters(Letters::Upper);
  eNar.SetMaxLength(10);
  eNar.SetHint(
      "Lze zadat hodnoty v těchto formátech:\r\nRok: RRRR\r\nDatum narození: DD.MM.RRRR\r\nDen a měsíc narození: DD.MM.");
  AcceptOnlyKeys(eNar, ".0123456789S");
  eNar.OnChange = [this](TComponent*) { chbJenDatNar.SetVisible(!eNar.Text().isEmpty()); };
  SetUpGrid();
  dsOsobaUziv.OnDataChange = [this](Field*) { ShowRow(); };
  bHledej.OnClick = [this](TComponent*) { Search(); };
  bPouzit.OnClick = [this](TComponent*) { UseSelected(); };
  bNova.OnClick = [this](TComponent*) {
    // An empty choice together with mrOk means a new person. Without the reset, keys left by an
    // earlier showing of the window would be returned.
    chosen_ = {};
    ModalResult = mrOk;
  };
}

void TFUcitNew::SetUpGrid() {
  const std::tuple<const char*, const char*, int> columns[] = {
    { "OIDOS", "Osob.číslo", 70 },  { "OLOGIN", "Login", 80 },
    { "OTITUL", "Titul před", 64 }, { "OPRIJMENI", "Příjmení", 100 },
    { "OJMENO", "Jméno", 70 },      { "OPRIJMENIDRIV", "Rodné příjmení", 90 },
    { "OTITULZA", "Titul za", 50 }, { "ODATNAR", "Dat. nar.", 74 },
    { "ORODC", "Rod. č.", 80 },     { "UUSTAV", "Ústav", 50 },
    { "CFAKULTA", "Fakulta", 60 },  { "OMAIL", "E-mail", 130 },
    { "ODKUD", "?", 24 },
  };
  for (const auto& [column, title, width] : columns) gOsoby.AddColumn(column, title, width);
  gOsoby.FindColumn("ODKUD")->SetTitleHint(
      "Sloupec označený ? určuje, zda jde o existujícího učitele (U) nebo osobu (O)");
  gOsoby.SetFieldLabel("Osoby");
  gOsoby.OnCellStyle = [this](Field& field, CellStyle& style) {
    if (!allowWithoutNumber_ && field.Name == "OIDOS" && field.IsNull()) style.Ground = kStaffMarkColor;
  };
  QOsobaUziv.ReadOnly = true;
  gOsoby.SetDataSource(&dsOsobaUziv);
}

std::optional<StaffPerson> TFUcitNew::ChooseNewPerson() {
  return ShowModal() == mrOk ? std::optional(chosen_) : std::nullopt;
}

// The length and the dots of the entry choose between a year, a full date, and a day with month.
// False means that the entry was refused and the search must stop; an empty entry adds no
// condition and succeeds.
bool TFUcitNew::AddBirthCondition(Where& where) {
  QString typed = TrimEntry(eNar);
  if (typed.isEmpty()) return true;
  const bool dotted = typed.contains('.');
  QString format, value;
  if (!dotted && typed.size() == 4) {
    if (!CheckIntRange({ eNar, "Rok narození" }, 1900, Clock().date().year())) return false;
    format = "YYYY";
    value = typed;
  } else if (dotted && typed.size() >= 8) {
    // The shortest full date, "1.2.1990", has eight characters. Seven characters with a dot fit no
    // branch and end in the refusal below.
    if (!CheckDateEdit({ eNar, "Datum narození" })) return false;
    format = "YYYYMMDD";
    value = EnteredDate(eNar).toString("yyyyMMdd");
  } else if (dotted && typed.size() >= 3 && typed.size() <= 6) {
    // "3.4" becomes "3.4.", is read as 3.4.2012 and gives "0403", which matches that day in every
    // year.
    if (!typed.endsWith('.')) eNar.SetText(typed += '.');
    format = "MMDD";
    value = QDate::fromString(typed + "2012", "d.M.yyyy").toString("MMdd");  // a leap year lets 29.2. pass
  }
  // Catches entries of no known shape as well as impossible days: "31.2." makes an invalid QDate,
  // whose text is empty.
  if (value.isEmpty()) {
    return Refuse(
        { eNar },
        "Špatně vyplněné datum.\r\n\r\n\"Rok narození\" vyplňte ve formátu: RRRR\r\n\"Den a měsíc narození\" vyplňte ve formátu: DD.MM.\r\n\"Datum narození\" vyplňte ve formátu: DD.MM.RRRR");
  }
  // People without a stored birth date stay in the result unless the box is ticked.
  const QString undated = chbJenDatNar.Checked() ? "" : " or ODATNAR is null";
  AddCondition(where, { "to_char(ODATNAR, '" + format + "') = :BORN" + undated, { { "BORN", value } } });
  return true;
}

void TFUcitNew::Search() {
  const std::pair<TEdit*, QString> filters[] = {
    { &ePrijmeni, chbPrijmeniDriv.Checked() ? "OPRIJMENI,ONAZEV,OPRIJMENIDRIV" : "OPRIJMENI,ONAZEV" },
    { &EJmeno, "OJMENO" },
    { &eLogin, "OLOGIN" },
    { &eOidos, "OIDOS" },
  };
  Where where = "1 = 1";
  // One filter needs at least three characters, unless a birth entry is given or the selected row
  // is already usable. Shorter texts still narrow the result: "No" as surname counts beside a
  // login of three characters.
  bool narrow = bPouzit.Enabled() || !EnteredText(eNar).isEmpty();
  for (const auto& [edit, columns] : filters) {
    const QString text = EnteredText(*edit);
    narrow = narrow || text.size() >= 3;
    if (!text.isEmpty()) AddCondition(where, AnyColumnContains(columns.split(','), text));
  }
  if (!narrow) {
    Refuse({ ePrijmeni }, "Musíte vyhledat alespoň v jednom poli podle min. 3 znaků!!");
    return;
  }
  if (!AddBirthCondition(where)) return;
  if (chbNemaFak.Checked()) AddCondition(where, "UUSTAV is null");
  if (chbJenUcitele.Checked()) AddCondition(where, "ODKUD = 'U'");
  QOsobaUziv.Close();
  QOsobaUziv.SetSql(R"(
    select distinct p.*, (select NAZEV from FAK where KOD = p.UFAKULTA) CFAKULTA
      from OSOBA_UCIT p
     where )" + where.Sql() +
                        " order by OPRIJMENI, OJMENO, OIDOS, UFAKULTA, OIDENT, UUSTAV",
                    where.Values);
  if (IsDebugAccount()) SaveDebugSql(QOsobaUziv, "NovaOsoba", "sql");
  ExecQuery(QOsobaUziv, { .Caption = "Nepodařilo se otevřít vyhledávací dotaz" });
  ShowRow();
}

void TFUcitNew::ShowRow() {
  const TParamsF& params = GetFacultyParams(faculty_);
  const bool mayEnter = !params.pmBlokOsoba || SameCode(Settings().PersonEntryFaculty, CurrentFaculty);
  // QOsobaUziv is active only after a search, so a new person cannot be founded before one has
  // been made.
  bNova.SetEnabled(QOsobaUziv.Active() && !params.pmBlokLogin && mayEnter);
  bPouzit.SetEnabled(false);
  const bool found = QOsobaUziv.Active() && !QOsobaUziv.Empty();
  // The login is looked up only where the faculty blocks logins; elsewhere moving through the grid
  // costs no extra query.
  const bool differs =
      found && params.pmBlokLogin && IsCasLoginDifferent(QOsobaUziv["OIDENT"].Text(), QOsobaUziv["OIDOS"].Text());
  lCasLogin.SetVisible(differs);
  // The row must exist, have no differing login and carry a person number, unless the user or the
  // agenda may do without one.
  bPouzit.SetEnabled(found && !differs && (allowWithoutNumber_ || !QOsobaUziv["OIDOS"].IsNull()));
}

bool TFUcitNew::ReadFaculties() {
  // When only the person is wanted, or teachers are persons, the faculties are not read and the
  // list stays empty.
  if (byPerson_ || IsFeatureOn(Feature::TeachersArePersons)) return true;
  const QVariantMap person{ { "ID", QOsobaUziv["OIDENT"].Value() }, { "OIDOS", QOsobaUziv["OIDOS"].Text() } };
  for (Dataset& row : Rows("select distinct FAKULTA from ZAM where OIDENT = :ID or OSCISLO = :OIDOS", person)) {
    chosen_.Faculties << row["FAKULTA"].Text();
  }
  // Only in the faculty view is a teacher of the current faculty turned away here. Otherwise the
  // list travels on in chosen_, and CheckFacultyFree compares it with the faculty entered in the
  // editor.
  if (!IsFacultyView || !chosen_.Faculties.contains(CurrentFaculty)) return true;
  return !ShowMsg("Vybraná osoba jako učitel na fakultě " + GetCodeName("FAK", CurrentFaculty) + " již existuje");
}

// Looks for a staff row with the same person number as the selected student. With none, the
// student's key is kept in StudentId; with exactly one, the staff key goes to Id and the student's
// key is dropped.
bool TFUcitNew::TakeStudentPerson() {
  QueryRows staff =
      Rows("select OIDENT from OSOBAUZIV where OIDOS = :OIDOS", { { "OIDOS", QOsobaUziv["OIDOS"].Text() } });
  if (staff.Empty()) {
    chosen_.StudentId = QOsobaUziv["OIDENT"].Text();
    return true;
  }
  if (staff.Count() > 1) {
    ShowMsg("Chyba: jeden OIDOS má k sobě více OIDENTů.");
    // Several staff rows leave no clear choice, so the window closes as cancelled. Returning false
    // keeps UseSelected from overwriting this result with mrOk.
    ModalResult = mrCancel;
    return false;
  }
  chosen_.Id = staff["OIDENT"].Text();
  if (!IsFeatureOn(Feature::SecondTeacherRecord)) {
    return ShowMsg("Vybraná osoba má záznam i v tabulce uživatelů, pro založení učitele bude použit ten.");
  }
  return AskYesNo(
      "Vybraný záznam je pouze aliasem k záznamu v tabulce OSOBAUZIV. Při založení budou použita data z této tabulky. Souhlasíte",
      true);
}

void TFUcitNew::UseSelected() {
  if (!QOsobaUziv.Active() || QOsobaUziv.Empty()) throw Error("Není vybrána žádná osoba");
  if (QOsobaUziv["OZEMREL"].AsFlag()) throw Error("Vybranou osobu nelze použít. Je zesnulá");
  // ReadFaculties appends to the list, so without this reset a second attempt would add to the
  // faculties of the first.
  chosen_ = {};
  if (!ReadFaculties()) return;
  // Rows marked "O" come from the students and need the staff lookup; the key of other rows is
  // already a staff key.
  if (QOsobaUziv["ODKUD"].Text() != "O") {
    chosen_.Id = QOsobaUziv["OIDENT"].Text();
  } else if (!TakeStudentPerson()) {
    return;
  }
  ModalResult = mrOk;
}

static const Picture picture("FUcitNew", [](const QString&) {
  auto* window = new TFUcitNew(CurrentFaculty, false);
  // Three letters are the fewest that Search accepts without another reason.
  window->ePrijmeni.SetText("nov");
  window->bHledej.Click();
  return window;
});
