/*
 * Copies a person's name and titles from OSOBA into the SARC columns of the edited study, empties
 * them again, and words the questions and hints that follow from the difference between the two.
 * The setters only change the row in memory; none of them posts it. Both questions read the SARC
 * columns and SDSTAV of that row, so these must be filled before asking. An empty text means that
 * there is nothing to ask or tell.
 */
#include "domain/rules/archive_names.h"

#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "shell/message_window.h"

void SetArchiveNames(Dataset& study) {
  if (study["SFID"].IsNull()) ShowMsg("Nevyplněný SFID v záznamu o studiu");
  const QString failure = "Nepodařilo se nastavit jméno, příjmení a tituly při absolvování";
  // AFID comes from a scalar subquery, not a join: a faculty that is not found leaves SAFID null
  // but does not lose the person's row.
  QueryRows person = Rows(R"(
    select OPRIJMENI, OJMENO, OTITUL, OTITULZA, OPOHL, (select AFID from FDOPARAM where FID = :FID) AFID
      from OSOBA
     where OIDENT = :PERSON)",
                          { { "FID", study["SFID"].Value() }, { "PERSON", study["SOIDENT"].Value() } }, failure);
  // Thrown before the first Set, so a failure leaves the archived names as they were.
  if (person.Empty()) throw Error(failure + "\r\nOsoba nenalezena.");
  for (const char* column : { "PRIJMENI", "JMENO", "TITUL", "TITULZA", "POHL" })
    study[QString("SARC") + column].Set(person[QString("O") + column].Value());
  study["SAFID"].Set(person["AFID"].Value());
}

void ClearArchiveNames(Dataset& study) {
  // The same six columns that SetArchiveNames fills; one added there must be cleared here, too.
  for (const char* column : { "SARCPRIJMENI", "SARCJMENO", "SARCTITUL", "SARCTITULZA", "SARCPOHL", "SAFID" })
    study[column].Clear();
}

void FollowEndWithNames(Dataset& study, bool hadEnded, bool ends) {
  // Only a change acts. A study that had ended and still does keeps its names, whatever has
  // happened to the person since.
  if (ends && !hadEnded) SetArchiveNames(study);
  if (!ends && hadEnded) ClearArchiveNames(study);
}

QString QuestionOfLaterSurname(Dataset& study) {
  // A row comes back only while the archived surname is still the person's present one. Graduated
  // on 20 June with a surname valid from 1 July: asked; valid from 20 June, at whatever hour: not
  // asked, thanks to trunc.
  QueryRows person =
      Rows("select ODPRIJMENI from OSOBA where OIDENT = :PERSON and OPRIJMENI = :SURNAME and trunc(ODPRIJMENI) > :DAY",
           { { "PERSON", study["SOIDENT"].Value() },
             { "SURNAME", study["SARCPRIJMENI"].Value() },
             { "DAY", study["SDSTAV"].AsDay() } },
           "Nepodařilo se zjistit, od kdy platí příjmení.");
  return person.Empty() ? QString()
                        : QString("Příjmení %1 platí až od %2, po datu absolvování.\r\nOpravdu má být na diplomu")
                              .arg(study["SARCPRIJMENI"].Text(), DateToText(person["ODPRIJMENI"].AsDay()));
}

QString QuestionOfLaterTitle(Dataset& study) {
  QueryRows later = Rows(R"(
    select SDSTAV, SARCTITUL || ' ' || SARCTITULZA TITLES from STUDIUM
     where SOIDENT = :PERSON and SIDENT <> :STUDY and SSTAV = 'A' and SDRUH in ('B', 'D', 'M', 'N', 'R')
       and SDSTAV > :DAY and SARCPRIJMENI is not null
     order by SDSTAV, SIDENT)",
                         { { "PERSON", study["SOIDENT"].Value() },
                           { "STUDY", study["SIDENT"].Value() },
                           { "DAY", study["SDSTAV"].AsDay() } },
                         "Nepodařilo se zjistit tituly při pozdějším absolvování.");
  // Only the first row counts, the nearest later graduation that has archived names.
  if (later.Empty()) return {};
  // Commas become blanks, so "Ing., Ph.D." is compared as "Ing." and "Ph.D.", regardless of order
  // and of which side of the name they stand on.
  const auto titlesIn = [](QString texts) { return texts.replace(',', ' ').split(' ', Qt::SkipEmptyParts); };
  const QStringList then = titlesIn(later["TITLES"].Text());
  for (const QString& title : titlesIn(study["SARCTITUL"].Text() + ' ' + study["SARCTITULZA"].Text())) {
    if (!then.contains(title))
      return QString(
                 "Titul %1 nebyl uveden ani při pozdějším absolvování jiného studia %2.\r\nOpravdu má být na diplomu")
          .arg(title, DateToText(later["SDSTAV"].AsDay()));
  }
  return {};
}

QString TitlesKeptOnDiplomas(int person) {
  QStringList studies;
  // A diploma without a day of handing over counts as still to come, since nvl puts the present
  // moment there; so does one handed over today.
  for (Dataset& study : Rows(R"(
         select SIDENT from STUDIUM
          where SOIDENT = :PERSON and SSTAV = 'A' and SDRUH in ('B', 'D', 'M', 'N', 'R')
            and SDSTAV > add_months(sysdate, -12) and nvl(SDDIPLPREDAN, sysdate) >= trunc(sysdate)
          order by SIDENT)",
                             { { "PERSON", person } }, "Nepodařilo se zjistit absolvovaná studia."))
    studies << study["SIDENT"].Text();
  return studies.isEmpty() ? QString()
                           : "Tituly při ukončení studia se tím nezměnily (ID studia: " + studies.join(", ") +
                                 "). Pokud je osoba měla už před absolvováním, opravte je i tam.";
}
