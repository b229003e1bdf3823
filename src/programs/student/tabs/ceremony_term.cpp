/*
 * Loads the ceremony terms into a shared list and fills labels of a study with its ceremony term,
 * last print and cooperating institutions. NactiPromoce must run before NastavTerminPromoce, which
 * looks terms up in that list alone; the other two functions query the database on each call with
 * a study id.
 */
#include "programs/student/tabs/ceremony_term.h"

#include "common/forms/form_texts.h"
#include "common/sql/sql_execution.h"
#include "platform/data/query.h"
#include "shell/not_built_yet.h"
#include "shell/session_state.h"

void NactiPromoce() {
  // Cleared before the query, so a failed load leaves an empty list and not an outdated one.
  CeremonyTermList.clear();
  Query terms;
  terms.SetSql(
      R"(
        select TIDTERMIN, TOD, nvl(LVALUE_CS, LDEF_CS) as NAZEV_MISTNOSTI
          from PROMOCE_TERMIN, PROMOCE_FAKULTA, WLANG
         where FIDTERMIN = TIDTERMIN and TUCEBNA = substr(LNAME, 19) and LFAK = :INSTALACE and LMODUL = 'promoce'
           and (:FAKULTA is null or FFAK = :FAKULTA)
         order by TOD, TIDTERMIN)");
  terms.Params["INSTALACE"].Value = InstallationCode;
  // Outside the faculty view the empty value lifts the condition on FFAK, and terms of all
  // faculties are loaded.
  terms.Params["FAKULTA"].Value = IsFacultyView ? CurrentFaculty : QString();
  if (!OpenQuery(terms)) return;
  // The room name is cut at its first bracket: "Aula (1. patro)" is stored as "Aula".
  for (; !terms.Eof(); terms.Next())
    CeremonyTermList << terms["TIDTERMIN"].Text() + ";" + terms["TOD"].Text() + ";" +
                            terms["NAZEV_MISTNOSTI"].Text().section('(', 0, 0).trimmed();
}

void NastavTerminPromoce(const CeremonyTerm& term) {
  if (term.Choose) {
    TellNotBuiltYet("Výběr z termínů promocí");
    return;
  }
  QString time, place;
  if (!term.TermId.isEmpty()) {
    // Stays in place when the id is not in the list; the time is then empty.
    place = "??? název místnosti";
    for (const QString& line : CeremonyTermList) {
      if (line.section(';', 0, 0) != term.TermId) continue;
      time = line.section(';', 1, 1);
      // Takes everything after the second semicolon, so a room name may contain semicolons itself.
      place = line.section(';', 2);
      break;
    }
  }
  if (term.Place) {
    term.Place->Hint = place;
    term.Place->ShowHint = !place.isEmpty();
    // The caption may be shortened to fit the label, while the hint above keeps the full name.
    term.Place->SetText(FitCaptionWithEllipsis(*term.Place, place));
  }
  if (term.Time) term.Time->SetText(time);
  // Without a term the labels have been cleared by now, but the edit fields keep their text.
  if (term.TermId.isEmpty()) return;
  if (term.Date) term.Date->SetText(time);
  if (term.Term) term.Term->SetText(term.TermId);
}

QString NastavDatTiskRozh(const QString& sident, TLabel* shown) {
  QString printed, decision;
  if (!sident.isEmpty()) {
    Query prints;
    prints.SetSql("select DTISKROZH, DT from STUDTISK where SIDENT = :SIDENT order by DT desc");
    prints.Params["SIDENT"].Value = sident;
    if (ExecQuery(prints, { .Caption = "Zjišťování posledního tisku rozhodnutí" }) && !prints.Empty() &&
        !prints["DT"].IsNull()) {
      printed = prints["DT"].Text();
      decision = prints["DTISKROZH"].Text();
    }
  }
  // Set even when no print was found, which clears the text of the study shown before.
  if (shown) shown->SetText(printed);
  return decision;
}

void NastavExInstitut(const QString& sident, TLabel& shown) {
  if (sident.isEmpty()) return;
  Query institutions;
  institutions.SetSql(
      R"(
        select e.NAZEV
          from STUDIUM2EXT_INST s, EXT_INST e
         where s.SIDENT = :SIDENT and s.EXINKOD = e.KOD
         order by e.NAZEV)");
  institutions.Params["SIDENT"].Value = sident;
  if (!ExecQuery(institutions, { .Caption = "Zjišťování přiřazených institucí" })) return;
  QStringList names;
  for (; !institutions.Eof(); institutions.Next()) names << institutions["NAZEV"].Text();
  // Two institutions give a hint of two lines and "(2 zázn.)"; none gives "(0 zázn.)" and no hint.
  shown.Hint = names.join(",\r\n");
  shown.ShowHint = !names.isEmpty();
  shown.SetText("Spolupracující instituce (" + QString::number(names.size()) + " zázn.)");
}
