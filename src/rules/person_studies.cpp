/*
 * Gives fixed answers about a person's studies: IsDuplicateStudy says true, the other yes-or-no
 * functions say false, and counts, conditions and dates come back empty. The datasets passed in
 * stay untouched.
 */
#include "rules/person_studies.h"

PersonStudies CountPersonStudies(int, QChar, int) { return {}; }
bool IsDuplicateStudy(const DuplicateStudy&) { return true; }
bool ReportDuplicateStudy(const DuplicateReport&) { return false; }
void SetArchiveNames(Dataset&) {}
void ClearArchiveNames(Dataset&) {}
Where BuildSpecializationCondition(const QString&, const QString&) { return {}; }
bool WriteLogLines(const QStringList&, const QString&, int) { return false; }
QDate GetApprovedAttachmentValidTo(int, const QString&) { return {}; }
bool IsParentAttachmentType(int) { return false; }
void LinkApplicationAttachment(int, int, int) {}
