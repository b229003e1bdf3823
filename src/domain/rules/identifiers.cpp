/*
 * Fills the empty logins, e-mail addresses, personal numbers and student numbers of studies and
 * their owners. A Generator decides by installation and faculty which of the four kinds apply,
 * reads the studies that lack one, and completes them row by row, searching for each value under a
 * table lock and committing it before the next row. Problems are gathered and shown together at
 * the end, when the passwords for new logins are made too. The functions after it stand alone:
 * they draw random student numbers for a whole list, number a medical student in one statement,
 * and prepare a person's record through a stored procedure, which the Generator also uses before
 * it writes an e-mail.
 */
#include "domain/rules/identifiers.h"

#include <QRandomGenerator>

#include "common/program_kind.h"
#include "common/sql/locked_row.h"
#include "common/sql/row_helpers.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "common/sql/transactions.h"
#include "common/text/text_functions.h"
#include "domain/filters/filtered_list.h"
#include "domain/persons/accounts_and_used_values.h"
#include "domain/staff/web_logins.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

namespace {

// Diacritics must go first, so that an accented letter survives as its base letter; spaces and
// hyphens are dropped: "Nováková-Malá" gives "NOVAKOVAMALA". The result can be empty, so callers
// pad it.
QString LettersOnly(const QString& name) {
  QString letters = RemoveDiacritics(name).toUpper();
  letters.removeIf([](QChar c) { return c < 'A' || c > 'Z'; });
  return letters;
}

// Unlike LettersOnly it keeps the length: with filler x, "de la cruz" becomes "dexlaxcruz".
QString OtherCharactersAs(QChar filler, QString text, QChar first, QChar last) {
  for (QChar& c : text) {
    if (c < first || c > last) c = filler;
  }
  return text;
}

// The letters differ from each other, so equal names at two listed faculties still give different
// logins. Faculties that are not listed share X.
QChar FacultyLetter(const QString& faculty) {
  const OrganisationSettings& set = Settings();
  const std::pair<QString, char> letters[] = {
    { set.OrgFac01, '1' }, { set.OrgFac02, '3' }, { set.OrgFac03, '2' }, { set.OrgFac04, 'Z' }, { set.OrgFac05, 'R' },
    { set.OrgFac06, 'A' }, { set.OrgFac07, 'F' }, { set.OrgFac08, 'J' }, { set.OrgFac09, 'S' }, { set.OrgFac10, 'V' },
    { set.OrgFac11, 'K' }, { set.OrgFac12, 'E' }, { set.OrgFac13, 'H' }, { set.OrgFac14, 'N' }, { set.OrgFac15, 'M' },
    { set.OrgFac16, 'P' }, { set.OrgFac17, 'T' },
  };
  for (const auto& [code, letter] : letters) {
    if (SameCode(code, faculty)) return letter;
  }
  return 'X';
}

// Table and column become part of the SQL text, so pass constants there; the value is bound.
bool IsUsed(const char* table, const char* column, const QString& value) {
  return SelectValues(table, "COUNT(*)", { QString(column) + " = :VALUE", { { "VALUE", value } } }) != "0";
}

// Serves one run over one faculty. The switches are set in the constructor and stay as they are.
// studies_ stands on the row being completed, which is why the methods that make values take no
// arguments and read their source through Of().
class Generator {
 public:
  explicit Generator(const QString& faculty);
  void Run();

 private:
  void CompletePerson();
  void CompleteStudy();
  QString MakeNameLogin();
  QString NextNumericLogin();
  QString MakeNameEmail();
  QString MakeRandomPersonalNumber();
  QString MakeStudentNumber();
  QString NumberPrefix();
  void Tell(const QString& text);
  QString Of(const char* column) { return studies_[column].Text(); }

  Query studies_;
  QString faculty_, domain_;
  bool inB_, inD_, logins_, mails_, personalNumbers_, studentNumbers_;
  // Set once an update has really stored a login, so that Run makes passwords only when there is
  // somebody to make them for.
  bool newLogins_ = false;
  // Empty until the first personal number is needed; from then on it also holds the numbers handed
  // out in this run.
  std::optional<QSet<QString>> usedPersonalNumbers_;
  QHash<QString, int> firstStudies_;  // by year of admission
  QStringList messages_;
};

Generator::Generator(const QString& faculty) : faculty_(faculty) {
  const OrganisationSettings& set = Settings();
  inB_ = AtInstallation(set.InstallationB);
  inD_ = AtInstallation(set.InstallationD);
  domain_ = GetFacultyParams(faculty).pmMail.toLower();
  // The parameter may be stored with or without the at sign, but the domain is appended directly
  // to a name or login. An empty one stays empty, which switches e-mails off below.
  if (!domain_.isEmpty() && !domain_.contains('@')) domain_.prepend('@');
  logins_ = !inB_ && !AtInstallation(set.UniversityInstallation);
  mails_ = !domain_.isEmpty() && (inD_ || AtInstallation(set.InstallationC));
  personalNumbers_ = SameCode(set.OrgFac15, faculty);
  studentNumbers_ = SameCode(set.OrgFac03, faculty) || SameCode(set.InstallationB, faculty) ||
                    set.InstallationBUnits.Contains(faculty);
}

// The same failure can come back with many rows; the user reads it once.
void Generator::Tell(const QString& text) {
  if (!messages_.contains(text)) messages_ << text;
}

void Generator::Run() {
  QStringList gaps;
  if (logins_) gaps << "SLOGIN is null";
  if (personalNumbers_) gaps << "SOSCISLO is null";
  if (studentNumbers_) gaps << "SSTCISLO is null";
  if (mails_) gaps << "SMAIL is null";
  // Without this the condition below would be an empty pair of brackets.
  if (gaps.isEmpty()) return;
  QStringList conditions{ "(" + gaps.join(" or ") + ")" };
  // Personal numbers are also given to those who have the faculty as their second one. The
  // parameter FAK exists only with this condition, so it is filled under the same test below.
  if (IsMultiFaculty) conditions << (personalNumbers_ ? "(SFAK = :FAK or SFAK2 = :FAK)" : "SFAK = :FAK");
  const QString present = "('S', 'O', 'D', 'R', 'P', 'U', 'X', 'N', 'V')";
  if (!inB_) conditions << "(SSTAV in " + present + " or SNSTAV in " + present + ")";
  // The order by person matters: the loop compares a row only with the one before it to complete
  // each person once.
  studies_.SetSql(
      "select SIDENT, SOIDENT, SPRIJMENI, SJMENO, SLOGIN, SMAIL, SOSCISLO, SSTCISLO, SFAK, SSKR, SROKP, SSTAV,"
      " SDRUH, SOBOR, SROC, SNROC from STUD where " +
      conditions.join(" and ") + " order by SOIDENT, SIDENT");
  if (IsMultiFaculty) studies_.Params["FAK"].Value = faculty_;
  if (!OpenQuery(studies_)) return;

  // No other office may find the same value free before it is stored.
  const auto underLock = [](const QString& table, const std::function<void()>& complete) {
    // One transaction for each completion, so the lock is released between rows and others can
    // save meanwhile. An error leaves before the commit.
    DbTransaction together;
    Change("lock table " + table + " in share row exclusive mode");
    {
      const MayFail toldByItself;
      complete();
    }
    together.Commit();
  };
  const bool ofPersons = logins_ || mails_ || personalNumbers_;
  int person = 0;
  for (; !studies_.Eof(); studies_.Next()) {
    try {
      // The first study of a person stands for him: name, year and faculty for his login come from
      // that row.
      if (ofPersons && studies_["SOIDENT"].AsInt() != person) underLock("OSOBA", [&] { CompletePerson(); });
      if (studentNumbers_ && studies_["SSTCISLO"].IsNull()) underLock("STUDIUM", [&] { CompleteStudy(); });
    } catch (const Error& error) {
      Tell(error.Text);
    }
    // Set after a failure too, so a person who failed is not tried again with his next study. The
    // error also skipped the student number of this row, but his later studies still get theirs.
    person = studies_["SOIDENT"].AsInt();
  }
  if (newLogins_) CreateInitialLoginPasswords();
  if (!messages_.isEmpty()) ShowMsg(messages_.join("\r\n"));
}

// Whoever has got a value since the persons were read keeps it: it may have been told to him.
void Generator::CompletePerson() {
  LockedRow now("OSOBA", studies_["SOIDENT"].Value());
  QString login = now["OLOGIN"].Text();
  // Column name to new value. The names serve as parameter names as well, so one map gives both
  // the SET list and the bound values.
  QVariantMap changed;
  if (logins_ && login.isEmpty()) {
    login = inD_ ? NextNumericLogin() : MakeNameLogin();
    if (!login.isEmpty()) changed["OLOGIN"] = login;
  }
  if (mails_ && now["OMAIL"].IsNull()) {
    // Where e-mails come from logins, it may be the stored login or the one made just above; if
    // none could be made, the e-mail waits as well.
    const QString mail = inD_ ? MakeNameEmail() : login.isEmpty() ? QString() : login + domain_;
    if (!mail.isEmpty()) changed["OMAIL"] = mail;
  }
  if (personalNumbers_ && now["OOSCISLO"].IsNull()) {
    const QString number = MakeRandomPersonalNumber();
    if (!number.isEmpty()) changed["OOSCISLO"] = number;
  }
  if (changed.isEmpty()) return;
  if (changed.contains("OLOGIN") && CheckUsedLogins) RecordUsedValue(login, UsedValue::Login);
  bool replicated = false;
  if (changed.contains("OMAIL") && UsesPersonRegistry) {
    const MayFail withoutRegistry;
    // A failure is no obstacle and is not shown: the e-mail is written all the same, only without
    // the replication mark.
    replicated = FillStOsoba({ .Id = Of("SOIDENT"), .ShowError = false }) > 0;
  }
  QStringList columns;
  // Login and e-mail together give "OLOGIN = :OLOGIN, OMAIL = :OMAIL".
  for (auto column = changed.keyBegin(); column != changed.keyEnd(); ++column) columns << *column + " = :" + *column;
  if (replicated) columns << "OSTAVREPLIKACE = 'X'";
  Where person{ "OIDENT = :ID", changed };
  person.Values["ID"] = studies_["SOIDENT"].Value();
  if (UpdateRows(UsesPersonRegistry ? "STOSOBA" : "OSOBA", columns.join(", "), person) && changed.contains("OLOGIN"))
    newLogins_ = true;
}

// NOVAJ9AR: surname, first name, year of admission, a letter that makes it unique, the faculty.
QString Generator::MakeNameLogin() {
  // Short names are padded to keep the positions: Ota Ek admitted in 2023 gives "EK__O3", where
  // the digit is the last one of the year.
  const QString base = LettersOnly(Of("SPRIJMENI")).left(4).leftJustified(4, '_') +
                       LettersOnly(Of("SJMENO")).left(1).leftJustified(1, '_') + Of("SROKP").mid(3, 1);
  // Twenty-six people can share one base at a faculty; the next one gets a message and no login.
  for (char letter = 'A'; letter <= 'Z'; ++letter) {
    const QString login = base + letter + FacultyLetter(Of("SFAK"));
    if (IsLoginFree(login, 'S', false)) return login;
  }
  Tell("Nelze doplnit login: " + Of("SPRIJMENI") + " " + Of("SJMENO"));
  return {};
}

QString Generator::NextNumericLogin() {
  // The pattern admits just six digits starting with 4, so the greatest text is also the greatest
  // number. With none stored yet the series starts at 400001.
  const int last = std::max(400000, SelectValues("OSOBA", "MAX(OLOGIN)", "REGEXP_LIKE(OLOGIN, '^4[0-9]{5}$')").toInt());
  if (last < 499999) return QString::number(last + 1);
  Tell("Nelze doplnit login, řada začínající čtyřkou je zaplněna");
  return {};
}

QString Generator::MakeNameEmail() {
  const auto part = [&](const char* column) {
    return OtherCharactersAs('x', RemoveDiacritics(Of(column)).toLower(), 'a', 'z');
  };
  const QString name = part("SPRIJMENI") + "." + part("SJMENO");
  QString mail = name + domain_;
  // The first one gets novak.jan, the next novak.jan1, then novak.jan2. What is not a letter from
  // a to z has become x, so "van Dyk" is written vanxdyk.
  for (int count = 1; IsUsed("OSOBA", "OMAIL", mail); ++count) mail = name + QString::number(count) + domain_;
  return mail;
}

QString Generator::MakeRandomPersonalNumber() {
  // Loaded once, since the query goes through all persons with a number.
  if (!usedPersonalNumbers_) {
    // Of former students the number may be given again. Older numbers hold it behind four other characters.
    const QString owners =
        "OIDENT in (select SOIDENT from STUDIUM where SSTAV not in ('A', 'Z') or SSTAV is null"
        " union select UOIDENT from PRIHLASKA)";
    Query used;
    // An older number such as "ABCD1234" is entered as "11234", so it blocks the five-digit number
    // with the same ending.
    used.SetSql(
        "select distinct case when REGEXP_LIKE(OOSCISLO, '^[A-Z]') then '1' || SUBSTR(OOSCISLO, 5, 4) else"
        " OOSCISLO end CISLO from OSOBA where OOSCISLO is not null and " +
        owners);
    used.Open();
    usedPersonalNumbers_.emplace();
    for (; !used.Eof(); used.Next()) usedPersonalNumbers_->insert(used["CISLO"].Text());
  }
  const int start = QRandomGenerator::global()->bounded(10000);
  // Steps that meet every number once, far from each other.
  for (int step = 0; step < 10000; ++step) {
    // 7919 has no common factor with 10000, so 10000 steps pass through all remainders. From start
    // 42 come 10042, 17961, 15880 and so on; the results stay between 10000 and 19999.
    const QString number = QString::number(10000 + (start + step * 7919) % 10000);
    if (usedPersonalNumbers_->contains(number)) continue;
    usedPersonalNumbers_->insert(number);
    return number;
  }
  Tell("Nelze doplnit osobní číslo, všechna čísla jsou obsazena");
  return {};
}

void Generator::CompleteStudy() {
  // The row was read before the lock, so the condition tests again that there is no number; one
  // stored meanwhile stays.
  UpdateRows("STUDIUM", "SSTCISLO = :NUMBER",
             { "SIDENT = :ID and SSTCISLO is null",
               { { "NUMBER", MakeStudentNumber() }, { "ID", studies_["SIDENT"].Value() } } });
}

QString Generator::NumberPrefix() {
  // A surname "Li" in the year 2023 gives "LIX", the fourth character of the faculty code, and
  // "3". The other characters of a surname become X, too.
  if (inB_)
    return OtherCharactersAs('X', RemoveDiacritics(Of("SPRIJMENI").left(3).leftJustified(3, 'X')).toUpper(), 'A', 'Z') +
           Of("SFAK").mid(3, 1) + Of("SSKR").mid(3, 1);
  if (!SameCode(Settings().OrgFac03, faculty_)) return {};
  // A study that has no state yet is judged by its planned year.
  const QString kind = Of("SDRUH"), year = Of("SSTAV").isEmpty() ? Of("SNROC") : Of("SROC");
  // The order decides: kind D wins over a field starting with A, and that over kinds M and B.
  // Admission in 2021, kind B, another field and year 2 give "21C2".
  const QChar letter = kind == "D" ? 'D' : Of("SOBOR").startsWith('A') ? 'A' : kind == "M" || kind == "B" ? 'C' : 'M';
  return Of("SROKP").mid(2, 2) + letter + (year.isEmpty() ? "1" : year.left(1));
}

QString Generator::MakeStudentNumber() {
  const QString year = Of("SROKP");
  if (!firstStudies_.contains(year))
    firstStudies_[year] = SelectValues("STUDIUM", "MIN(SIDENT)", { "SROKP = :YEAR", { { "YEAR", year } } }).toInt();
  const QString prefix = NumberPrefix();
  // Counts from the lowest key of the same admission year: with 5000 as the first, study 5011
  // starts at 012 and moves on to 013 if that is taken. Above 999 the number simply grows longer.
  for (int order = std::abs(studies_["SIDENT"].AsInt() - firstStudies_[year] + 1);; ++order) {
    const QString number = prefix + QString::number(order).rightJustified(3, '0');
    if (!IsUsed("STUDIUM", "SSTCISLO", number)) return number;
  }
}

}  // namespace

void GenerateMissingIdentifiers(const QString& faculty) {
  // With several faculties in one database, the code of the installation itself is no faculty and
  // nothing is done.
  if (!IsMultiFaculty || faculty != InstallationCode) Generator(faculty).Run();
}

bool GenerateRandomStudentNumbers(const QString& faculty, int record) {
  const bool applications = WorksOnApplications();
  // Columns of applications start with U and those of studies with S, so one query text serves
  // both.
  const QString k = applications ? "U" : "S", table = TableNames[CurrentAgendaTable];
  QStringList conditions;
  for (const QString& condition : ShownConditions(CurrentAgendaTable)) conditions << PrepareSql(condition);
  if (applications) conditions << "Nvl(USPIS, 'O') in ('O', 'P', 'R')";  // the file is here
  if (record) conditions << k + "IDENT = :ID";
  try {
    DbTransaction transaction;
    Change("lock table STUDIUM in share row exclusive mode");  // one series for students and applicants
    Query records;
    records.SetSql("select " + k + "IDENT IDENT from " + table + " where " + k + "FAK = :FAK and " + k +
                   "STCISLO is null" + (conditions.isEmpty() ? QString() : " and " + conditions.join(" and ")));
    records.Params["FAK"].Value = faculty;
    if (record) records.Params["ID"].Value = record;
    records.Open();
    if (!records.Empty()) {
      QSet<QString> used;
      Query numbers;
      numbers.SetSql(
          R"(
            select SSTCISLO CISLO
              from STUDIUM
             where SSTCISLO is not null
             union
            select USTCISLO
              from PRIHLASKA
             where USTCISLO is not null)");
      numbers.Open();
      for (; !numbers.Eof(); numbers.Next()) used.insert(numbers["CISLO"].Text());
      Query update;
      update.SetSql(applications ? "update PRIHLASKA set USTCISLO = :NUMBER where UIDENT = :ID and USTCISLO is null"
                                 : "update STUDIUM set SSTCISLO = :NUMBER where SIDENT = :ID and SSTCISLO is null");
      for (; !records.Eof(); records.Next()) {
        QString number;
        do {
          // The upper bound is exclusive, so the results run from 1000010 to 9999990. Being a
          // multiple of 11 is what makes the number checkable.
          number = QString::number(11 * QRandomGenerator::global()->bounded(90910, 909091));  // seven digits
        } while (used.contains(number));
        // Keeps two records of the same batch from drawing the same number.
        used.insert(number);
        // Both lists must grow together: the single Execute below pairs them by position.
        update.Params["NUMBER"].Values << number;
        update.Params["ID"].Values << records["IDENT"].Value();
      }
      update.Execute();
    }
    transaction.Commit();
    return true;
  } catch (const Error& error) {
    ShowMsg("Chyba při generování\r\n" + error.Text);
    return false;
  }
}

int FillStOsoba(const EditedPerson& person) {
  ParamList params{
    { "ID", person.Id }, { "RC", {} }, { "OID_OS", {} }, { "RESULT", {}, ParamDirection::Result, DataType::Number }
  };
  // Three ways to name the person: a real key goes alone, an empty one becomes -1 with the birth
  // number, and "-2" takes the birth number and the registry number without its leading letter.
  if (person.Id.isEmpty()) params["ID"].Value = -1;
  if (person.Id.isEmpty() || person.Id == "-2") params["RC"].Value = person.BirthNumber;
  if (person.Id == "-2") params["OID_OS"].Value = person.RegistryId.mid(1);
  try {
    MainSession().Call("STDOWNER.DOPLN_STOSOBA", params);
    return params["RESULT"].Value.toInt();
  } catch (const Error& error) {
    if (person.ShowError) ShowMsg("Nelze přejít do režimu opravy: " + error.Text);
    return -1;
  }
}

bool IsBirthCountryMissing(int person) {
  Query query;
  query.SetSql("select ORSTAT from OSOBA where OIDENT = :ID");
  query.Params["ID"].Value = person;
  return OpenQuery(query) && !query.Empty() && query["ORSTAT"].IsNull();
}

bool FillMedicalStudentNumber(int study) {
  // Who has just finished the preparatory year keeps his number. A new one is the year, the field, and a serial.
  static const QString beginning =
      "LPad(Substr(t.SROKP, 3, 2), 2, '0') || case when t.SOBOR = 'VSEOB' then '1'"
      " when t.SOBOR = 'ZUB.L.' then '2' end";
  Query update;
  // Lock and update form one block, so the highest serial cannot change between reading and
  // writing. After 211017 comes 211018; an empty series starts with 001.
  update.SetSql(
      "begin lock table STUDIUM in share row exclusive mode; update STUDIUM t set SSTCISLO = Nvl("
      "(select Max(s.SSTCISLO) from STUDIUM s where s.SOIDENT = t.SOIDENT and s.SDRUH = 'O' and t.SDRUH <> 'O'"
      " and s.SOBOR = t.SOBOR and To_Number(s.SSKR) = To_Number(t.SROKP) - 1 and s.SSTAV = 'A'), " +
      beginning +
      " || (select LPad(To_Char(Nvl(Max(To_Number(Substr(s.SSTCISLO, 4, 3))), 0) + 1), 3, '0') from STUDIUM s"
      " where s.SFAK = t.SFAK and s.SOBOR = t.SOBOR and s.SSTCISLO like " +
      beginning + " || '%')) where SIDENT = :STUDY and SSTCISLO is null; end;");
  update.Params["STUDY"].Value = study;
  return ExecQuery(update, { .Execute = true, .ShowError = false });
}
