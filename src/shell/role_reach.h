// A list may be hours old, and meanwhile a colleague has moved a study to another faculty: whether the role still sees
// the record with this key (SIDENT, UIDENT) of the main window's list. Asked before it is written.
#pragma once
class Dataset;
struct TComponent;
struct TForm;

bool IsInReachOfRole(const QVariant& key);
QString KeysInReachOfRole(const QString& keys);  // those that it sees, with commas between them
inline const QString OutOfReach = "už je mimo rozsah vaší role";
// Why a list's record is left out, as it stands behind its name: a colleague has deleted it, or it is out of reach.
// Empty = it is not.
QString WhyLeftOut(const QVariant& key);
// Why nothing is written about the record any more, as a sentence: a colleague has deleted it, or it is out of reach.
// Empty = it may be.
QString WhyOutOfReach(const QVariant& key);

// For a main window, the windows docked into it and those that follow it, once they have all their commands: each first
// asks whether the current record is still there and the role sees it. If not, the user is told, and the list is read
// again. Over studies it also asks whether the faculty still works in the academic year of the login. A window that
// edits by itself goes on: `edits`.
void KeepCommandsInReach(TForm& window, const std::function<bool()>& edits = {});
// For a window with a list that stays open for hours, after the former: a command is not done on a row that has changed
// since it was shown, but shows it anew. `readAgain` reads the list and stands on the same row.
void KeepRowAsShown(TForm& window, Dataset& rows, const std::function<void()>& readAgain);
// The faculties' parameters hold as they are by now, but a program that was started in another academic year or
// semester has to be started anew: false, and the user is told. The commands above begin with it, and a batch does.
bool FollowFaculties();
// Set by a main window: reads its current record again if a colleague has changed it. These commands begin with it, and
// one that is switched off by it is not done.
inline std::function<void()> FollowColleagues;
bool IsChanged(Dataset& shown, Dataset& stored);  // in a column that both have
bool IsOff(const TComponent* pressed);            // a button or menu item
