// The tasks of TiFISFunct on a person's file: loading the person, then finding, making, changing and deleting it.
#include "common/sql/statements.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/services/faculty_records/faculty_client.h"
#include "domain/services/records_service/service_gate.h"
#include "platform/desktop/settings_store.h"

// ---- loading

static IfisPerson PersonOf(Dataset& row, const QString& prefix) {
  const auto of = [&](const char* column) { return ColumnText(&row, prefix + column); };
  return { .FirstName = of("JMENO"),
           .Surname = of("PRIJMENI"),
           .Year = of("SKR"),
           .AdmissionYear = of(prefix == "S" ? "ROKP" : "SKR"),
           .StudyType = of("DRUH"),
           .Field = of("OBOR"),
           .Person = of("OIDENT"),
           .PersonNumber = of("IDOS"),
           .Faculty = of("FAK"),
           .Course = of("CZV") };
}

bool TiFISFunct::init_student(const QString& sident, const QString& program) {
  QueryRows study = Rows("select * from STUD where SIDENT = :ID", { { "ID", sident } });
  if (study.Empty()) return false;
  Person = PersonOf(study, "S");
  Person.Cj = study["SSTCISLO"].Text();
  Person.Program = program;
  Person.Study = sident;
  Person.WebId = "0";
  if (AtSecondOwnService()) return true;
  // An application that is registered comes first, then a current one before an archived one.
  QueryRows application = Rows(R"(
    select a.UOIDENT, a.UWEBID
      from (select UIDENT, UOIDENT, UWEBID, 1 PLACE from PRIHLASKA where USIDENT = :ID
            union all
            select UIDENT, UOIDENT, UWEBID, 2 from AUCHA where USIDENT = :ID) a
      left join FISPODAT f on f.UIDENT = a.UWEBID and f.ZDROJ = 'W'
     order by case when f.SPSLID is null then 2 else 1 end, a.PLACE, a.UIDENT)",
                               { { "ID", sident } });
  if (application.Empty()) return true;
  Person.Person = application["UOIDENT"].Text();
  Person.WebId = application["UWEBID"].Text();
  return true;
}

bool TiFISFunct::init_uchazec(const IfisApplication& application, const QString& program) {
  QueryRows row = Rows(R"(
    select a.UJMENO, a.UPRIJMENI, a.UDRUH, a.UOBOR, a.UCZV, a.UOIDENT, a.UIDOS, f.CJ
      from NUCHA a
      join FISPODAT f on f.UIDENT = a.UWEBID and f.ZDROJ = 'W'
     where a.UWEBID = :ID
     order by a.UIDENT, f.SPSLID)",
                       { { "ID", application.WebId } });
  if (row.Empty()) {
    Clear();
    return Failed("2", "Uchazeč nenalezen v tabulce \"Fispodat\"");
  }
  Person = PersonOf(row, "U");
  Person.Cj = row["CJ"].Text();
  Person.Year = Person.AdmissionYear = application.Year;
  Person.Program = program;
  Person.Faculty = application.Faculty;
  Person.WebId = application.WebId;
  return true;
}

static bool Reopen(Query& query, const QString& sql, const QVariantMap& values) {
  query.Close();
  query.SetSql(sql, values);
  query.Open();
  return !query.Empty();
}

// At the second faculty nobody is named as responsible.
static QString WithFieldReferent(const QString& table, const QString& prefix) {
  const bool named = !AtSecondOwnService();
  return QString("select s.*, %1 from %2 s join FDOPARAM f on f.FID = s.%3FID %4 where s.%3IDENT = :ID")
      .arg(named ? "r.NAZEV UREF, r.SPISID" : "0 SPISID", table, prefix,
           named ? "join REFERENT r on r.KOD = f.FDUREF" : "");
}

bool TiFISFunct::InitZaloz_Student(const QString& sident, const QString& admissionYear, bool forCall) {
  const QVariantMap key{ { "ID", sident }, { "YEAR", admissionYear } };
  try {
    if (Reopen(QSpis, WithFieldReferent("STUD", "S") + " and s.SROKP = :YEAR", key)) return true;
    if (!forCall) return false;
    if (AtSecondOwnService() && !IsSpslActiveApplicant())
      return Reopen(QSpis, "select s.*, 0 SPISID from STUD s where s.SIDENT = :ID and s.SROKP = :YEAR", key);
    return Reopen(QSpis, R"(
      select s.*, nvl(r.SPISID, '0') SPISID
        from STUD s
        join REFERENT r on r.KOD = s.SREF
       where s.SIDENT = :ID and s.SROKP = :YEAR)",
                  key);
  } catch (const Error& error) {
    return Failed("InitZaloz_Student", error.Text);
  }
}

bool TiFISFunct::InitZaloz_Uchazec(const QString& webId) {
  if (webId.isEmpty()) return false;
  try {
    return Reopen(QSpis, WithFieldReferent("WUCHA", "U"), { { "ID", webId } }) ||
           Failed("0", "Nenalezen záznam o uchazeči " + webId + " v \"InitZaloz_Uchazec\"");
  } catch (const Error& error) {
    return Failed("InitZaloz_Uchazec", error.Text);
  }
}

// ---- creating

bool TiFISFunct::CreateFile(const QString& prefix, const NewIfisFile& file) {
  if (!file.LifelongLearning) Identifiers.remove("PID");  // that of the person before would make this document his
  return (file.LifelongLearning || Zaloz_dokument(prefix)) && IfisVlozSpis(prefix, file);
}

bool TiFISFunct::ZalozSpis_Student(const QString& sident, const QString& admissionYear, const NewIfisFile& file) {
  StatusKod = StatusMessage = {};
  if (init_student(sident, "S") && InitZaloz_Student(sident, admissionYear)) return CreateFile("S", file);
  if (!ErrorReport().isEmpty()) return false;
  return Failed({}, QString("Nepodařilo se vyhledat informace o studentovi v DB") +
                        (AtFirstOwnService() ? " tabulkach Stud, Nucha/Aucha, fispodat" : ""));
}

bool TiFISFunct::ZalozSpis_Uchazec(const IfisApplication& application, const NewIfisFile& file) {
  return init_uchazec(application, "U") && InitZaloz_Uchazec(application.WebId) && CreateFile("U", file);
}

// ---- finding; the person stays loaded, because the next title and the change are composed of it

bool TiFISFunct::FindByTitles(const QString& referent) {
  const IfisPerson person = Person;
  for (namingVersion_ = 1; namingVersion_ <= 2; ++namingVersion_) {
    const bool found = Nacti_Spis_Nazev(GetSpisNazev(person, namingVersion_), referent);
    description_ = GetSpisPopis(person, namingVersion_);
    Person = person;
    if (found) return true;
  }
  namingVersion_ = 0;
  return false;
}

bool TiFISFunct::FindStudySpis(const QString& sident, const QString& referent, const QString& program) {
  if (!init_student(sident, program)) return Failed({}, "Nepodařilo se vyhledat informace o studentovi v DB");
  const IfisPerson person = Person;
  if (!person.Cj.isEmpty() || AtSecondOwnService()) {
    IfisPerson admitted = person;
    admitted.Year = person.AdmissionYear;
    const bool found = Nacti_Spis_SPZNACKA(Spisova_Znacka(admitted), referent, person.StudyType);
    Person = person;
    if (found) return true;
  }
  return FindByTitles(referent);
}

bool TiFISFunct::Nacti_Spis(const IfisApplication& application, const QString& referent) {
  return init_uchazec(application, "U") && FindByTitles(referent);
}

// ---- changing

Metadata TiFISFunct::Titled(const QString& title, const QString& description) {
  ErrorLog << "   - Název spisu      : " + title << "   - Popis            : " + description;
  return Metadata("TSpis").Set("Nazev", title).Set("Popis", description);
}

// At the second faculty a reference is "SIDENT_" and the study, or "UIDENT_" and the web application.
static QString SwitchedReference(const QString& reference, const QString& program) {
  if (reference.startsWith(program + "IDENT_")) return reference;
  const QVariant other = Value(program == "S" ? "select min(USIDENT) from PRIHLASKA where UWEBID = :ID"
                                              : "select min(UWEBID) from PRIHLASKA where USIDENT = :ID",
                               { { "ID", reference.section('_', 1, 1).toLongLong() } });
  if (other.isNull()) throw Error("Nesprávný identifikátor pro změnu spisu");
  return program + "IDENT_" + other.toString();
}

Metadata TiFISFunct::UpdateIfisSpis(const QString& program) {
  const Metadata& found = ResultDejSpisH["Spis"];
  const auto ending = [&](const QString& text) {
    return text.isEmpty() || AtSecondOwnService() ? text : text.chopped(1) + program;
  };
  // A file that was found by its reference alone keeps its own words.
  const bool known = !Person.Surname.isEmpty();
  Metadata spis = Titled(ending(known ? GetSpisNazev(Person, namingVersion_) : found.Get("Nazev")),
                         ending(known ? GetSpisPopis(Person, namingVersion_) : found.Get("Popis")));
  QString reference = found.Get("SpisovaZnacka");
  if (!reference.isEmpty()) {
    reference = AtSecondOwnService() ? SwitchedReference(reference, program) : ending(reference);
    ErrorLog << "   - Spisová značka   : " + reference;
  }
  spis.Set("SpisovaZnacka", reference);
  if (!IsOneOf(Person.StudyType, "BMND")) return spis;
  const std::array<QString, 3> items[] = { { "SpisovyZnak", "D III/1", "   - Spisový znak    : " },
                                           { "SkartacniZnak", "A", "   - Skartační znak  : " },
                                           { "SkartacniLhuta", "10", "   - Skartační lhůta : " } };
  for (const auto& [item, usual, label] : items) {
    spis.Set(item, GetSpslRetentionDefault({ item, Person.StudyType, usual, !Person.Course.isEmpty() }));
    ErrorLog << label + spis.Get(item);
  }
  return spis;
}

bool TiFISFunct::Update_student_to_uchazec(const QString& sident, const QString& referent, bool fixTitles) {
  if (!FindStudySpis(sident, referent, "S")) return false;
  Metadata spis = UpdateIfisSpis("U");
  const Metadata& found = ResultDejSpisH["Spis"];
  const TText corrections(fixTitles ? SettingsFolder() + "/title-corrections.txt" : QString());
  for (const QString& line : corrections.Lines()) {
    const QStringList entry = line.split(';');
    if (entry.size() == 3 && entry[0] == found.Get("SpisovaZnacka") &&
        entry[1].compare(found.Get("Nazev"), Qt::CaseInsensitive) == 0)
      spis.Set("Nazev", entry[2]).Set("Popis", entry[2]);
  }
  return IfisUpravSpis(spis);
}

bool TiFISFunct::Update_student_to_uchazec(const IfisApplication& application, const QString& referent) {
  return Update_spis_uchazec(application, referent);
}

bool TiFISFunct::Update_uchazec_to_student(const QString& sident, const QString& referent) {
  return FindStudySpis(sident, referent, "U") && IfisUpravSpis(UpdateIfisSpis("S"));
}

bool TiFISFunct::Update_uchazec_to_student(const IfisApplication& application, const QString& referent) {
  return Nacti_Spis(application, referent) && IfisUpravSpis(UpdateIfisSpis("S"));
}

bool TiFISFunct::Update_spis_uchazec(const IfisApplication& application, const QString& referent) {
  return Nacti_Spis(application, referent) && IfisUpravSpis(UpdateIfisSpis("U"));
}

bool TiFISFunct::Update_spis_uchazec_SPZNACKA(const QString& reference, const QString& referent) {
  return Nacti_Spis_SPZNACKA(reference, referent) && IfisUpravSpis(UpdateIfisSpis("U"));
}

bool TiFISFunct::Update_spis_uchazec_to_student_SPZNACKA(const QString& reference, const QString& referent,
                                                         Dataset& application) {
  if (!Nacti_Spis_SPZNACKA(reference, referent, application["UDRUH"].Text())) return false;
  Person = PersonOf(application, "U");
  Person.Program = "U";
  Person.Cj = application["UCJ"].Text();
  Person.Study = application["USIDENT"].Text();
  return IfisUpravSpis(UpdateIfisSpis("S"));
}

bool TiFISFunct::RenameSpis(const IfisPerson& before, const IfisPerson& now, const QString& referent) {
  Person = before;
  if (!FindByTitles(referent)) return false;
  Person = now;
  return IfisUpravSpis(Titled(GetSpisNazev(now, namingVersion_), GetSpisPopis(now, namingVersion_)));
}

bool TiFISFunct::RenameSpis_SPZNACKA(const QString& reference, const IfisPerson& now, const QString& referent) {
  if (!Nacti_Spis_SPZNACKA(reference, referent)) return false;
  Person = now;
  return IfisUpravSpis(Titled(GetSpisNazev(now, 1), GetSpisPopis(now, 1)).Set("SpisovaZnacka", reference));
}

bool TiFISFunct::RenameSpis_SSCSIDNO(const QString& id, const IfisPerson& now, const QString& referent) {
  if (!Nacti_Spis_SSCSIDNO(id, referent)) return false;
  SetOwners(referent, now.StudyType);
  Person = now;
  return IfisUpravSpis(Titled(GetSpisNazev(now, 1), GetSpisPopis(now, 1)));
}

// ---- deleting

bool TiFISFunct::Delete_Spis_SIDENT(const QString& sident, const QString& referent) {
  return Nacti_Spis(sident, referent) && IfisZrusSpis();
}

bool TiFISFunct::Delete_Spis_SPZNACKA(const QString& reference, const QString& referent) {
  return Nacti_Spis_SPZNACKA(reference, referent) && IfisZrusSpis();
}

bool TiFISFunct::Delete_Spis_SSCSIDNO(const QString& id, const QString& referent) {
  return Nacti_Spis_SSCSIDNO(id, referent) && IfisZrusSpis();
}

bool TiFISFunct::Delete_Spis_UWEBID(const IfisApplication& application, const QString& referent) {
  return Nacti_Spis(application, referent) && IfisZrusSpis();
}
