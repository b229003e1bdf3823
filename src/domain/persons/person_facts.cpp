/*
 * Answers single questions about a person, mostly with one short query per call. The functions
 * share no state and do not call each other. What a failed query yields depends on the question:
 * the look-ups of texts return empty ones without a message, the checks of employment and active
 * studies report the error and answer true, and the visa check reports it and answers false. A
 * caller who gets true may therefore find the accompanying text empty. The names with titles come
 * from the row that the caller passes in.
 */
#include "domain/persons/person_facts.h"

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// The kind decides both the table and the column that is searched. No row and a failed query give
// the same empty text, so the caller cannot tell them apart.
QString GetPersonOidos(const QString& key, PersonKey kind) {
  Query query;
  query.SetSql(kind == PersonKey::Ident ? "select OIDOS from OSOBA where OIDENT = :KEY"
                                        : "select OIDOS from OSOBAUZIV where OLOGIN = :KEY");
  query.Params["KEY"].Value = key;
  return ExecQuery(query, { .ShowError = false }) && !query.Empty() ? query["OIDOS"].Text().trimmed() : QString();
}

QString StudentPaysAs(const QString& registryNumber, const QString& person) {
  return DefaultIfEmpty(registryNumber, person);
}

PhoneAndMail GetPersonPhoneAndMail(int person) {
  Query query;
  query.SetSql("select OTELEFON, OMAIL from OSOBAUZIV where OIDENT = :PERSON");
  query.Params["PERSON"].Value = person;
  if (!ExecQuery(query, { .ShowError = false })) return {};
  return { query["OTELEFON"].Text(), query["OMAIL"].Text() };
}

QString GetSpecialNeedsText(int study) {
  Query query;
  if (IsFeatureOn(Feature::NeedsInDocuments)) {
    query.SetSql("select DOCUMENT from WUCHA_DOCY where DOCTYP = 'zvlastni' and DOCID = :STUDY");
  } else {  // the application itself, then the archive
    // Only the first row is read, and ORIGIN puts the sources in order. A study found in both
    // PRIHLASKA and AUCHA gives the text from PRIHLASKA, as A sorts before C.
    query.Sql = { "select to_char(UZVLASTNITXT) DOCUMENT, 'A' ORIGIN from PRIHLASKA where USIDENT = :STUDY",
                  " union all select to_char(UZVLASTNITXT), 'B' from AUCHA_ZAPSANI where USIDENT = :STUDY",
                  " union all select to_char(UZVLASTNITXT), 'C' from AUCHA where USIDENT = :STUDY order by 2" };
  }
  query.Params["STUDY"].Value = study;
  if (IsDebugAccount()) SaveDebugSql(query, "ZvlastniZachazeni", "txt");
  return ExecQuery(query, { .ShowError = false }) ? query["DOCUMENT"].Text() : QString();
}

PersonNames GetPersonNameWithTitles(Dataset& person, const QString& documentCode, bool surnameFirst) {
  PersonNames names;
  // An error while reading is shown to the user, and the names are returned as far as they were
  // filled. If it already comes with the titles, both are empty.
  try {
    const QChar agenda = AgendaLetter();
    // The columns carry the letter of the agenda in front: with U, JMENO is read from UJMENO.
    const auto read = [&](const QString& column) { return person[agenda + column].Text().trimmed(); };
    const bool onlyTitles = documentCode == "---IDSTITEK";
    QString titleBefore, titleAfter;
    // Titles need all three: agenda U, a document code containing three hyphens and the faculty's
    // parameter. Otherwise both stay empty and Name equals PlainName.
    if (agenda == 'U' && documentCode.contains("---") && GetFacultyParams(person["UFAK"].Text()).uchTitulTisk) {
      titleBefore = read("TITUL");
      titleAfter = read("TITULZA");
    }
    // Returns before the name is read, so PlainName stays empty for this document.
    if (onlyTitles) return { .Name = JoinFilled({ titleBefore, titleAfter }) };

    const QString firstName = read("JMENO"), surname = read("PRIJMENI");
    names.PlainName =
        JoinFilled(surnameFirst ? QStringList{ surname, firstName } : QStringList{ firstName, surname }, " ");
    // With the surname first, the title that normally precedes the name moves behind it too, ahead
    // of the other one.
    names.Name = surnameFirst ? JoinFilled({ names.PlainName, titleBefore, titleAfter })
                              : JoinFilled({ JoinFilled({ titleBefore, names.PlainName }, " "), titleAfter });
  } catch (const Error& error) {
    ShowMsg("Nepodařilo se dohledat tituly uchazeče: " + error.Text);
  }
  return names;
}

bool GetStudentEmployment(const QString& personNumber, QString& where) {
  where.clear();
  if (personNumber.isEmpty()) return false;
  Query query;
  query.SetSql("select OUPOCET, OUKDE from OSUVAZKY where OUIDOS = :PERSON");
  query.Params["PERSON"].Value = personNumber;
  // After an error the person counts as employed, and the place stays empty because it was cleared
  // at the start.
  if (!ExecQuery(query, { .Caption = "Chyba při zjišťování prac. úvazků studenta" })) return true;
  where = query["OUKDE"].Text();
  return query["OUPOCET"].AsInt() > 0;
}

bool GetActiveStudiesOfPerson(int person, QString& faculties) {
  faculties.clear();
  if (person < 0 || AtInstallation(Settings().InstallationC)) return false;
  Query query;
  query.Sql = {
    "select distinct Nvl(F.NAZEV, '??? ' || S.SFAK) FACULTY from STUDIUM S left join FAK F on F.KOD = S.SFAK",
    " where S.SOIDENT = :PERSON and S.SSTAV in ('S', 'O', 'D', 'R', 'V', 'U')"
    " and substr(S.SDRUH, 1, 1) in ('B', 'M', 'N', 'D', 'R')",
    " order by 1"
  };
  query.Params["PERSON"].Value = person;
  if (!ExecQuery(query, { .Caption = "Chyba při zjišťování aktivních studií uchazeče" })) return true;
  QStringList names;
  for (query.First(); !query.Eof(); query.Next()) names << query["FACULTY"].Text();
  faculties = names.join(", ");
  return !names.isEmpty();
}

bool HasVisaObligation(const QString& citizenship, bool permanentResidence) {
  // Code 203 and permanent residence are settled without a query. A country that is not found in
  // ZEM has no obligation either.
  if (citizenship == "203" || permanentResidence) return false;
  Query country;
  country.SetSql("select VIZOVAPOV from ZEM where KOD = :STAT");
  country.Params["STAT"].Value = citizenship;
  return ExecQuery(country, { .Caption = "Chyba vízová povinnost" }) && !country.Empty() &&
         country["VIZOVAPOV"].AsFlag();
}
