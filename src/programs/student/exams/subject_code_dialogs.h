// Two small dialogs that shape a list of subjects before it is enrolled: the codes as typed lines, and the choice among
// the small groups of a plan.
#pragma once

enum class CodesAnswer { Cancelled, Done, PickMore };  // PickMore: the user wants the picker of subjects next
// The codes come back trimmed and in capitals. The problems of an enrolment stand beside them.
CodesAnswer EditSubjectCodes(QStringList& codes, const QStringList& problems = {});

// The members of the groups that the user leaves ticked; none = cancelled. Throws DbError.
std::optional<QStringList> ChooseSubjectsOfSmallGroups(const QString& plan, int year);
