// When a student was entered into the timetable of one subject and taken out of it, and by whom.
#pragma once

class Dataset;

void ShowRlSignupHistory(Dataset& exam);  // a row of ZKOUS
