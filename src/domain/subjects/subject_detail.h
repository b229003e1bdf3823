// The window "Předmět", which shows one subject of the catalogue with its teaching data. The subject picker opens it.
#pragma once

// Year 0 takes any validity. The group is a letter of MakeSubjectCondition.
void ShowSubjectDetail(const QString& code, int year, QChar group);
