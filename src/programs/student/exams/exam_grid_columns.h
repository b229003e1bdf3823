// The columns in which every grid of examinations shows rows of ZKOUS: the tab "Zkoušky", the choice of examinations to
// copy and others.
#pragma once
#include "shell/grid_classes.h"

void SetupExamGridFields(Query& exams, TDBGrid& grid);  // before each opening
// For CalcFields; the language of subjects: "ENG", or "" as the faculty calls them.
void FillExamCalcFields(Dataset& exams, const QString& language);
