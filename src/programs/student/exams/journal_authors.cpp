#include "programs/student/exams/journal_authors.h"

#include "common/sql/statements.h"
#include "domain/codelists/code_list_metadata.h"

// A login is that of an employee or a student, or the personal number of one.
QString JournalWithAuthors(const QString& journal, const QString& condition) {
  return QString(R"(
    select c.*, nvl(trim(o.OJMENO || ' ' || o.OPRIJMENI), c.KDO) JMENOPRIJMENI, o.OMAIL MAIL
      from (select j.*, m.CAS KDY, decode(m.PODDRUH, 'INSERT', 'Nový', 'DELETE', 'Výmaz', 'Změna') AKCE,
                   s.AUT_LOGIN KDO, s.KLIENT_URL IPADR,
                   (select max(w.OIDENT) from OSOBAWEB w where w.OLOGIN = s.AUT_LOGIN or w.OIDOS = s.AUT_LOGIN) XOIDENT
              from %1 j
              left join LMT_MASTER m on m.MASTER_ID = j.MASTER_ID
              left join ALT_PERS_SESSION s on s.PERS_SESSION_ID = m.PERS_SESSION_ID
             where %2) c
      left join OSOBAWEB o on o.OIDENT = c.XOIDENT and (o.OLOGIN = c.KDO or o.OIDOS = c.KDO))")
      .arg(journal, condition);
}

const std::pair<QStringList, QStringList>& FacultiesOfPersons::Of(int person) {
  const auto names = [person](const QString& sql) {
    QStringList faculties;
    for (Dataset& row : Rows(sql, { { "PERSON", person } })) faculties << GetCodeName("FAK", row["FAKULTA"].Text());
    return faculties;
  };
  if (person && !known_.contains(person)) {
    known_[person] = { names("select distinct UFAKULTA FAKULTA from UCITNUM where UOIDENT = :PERSON order by 1"),
                       names("select distinct SFAK FAKULTA from STUDIUM where SOIDENT = :PERSON order by 1") };
  }
  return known_[person];
}
