/*
 * Finds the version of a picture in the database that was valid on the day of a print. A report
 * picture first has its type settled, then goes through the same query as the others. When nothing
 * usable is found, the caller gets a null image and must allow for it.
 */
#include "domain/letters/print_graphics.h"

#include <QImage>

#include "common/sql/sql_execution.h"
#include "common/text/text_functions.h"
#include "platform/drawing/photograph.h"
#include "platform/house.h"
#include "platform/typed_date.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"

// An unreadable date is reported and today is used, so the search still goes on.
static QDate PrintDate(const QString& text) {
  if (text.trimmed().isEmpty()) return Clock().date();
  const QDate date = ReadTypedDate(text);
  if (date.isValid()) return date;
  ShowMsg("Datum pro výběr graf. prvku z DB: \"" + text + "\" není datum");
  return Clock().date();
}

QImage LoadPrintGraphic(const PrintGraphic& graphic) {
  const bool ofReferent = graphic.Type.compare("PR", Qt::CaseInsensitive) == 0;
  Query versions;
  // With versions from 2020 and 2024 and a print of 2023, the later one is filtered out and the
  // 2020 one comes first.
  versions.SetSql(QString(
                      R"(
            select OBRAZEK
              from OBR4SEST
             where FAKULTA = :FACULTY and TYP = :TYPE and JAZYK = :LANGUAGE and DOD <= :DAY)") +
                  (ofReferent ? " and REFERENT = :REFERENT" : "") + " order by DOD desc");
  versions.Params["FACULTY"].Value = graphic.Faculty;
  versions.Params["TYPE"].Value = graphic.Type;
  versions.Params["LANGUAGE"].Value = graphic.English ? "ENG" : "CZE";
  versions.Params["DAY"].Value = PrintDate(graphic.Date);
  if (ofReferent) versions.Params["REFERENT"].Value = graphic.Referent;
  if (!ExecQuery(versions, { .Caption = "Nepodařilo se načíst grafický prvek z databáze" }) || versions.Empty() ||
      versions["OBRAZEK"].IsNull())
    return {};
  try {
    return ReadPicture(versions["OBRAZEK"].AsBytes());
  } catch (const Error& error) {
    ShowMsg("Nepodařilo se načíst grafický prvek z databáze: " + error.Text);
    return {};
  }
}

QImage LoadReportPicture(const PrintGraphic& graphic) {
  PrintGraphic wanted = graphic;
  const bool logo = graphic.Type == "L";
  if (logo) wanted.Type = DefaultIfEmpty(GetFacultyParams(graphic.Faculty).pmJakLogo, graphic.Type);
  const QImage picture = LoadPrintGraphic(wanted);
  // Only an English logo gets a second try, in Czech; other pictures stay missing.
  if (!picture.isNull() || !logo || !graphic.English) return picture;
  wanted.English = false;
  return LoadPrintGraphic(wanted);
}
