// Whether the result of an application (UVPR) may still be computed anew. It follows the points and the limits of the
// field until the decision has left the house, a study has come of it, or the year is over for which the limits hold.
// From then on it stands until somebody changes it in the application itself. Every post of an application asks here,
// and so does every command that gives results to many.
#pragma once
class Dataset;

enum class ResultState {
  Computed,  // follows the points
  ByHand,    // given by the office; points do not change it
  Decided,   // the dean's decision has been dispatched
  Admitted,  // in the supplementary procedure, which only those enter who were not admitted by their points
  Studying,  // a study has come of the application
  Appealed   // and an appeal lodged against it, whose result alone can still admit
};
// Of a row of PRIHLASKA as it is stored, also while it is being edited. When the rector has annulled the decision, the
// dean's new one is a result of the appeal, too.
ResultState StateOfResult(Dataset& application);

// Why no batch may change the result, as the end of "Černá Eva: …"; empty = it may.
QString WhyResultStands(Dataset& application);

bool IsGivenByHand(const QString& result);
// No decision yet, so that the admission may still be stopped. Where the average of the school counts, whoever has not
// sat the examination has the result of a part missed.
bool IsUndecided(Dataset& application);
bool StaysAway(Dataset& application);  // he has not enrolled, or has told before that he will not
// A condition of PRIHLASKA, whose columns follow `table`, as in "p.": elsewhere than at the university a field without
// an examination gives the result of who did not place to everybody whom the office has not considered yet.
QString AwaitsTheOffice(const QString& table);

// A condition: the dean's decision on the application, a column or a parameter, has left the house and is in force.
QString DecisionDispatched(const QString& application);
// An expression: the day on which it left; null = it has not.
QString DayOfDispatch(const QString& application);
// An expression: the last day for the documents of the application's own admission; null = the faculty has none, or it
// was over before he applied for a course.
QString DeadlineForDocuments(const QString& application);
// A condition: it refuses him and holds. Documents that come later do not admit him, but a granted appeal does.
QString RefusalDispatched(const QString& application);
bool IsRefusalSent(const QString& application);
// The same where refusals leave on paper, which nobody records. Whoever appeals has got his; the documents of others
// may still admit them.
QString RefusalMade(const QString& application);
bool IsRefusalMade(const QString& application);
// After the refusal was cancelled, his documents admit who has passed.
void AdmitWithoutRefusal(const QString& application);

// False when AdmissionParams, loaded for the application's field, hold for a later admission year.
bool LimitsHoldFor(Dataset& application);
// Whether whoever is admitted may still bring his documents. The faculty has one deadline; once it is that of the next
// admission, the application's own has passed. AdmissionParams are loaded.
bool DocumentsAreAwaited(Dataset& application);
