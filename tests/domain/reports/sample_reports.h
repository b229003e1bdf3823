// Small reports for tests, over a table of their own making: the code list BANKA, whose columns hold what a case needs.
#pragma once
#include "domain/reports/field_catalogue.h"
#include "domain/reports/layout_lines.h"
#include "domain/reports/report_agendas.h"

inline QString Column(const QString& sql, int width, QChar type = ' ', DataItemChoice choice = {}) {
  choice.Width = QString::number(width);
  return ComposeDataItem({ .Number = sql.left(5), .Name = sql, .DbfName = sql, .Sql = sql, .DataType = type }, choice);
}

inline QString Summed(const QString& sql, int width) { return Column(sql, width, 'I', { .Flag = 'x' }); }

// Rows "town/name/amount" in their order, as ANAZEV, NAZEV and VARSYMB.
inline QString BankRows(const QStringList& rows) {
  QString sql = "delete from BANKA";
  for (qsizetype i = 0; i < rows.size(); ++i) {
    sql += QString("; insert into BANKA (KOD, ANAZEV, NAZEV, VARSYMB) values ('%1', '%2')")
               .arg(1000 + i)
               .arg(QString(rows[i]).replace('/', "', '"));
  }
  return sql;
}

inline InformaceOSestavach BankReport(const std::vector<TReportBand>& bands) {
  return { .Chosen = tbBANKA, .Agenda = { tbBANKA, tbBANKA }, .Select = { " ANAZEV" }, .OrderBy = "KOD", .TZ = bands };
}

inline InformaceOSestavach ReportOf(tCo agenda, const QString& key = {}) {
  InformaceOSestavach report{ .ReportKey = key };
  SetAgendaPairState(report, agenda);
  BuildAgendaConditions(report, true);
  return report;
}
