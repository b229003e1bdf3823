// Czech titles for columns that a list would show by their names in the database: those of pickers, which the
// description of the tables leaves out, and those of the ready queries.
#pragma once
struct TDBGrid;

QString UsualColumnTitle(const QString& column);  // the name itself where there is none
void TitleResult(TDBGrid& grid);                  // of a query, by the field catalogue; the names stand in the tips
