// "Výpočet známek z bodů": grades of the first two exams from their points, for the listed applications.
#pragma once

// The names of the two exams. The window stays open over the list.
void OpenGradesFromPoints(const QString& exam1, const QString& exam2);
