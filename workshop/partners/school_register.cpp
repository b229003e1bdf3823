/*
 * Serves one download, a zip archive with a DBF table of schools, fields and years that is built
 * anew for each request. AnswerAsSchoolRegister makes up the rows and PackedRegister turns them
 * into the archive, so that other code can pack rows of its own in the same form.
 */
#include "school_register.h"

#include <QTemporaryDir>

#include "platform/files/dbf_table.h"
#include "platform/files/file_bytes.h"
#include "platform/files/zip_archive.h"

QByteArray PackedRegister(const std::vector<QStringList>& rows) {
  DbfTable table({ { .Name = "IZO", .Size = 9 }, { .Name = "OBOR", .Size = 8 }, { .Name = "RMAT", .Size = 4 } });
  for (const QStringList& row : rows) {
    const int record = table.Append();
    // Cells are matched to columns by position, so a row must keep the order IZO, OBOR, RMAT and
    // hold at most three values.
    for (int field = 0; field < row.size(); ++field) table.SetText(record, field, row[field]);
  }
  // The table is saved to a path, so it passes through a temporary folder, which is deleted when
  // the function ends; the bytes must be loaded before that.
  const QTemporaryDir folder;
  const QString path = folder.filePath("izobrmat.dbf");
  table.Save(path);
  ZipWriter archive;
  archive.Add("cisel/izobrmat.dbf", LoadFile(path));
  return archive.Finish();
}

PartnerAnswer AnswerAsSchoolRegister(const PartnerRequest& request) {
  if (request.Path() != "/izobrmat.zip") throw Refused(404, "Stránka neexistuje.");
  std::vector<QStringList> rows;
  // 13 years, 3 fields and 2 schools give 78 rows.
  for (int year = 2015; year <= 2027; ++year) {
    for (const char* field : { "7941K41", "7941K81", "1820M01" }) {
      for (const char* school : { "900000010", "900000020" }) rows.push_back({ school, field, QString::number(year) });
    }
  }
  return { .Body = PackedRegister(rows),
           .ContentType = "application/zip",
           .Headers = { { "Last-Modified", "Mon, 14 Dec 2026 08:00:00 GMT" } } };
}

static const DemoPartner schools("register of secondary schools", [](PartnerSetup& setup) {
  const auto server = std::make_shared<Partner>(AnswerAsSchoolRegister);
  setup.Installation["PIMSMTURLUCH"] = server->Address("/izobrmat.zip");
  return server;
});
