/*
 * Has the web application make the PDF of a template letter and builds the dialog page on which
 * its values are entered. The page docks the form with the template's fields, limits the copies
 * and signers to what the letter type permits, and reads the entries back into Options. A preview
 * and a real print share one request function, which works from Options alone, so the dialog must
 * be read into them first. The data travel as JSON in a hand-over row, and the request itself
 * carries just the key of that row.
 */
#include "domain/letters/options/template_letter_options.h"

#include "common/private_folder.h"
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/pdf/preview_windows.h"
#include "domain/letters/options/letter_signers.h"
#include "domain/letters/options/print_dialog_form.h"
#include "domain/letters/options/template_values_form.h"
#include "domain/services/web_application/web_requests.h"
#include "platform/house.h"

bool RequestWebLetterPdf(const LetterOptions& options, const TemplateOrder& order) {
  // A preview differs from a print in three ways: it is in colours, gets no even pages for duplex,
  // and names no responsible person.
  const bool preview = order.Copy == TemplateCopy::Preview;
  TemplateSignatory signatory{ .HandledBy = options.Signer.AdministeredBy,
                               .Name = options.Signer.Name,
                               .Function = options.Signer.Function,
                               .FunctionEn = options.Signer.FunctionEn,
                               .ReferenceNumber = options.Template.ReferenceNumber,
                               .Author = DefaultIfEmpty(CurrentUserNameTitled, CurrentLogin),
                               .EvenPages = options.Duplex && !preview ? "1" : "0",
                               .SignatureType = QString::number(options.Signature.Kind) };
  // The responsible person belongs to the counterpart, so without one the field is emptied.
  if (!preview) signatory.Responsible = options.Counterpart ? options.Responsible : QString();
  const QString json = BuildTemplatePrintJson({ .Faculty = CurrentFaculty,
                                                .Language = options.Template.Language,
                                                .Ident = order.Ident,
                                                .Type = options.Template.Type,
                                                .Original = QString::number(int(order.Copy)),
                                                .RecordId = options.Template.RecordId,
                                                .RequestId = options.Template.RequestId,
                                                .NoSeal = order.NoSeal,
                                                .Colours = preview,
                                                .Signatory = signatory,
                                                .Values = options.Template.Values });
  TraceWebRequest("INSERT_XPOMTAB_" + options.Template.Type + CopyTypeSuffix(int(order.Copy)), json);
  // The key is derived from the study or application and the current day, for example the ident
  // followed by "_05032024".
  const QString key = OneTimeKey(order.Ident + Clock().toString("_ddMMyyyy"));
  // Must stay alive until the request below has returned, because the web application finds the
  // JSON by this key. Do not turn it into a temporary.
  const WebHandOver handOver("Tisk_Z_Exe", key, json);
  // Success is recognised by getting back the very file name that was asked for; another result
  // means that there is no PDF.
  return SendWebRequest({ .Kind = 3, .Key = key, .FileName = order.FileName, .CopyType = int(order.Copy) }) ==
         order.FileName;
}

namespace {

struct TemplateLetter : LetterPage {
  UI(TPanel, pSablona)
  std::unique_ptr<TFTiskSablona> Values;
  const QString Type = Options.Template.Type;
  using LetterPage::LetterPage;

  Items Layout() override { return { pSablona }; }

  // The code list says by "A" in STEJNOPIS whether the type may have a counterpart. If so,
  // original with counterpart is preselected; if not, the choice is locked on the original alone.
  void OfferCopies() {
    const bool allowed = GetCodeListColumn("TISKTYP", Type, "STEJNOPIS") == "A";
    SetVisible({ Form.pnlKdyKde, Form.pOrigStej, Form.Responsible.Box }, true);
    Form.pnlKdyKde2.SetVisible(false);
    Form.pOrigStej.SetEnabled(allowed);
    // Both buttons share the handler, since the responsible person can be edited just while the
    // counterpart is chosen.
    Form.rbOrig.OnClick = Form.rbOrigStej.OnClick = [this](TComponent*) {
      Form.Responsible.Box.SetEnabled(Form.rbOrigStej.Checked());
      Form.OfferToken();
    };
    (allowed ? Form.rbOrigStej : Form.rbOrig).SetChecked(true);
  }
  // Enables the kinds of signer that TPISEMNOSTI permits for the type and checks the first enabled
  // one in the order of the list below. With PODPISDEK off and PODPISREF on, rbPodpisRef is
  // checked.
  void OfferSigners() {
    QueryRows allowed = Rows("select * from TPISEMNOSTI where TISKTYP = :TYP", { { "TYP", Type } });
    SignerBand& signer = Form.Signer;
    TRadioButton* first = nullptr;
    for (const auto& [kind, column] :
         { std::pair(&signer.rbPodpisDekan, "PODPISDEK"), std::pair(&signer.rbPodpisRef, "PODPISREF"),
           std::pair(&signer.rbPodpisVz, "PODPISDEKPRODEK"), std::pair(&signer.rbPodpisProDekan, "PODPISPRODEK") }) {
      // A type without a row in the table has no restriction, so the four kinds stay enabled.
      kind->SetEnabled(allowed.Empty() || allowed[column].AsFlag());
      if (!first && kind->Enabled()) first = kind;
    }
    Form.pVlastnostiPodpisu.SetVisible(true);
    signer.rbPodpisVz.SetVisible(true);
    signer.rbPodpisRef.SetHint(ReferentWhoSigns({ .Code = signer.RecordReferent, .OfTemplate = true }).Who.Jmeno);
    // When the row permits none of the kinds, the whole panel is disabled and no button is checked
    // here.
    signer.pPodpis.SetEnabled(first);
    if (first) first->SetChecked(true);
  }
  void OfferBulk() {
    const bool doctoral = QStringList{ "16", "18", "44", "45" }.contains(Type);
    // The first group of types gets bulk printing unless the user works for all faculties; the
    // second group gets it regardless of that.
    const bool offered =
        doctoral ? !WorksForAllFaculties() : QStringList{ "4", "10", "20", "22", "23", "24" }.contains(Type);
    TCheckBox& bulk = Form.chkHromadne;
    // ForceBulk shows the box also for types outside both groups.
    bulk.SetVisible(Asked.ForceBulk || offered);
    if (!bulk.Visible() || RunningProgram == 'O' || !Asked.List) return;
    // The count is appended to the present caption, so a second call would add it twice.
    bulk.SetCaption(bulk.Caption() + QString(" (%1)").arg(Asked.List->Count()));
    bulk.SetHint("V závorce je počet záznamů, které budou zpracovávány při tisku");
  }
  void SetUp() override {
    // The template is searched by the data of this row, so without it the page cannot be built.
    if (!Form.Record()) throw Error("Nepodařilo se nalézt šablonu.");
    // Throws when the type has a template in neither language. The form must exist before Check,
    // Read or the preview uses it.
    Values = std::make_unique<TFTiskSablona>(TemplateSearch{ .Record = *Form.Record(),
                                                             .Code = Type,
                                                             .Language = Options.Template.Language,
                                                             .TemplateId = Options.Template.Id });
    Values->DockInto(pSablona);
    Values->Show();
    OfferCopies();
    OfferSigners();
    OfferBulk();
    Form.Handler.Nobody.SetEnabled(false);
    for (PersonBand* band : { &Form.Handler, &Form.Responsible })
      band->Offer(*Asked.Handler, *Asked.Referent, CurrentUserNameTitled);
    Form.btnTisk.SetVisible(false);
    Form.btnNahledSablony.SetVisible(true);
    Form.btnNahledSablony.OnClick = [this](TComponent*) { ShowPreview(); };
  }
  bool Check() override { return Values->ValidateTemplateValues(); }
  // The language is taken back from the form, because the template found may be in another
  // language than the one asked for. Options.English has to agree with it.
  void Read() override {
    Options.Counterpart = Form.rbOrigStej.Checked();
    Options.Template.Language = Values->Language();
    Options.Template.Values = Values->Values();
    Options.English = Values->Language() == "ENG";
  }
  // The order does not set Copy, whose default is Preview. The file name depends on the ident, so
  // a repeated preview of the same study uses the same name in the private folder.
  void ShowPreview() {
    Form.ReadBands();
    const QString file = PrivateFileName("TMP_" + Asked.Ident + ".PDF");
    if (RequestWebLetterPdf(Options, { .Ident = Asked.Ident, .FileName = file })) ShowDocumentPreview(file, {}, true);
  }
};

}  // namespace

std::unique_ptr<LetterPage> TemplatePage(TfrmTiskVyzvy& form) { return MakePage<TemplateLetter>(form); }
