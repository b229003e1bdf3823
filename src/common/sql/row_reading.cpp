/*
 * Gathers the columns and values of a row and starts a ReadAhead with the habit kept for rows of
 * the same columns.
 */
#include "common/sql/row_reading.h"

#include "platform/data/dataset.h"
#include "platform/data/session.h"

// As a statement binds it.
static QString BoundText(const Field& field) {
  // An empty text keeps the place, so values and columns stay paired by position.
  if (field.Calculated) return {};
  return field.Type == DataType::Date ? QString::fromUtf8(CellOfDate(field.AsDate())) : field.Text();
}

std::unique_ptr<ReadAhead> ReadAheadAbout(Dataset& row) {
  static std::map<QStringList, ReadingHabit> habits;  // by columns
  if (!MainSession().Connected()) return nullptr;
  QStringList columns, values;
  for (const Field* field : row.Fields()) {
    columns << field->Name;
    values << BoundText(*field);
  }
  return std::make_unique<ReadAhead>(MainSession().Database(), habits[columns], values);
}
