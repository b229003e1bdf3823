/*
 * Edits the note of one attachment in a small modal window. The constructor reads all it shows
 * from the current row, and OK writes the note straight to UPPRILOHA by UPPID. The dataset itself
 * is not changed, which is why the caller has to read its list again.
 */
#include "domain/documents/attachments/attachment_note.h"

#include "common/sql/statements.h"
#include "domain/codelists/code_list_metadata.h"
#include "platform/data/memory_table.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"

namespace {

struct TFePrilohy : TVanteroForm {
  UI(TLabel, LNazev, LTyp)
  UI(TMemo, MPoznamka)
  UI(TButton, bOK, bNavrat)

  explicit TFePrilohy(Dataset& attachment) : TVanteroForm("FePrilohy", "Příloha k přihlášce") {
    Body({ Lines({ { Label("Název souboru:"), LNazev }, { Label("Typ přílohy:"), LTyp } }), Label("&Poznámka"),
           Fill(MPoznamka), Buttons({}, { bOK("&OK"), bNavrat("&Návrat") }) },
         460, 280);
    for (TLabel* text : { &LNazev, &LTyp }) text->SetAccelerator(false);
    LNazev.SetText(attachment["UPPNAZEVS"].Text());
    LTyp.SetText(GetCodeName("TYPYPRILOH", attachment["UPPAPLIKACE"].Text()));
    MPoznamka.SetFieldLabel("Poznámka");
    // Limited to the size of the column, so that the update cannot fail on a note that is too
    // long.
    MPoznamka.SetMaxLength(attachment["UPPOZNAMKA"].Size);
    MPoznamka.SetText(attachment["UPPOZNAMKA"].Text());
    OnShow = [this] { MPoznamka.SetFocus(); };
    // The key is copied when the window opens, so the save does not depend on where the dataset
    // stands later.
    bOK.OnClick = [this, id = attachment["UPPID"].Value()](TComponent*) {
      Change("update UPPRILOHA set UPPOZNAMKA = :NOTE where UPPID = :ID",
             { { "NOTE", MPoznamka.Text() }, { "ID", id } }, "Nepodařilo se upravit tabulku UPPRILOHA");
      // Reached only if the update did not throw, so mrOk always means saved.
      ModalResult = mrOk;
    };
  }
};

}  // namespace

bool EditAttachmentNote(Dataset& attachments) { return TFePrilohy(attachments).ShowModal() == mrOk; }

static const Picture picture("FePrilohy", [](const QString&) {
  static MemoryTable row;
  // The table is static and outlives the call; the check keeps a second call from adding the
  // fields and the row again.
  if (!row.Active()) {
    row.AddField("UPPID", DataType::Number);
    for (const char* column : { "UPPNAZEVS", "UPPAPLIKACE", "UPPOZNAMKA" }) row.AddField(column, DataType::Text, 250);
    row.Append({ 0, "vysvědčení.pdf", "DSS", "Doplnit ověřenou kopii." });
  }
  return new TFePrilohy(row);
});
