// For proofs that a bulk command changes what the edits of the single records change. Both run in a fresh house:
//
//   const Changes single([&] { … }), bulk([&] { … });
//   CHECK(bulk.Without(single) == "");
#pragma once
#include <QRegularExpression>

#include "../workshop/changed_rows.h"
#include "common/sql/statements.h"
#include "domain/bulk_fill/bulk_fill_grid.h"
#include "test_database.h"
#include "window_hand.h"

// What became of the whole database, which must be a file: a line for each value that changed, and for each row that is
// new or gone.
class Changes {
 public:
  explicit Changes(const std::function<void()>& work) {
    const DatabaseMoment before(MainSession().DatabaseFile());
    work();
    // Who wrote a row and when, the numbers that the database gives, and what the programs remember of the user.
    static const QRegularExpression left("^(.?KDO|.?DT|HID|ID)$");
    for (const ChangedRow& row : before.Changes()) {
      const QString owner = row.Table + " " + QString::number(row.Owner.Key) + ": ";
      QStringList values;
      for (const QString& column : row.Columns()) {
        if (!column.contains(left))
          values << column + " " + row.Before.value(column) + " -> " + row.After.value(column);
      }
      if (row.Added() || row.Deleted()) values = QStringList(values.join(", "));
      for (const QString& value : values) lines_ << owner + value;
    }
  }
  std::string Without(const Changes& other) const {
    QStringList rest = (lines_ - other.lines_).values();
    rest.sort();
    return rest.join('\n').toStdString();
  }

 private:
  QSet<QString> lines_;
};

// "Hromadné vyplňování" of a column, with one value for all listed rows.
inline void FillForAll(const QString& table, const QString& column, const QString& value) {
  QueryRows item =
      Rows("select * from FF where TYP = 'P' and VSELE = :T and SQL = :C", { { "T", table }, { "C", column } });
  std::vector<FillItem> items{ FillItemOf(item) };
  REQUIRE(item["HUSED"].Text() == "T");  // the catalogue lets it be filled in
  items[0].Editable = true;
  const InWindow grid("FHromStud2", [&](TForm& form) {
    const InWindow common("FHroDtto", [&](TForm& dialog) {
      Fill(dialog, "Ekruh", value);
      Click(dialog, "BPracuj");
      Click(dialog, "BZmiz");
    });
    Click(form, "Tdtto");
    Click(form, "BKonec");
  });
  OpenBulkFillGrid(FillKind::Agenda, items);
}
