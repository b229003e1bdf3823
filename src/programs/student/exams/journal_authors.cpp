/*
 * Builds the query that adds authors to a journal's rows, and looks up the faculties where a
 * person teaches or studies, remembering them for each person.
 */
#include "programs/student/exams/journal_authors.h"

#include "common/sql/statements.h"
#include "domain/codelists/code_list_metadata.h"

// A login is that of an employee or a student, or the personal number of one. Each author is looked up by himself: a
// join would read all persons.
QString JournalWithAuthors(const QString& journal, const QString& condition) {
  // The left joins keep journal rows without a master or session record; AKCE is then "Změna", the
  // default of decode, and KDO is null. The maximum in each subquery guarantees a single value
  // even if several persons match.
  return QString(R"(
    select c.*,
           nvl((select max(trim(o.OJMENO || ' ' || o.OPRIJMENI)) from OSOBAWEB o where o.OIDENT = c.XOIDENT), c.KDO)
             JMENOPRIJMENI,
           (select max(o.OMAIL) from OSOBAWEB o where o.OIDENT = c.XOIDENT) MAIL
      from (select j.*, m.CAS KDY, decode(m.PODDRUH, 'INSERT', 'Nový', 'DELETE', 'Výmaz', 'Změna') AKCE,
                   s.AUT_LOGIN KDO, s.KLIENT_URL IPADR,
                   (select max(w.OIDENT) from OSOBAWEB w where w.OLOGIN = s.AUT_LOGIN or w.OIDOS = s.AUT_LOGIN) XOIDENT
              from %1 j
              left join LMT_MASTER m on m.MASTER_ID = j.MASTER_ID
              left join ALT_PERS_SESSION s on s.PERS_SESSION_ID = m.PERS_SESSION_ID
             where %2) c)")
      .arg(journal, condition);
}

const std::pair<QStringList, QStringList>& FacultiesOfPersons::Of(int person) {
  const auto names = [person](const QString& sql) {
    QStringList faculties;
    for (Dataset& row : Rows(sql, { { "PERSON", person } })) faculties << GetCodeName("FAK", row["FAKULTA"].Text());
    return faculties;
  };
  // Person 0 causes no query and gets two empty lists. Answers are not read again while the object
  // lives.
  if (person && !known_.contains(person)) {
    known_[person] = { names("select distinct UFAKULTA FAKULTA from UCITNUM where UOIDENT = :PERSON order by 1"),
                       names("select distinct SFAK FAKULTA from STUDIUM where SOIDENT = :PERSON order by 1") };
  }
  // References into a std::map stay valid when later persons are added.
  return known_[person];
}
