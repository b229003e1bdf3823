// Counts the days of a period during which a study was interrupted. Deadlines, scholarships and the rules on the
// longest interruption stand on it.
#pragma once

class Dataset;

struct InterruptionQuery {
  int Study = 0;
  QDate From = {}, To = {};
  QString Reasons = "*";  // a star list; "*" = any

  // A study that is being edited: its row gives the enrolment and the planned next state, the present state is told
  // here.
  Dataset* Row = nullptr;
  QString State = {}, Reason = {};
  QDate StateDate = {}, StateEndDate = {};
  QString OldState = {}, OldReason = {};  // as they are stored

  QStringList* Errors = nullptr;  // takes the messages; null = they are shown
  bool ShowErrors = true;
};
int CountInterruptionDays(const InterruptionQuery& query);  // OldState and OldReason do not count
// The days before an edited change by what is stored.
int CountInterruptionDaysInPeriod(const InterruptionQuery& query);

// Who began, or came back, in the middle of his academic year fails its check, and so does whoever was abroad until the
// subjects that he passed there are recognised, or whose study had ended until he won his appeal. Parents with a plan
// of their own have more time for it. "" = he could study for the whole of it. Throws.
QString WhyNotWholeYear(Dataset& study);
