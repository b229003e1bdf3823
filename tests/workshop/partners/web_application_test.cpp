#include "../workshop/partners/web_application.h"

#include <doctest/doctest.h>

#include <QDir>

#include "domain/services/web_application/web_requests.h"
#include "platform/files/file_bytes.h"
#include "shown_messages.h"
#include "test_house.h"

TEST_CASE("web requests: a stored file comes whole or not at all, and no message holds the key") {
  TestHouse house;
  WebApplicationStandIn web(house.File());
  ShownMessages said;
  const QTemporaryDir folder;
  const QByteArray pdf = SamplePdf({ "Rozhodnutí" });
  SaveFile(folder.filePath("nahoru.pdf"), pdf);
  QString id;
  {
    const WebHandOver row("Storage_store", "0_klic");
    id = SendWebRequest(
        { .Kind = 5, .Key = "0_klic", .Redirect = "storage_store", .FileName = folder.filePath("nahoru.pdf") });
  }
  CHECK(web.Stored(id) == pdf);
  // The hand-over row ended with the block above, so the same key is now refused.
  CHECK(SendWebRequest({ .Kind = 6, .Key = "0_klic", .Redirect = "storage_delete" }).contains("403"));

  const WebDownload download{ "Storage_download", "storage_download", id, folder.filePath("dolu.pdf") };
  CHECK(SizeViaWeb(download) == pdf.size());
  // Leaves the whole file on disk; the loop needs it to see that a failed download does not touch
  // it.
  CHECK(DownloadViaWeb(download));
  for (const PartnerFault fault : kPartnerFaults) {
    CAPTURE(int(fault));
    web.Server.Fail(fault);
    CHECK_FALSE(DownloadViaWeb(download));
    CHECK(said.Take().starts_with("HTTP.get: chyba při posílání požadavku [" + id.toStdString() + "] do Tevor: "));
    CHECK(LoadFile(download.FileName) == pdf);
  }
  CHECK(house.Value("select count(*) from XPOMTAB") == "0");
}
