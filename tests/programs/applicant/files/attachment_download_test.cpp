/*
 * Checks the saving of applicants' attachments from the database into a folder: which are picked,
 * how files and folders are named, and how several are joined into one PDF. Download prepares six
 * attachments that differ in state, type and owner, and Run answers the options window, starts the
 * command and returns its messages. The folder is temporary and is read back to see what was
 * really written.
 */
#include <QDir>
#include <QTemporaryDir>

#include "domain/documents/stored_pdfs.h"
#include "programs/applicant/applicant_window.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "window_hand.h"

namespace {
struct Download {
  TestHouse House{ kApplications };
  ApplicantWindow Window;
  QTemporaryDir Folder;

  Download() {
    const auto attach = [](int id, int application, const QString& type, const QString& state, const QByteArray& file) {
      Change(
          R"(insert into UPPRILOHA (UPPID, UPUIDENT, UPSKR, UPPAPLIKACE, UPPNAZEVS, UPPTYPS, UPPDVLOZENI, UPSCHVALENO, UPPSOUBOR)
                values (:ID, :APPLICATION, '2027', 'DSS', '../../tajne', :TYPE, sysdate, :STATE, :FILE))",
          { { "ID", id }, { "APPLICATION", application }, { "TYPE", type }, { "STATE", state }, { "FILE", file } });
    };
    attach(901, 801, "pdf", "A", PdfSaying("jedna", true));
    attach(902, 801, "pdf", "Z", PdfSaying("zamitnuta"));
    attach(903, 802, "pdf", "N", PdfSaying("dva tri ctyri"));
    attach(904, 802, "../txt", "", "text");  // that is undecided, too
    attach(905, 804, "pdf", "A", PdfSaying("cizi"));
    attach(906, 802, "tajne", "A", "text");
    // The role's filter lets 904 through by its second half and shuts out 906 by its type,
    // although its state is 'A'.
    CurrentRights.UFiltr[tbUPPRILOHA] = "UPPTYPS = \"pdf\" or UPPTYPS <> \"tajne\"";  // of the role
  }
  // Index 0 saves the attachments one by one, index 2 joins them into one document.
  QString Run(int how) {
    const InWindow download("FHromPriloha", [&](TForm& form) {
      Fill(form, "EAdresar", Folder.path());
      Named<TRadioGroup>(form, "RGJak").SetItemIndex(how);
      Click(form, "BPracuj");
    });
    Window->MHromPriloha.OnClick(nullptr);
    return QString::fromStdString(Window.Said.Take());
  }
  QStringList Files() const {
    return QDir(Folder.path()).entryList(QDir::Files | QDir::Dirs | QDir::NoDotAndDotDot, QDir::Name);
  }
};
}  // namespace

TEST_CASE("attachments: valid ones of the listed applications are saved, and no name leads out of the folder") {
  Download download;
  SettingsForTests().AttachmentFolderFaculty = "90010";
  CHECK(download.Run(0) == "Akce stahování ukončena");
  CHECK(download.Files() == QStringList{ "801_Cerna Eva", "802_Adam Petr" });
  const QDir adam(download.Folder.filePath("802_Adam Petr"));
  // Slashes from the database become underscores, so '../../tajne' gives '.._.._tajne'. Type
  // '../txt' gives '.._txt', which after the separating dot reads '..._txt'.
  CHECK(adam.entryList(QDir::Files, QDir::Name) ==
        QStringList{ "U-802-Adam Petr-DSS-903-.._.._tajne.pdf", "U-802-Adam Petr-DSS-904-.._.._tajne..._txt" });
}

TEST_CASE("attachments: named by the applicant, none replaces another") {
  Download download;
  SettingsForTests().BirthNumberFileInstallation = InstallationCode;
  // With the same type, 903 and 904 of one applicant differ in nothing but their keys and content,
  // so a name made from the applicant alone would let the second overwrite the first.
  Change("update UPPRILOHA set UPPTYPS = 'pdf' where UPPID = 904");
  download.Run(0);
  CHECK(download.Files().filter("_802").size() == 2);
}

// Of the attachments that pass the state, role and faculty, 901 and 903 are joined; 904 is not a
// PDF and has to be named in the message.
TEST_CASE("attachments: joined into one document they begin on odd pages, and what was left out is named") {
  Download download;
  const QString said = download.Run(2);
  REQUIRE(download.Files() == QStringList{ "prilohy_20261221.PDF" });
  const PdfDocument joined = PdfDocument::Load(download.Folder.filePath("prilohy_20261221.PDF"));
  CHECK(joined.PageCount() == 6);
  CHECK(said.contains("801 - Černá Eva: ztráta podpisu pro soubor DSS"));
  CHECK(said.contains("802 - Adam Petr: nepovolený typ souboru ../TXT"));
}
