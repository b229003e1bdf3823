/*
 * Opens the teacher window for an existing record or leads through the founding of a new one. Both
 * ways build a TeacherOpening, pass it to TUcitEdit and go through Saved, which reports whether
 * the user confirmed.
 */
#include "domain/staff/teacher_editor.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "domain/staff/teacher_window.h"
#include "domain/staff/web_logins.h"
#include "platform/ui/pictures.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

static bool Saved(TUcitEdit& window) {
  // The login is checked before the window appears; the save repeats this only when the number or
  // login has changed.
  window.CheckCasLogin(true);
  return window.ShowModal() == mrOk;
}

static TeacherOpening OpeningOf(TeacherToEdit teacher) {
  teacher.Code = teacher.Code.trimmed();
  if (teacher.ByPerson) return { teacher, { teacher.Code } };
  const QString person =
      Value("select UOIDENT from UCITNUM where UKOD = :CODE", { { "CODE", teacher.Code } }).toString();
  if (person.isEmpty()) throw Error("Záznam o učiteli neexistuje (UcitNum), kód: " + teacher.Code);
  return { teacher, { person } };
}

bool EditTeacher(const TeacherToEdit& teacher) {
  if (teacher.Code.trimmed().isEmpty()) return false;
  TUcitEdit window(OpeningOf(teacher));
  return Saved(window);
}

NewTeacherRecord NewTeacher(const QString& faculty, bool byPerson) {
  TeacherOpening opening{ .Teacher = { .Faculty = faculty, .Editable = true, .ByPerson = byPerson }, .New = true };
  if ((!byPerson || AtUniversity()) && Settings().GeneratedTeacherCodeInstallations.Contains(InstallationCode)) {
    const int number = GetNextSequenceValue("UCIT_GEN");
    if (number == -1) throw Error("Generátor pro UCITNUM vrátil hodnotu -1 !");
    // Sequence number 123 becomes "00123"; a longer number is not cut. It is drawn once, before
    // the loop, so further attempts reuse the same code.
    opening.GeneratedCode = QString::number(number).rightJustified(5, '0');
  }
  TFUcitNew choice(faculty, byPerson);
  // A refused person or an abandoned editor leads back to the search, and closing the search
  // returns an empty record.
  while (const std::optional<StaffPerson> person = choice.ChooseNewPerson()) {
    if (AgendaLetter() == 'X' && HasDbLogin(person->Id)) {
      ShowMsg("Zvolená osoba má již založený databázový login");
      continue;
    }
    opening.Person = *person;
    TUcitEdit window(opening);
    if (!Saved(window)) continue;
    if (!byPerson) return { window.QUcit["UKOD"].Text() };
    const QString id = window.QOsoba["OIDENT"].Text();
    return { id, window.QOsoba["OLOGIN"].Text(), IsLoginBlocked(id) };
  }
  return {};
}

// The key of the picture is a teacher's code.
static const Picture picture("UcitEdit", [](const QString& key) {
  return new TUcitEdit(OpeningOf({ key.isEmpty() ? "00021" : key, CurrentFaculty, true }));
});
