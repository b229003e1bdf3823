// "Nedoručené zásilky": letters to a student or an applicant that wait at the post office, each with the day from which
// it counts as delivered and, if the office has one, a copy.
#pragma once
class Dataset;

void ShowUndeliveredMail(Dataset& listRow, const QString& name, bool mayEdit);  // of the main window's list
