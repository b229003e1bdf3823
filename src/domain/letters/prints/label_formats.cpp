/*
 * Edits the rows of ADRSTITEK, one for each kind of label sheet, and turns the selected row into
 * CurrentLabelFormat for the label prints. The RecordEditor runs adding, editing and saving; the
 * window gives it the key, the check of the name and the function that reads the rows again. In
 * this window only UseForPrint writes the shared format, so closing it in another way leaves the
 * earlier choice in force.
 */
#include "domain/letters/prints/label_formats.h"

#include "common/sql/sql_execution.h"
#include "common/text/text_functions.h"
#include "domain/validation/checked_item.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/record_editor.h"

namespace {
struct TFAdrStit : TVanteroForm {
  UI(TOraQuery, QStitek)
  UI(TDBGrid, GStitek)
  UI(TPanel, pEdit)
  UI(TDBEdit, EditNAZEV, EditPOCSL, EditPOCRAD, EditSIRKASTIT, EditVYSKASTIT)
  UI(TDBEdit, EditMEZISL, EditMEZIRAD, EditHORNIOKRAJ, EditLEVYOKRAJ)
  UI(TButton, bNovy, bOprava, bSmazat, bPouzit, bOK, bNavrat, bZmiz)

  TFAdrStit(bool allowEdit, bool showUseForPrint);

 private:
  void OpenFormats(const QString& key);
  void DeleteFormat();
  void UseForPrint();

  const bool offersUse_;
  RecordEditor editor_{
    { .Rows = QStitek,
      .Key = "KOD",
      .Ok = bOK,
      .Cancel = bNavrat,
      .New = &bNovy,
      .Edit = &bOprava,
      .Delete = &bSmazat,
      .Grid = &GStitek,
      .Fields = &pEdit,
      .FirstField = &EditNAZEV,
      .Added = [this] { QStitek["KOD"].Set(0); },
      .Save = { .Check =
                    [this] {
                      // The name is the one field this check requires. Counts and sizes may stay
                      // empty or zero; LabelFormat::IsUsable stops such a format when labels are
                      // to be printed.
                      return !TrimEntry(EditNAZEV).isEmpty() || RefuseEmpty({ EditNAZEV, "Název štítku" });
                    },
                .Failure = "Chyba při ukládání." },
      .Reopen = [this](const QString& key) { OpenFormats(key); },
      .ModeChanged =
          [this](bool editing) {
            // Hidden while a row is edited, so UseForPrint cannot take over values that are not
            // saved yet.
            bPouzit.SetVisible(offersUse_ && !editing);
            bPouzit.SetEnabled(!QStitek.Empty());
          } }
  };
};

TFAdrStit::TFAdrStit(bool allowEdit, bool showUseForPrint)
    : TVanteroForm("FAdrStit", "Formáty adresních štítků"), offersUse_(showUseForPrint) {
  const std::pair<const char*, TDBEdit*> numbers[] = {
    { "Počet sloupců na stránku", &EditPOCSL },
    { "Počet řádků na stránku", &EditPOCRAD },
    { "Šířka štítku", &EditSIRKASTIT },
    { "Výška štítku", &EditVYSKASTIT },
    { "Vzdálenost mezi sloupci", &EditMEZISL },
    { "Vzdálenost mezi řádky", &EditMEZIRAD },
    { "Vzdálenost od horního okraje", &EditHORNIOKRAJ },
    { "Vzdálenost od levého okraje", &EditLEVYOKRAJ },
  };
  std::vector<Items> lines = { { Label("Název"), EditNAZEV } };
  for (const auto& [label, edit] : numbers) lines.push_back({ Label(label), Row({ *edit, Spring }) });
  Body({ Fill(Row({ Fill(GStitek), Fill(In(pEdit, { Lines(lines), Label("Všechny rozměry jsou v mm"), Spring })) })),
         Buttons({ bNovy("No&vý"), bOprava("O&prava"), bSmazat("V&ymazat") },
                 { bPouzit("Použít pro &tisk"), bOK("&OK"), bNavrat("&Návrat"), bZmiz("&Zmiz") }) },
       720, 380);
  AsksAtEscape = false;  // the editor asks
  for (const auto& [label, edit] : numbers) {
    edit->SetWidth(60);
    edit->SetHint("zadává se v milimetrech");
  }
  GStitek.AddColumn("NAZEV", "Název", 220);
  GStitek.SetRowSelect(true);
  bPouzit.OnClick = [this](TComponent*) { UseForPrint(); };
  OpenFormats({});
  editor_.Start(allowEdit);
  // Assigned after Start, so this handler stays on the button even if the editor has put its own
  // there.
  bSmazat.OnClick = [this](TComponent*) { DeleteFormat(); };
}

void TFAdrStit::OpenFormats(const QString& key) {
  QStitek.Close();
  // KOD settles the order of formats with the same name.
  QStitek.SetSql("select * from ADRSTITEK order by NAZEV, KOD");
  if (ExecQuery(QStitek)) QStitek.Locate({ "KOD" }, { key });
}

void TFAdrStit::DeleteFormat() {
  // The test for an empty list comes first, so the question never quotes the name of a row that
  // isn't there.
  if (QStitek.Empty() || !AskYesNo("Opravdu vymazat štítek " + Quoted(QStitek["NAZEV"].Text()), true)) return;
  try {
    QStitek.Delete();
  } catch (const Error& error) {
    ShowMsg("Nepodařilo se vymazat záznam!\n" + error.Text);
  }
  // Reached after a failed deletion too. Once the last row is gone, there is nothing to use for a
  // print.
  bPouzit.SetEnabled(!QStitek.Empty());
}

// Copies the current row and closes with mrOk. A sheet of 8 rows and 3 columns is described as "8
// ř. x 3 sl.  " and its name, so the description is never empty after a choice. HasLabelFormat
// relies on that to tell an incomplete format from none.
void TFAdrStit::UseForPrint() {
  const auto number = [this](const char* column) { return QStitek[column].AsInt(); };
  CurrentLabelFormat = { .Description = QString("%1 ř. x %2 sl.  ").arg(number("POCRAD")).arg(number("POCSL")) +
                                        QStitek["NAZEV"].Text(),
                         .Columns = number("POCSL"),
                         .Rows = number("POCRAD"),
                         .Width = number("SIRKASTIT"),
                         .Height = number("VYSKASTIT"),
                         .ColumnGap = number("MEZISL"),
                         .RowGap = number("MEZIRAD"),
                         .LeftMargin = number("LEVYOKRAJ"),
                         .TopMargin = number("HORNIOKRAJ") };
  ModalResult = mrOk;
}
}  // namespace

void ShowLabelFormats(bool allowEdit, bool showUseForPrint) { TFAdrStit(allowEdit, showUseForPrint).ShowModal(); }

static const Picture picture("FAdrStit", [](const QString&) { return new TFAdrStit(true, true); });
