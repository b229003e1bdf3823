// What the batches over the listed applications share: how they open, how their messages name an applicant, and the
// writing of columns from which no result is computed (groups, terms, places).
#pragma once
#include "shell/list_walk.h"

// For the command of a batch window that stays open beside the main one: brings it to the front, or starts it.
Event OpeningBatch(const std::function<TForm&()>& window, const std::function<void()>& start, const QString& refusal);

QString NameOfListedApplicant(Dataset& listed);

// Sets columns ("UKOM = :GROUP") with the stamps of the change. Throws LeftOut when the file was closed meanwhile or
// the application is gone.
void WriteListedApplication(Dataset& listed, const QString& columns, const QVariantMap& values);
// The same for columns from which the result is computed; see ChangeApplication.
void ChangeListedApplication(Dataset& listed, const std::function<void(Dataset& application)>& change);

// Points that came from a file are in the total only after "Přepočet kódu nepřijetí". Who decides by the order of the
// list is asked whether to go on while listed applications wait for it.
bool ConfirmOutdatedResults();
bool ConfirmOutdatedResultsOfYear();  // of all that the statistics of this admission count
// Those of the admission for which the faculty's parameters hold now; its second round has a year of its own, and some
// courses of the year before still take applicants. A condition on PRIHLASKA, `table`: "a." before the columns.
QString OfPresentAdmission(const QString& table = {});
// The same for places, by which a list may be sorted and which letters may print: an application loses its place when
// its total changes.
bool ConfirmOutdatedPlaces();
QSet<QString> KeysOfListed(Dataset& list);
// Those of his year and round. The faculty may have turned to the next admission long before, or long after.
bool HaveStudiesBegun(Dataset& application);
// The keys of those who applied in a former admission, when the list still holds them beside others: what it gives to
// all is not meant for them.
QSet<QString> OfFormerAdmissions(Dataset& list);
inline const QString kOfFormerAdmission = "přihláška je z dřívějšího přijímacího řízení";
// Names those of the list whom the question is about. True at once where it has none of them.
bool AskAboutApplicants(Dataset& list, const QSet<QString>& concerned, const QString& question);

// Before invitations of the given type, when the run is repeated for latecomers: those of the list who have got one
// already, and shall not get it again with the same terms. An invitation after an appeal is none from before it.
QSet<QString> AskWhoWasInvited(Dataset& list, const QString& type);

// How many applicants of the list one "&Pracuj" takes. After an interruption or a failure the next run with the same
// entries takes only the rest, and begins with the applicant on whom it failed. Else he would be passed over, and more
// would be admitted or invited than there are places.
class ListShare {
 public:
  int Taken = 0;

  bool Begin(const ListWalk& walk, Dataset& list, const QStringList& entries);  // true: goes on with the run before
  void Reach(Dataset& listed);                                                  // from ListWalk::Before
  // `finished`: the run took all that it wanted. True: its last applicant is still to be done.
  bool End(const WalkEnd& end, Dataset& list, bool finished);

 private:
  QStringList GroupOf(Dataset& listed) const;

  QStringList entries_, watched_, group_;
  QString reached_;  // key of the last row
  bool open_ = false;
};
