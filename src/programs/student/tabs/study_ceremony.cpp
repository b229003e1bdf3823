/*
 * Chooses, checks and shows the graduation term of a study, and fills two labels about printed
 * decisions and cooperating institutions. A click on TSIdDipl goes through NastavTerminPromoce to
 * ChooseTerm, which asks WhyCeremonyIsFixed first, opens the picker and hands the answer to
 * SetCeremonyTerm. The row is posted here only when the form was not already being edited.
 * FollowAttendance belongs just before the row is stored, because it compares old values with new
 * ones.
 */
#include "programs/student/tabs/study_ceremony.h"

#include "common/sql/sql_execution.h"
#include "domain/ceremonies/ceremony_picker.h"
#include "domain/ceremonies/ceremony_state.h"
#include "platform/house.h"
#include "programs/student/record/study_post.h"
#include "programs/student/record/study_row_events.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "shell/message_window.h"

// The comparison is strict: with a ceremony on 10 June the result is still false that day and
// turns true on 11 June. A study without a date has missed nothing.
bool MissedCeremony(Dataset& study) {
  return study["SSTAV"].AsLetter() != 'A' && !study["SDDIPL"].IsNull() && study["SDDIPL"].AsDay() < Clock().date();
}

// Collects every reason, so the user sees them all at once. A closed term does not hold a student
// who missed his ceremony, as he must be able to move to another, but an entry in the diploma
// register holds him even then. The closing sentences are added only after a reason was found,
// since callers take any text as a refusal.
QString WhyCeremonyIsFixed(Dataset& study) {
  if (study["SIDDIPL"].IsNull()) return {};
  QString why;
  if (HasDiplomaRecordWithoutCover(study["SIDENT"].AsInt())) why += "Student je již v matrice diplomů.\r\n";
  if (!MissedCeremony(study) && IsCeremonyTermStateU(study["SIDDIPL"].AsInt()))
    why += "Termín promoce je již uzavřen.\r\n";
  if (why.isEmpty()) return {};
  why += "Termín nelze změnit ani odebrat.";
  if (study["SDIPLNE"].AsFlag())
    why += "\r\nZ toho důvodu také nelze zrušit neúčast na promoci\r\n(položka \"Nezúčastní se\").";
  return why;
}

void SetCeremonyTerm(Dataset& study, const ChosenTerm& term) {
  // Has to come before SIDDIPL is overwritten below, or no change would be seen. A new term gets a
  // new time stamp and loses the date of the message to the student, which belonged to the old
  // term. Choosing the same term again keeps both.
  if (study["SIDDIPL"].Text() != term.Id) {
    study["SDIDDIPL"].Set(Clock());
    study["SDIDDIPLMAIL"].Clear();
  }
  if (term.Id.isEmpty()) study["SDIDDIPL"].Clear();
  // A graduate who has taken his diploma himself, not at the former ceremony, has it since that day. Whoever stays away
  // gets none at this one.
  const QDate taken = study["SDDIPLPREDAN"].AsDay();
  // SDDIPL still holds the former ceremony here, so this must stay above its assignment. Example
  // for state A on 1 July, former ceremony 20 June: a diploma taken on 5 March is kept, one dated
  // 20 June is replaced by the day of the new term.
  const bool hasDiploma = study["SSTAV"].AsLetter() == 'A' && taken.isValid() && taken <= Clock().date() &&
                          taken != study["SDDIPL"].AsDay();
  if (!hasDiploma) study["SDDIPLPREDAN"].Set(study["SDIPLNE"].AsFlag() ? QDate() : term.Time.date());
  study["SIDDIPL"].Set(term.Id);
  study["SDDIPL"].Set(term.Time);
}

void FollowAttendance(Dataset& study) {
  const Field &term = study["SIDDIPL"], &absence = study["SDIPLNE"];
  if (term.IsNull() || TransferInProgress) return;  // a transfer takes the place along, also one at a closed term
  // A place is demanded only if the term changed or the student was absent until now. Saving
  // another field of a student already counted in therefore does not fail when the ceremony is
  // full. In the opposite direction the handover date is cleared only if it equals the day of the
  // ceremony, so a diploma taken on another day keeps its date.
  const bool wasAbsent = absence.OldText() == "A";
  if (!absence.AsFlag()) {
    if (term.Changed() || wasAbsent) RequireCeremonyPlace(Ceremony::Graduation, term.Text());
  } else if ((term.Changed() || !wasAbsent) && study["SDDIPLPREDAN"].AsDay() == study["SDDIPL"].AsDay()) {
    study["SDDIPLPREDAN"].Clear();
  }
}

static std::optional<ChosenTerm> ChooseTerm(Dataset& study, bool editHere) {
  // The checks should see the row as it is stored now, not as it was loaded. If the form is
  // already editing, its unsaved values are used instead.
  if (editHere) study.Refresh();
  if (const QString why = WhyCeremonyIsFixed(study); !why.isEmpty()) {
    ShowMsg(why);
    return {};
  }
  const std::optional<CeremonyChoice> choice =
      PickCeremonyTerm(study["SIDDIPL"].Text(), study["SDSTAV"].AsDay(), study["SDIPLNE"].AsFlag());
  if (!choice) return {};
  // Editing starts only after the dialog was confirmed, so cancelling it leaves the row untouched.
  if (editHere) study.Edit();
  // Must precede SetCeremonyTerm, which reads SDIPLNE to decide whether a handover date is filled
  // in.
  if (choice->NotAttending != study["SDIPLNE"].AsFlag()) study["SDIPLNE"].Set(choice->NotAttending ? "A" : "N");
  SetCeremonyTerm(study, choice->Term);
  // A negative result means that the row was not stored; the edit is dropped and the caller learns
  // that nothing was chosen.
  if (editHere && PostStudyRecord(study, true) < 0) {
    study.Cancel();
    return {};
  }
  NactiPromoce();  // the term may be newer than the list
  return choice->Term;
}

// With Choose set, Study must point to a dataset and TermId is ignored; otherwise TermId is looked
// up among the listed terms. If no term comes back, the labels stay as they were.
bool NastavTerminPromoce(const CeremonyTerm& term) {
  const std::optional<ChosenTerm> shown =
      term.Choose ? ChooseTerm(*term.Study, term.EditHere) : FindListedTerm(term.TermId);
  if (shown) ShowCeremonyTerm(*shown, term.Place, term.Time);
  return shown.has_value();
}

// The two dates come from one row, the first by descending DT: the label gets DT, the caller
// DTISKROZH. An empty key, a failed query, no row or a row without DT gives an empty result and
// empties the label.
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
  // Three institutions give "(3 zázn.)" in the text and their names on three lines of the hint.
  // With none the count is 0 and the hint is switched off.
  shown.Hint = names.join(",\r\n");
  shown.ShowHint = !names.isEmpty();
  shown.SetText("Spolupracující instituce (" + QString::number(names.size()) + " zázn.)");
}

static const StudentCommands commands([](TFStudent& f) {
  f.TSIdDipl.OnClick = [&f](TComponent*) {
    // Without a study there is nothing to change, unless a row is just being edited.
    if (!f.Editing() && f.CurrentKey().isEmpty()) return;
    // EditHere is the opposite of Editing: an open edit merely takes the choice and is stored
    // later with the rest, otherwise the choice is posted at once.
    const bool chosen = NastavTerminPromoce({ .Choose = true,
                                              .Study = &f.QStud1,
                                              .Place = &f.LSIdDiplKde,
                                              .Time = &f.LSIdDiplKdy,
                                              .EditHere = !f.Editing() });
    if (chosen) RefreshIfListed({ "SDDIPL", "SIDDIPL" });
  };
});
