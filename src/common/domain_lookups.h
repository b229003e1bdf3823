// Single answers about persons, ceremonies, the register of diplomas and the runs of the control agent. Where a doubt
// could let a wrong change through, a failed statement answers what blocks it.
#pragma once

class Dataset;

bool IsCeremonyTermStateU(int term, bool* inRoomPM0 = nullptr);  // closed, or not to be read
bool HasDiplomaRecordWithoutCover(int study);                    // true also without a study and after an error

inline QString CheckRunsCache;  // the control agent keeps the list for the session
// "12","15": runs that found studies of the condition, kept by the role.
QString GetMatchingCheckRuns(const QString& condition);

struct PhoneAndMail {
  QString Phone = {}, Mail = {};
};
PhoneAndMail GetPersonPhoneAndMail(int person);  // of a user of the programs
QString GetSpecialNeedsText(int study);
QString GetPersSessionId(const QString& applicationPrefix);  // "-1" when there is none

struct PersonNames {
  QString Name = {};       // with titles, where the faculty prints them
  QString PlainName = {};  // without
};
PersonNames GetPersonNameWithTitles(Dataset& person, const QString& documentCode, bool surnameFirst = false);

QString GetReferentSpisId(const QString& referent, const QString& otherwise);

struct SpecializationLabel {
  QString Label = {};
  bool NoSpecialisation = false, HasSpecialisation = false, NewProgramme = false;
};
SpecializationLabel GetSpecializationLabel(const QString& programme, const QString& field, const QString& kind);
