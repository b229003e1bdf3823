// Scholarships that are paid every month stop when a study ends, is interrupted, or changes into a form without them,
// and so do the proposals of those that are not granted yet.
#pragma once
class Dataset;

// The month from which the payments that still wait end when the study stops on this day, "202701": the student is due
// those before. Empty when none wait. Throws DbError.
QString ScholarshipsEndingOn(int study, const QDate& day);
bool HasScholarshipsSince(int study, const QDate& day);  // from its month on, or proposals; throws DbError

// Asks from which month the payments are deleted. No answer means that all of them stay.
std::optional<QString> AskScholarshipEnd(const QString& offered);
// Says what it deleted of the granted ones, for a clerk who was not asked; empty when nothing. Throws DbError.
QString DeleteRegularScholarships(int study, const QString& fromMonth);
// Those of closed months stay, for they have been paid. Tells the clerk of them, and of what the archive has for whole
// months after the study stopped; empty when there are none.
QString ScholarshipsPaidInVain(int study, const QString& fromMonth, const QDate& stopped);

// The change, by its number in LMT_MASTER, with which this state was entered or planned; 0 = the journal does not know
// it.
int ChangeIntoState(int study, const QString& state);
// An end may have been corrected into an interruption, or an interruption into an end: the history keeps no section of
// the first one then. The last row of the journal that studied before them; 0 = the history keeps one.
int LastRowBeforeCorrectedStop(int study);
// The change that entered or planned the present stop, or the first of those that were corrected into it.
int ChangeIntoStop(int study, const QString& state);

// What this change and later ones have deleted goes on again: the end was taken back, or moved to a later month. Throws
// DbError.
struct ReturnedScholarships {
  int Granted = 0, Proposed = 0;
  int Closed = 0;  // of months that were closed meanwhile, or paid back: they have to be added to the archive
};
inline const QString kAllMonths = "999999";
ReturnedScholarships GiveBackScholarships(int study, int change, const QString& beforeMonth = kAllMonths);

// The months that a stop has taken and that the student is due after all.
struct DueMonths {
  int Study = 0, Change = 0;
  QString BeforeMonth = kAllMonths;
};
// By the edited row, which is not written yet: a planned end or interruption is given up or moved to a later day, or
// the form of study is put right. Throws DbError.
DueMonths MonthsDueAgain(Dataset& study);
QString GiveBack(const DueMonths& due);  // after it; says what it did. Throws DbError

// For a doctor who returns: an interruption takes his proposals, which may have been made for the whole year, and in
// September he got no decision for the next one. Nothing when he has some, or never had a decision. Also names the
// month of his return when accounting had taken its proposal over before the interruption deleted it. Throws DbError.
QStringList NameMissingProposals(int study, const QDate& returned);
// Of the others the interruption, by the change into it, has deleted those that were granted for months after the
// return, too. Empty when none. Throws DbError.
QString NameScholarshipsLost(int study, int interruption, const QDate& returned);

// An interruption or an end may be entered into the history when the months after it have been paid. Names those in
// which the student did not study, but has a scholarship; empty when there are none. Throws DbError.
QString NameScholarshipsWithoutStudy(int study);

// A person is due one social scholarship, whatever he studies. Names his other study that has one at the same time.
QString NameOtherSocialScholarship(Dataset& study);
