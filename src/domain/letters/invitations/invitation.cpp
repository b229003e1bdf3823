/*
 * Builds an Invitation from an applicant's record and later passes it to the layout of its
 * faculty. ReadInvitation copies the plain columns first; ReadStudy and ReadPeople then add names,
 * contacts and wording that depend on the faculty and kind already stored, and ReadTerm fills the
 * term of each slot. Most names come from code lists in the letter's language. PrintInvitation
 * reads nothing more from the record: it compares the faculty with the settings and returns the
 * result of the layout it picks.
 */
#include "domain/letters/invitations/invitation.h"

#include "common/sql/statements.h"
#include "common/text/separated_text.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/letters/admission/admission_letter_frame.h"
#include "domain/letters/invitations/invitation_frame.h"
#include "domain/persons/person_facts.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

// Slots count from 1, so slot 1 is Terms[0]. Slot 0, which marks an exam without a term, throws,
// and callers must leave such exams out. The reference points into the invitation and lasts no
// longer than it.
const ExamTerm& Invitation::Term(int slot) const {
  if (slot < 1 || slot > int(Terms.size())) throw Error(QString("Neznámé číslo termínu zkoušky: %1").arg(slot));
  return Terms[slot - 1];
}

// An empty code gives an empty name without a look into the code list, so optional columns can be
// passed as they are.
static QString NameOf(const QString& table, const QString& code, bool english) {
  return code.isEmpty() ? QString() : (english ? GetCodeNameEn : GetCodeName)(table, code);
}

static ExamTerm ReadTerm(const LetterPerson& applicant, int slot, bool english) {
  static const char* const columns[] = { "P%11", "P%12", "U%11", "U%12", "%15" };
  // The stem replaces "%1" and the digit behind it stays: "DAT" gives PDAT1 for slot 1, UDAT2 for
  // slot 4 and DAT5 for slot 5. QString::arg would not do here, because it reads "%11" as marker
  // number 11.
  const auto column = [&](const char* stem) { return QString(columns[slot - 1]).replace("%1", stem); };
  const QString room = applicant[column("MIS")], building = applicant[column("BUD")];
  // A column that is absent and one that is null both end as a null date, which means that the
  // term has no date yet.
  const Field* when = applicant.Find(column("DAT"));
  return { .When = when && !when->IsNull() ? when->AsDate() : QDateTime(),
           .Room = NameOf("MISTN", room, english),
           .RoomShort = room.isEmpty() ? QString() : GetCodeListColumn("MISTN", room, "ZKRATKA"),
           .RoomCode = room,
           .Building = NameOf("BUDOVA", building, english),
           .Directions = building.isEmpty() ? QString() : GetCodeListColumn("BUDOVA", building, "MHD"),
           .RemoteNote = applicant["POZNDIST" + QString::number(slot)] };
}

// Reads the kind, faculty, form, programme code and language from the invitation itself, so
// ReadInvitation must have set them before the call.
static void ReadStudy(const LetterPerson& applicant, Invitation& to) {
  const OrganisationSettings& settings = Settings();
  const bool declined = (to.Doctoral() && IsAt(to, settings.FacultyCodeC)) || IsAt(to, settings.FacultyCodeF) ||
                        IsAt(to, settings.FacultyCodeP) || IsAt(to, settings.FacultyCodeK);
  to.Programme = NamesOfStudy(applicant, to.English, declined ? 2 : 1);
  if (to.Doctoral() && IsAt(to, settings.FacultyCodeC))
    to.Description = GetStudyDescription({ .Record = to.Ident, .OfApplication = true, .English = to.English });
  to.KindName = NameOf("DRUH", applicant["DRUH"], to.English);
  to.FormName = NameOf("FST", to.Form, to.English);
  to.LanguageName = NameOf("JAZYK", applicant["VYJAZYK"], to.English);
  const bool inCzech = applicant["VYJAZYK"] == "CZE";
  // Asked only for kinds "B" and "M" taught in Czech, unless STATSS is 203 or 703. Kind "B" with
  // "CZE" and 616 needs it; with 703, or in another language, it does not.
  to.NeedsCzechCertificate =
      (to.Kind == "B" || to.Kind == "M") && inCzech && applicant["STATSS"] != "203" && applicant["STATSS"] != "703";
  if (IsAt(to, settings.FacultyCodeP) &&
      ((to.Kind == "N" && !inCzech) || SameCode(settings.InvitationMailFieldCode, to.ProgrammeCode)))
    to.Email = applicant["MAIL"].isEmpty() ? "???" : applicant["MAIL"];
}

static void ReadPeople(const LetterPerson& applicant, Invitation& to) {
  const OrganisationSettings& settings = Settings();
  const TParamsF& faculty = GetFacultyParams(to.Faculty);
  // "U" takes the current user and "T" the text from the faculty's parameters. Any other value
  // looks up the referent's code, and an empty code leaves the name empty.
  to.ReferentName = faculty.uchPozvSpr == "U"   ? CurrentUserName
                    : faculty.uchPozvSpr == "T" ? faculty.uchPozvSprTxt
                                                : NameOf("REFERENT", to.ReferentCode, to.English);
  // The first match wins, so the doctoral case of FacultyCodeK must stand before the general one.
  // A doctoral applicant at FacultyCodeT matches neither branch and gets the referent's own
  // address.
  if (IsAt(to, settings.FacultyCodeK) && to.Doctoral())
    to.ContactEmail = faculty.pmPrijMailPHD;
  else if (IsAt(to, settings.FacultyCodeK) || IsAt(to, settings.FacultyCodeP) ||
           (IsAt(to, settings.FacultyCodeT) && !to.Doctoral()))
    to.ContactEmail = faculty.pmPrijMail;
  else
    to.ContactEmail = ReferentColumn(to, "EMAIL");

  const bool namesSupervisor = IsAt(to, settings.FacultyCodeA) || IsAt(to, settings.FacultyCodeC) ||
                               IsAt(to, settings.FacultyCodeD) || IsAt(to, settings.FacultyCodeF);
  // Elsewhere the supervisor and department stay empty and ZAM is not queried; Interview::PrintEnd
  // leaves out the supervisor when the name is empty.
  if (!to.Doctoral() || !namesSupervisor) return;
  QueryRows teacher = Rows("select TITULPRED, JMENO, PRIJMENI, TITULZA from ZAM where KOD = :KOD",
                           { { "KOD", applicant["UCIT"] } }, "Nepodařilo se zjistit jméno školitele");
  // The titles before the name, the first name and the surname are joined by spaces; the title
  // after the name is then added with the default separator. Empty parts leave no stray separator.
  to.Supervisor = JoinFilled(
      { JoinFilled({ teacher["TITULPRED"].Text(), teacher["JMENO"].Text(), teacher["PRIJMENI"].Text() }, " "),
        teacher["TITULZA"].Text() });
  to.Department = NameOf("USTAV", applicant["USTAV"], to.English);
}

Invitation ReadInvitation(const LetterPerson& applicant, const QString& documentCode, bool english) {
  const PersonNames names = GetPersonNameWithTitles(applicant.Row(), documentCode);
  const int year = applicant["SKR"].toInt();
  // Kind keeps only the first letter of DRUH, as the rules compare single letters, while ReadStudy
  // looks up KindName by the whole code. The fields that the print command adds keep their
  // defaults here.
  Invitation invitation{ .English = english,
                         .Ident = applicant["IDENT"].toInt(),
                         .Faculty = applicant["FAK"],
                         .Year = QString("%1/%2").arg(year).arg(year + 1),
                         .Name = names.Name,
                         .PlainName = names.PlainName,
                         .Born = applicant.Born(),
                         .Woman = applicant.IsWoman(),
                         .Address = ApplicantPostalAddress(applicant),
                         .Number = applicant["STCISLO"],
                         .WebId = applicant["WEBID"],
                         .Kind = applicant["DRUH"].left(1),
                         .Form = applicant["FST"],
                         .ProgrammeCode = applicant["OBOR"],
                         .SecondRun = applicant["BEH"] == "2",
                         .SecondFaculty = !applicant["FAK2"].isEmpty(),
                         .LanguageWaived = applicant["ZK3UZN"] == "A",
                         .ChosenExam = applicant["REZTXT1"],
                         .FirstRoundPoints = applicant["ZK1KOLO"],
                         .Committee = applicant["KOM"].toInt(),
                         .ReferentCode = applicant["REF"] };
  ReadStudy(applicant, invitation);
  ReadPeople(applicant, invitation);
  // The loop follows the size of Terms, and ReadTerm has one column pattern for each of its five
  // slots. Enlarging the array needs a further pattern there.
  for (int slot = 1; slot <= int(invitation.Terms.size()); ++slot)
    invitation.Terms[slot - 1] = ReadTerm(applicant, slot, english);
  return invitation;
}

// For FacultyCodeF any document counts, for FacultyCodeT only the codes that begin with "POT",
// such as "POTA" but not "POZV".
bool NamesExamGroup(const QString& faculty, const QString& documentCode) {
  return SameCode(Settings().FacultyCodeF, faculty) ||
         (SameCode(Settings().FacultyCodeT, faculty) && documentCode.startsWith("POT"));
}

bool PrintInvitation(const Invitation& invitation) {
  const OrganisationSettings& settings = Settings();
  // Must come before the table, where the same faculty has the layout with the health declaration
  // for its other kinds of study.
  if (invitation.Doctoral() && IsAt(invitation, settings.FacultyCodeC))
    return PrintInvitationDoctoralInterview(invitation);
  // Searched from the top, and the first faculty that matches decides. All the layouts share one
  // signature, so a new one needs only its row here.
  const std::pair<QString, bool (*)(const Invitation&)> layouts[] = {
    { settings.FacultyCodeP, PrintInvitationDoctoralInterview },
    { settings.FacultyCodeA, PrintInvitationGroupedTerms },
    { settings.FacultyCodeC, PrintInvitationHealthDeclaration },
    { settings.FacultyCodeD, PrintInvitationScoredInterview },
    { settings.FacultyCodeE, PrintInvitationScoringSheetId },
    { settings.FacultyCodeF, PrintInvitationCommittee },
    { settings.FacultyCodeG, PrintInvitationWrittenOral },
    { settings.FacultyCodeJ, PrintInvitationTwoRounds },
    { settings.FacultyCodeK, PrintInvitationIdentityDocument },
    { settings.FacultyCodeR, PrintInvitationRegistration },
  };
  for (const auto& [faculty, layout] : layouts) {
    if (IsAt(invitation, faculty)) return layout(invitation);
  }
  // A faculty without a row, such as FacultyCodeT, gets the general layout, which therefore has
  // its own conditions for some faculties.
  return PrintInvitationExamParts(invitation);
}
