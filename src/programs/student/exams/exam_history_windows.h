// What has happened to one examination: its sign-ups for terms and the results that were written and struck out; and
// where its subject is used. `exam` is a row of the tab "Zkoušky".
#pragma once

class Dataset;

void ShowExamTermHistory(Dataset& exam, const QString& yearOfStudent);  // the study's academic year
void ShowExamWriteHistory(Dataset& exam);
void ShowWhereSubjectUsed(const QString& subject);
