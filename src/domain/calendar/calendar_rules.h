// The kinds of events in the calendar of the academic year, what an event must satisfy, and the filters that say which
// studies it concerns.
#pragma once

class Dataset;

struct EventKind {
  QString Code, Name;
};
const std::vector<EventKind>& EventKinds();
QString EventName(const QString& code);  // the code itself for a kind that is not known

// For the edited row of HAR. The text is empty when the event may be saved.
QString FindEventConflict(Dataset& event);
void DeleteEvent(int event);  // with its filters; inside the caller's transaction

// The user composes a filter of studies in the filter dialog, and the filters in force stay as they are. A filter of 0
// is added to the event. Returns false when he changed nothing.
bool EditEventFilter(int event, int filter);
void DeleteEventFilter(int event, int filter);
