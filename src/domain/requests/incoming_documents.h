// The incoming documents and attachments of one application, with the requests that they belong to. The window is
// docked into a tab of the applicant window, of the window of one appeal, and of the appeals window. The host calls
// SyncPrilohy whenever its record changes; the window reads the application itself, by its key.
//
// incoming_documents_rules says what may be done with a row. The commands stand in attachment_actions and
// request_actions.
#pragma once
#include "common/sql/row_helpers.h"
#include "domain/requests/incoming_documents_rules.h"
#include "shell/base_window.h"

struct IncomingDocumentsHost {        // what the window asks of the one that it is docked into; each may be unset
  bool OfAppeal = false;              // it is the appeal's own window, not a main window
  DataSource* Application = nullptr;  // shows "Dodal podklady" of its row of PRIHLASKA
  std::function<void(int delivery)> ShowDelivery = {};  // on its tab "Odchozí dokumenty"
};

// What rests on the attachments of applications. The applicant program keeps it; elsewhere both are unset.
struct AttachmentConsequences {
  // Counts an application's documents anew. Returns whether they are supplied, when that was written; throws.
  std::function<std::optional<bool>(int application)> RecountSupplied = {};
  std::function<void(const Where& applications)> RecountResults = {};
};
inline AttachmentConsequences AfterAttachments;

struct TFDokumenty : TVanteroForm {
  UI(TOraQuery, qPriloha)
  DataSource dsPriloha{ &qPriloha };
  UI(TDBGrid, gUPPriloha)
  UI(TPanel, pPrilohyDole, pnlEditace)
  UI(TShape, shpPovinna, shpZrusena, shpVadna, shpKopie, shpRodic)
  UI(TButton, bNovaPril, bZmenTyp, bSouborDB, bZrus, bEditPriloha, btnFoto, bSchval, bZamitni, bNevim, bOver)
  UI(TButton, btnFindZadost, btnOpravaZadosti, btnVyzva, btnVyzvaPopup, BtnVyzvoP, btnPDFZadost, btnVratitNaPodat)
  UI(TGroupBox, gbSchvaleni, gbOvereni)
  UI(TEdit, editUPOvereno)
  UI(TComboBox, cbUPOvereno)
  UI(TDBCheckBox, chbPodklady2, chkOdeslano, chkVadaDuvody, chkVadaPlnaMoc, chkVadaPodpis, chkVADAPREDODV,
     chkVadaDuplicita)
  UI(TLabel, LPodkladyPryc, lblZadost, lblCJZadosti)
  UI(TDBEdit, edtTypZadosti, edtVysledek, edtDatumVysledku, edtOduvodneni, edtPoznamka, edtCJSpsl, edtCJZadosti,
     edtIDZadosti)
  UI(TPopupMenu, pmVyzva)
  UI(TMenuItem, mniZobrazitVyzvu, mniVyhledatVyzvu)

  const IncomingDocumentsHost Host;

  explicit TFDokumenty(const IncomingDocumentsHost& host = {});
  // Without an attachment it stays on its own one while the application is the same.
  void SyncPrilohy(const QString& application, int attachment = 0);
  void SetEditing(bool editing);  // the host edits its record: the commands are hidden meanwhile
  void NastavDefPodklady() { ShowDocumentsDropped(false); }

  bool HasRow() const { return qPriloha.Active() && !qPriloha.Empty(); }
  QString Column(const char* name) { return HasRow() ? qPriloha[name].Text() : QString(); }
  QString RequestFor(const QString& letterCode);  // the current one, when it is answered by such a letter
  bool IsCompulsory(const QString& attachmentType) const { return compulsory_.contains(attachmentType); }

  // For the files with the commands.
  Dataset& Application() { return application_; }  // its row of NUCHA, or of the archive AUCHA
  int ApplicationId() { return application_.Active() ? application_["UIDENT"].AsInt() : 0; }
  IncomingFacts Facts();
  void Reopen(int attachment = 0);  // the same application, read again; without an attachment it stays where it is
  void RefreshHost();               // its main window reads its data again
  void ShowDocumentsDropped(bool dropped);
  Event Command(const std::function<void()>& work);  // does nothing while another command runs

 private:
  void Arrange();
  void AddColumns();
  void ConnectAttachments();
  void ConnectRequests();
  void ShowRow();
  void Paint(Field& field, CellStyle& style);
  QString HintOf(Field& field);

  Query application_;
  QSet<QString> compulsory_;              // types of attachments that the application must have
  std::pair<QString, QString> original_;  // the last copied request whose original was looked up, and its text
  bool busy_ = false, editing_ = false;
};

// Makes the window on first use.
TFDokumenty& EmbedIncomingDocumentsForm(TTabSheet& sheet, std::shared_ptr<TFDokumenty>& form,
                                        const IncomingDocumentsHost& host = {});
