/*
 * Completes a newly saved study in two stages around the commit. StoreNewStudy works in the save's
 * transaction, where a throw refuses the whole save: it frees a personal number used by somebody
 * else, stores the trainee's data and settles number clashes. TellNewStudy follows once the study
 * is committed, so what it finds can only be added to the notes. Both read the trainee variables
 * of new_study.h, which must therefore still hold their values after the commit.
 */
#include "programs/student/record/new_study_followups.h"

#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/persons/person_opening_modes.h"
#include "domain/persons/person_window_state.h"
#include "domain/rules/duplicate_studies.h"
#include "domain/rules/identifiers.h"
#include "platform/data/dataset.h"
#include "programs/student/record/new_study.h"
#include "programs/student/record/study_post.h"
#include "programs/student/window/study_tabs.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

static void StoreTrainee(Dataset& study, int key) {
  const QVariant person = study["SOIDENT"].Value();
  // An application can be taken if it has no study or its study is gone from STUDIUM. If USIDENT
  // is 12 and study 12 still exists, no row changes and the save is refused; if 12 was deleted,
  // the new key replaces it. Without an application id the check is skipped.
  const bool transferred =
      !TraineeApplicationId.isEmpty() &&
      Change(R"(
        update WSTAZU set USIDENT = :STUDY
         where UIDENT = :ID and (USIDENT is null or USIDENT not in (select SIDENT from STUDIUM)))",
             { { "STUDY", key }, { "ID", TraineeApplicationId } }, "Chyba úpravy přihlášky stážisty") == 0;
  if (transferred) throw Error("Přihlášku stážisty mezitím převedl někdo jiný.");
  if (TraineePersonChanges.isEmpty()) return;
  QStringList changes{ "OKDO = :OKDO", "ODT = sysdate" };
  if (!PersonTablePrefix.isEmpty()) changes << "OSTAVREPLIKACE = 'X'";
  // Each key goes into the statement text as both column and bind name, so it must be a column of
  // OSOBA other than OKDO and ODT, which are already set above.
  for (const QString& column : TraineePersonChanges.keys()) changes << column + " = :" + column;
  QVariantMap values = TraineePersonChanges;
  values.insert({ { "OKDO", CurrentLogin }, { "ID", person } });
  Change("update " + PersonTablePrefix + "OSOBA set " + changes.join(", ") + " where OIDENT = :ID", values,
         "Chyba úpravy osobních údajů stážisty.");
}

void StoreNewStudy(Dataset& study, int key) {
  const QVariantMap ids{ { "PERSON", study["SOIDENT"].Value() }, { "STUDY", key } };
  if (AtUniversity()) {  // somebody who studies has his personal number, and he did not study until now
    // The saved study is in STUDIUM by now, hence its exclusion by key. A null state counts as
    // neither A nor Z: another study without a state keeps the number, and a stranger's study
    // without a state makes it taken.
    Change(
        R"(
          update STOSOBA
             set OOSCISLO = null, OKDO = 'PREPOCET_OSCISLO', ODT = sysdate
           where OIDENT = :PERSON
             and not exists (select 1 from STUDIUM
                              where SOIDENT = :PERSON and SIDENT <> :STUDY and nvl(SSTAV, '*') not in ('A', 'Z'))
             and exists (select 1 from STUD s, OSOBA o
                          where o.OIDENT = :PERSON and s.SOSCISLO = o.OOSCISLO and s.SOIDENT <> :PERSON
                            and nvl(s.SSTAV, '*') not in ('A', 'Z')))",
        ids, "Nepodařila se oprava osobního čísla");
  }
  if (TraineeNewStudy) StoreTrainee(study, key);
  // The session's faculty decides here, whereas the clash check below goes by the study's own.
  if (SameCode(Settings().MedicalStudentNumberFaculty, CurrentFaculty) &&
      QStringList{ "VSEOB", "ZUB.L." }.contains(study["SOBOR"].Text()))
    FillMedicalStudentNumber(key);
  QStringList errors;
  // Runs last, to judge the number as the steps above left it.
  if (!ResolvePersonalNumberClash(study["SFAK"].Text(), key, &errors)) throw Error(errors.join("\r\n"));
}

// ---- afterwards

// Copies the photograph that the trainee sent with the web application to the person.
static void TransferPhoto(const QString& person) {
  Query transfer;
  transfer.SetSql("BEGIN stdowner.prenes_foto_stazisty(:PHOTO, :KDO, :PERSON, :NUMBER); END;",
                  { { "PHOTO", TraineePhotoId },
                    { "KDO", CurrentUserId },
                    { "PERSON", person },
                    { "NUMBER", SelectValues("OSOBA", "ORODC", { "OIDENT = :ID", { { "ID", person } } }) } });
  ExecQuery(transfer, { .Execute = true, .Caption = "Fotografii stážisty se nepodařilo přenést" });
}

QString StudiesRepeatedBy(Dataset& study, int key) {
  return ListDuplicateStudies({ .Level = GetFacultyParams(study["SFAK"].Text()).pmStudDupl,
                                .Study = key,
                                .Person = study["SOIDENT"].AsInt(),
                                .Faculty = study["SFAK"].Text(),
                                .Programme = study["SSTUPR"].Text(),
                                .Kind = study["SDRUH"].Text(),
                                .Field = study["SOBOR"].Text(),
                                .Form = study["SFST"].Text() });
}

void TellNewStudy(Dataset& study, int key, QStringList& notes) {
  const QString person = study["SOIDENT"].Text(), faculty = study["SFAK"].Text();
  if (TraineeNewStudy && ParOsFoto && !person.isEmpty() && !TraineePhotoId.isEmpty()) TransferPhoto(person);
  if (PersonState.EditDeferred) UkazOsoba({ .Mode = PersonMode::Again, .Id = person });
  GenerateMissingIdentifiers(faculty);
  // The study is already committed, so a duplicate is reported and not refused.
  if (const QString duplicates = StudiesRepeatedBy(study, key); !duplicates.isEmpty())
    notes << "Nově založené studium je duplicitní k ID studia " + duplicates + ".";
}
