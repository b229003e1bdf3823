/*
 * Brings a person's titles in the registry in line with a wanted list, and records the education
 * that a finished study gives. Titles are compared by their codes first, then the missing ones are
 * added, and the superfluous ones are hidden only after each addition has succeeded. The education
 * goes straight into a table of persons, and which table that is depends on UsesPersonRegistry.
 */
#include "domain/rules/person_titles.h"

#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/rules/identifiers.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

static int CallRegistry(const char* routine, ParamList params, const QString& failure, QString& error) {
  // The parameters are a copy, so the two outputs can be added here without the callers naming
  // them.
  params["F_POPIS_CHYBY"].Direction = params["F_RESULT"].Direction = ParamDirection::Out;
  try {
    MainSession().Call(routine, params);
    error = params["F_POPIS_CHYBY"].Value.toString();
    return params["F_RESULT"].Value.toInt();
  } catch (const Error& exception) {
    error = "API: chyba při " + failure + " titulu #" + exception.Text;
    return -1;
  }
}

int AddPersonTitle(int person, int title, QString& error) {
  return CallRegistry("KELMARADMIN.NOMVAR_PUB_API.NOMVAR_TITUL_VLOZ",
                      { { "F_ID_OSOBA", person }, { "F_ID_TITUL", title } }, "zápisu", error);
}

int SetPersonTitleVisibility(int personTitle, bool isPublic, QString& error) {
  return CallRegistry("KELMARWEB.NOMVAR_PUB_API.NOMVAR_TITUL_VIDITELNOST",
                      { { "F_ID_OSOBA_TITUL", personTitle }, { "F_VEREJNY", int(isPublic) } }, "nastavení", error);
}

void SyncPersonTitles(int person, const QString& wanted) {
  // An empty list means that nothing is to be changed, not that each title is to be hidden.
  if (wanted.isEmpty()) return;
  QStringList missing = wanted.split(';');
  // "12;15;" splits into 12, 15 and an empty text. Without the closing semicolon the 15 would be
  // lost here.
  missing.removeLast();  // what follows the last semicolon
  std::vector<int> toHide;
  Query titles;
  titles.SetSql(
      "select ID_OSOBA_TITUL, ID_TITUL from STUDIUM.TITULY where ID_OSOBA = :ID order by ID_TITUL, ID_OSOBA_TITUL");
  titles.Params["ID"].Value = person;
  const bool known = ExecQuery(titles, { .ShowError = false });
  if (!known)
    ShowMsg("Nepodařilo se ověřit již evidované tituly existující osoby, zkontrolujte prosím tituly uchazeče");
  // If the titles could not be read, nothing is hidden, but the wanted ones are still all sent as
  // missing.
  for (QString last; known && !titles.Eof(); titles.Next()) {
    const QString title = titles["ID_TITUL"].Text();
    // The order by ID_TITUL puts records of the same title side by side, and only the first of
    // them is looked at.
    if (title == std::exchange(last, title)) continue;
    if (missing.removeAll(title) == 0) toHide.push_back(titles["ID_OSOBA_TITUL"].AsInt());
  }
  QString error;
  const auto done = [&] {
    for (const QString& title : missing) {
      if (title.toInt() <= 0 || AddPersonTitle(person, title.toInt(), error) < 0) return false;
    }
    return std::all_of(toHide.begin(), toHide.end(),
                       [&](int title) { return SetPersonTitleVisibility(title, false, error) >= 0; });
  }();
  if (!done && !error.isEmpty()) ShowMsg(error);
}

// The letters rise with the education, R < T < V, and the comparison of texts in
// RaiseHighestEducation relies on that.
static QString LevelOfKind(QChar kind) {
  switch (kind.unicode()) {
    case 'B':
      return "R";
    case 'M':
    case 'N':
      return "T";
    case 'D':
      return "V";
    default:
      return {};
  }
}

bool RaiseHighestEducation(const EducationGained& education) {
  const QString level = LevelOfKind(education.Kind);
  if (level.isEmpty()) return false;
  const auto fail = [&](const QString& reason = {}) {
    const QString text = "Nepodařila se změna Nejvyššího dosaženého vzdělání." + reason;
    TellOrCollect(text, education.Errors);
    return false;
  };
  try {
    QueryRows held =
        Rows("select OVZDPR, ODVZDPR, ODOBORVZDELANI from OSOBA where OIDENT = :ID", { { "ID", education.Person } });
    const bool corrects = education.InsteadOf.isValid();
    const auto follows = [&](const char* since) { return !corrects || held[since].AsDay() == education.InsteadOf; };
    // A new degree must exceed what is held: T replaces R or nothing, but neither T nor V. A
    // correction instead needs the same level with the wrong day, otherwise the entry did not come
    // from this graduation.
    if (corrects ? held["OVZDPR"].Text() != level || !follows("ODVZDPR") : held["OVZDPR"].Text() >= level) return false;
    if (UsesPersonRegistry && FillStOsoba({ .Id = QString::number(education.Person) }) == -1) return fail();
    QStringList changes{ "OVZDPR = :LEVEL", "ODVZDPR = :DAY" };
    // A new degree always sets this day too; a correction does so only where the wrong day still
    // stands.
    if (follows("ODOBORVZDELANI")) changes << "ODOBORVZDELANI = :DAY";
    if (!corrects)
      changes << "ODUVODZMEN = 'J'"
              << "OOBORVZDELANI = null";
    if (UsesPersonRegistry) changes << "OSTAVREPLIKACE = 'X'";
    Query update;
    update.SetSql("update " + QString(UsesPersonRegistry ? "STOSOBA" : "OSOBA") + " set " + changes.join(", ") +
                  " where OIDENT = :ID");
    update.Params = { { "LEVEL", level }, { "DAY", education.Date }, { "ID", education.Person } };
    update.Execute();
    return update.RowsAffected() > 0;
  } catch (const Error& error) {
    return fail("\r\n" + error.Text);
  }
}
