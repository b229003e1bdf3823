/*
 * Shows who wrote the current journal row of the person in the window, and when. KdoKdyLog goes
 * from the journal row to a login, from the login to a name and mail address, and through
 * FacultiesOf to the faculties behind the name. The panel of the window is filled on each call;
 * the flag only adds a message with the same data.
 */
#include "domain/persons/person_last_change.h"

#include "common/sql/statements.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/persons/person_window.h"
#include "shell/message_window.h"

static const QString kFailure = "Chyba dotazu Kdo-Kdy !! ";

// Of a user those where he teaches, of a student those where he studies.
static QString FacultiesOf(Dataset& changer) {
  // Source "S" is looked up among the studies, any other value among the teachers. Both queries
  // name their column FAK, so one loop reads either.
  const char* query = changer["OZDROJ"].Text() == "S"
                          ? "select distinct SFAK FAK from STUDIUM where SOIDENT = :ID order by 1"
                          : "select distinct UFAKULTA FAK from UCITNUM where UOIDENT = :ID order by 1";
  QStringList names;
  for (Dataset& row : Rows(query, { { "ID", changer["OIDENT"].Value() } }, kFailure))
    names << GetCodeName("FAK", row["FAK"].Text());
  // The leading blank lets the caller append the result straight to the name; without faculties
  // nothing is added, not even brackets.
  return names.isEmpty() ? QString() : " (" + names.join(", ") + ")";
}

void KdoKdyLog(bool asMessage) {
  // The left join keeps a change that has no session: its time is still shown, with an empty
  // login. Only the first row is read, so the descending order picks the highest MASTER_ID.
  const char lastChange[] = R"(
    select m.CAS DT, s.AUT_LOGIN KDO
      from ZZZL_OSOBA z
      join LMT_MASTER m on m.MASTER_ID = z.MASTER_ID
      left join ALT_PERS_SESSION s on s.PERS_SESSION_ID = m.PERS_SESSION_ID
     where z.OIDENT = :ID and z.NEXT_MASTER_ID = 999999999999999999
     order by z.MASTER_ID desc)";
  const char ofLogin[] = R"(
    select OZDROJ, OIDENT, OJMENO, OPRIJMENI, OMAIL from OSOBAWEB
     where OLOGIN = :LOGIN or OIDOS = :LOGIN
     order by OZDROJ desc, OIDENT)";
  TFStudos& f = PersonWindow();
  QueryRows change = Rows(lastChange, { { "ID", f.Now("OIDENT") } }, kFailure);
  const QString login = change["KDO"].Text(), time = change["DT"].Text();
  // The login may match OLOGIN or OIDOS and so several rows; the order of the query decides which
  // one gives the name.
  QueryRows changer = Rows(ofLogin, { { "LOGIN", login } }, kFailure);
  const QString name =
      changer.Empty() ? QString() : changer["OJMENO"].Text() + " " + changer["OPRIJMENI"].Text() + FacultiesOf(changer);
  const QString mail = changer["OMAIL"].Text();
  f.LKdoZZZL.SetText(login);
  f.LDTzzzl.SetText(time);
  f.LJmenoZZZL.SetText(name);
  f.eEmailZZZL.SetText(mail);
  // The panel has been written by now, so a person without a journal row clears what stood there
  // for the one before, but brings no message.
  if (!asMessage || change.Empty()) return;
  ShowMsg("Aktualní záznam vytvořil(a) podle logu \r\n" + login + ", " + time + (name.isEmpty() ? "" : "\r\n" + name) +
          (mail.isEmpty() ? "" : ", " + mail));
}
