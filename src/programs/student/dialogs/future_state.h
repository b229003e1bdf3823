// "Budoucí studijní stav": a change of a study's state that is planned for a later day. The dialog only keeps the plans
// and never changes the study. The main window opens it from the tab "Stav".
#pragma once
class Dataset;

bool EditFutureStudyState(Dataset& study, const QString& sident, bool mayEdit);  // always true
