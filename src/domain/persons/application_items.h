// Which items of a web application are personal data and which belong to the study, and how the personal ones get into
// the person. An item is named without a prefix: its column is "U" and the item in the application, "O" in the person.
#pragma once
class Dataset;

inline constexpr int kItemGroups = 8;  // of personal data, counted from 1
// Group 0: the data of the new study. 1 names, 2 documents and birth, 3 address, 4 data box, 7 and 8 the rest.
const QStringList& ItemsOfGroup(int group);
int GroupOfItem(const QString& item);  // 0 for all that is no personal data

QString ApplicationValue(Dataset& application, const QString& item);  // empty when it has no such column
// Those that the application has a column for, without the ones whose empty value says nothing.
QStringList PersonalItemsOf(Dataset& application);
QString PersonColumnOf(Dataset& application, const QString& item, const QString& passportColumn = "OCPAS1");
// Into the row in edit; answers its column. Titles for the registry and the data box are also kept in PersonState.
QString CopyApplicationItem(Dataset& application, const QString& item, Dataset& person,
                            const QString& passportColumn = "OCPAS1");

// For the new study or application: "U" and the item in 30 characters, then its value.
QStringList StudyItemLines(Dataset& application, bool ofIntern);
