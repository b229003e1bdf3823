// The list of studies read again, with the cursor back on the study that was worked on, and the tabs that are to be
// seen. Nearly every command that changes studies ends here.
#pragma once
class Dataset;

struct ListRefresh {
  int Sident = -1;             // the study to land on; -1 = the current one, any other negative number = none
  bool Reopen = true;          // also when the filter has not changed
  bool WarnIfOutside = false;  // tell the user when the study is not in the list
};
void RefreshStudentList(const ListRefresh& refresh = {});
// After these columns of studies have changed: the list is read again when it uses one, else only the current study.
void RefreshIfListed(const QStringList& columns);
QString NameOfListedStudent(Dataset& row);  // as batches name whom they left out
bool LocateStudyInList(int sident);
void UpdateStudentTabs(bool editing = false);
void EnableListCommands();
