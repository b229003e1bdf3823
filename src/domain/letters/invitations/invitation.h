// The invitation to the entrance examination, in the layout of the application's faculty. See README.md.
#pragma once
#include "domain/letters/engine/letter_address.h"
#include "domain/letters/engine/letter_inputs.h"
#include "domain/rules/letter_texts.h"

// The types of the letter: to the examination, its second round and two kinds of talent examination, "NT" to a
// substitute term.
inline const QStringList kExaminationInvitations{
  "POZV", "POZVNT", "POZ2", "POZ2NT", "POTA", "POTANT", "POTV", "POTVNT"
};

struct ExamTerm {
  QDateTime When = {};                               // null = it has no date yet
  QString Room = {}, RoomShort = {}, RoomCode = {};  // its name, its abbreviation, and as it is stored
  QString Building = {}, Directions = {};            // its name; how to get there
  QString RemoteNote = {};                           // how to take part from a distance

  bool IsRemote() const { return Room.isEmpty() && Building.isEmpty() && !RemoteNote.isEmpty(); }
};

struct InvitedExam {
  QString Name = {}, ShortName = {}, Code = {};  // the name is in the letter's language
  QString Type = {};                             // TYPUZK.KOD
  int Slot = 0;                                  // its term, 1 to 5; 0 = it has none and is only named
  bool FirstRound = true;
};

struct Invitation {
  // ReadInvitation takes these from the application.
  bool English = false;
  int Ident = 0;
  QString Faculty = {}, Year = {};  // "2027/2028"
  QString Name = {}, PlainName = {}, Born = {};
  bool Woman = false;
  PostalAddress Address = {};
  QString Email = {};               // of the applicant, where the faculty names it
  QString Number = {}, WebId = {};  // of the application
  QString Kind = {}, Form = {};     // the codes of the study's kind and form
  QString KindName = {}, FormName = {}, LanguageName = {};
  QString ProgrammeCode = {}, Description = {};
  ProgrammeFieldNames Programme = {};
  bool SecondRun = false, SecondFaculty = false, NeedsCzechCertificate = false, LanguageWaived = false;
  QString ChosenExam = {};  // set: some faculties invite only to the part with this code
  QString FirstRoundPoints = {};
  int Committee = 0;
  QString Supervisor = {}, Department = {};  // of a doctoral applicant
  QString ReferentCode = {}, ReferentName = {}, ContactEmail = {};
  std::array<ExamTerm, 5> Terms = {};

  // The print command adds these.
  std::vector<InvitedExam> Exams = {};  // the parts to which it invites, in their order
  bool AlternativeDate = false, Talent = false, SecondRound = false;
  QString ReferenceNumber = {};
  QString Date = {}, Place = {};  // of the letter; the place ends in " dne" or " on" where that is wanted
  QString SignatoryName = {}, SignatoryFunction = {};
  QImage Logo = {}, Signature = {};
  int BodySize = 10;  // only the general layout takes it
  int Copy = 1;

  bool Doctoral() const { return Kind == "D"; }
  const ExamTerm& Term(int slot) const;  // throws Error for a slot that is none
};
Invitation ReadInvitation(const LetterPerson& applicant, const QString& documentCode, bool english);

// The layouts of two faculties name the applicant's group, whose day or hour he comes on.
bool NamesExamGroup(const QString& faculty, const QString& documentCode);

// Draws it on the open output: the printer, its preview or a fine PDF. False: a term that it names has no date, and the
// letter must not leave.
bool PrintInvitation(const Invitation& invitation);
