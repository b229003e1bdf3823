// The terms for which a student has signed up with one examination, and the confirmation of one of them.
#pragma once

class Dataset;

void ShowExamTermSignups(Dataset& exam);  // a row of the tab "Zkoušky"
