/*
 * Supplies the tabs beside the fields of a request: read-only lists of its history, steps and
 * subjects, and the reasons of an applicant's appeal. The lists are queried anew at each Show().
 * The reasons are edited in memory: Load() reads them and keeps them as a basis in given_, and
 * Store() compares the input both with that basis and with a fresh reading, so that it writes only
 * the user's own changes and notices those of colleagues.
 */
#include "domain/requests/review_request_pages.h"

#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "shell/session_state.h"

RequestLists::RequestLists() {
  GHistorie.SetDataSource(&history_);
  GHistorie.AddColumn("OBDRZENO", "Obdrženo", 86);
  GHistorie.AddColumn("CTYP", "Typ", 220);
  GHistorie.AddColumn("CJFAK", "Č.j. fakulta", 130);
  GHistorie.AddColumn("CSTAV", "Stav", 150);
  GHistorie.AddColumn("CVYSLEDEKF", "Výsl. fakulta", 110);
  GHistorie.AddColumn("DVYRIZENI", "Vyřízeno", 86);
  GKroky.SetDataSource(&steps_);
  GKroky.AddColumn("KROK", "Krok", 50);
  GKroky.AddColumn("LHUTA_DATUM", "Lhůta", 86);
  GKroky.AddColumn("DSPLNENO", "Splněno", 86);
  GKroky.AddColumn("ONAZEV", "Vyřizuje", 260);
  GPredmety.SetDataSource(&subjects_);
  GPredmety.AddColumn("PNAZEV", "Předmět", 260);
  GPredmety.AddColumn("PPROFAK", "Škola", 200);
  GPredmety.AddColumn("BODY", "Kredity", 56);
  GPredmety.AddColumn("VYSL", "Výsledek", 64);
  GPredmety.AddColumn("PREVOD", "Převést", 60).SetTicks();
  GPredmety.AddColumn("XPOVINN", "Převeden jako", 100);
  for (TOraQuery* list : { &QHistorie, &QKroky, &QPredmety }) list->ReadOnly = true;
}

Items RequestLists::Pages() {
  return { In(tsKroky("Kroky"), { Fill(GKroky) }),
                      In(tsPredmety("Předměty v žádosti"), { Fill(GPredmety) }),
                                    In(tsHistorie("Historie žádostí"), { Fill(GHistorie) }) };
}

void RequestLists::Show(const Shown& shown) {
  const auto open = [](TOraQuery& list, const QString& sql, const QVariantMap& values) {
    list.Close();
    list.SetSql(sql, values);
    ExecQuery(list, { .Caption = "Nepovedlo se načíst údaje žádosti" });
  };
  // Matches the person through studies and applications alike, so requests and appeals stand in
  // one list. The request on display is left out by its id; for a new one that is 0. A type
  // without a name in PRTYP shows its code, or "odvolání" for "-".
  open(QHistorie, R"(
    select p.ID, p.OBDRZENO, p.CJFAK, p.DVYRIZENI, nvl(t.NAZEV, decode(p.TYP, '-', 'odvolání', p.TYP)) CTYP,
           s.NAZEV CSTAV, v.NAZEV CVYSLEDEKF
      from SPREZKUMY p
      left join PRTYP t on t.KOD = p.TYP
      left join PRSTAV s on s.KOD = p.STAV
      left join PRVYSL v on v.KOD = p.VYSLEDEKF
     where p.ID <> :ID and p.STAV is not null
       and (p.IDENT in (select SIDENT from STUDIUM where SOIDENT = :PERSON)
            or p.UIDENT in (select UIDENT from PRIHLASKA where UOIDENT = :PERSON))
     order by p.ID desc)",
       { { "ID", shown.Request }, { "PERSON", shown.Person } });
  tsKroky.SetTabVisible(shown.Steps);
  // A hidden tab is not queried and keeps its former rows, so the tab must be hidden whenever the
  // query is skipped.
  if (shown.Steps) {
    open(QKroky, R"(
      select k.KROK, k.LHUTA_DATUM, k.DSPLNENO, o.ONAZEV
        from SPREZPRUCHOD k left join OSOBAUZIV o on o.OIDENT = k.OIDENT
       where k.IDSPREZ = :ID
       order by k.KROK)",
         { { "ID", shown.Request } });
  }
  tsPredmety.SetTabVisible(shown.Subjects);
  if (shown.Subjects)
    open(QPredmety, "select * from XPOVINN where ID_ZADOSTI = :ID order by ID", { { "ID", shown.Request } });
}

RequestReasons::RequestReasons(int application) : application_(application) {
  // Offers the valid reasons of the faculty, of the school and those without a faculty, and also
  // any that this application already has. An expired one thus stays visible and can be unticked.
  // Sorting by length first puts code 2 before 10.
  for (Dataset& row : Rows(R"(
         select KOD, NAZEV from UODVDUVODY
          where (NEPLATNOST is null and nvl(FAKULTA, :FACULTY) in (:FACULTY, :SCHOOL))
             or KOD in (select DPRKOD from UPREZKDUVODY where UIDENT = :ID)
          order by length(KOD), KOD)",
                           { { "FACULTY", CurrentFaculty }, { "SCHOOL", InstallationCode }, { "ID", application } })) {
    // Each reason lives on the heap because the handler below keeps a reference to it, which must
    // survive the growth of the vector.
    Reason& reason = *reasons_.emplace_back(std::make_unique<Reason>(row["KOD"].Text()));
    // A single & in a caption would mark an accelerator key. Store() turns the doubled one back
    // for its message.
    reason.Chosen.SetText(row["NAZEV"].Text().replace("&", "&&"));
    reason.Note.SetFieldLabel("Poznámka k důvodu " + row["NAZEV"].Text());
    reason.Note.SetMaxLength(4000);
    reason.Note.OnChange = [&reason](TComponent*) {  // only chosen reasons are stored
      // Works one way only: clearing the note leaves the tick, since a reason may be given without
      // a note.
      if (!reason.Note.Text().trimmed().isEmpty()) reason.Chosen.SetChecked(true);
    };
  }
}

Item RequestReasons::Page() {
  Items cells;
  for (const auto& reason : reasons_) cells.insert(cells.end(), { reason->Chosen, Fill(reason->Note) });
  return In(tsDuvody("Důvody"), { In(sbDuvody, { Grid(2, cells), Spring }) });
}

QHash<QString, QString> RequestReasons::ReadGiven() const {
  QHash<QString, QString> given;
  // Should a code occur twice, the row with the higher ID wins.
  for (Dataset& row :
       Rows("select DPRKOD, DPRPOZN from UPREZKDUVODY where UIDENT = :ID order by ID", { { "ID", application_ } }))
    given[row["DPRKOD"].Text()] = row["DPRPOZN"].Text();
  return given;
}

void RequestReasons::Load() {
  given_ = ReadGiven();
  for (const auto& reason : reasons_) {
    reason->Chosen.SetChecked(given_.contains(reason->Code));
    reason->Note.SetText(given_.value(reason->Code));
  }
}

void RequestReasons::SetEditing(bool editing) {
  for (const auto& reason : reasons_) {
    reason->Chosen.SetEnabled(editing);
    reason->Note.SetReadOnly(!editing);
    reason->Note.SetGround(editing ? clYellow : clWindow);
  }
}

// Only what was changed here: a colleague may have written to the other reasons since they were read.
void RequestReasons::Store() {
  // Read again at the moment of the save; given_ still holds what the user saw when the page was
  // loaded.
  const QHash<QString, QString> stored = ReadGiven();
  const auto noted = [](const QHash<QString, QString>& given, const QString& code) {
    // The dash tells a reason given without a note from one not given: "-" against an empty
    // string, and "-abc" with a note.
    return given.contains(code) ? "-" + given[code].trimmed() : QString();
  };
  for (const auto& reason : reasons_) {
    const QString& code = reason->Code;
    const QString note = reason->Note.Text().trimmed(), own = reason->Chosen.Checked() ? "-" + note : QString();
    const QString read = noted(given_, code), now = noted(stored, code);
    // Nothing to write if the user left the reason as it was, or if a colleague has meanwhile
    // stored the very same.
    if (own == read || own == now) continue;
    // With "-a" read, "-b" entered and "-c" now stored, the save is refused. The basis then moves
    // to "-c", so a second save finds now equal to read and writes "-b".
    if (now != read) {  // whoever saves again means it
      given_.remove(code);
      if (stored.contains(code)) given_[code] = stored[code];
      throw Error("Důvod " + Quoted(reason->Chosen.Text().replace("&&", "&")) +
                  " mezitím změnil jiný uživatel.\r\nZadané hodnoty nebyly uloženy; mají-li platit, uložte je znovu.");
    }
    // A change is a deletion and a new row. For a reason that was unticked, own is empty and the
    // deletion is all.
    Change("delete from UPREZKDUVODY where UIDENT = :ID and DPRKOD = :CODE",
           { { "ID", application_ }, { "CODE", code } });
    if (own.isEmpty()) continue;
    Change(
        "insert into UPREZKDUVODY (ID, UIDENT, DPRKOD, DPRPOZN, KDO, KDY) values (0, :ID, :CODE, :NOTE, :WHO, sysdate)",
        { { "ID", application_ }, { "CODE", code }, { "NOTE", note }, { "WHO", CurrentLogin } });
  }
}
