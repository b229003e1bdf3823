// The invitations of ./dev letter: the faculty of the demonstration takes the place of each faculty with a layout.
#include "common/text/dates_and_holidays.h"
#include "domain/letters/engine/letter_sample.h"
#include "domain/letters/invitations/invitation.h"
#include "domain/letters/print_graphics.h"
#include "platform/house.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

namespace {

// Faculty points to the setting that is to hold the demonstration's faculty while the sample is
// drawn; with null the settings stay as they are. Kind goes into the applicant's row, and Exams is
// the number of parts to invent.
struct Sample {
  const char* Name;
  QString OrganisationSettings::*Faculty = nullptr;
  const char* Kind = "B";
  int Exams = 2;
  bool Special = false;  // the talent examination, or the second round
};

// The count may be 8 at most, because names has eight rows. The language flag picks the column:
// false is Czech, true English.
void AddExams(Invitation& invitation, int count) {
  static const char* const names[][2] = {
    { "Matematika", "Mathematics" }, { "Chemie", "Chemistry" },
    { "Biologie", "Biology" },       { "Fyzika", "Physics" },
    { "Anglický jazyk", "English" }, { "Obecné studijní předpoklady", "General aptitude" },
    { "Zeměpis", "Geography" },      { "Motivační pohovor", "Interview" }
  };
  // The slots run from 1 to 5 and then start again, so eight parts use 1 to 5 and then 1 to 3.
  // This shows how a layout treats several parts in one term.
  for (int part = 0; part < count; ++part)
    invitation.Exams.push_back(
        { .Name = names[part][invitation.English], .Code = "MMAT", .Type = "U", .Slot = part % 5 + 1 });
  // The first four terms fall on 7 to 10 June at 9, 11, 13 and 15 o'clock. The fifth is on 7 June
  // again, at 8, so slot order is not order in time. The second has a long room name, which Take
  // does not count as a number.
  for (int slot = 0; slot < 5; ++slot) {
    invitation.Terms[slot] = { .When = { QDate(2027, 6, 7 + slot % 4), QTime(slot == 4 ? 8 : 9 + 2 * slot, 0) },
                               .Room = slot == 1 ? "Velká geologická posluchárna" : "B 312",
                               .RoomShort = "B312",
                               .RoomCode = "B312",
                               .Building = "Hlavní budova, Univerzitní 6",
                               .Directions = "Od nádraží jeďte tramvají č. 14 do zastávky Univerzitní." };
  }
}

void Draw(const LetterInputs& letter, const Sample& sample) {
  OrganisationSettings& settings = SettingsForTests();
  // The settings are shared by the whole process. The copy is put back on leaving the function,
  // also after an exception, so that one sample does not change the next.
  const auto restore = qScopeGuard([&settings, before = settings] { settings = before; });
  // This has to happen before the invitation is read and printed, so that a comparison with this
  // setting finds the applicant's faculty.
  if (sample.Faculty) settings.*sample.Faculty = letter.Person["FAK"];
  Invitation invitation = ReadInvitation(letter.Person, letter.Code, letter.English);
  const TParamsF& faculty = GetFacultyParams(invitation.Faculty);
  AddExams(invitation, sample.Exams);
  // One flag of the sample sets both, because the talent examination and the second round do not
  // occur in the same sample.
  invitation.Talent = invitation.SecondRound = sample.Special;
  invitation.ReferenceNumber = letter.ReferenceNumber;
  invitation.Date = DateToText(Clock().date());
  invitation.Place = letter.English ? faculty.KdeTiskA : faculty.KdeTisk;
  invitation.SignatoryName = "doc. RNDr. Jana Proděkanová, Ph.D.";
  invitation.SignatoryFunction =
      letter.English ? "Vice-Dean for Student Affairs" : "proděkanka pro studijní záležitosti";
  invitation.Logo = LoadReportPicture({ .Faculty = invitation.Faculty, .Type = "L", .English = letter.English });
  PrintInvitation(invitation);
}

using Of = OrganisationSettings;
const Sample kSamples[] = {
  { "POZV" },
  { "POZV-eight-parts", nullptr, "N", 8 },
  { "POTA", &Of::FacultyCodeT, "B", 2, true },
  { "POZV-written-and-oral", &Of::FacultyCodeG },
  { "POZV-health", &Of::FacultyCodeC, "M" },
  { "POZV-two-rounds", &Of::FacultyCodeJ },
  { "POZ2-two-rounds", &Of::FacultyCodeJ, "N", 8, true },
  { "POZV-interview", &Of::FacultyCodeP },
  { "POZV-interview-doctoral", &Of::FacultyCodeC, "D", 1 },
  { "POZV-registration", &Of::FacultyCodeR },
  { "POZV-registration-doctoral", &Of::FacultyCodeR, "D" },
  { "POZV-grouped", &Of::FacultyCodeA, "M", 8 },
  { "POZV-grouped-doctoral", &Of::FacultyCodeA, "D", 1 },
  { "POZV-scored", &Of::FacultyCodeD, "M", 1 },
  { "POZV-scored-doctoral", &Of::FacultyCodeD, "D", 1 },
  { "POZV-committee", &Of::FacultyCodeF },
  { "POZV-committee-doctoral", &Of::FacultyCodeF, "D" },
  { "POZV-scoring-sheet", &Of::FacultyCodeE, "M", 1 },
  { "POZV-identity", &Of::FacultyCodeK, "B", 1 },
};

// Runs once, while the program starts; the value itself carries no information. Each handler keeps
// a reference to its entry in kSamples, which stays valid because the array lives as long as the
// program.
const bool registered = [] {
  for (const Sample& sample : kSamples) {
    // Only the kind is filled in here; :ID stays in the statement as a parameter. The lowest code
    // of each list is taken, so no particular employee or institute has to exist, and an empty
    // list gives null.
    const QString rows = QString(R"(
        update PRIHLASKA
           set UDRUH = '%1', USTCISLO = '270415', UWEBID = 81234, UKOM = 3, UZK1KOLO = 42,
               UUCIT = (select min(KOD) from ZAM), UUSTAV = (select min(KOD) from USTAV)
         where UIDENT = :ID)")
                             .arg(sample.Kind);
    LetterSample(sample.Name, { .Program = 'U', .On = LetterSample::Surface::FinePdf, .Rows = rows },
                 [&sample](const LetterInputs& letter) { Draw(letter, sample); });
  }
  return true;
}();

}  // namespace
