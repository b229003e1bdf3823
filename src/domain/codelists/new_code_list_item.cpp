/*
 * Lets the user type the names of a new row in a modal window and stores it under a key drawn from
 * a database sequence. Open has to succeed before the window is shown, since it creates the empty
 * row that the edits are bound to. OK checks the name, draws the key and posts the row; the member
 * Key carries the outcome back to NewCodeListItem.
 */
#include "domain/codelists/new_code_list_item.h"

#include "common/forms/form_entries.h"
#include "common/sql/sql_execution.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"

namespace {
struct TFNumNovaPol : TVanteroForm {
  UI(TLabel, LNazev, LANazev)
  UI(TDBEdit, DBnazev, DBanazev)
  UI(TButton, bOK, BCancel)
  TOraQuery QNE;
  // Declared after QNE, so it is destroyed before the query it points to.
  DataSource Source{ &QNE };
  // Replaced only after a successful Post, so a cancelled window still gives "-1".
  QString Key = "-1";

  TFNumNovaPol() : TVanteroForm("FNumNovaPol", "Editace záznamu číselníku") {
    Body({ Lines({ { LNazev("Název"), DBnazev }, { LANazev("Angl. název"), DBanazev } }), Buttons({},
                                                                                                  { bOK("&OK"), BCancel("&Návrat") }) }, 480);
    DBnazev.DataField = "NAZEV";
    DBanazev.DataField = "ANAZEV";
    DBnazev.SetDataSource(&Source);
    DBanazev.SetDataSource(&Source);
    BCancel.ModalResult = mrCancel;
    ON(bOK, Click);
  }

  bool Open(const NewItem& item) {
    // The query supplies the columns for Insert. A faculty in the key narrows the select, while
    // the new row gets its faculty whenever one is given.
    QNE.SetSql("select * from " + item.Table + " where KOD = '-1'" +
               (item.FacultyInKey ? " and FAKULTA = :FACULTY" : ""));
    if (item.FacultyInKey) QNE.Params["FACULTY"].Value = item.Faculty;
    if (!ExecQuery(QNE, { .Caption = "Chyba při dotazu na detail číselníkové položky" })) return false;
    QNE.Insert();
    if (!item.Faculty.isEmpty()) QNE["FAKULTA"].Set(item.Faculty);
    // Without a described NAZEV column the index is -1 and value() gives an empty text: the label
    // keeps "Název" and has no hint.
    const int column = int(item.Columns.parSloupce.indexOf("NAZEV"));
    if (const QString caption = item.Columns.parNazvy.value(column); !caption.isEmpty()) LNazev.SetCaption(caption);
    LNazev.Hint = item.Columns.parLabel.value(column);
    LNazev.ShowHint = !LNazev.Hint.isEmpty();
    return true;
  }

  void bOKClick(TComponent*) {
    // Has to come first, because the check below reads the field of the data set and not the edit
    // box.
    Source.StoreTypedText();
    if (QNE["NAZEV"].Text().trimmed().isEmpty()) {
      ShowMsg("Název musí být vyplněn!");
      DBnazev.SetFocus();
      return;
    }
    // Drawn only after the name has passed, so a refused click uses up no number.
    const QString key = DrawKey();
    if (key.isEmpty()) {
      DBnazev.SetFocus();
      return;
    }
    try {
      QNE["KOD"].Set(key);
      TrimDataSetFields(QNE);
      QNE.Post();
      Key = key;
    } catch (const Error& error) {
      ShowMsg("Nepovedlo se uložit záznam: " + error.Text);
      return;  // the window still holds both names
    }
    ModalResult = mrOk;
  }

  static QString DrawKey() {  // "" when there is none; the user was told
    // A number already present in SELKLIC is skipped: if 501 is drawn and counted once, the next
    // turn draws another. The limit ends the loop when the sequence lags far behind the stored
    // codes.
    for (int attempt = 0; attempt < 1000; ++attempt) {
      Query drawn, same;
      drawn.SetSql("select SELKLIC_GEN.nextval GEN_ID from dual");
      if (!ExecQuery(drawn, { .Caption = "Chyba při získávání čísla z generátoru SELKLIC" })) return {};
      const QString key = drawn["GEN_ID"].Text();
      same.SetSql("select count(*) POCET from SELKLIC where KOD = :CODE");
      same.Params["CODE"].Value = key;
      if (!ExecQuery(same, { .Caption = "Chyba při kontrole jedinečnosti kódu" }) || same["POCET"].AsInt() == 0)
        return key;
    }
    ShowMsg(
        "Nepodařilo se získat číslo pro kód nového záznamu z generátoru SELKLIC.\r\nJe třeba zkontrolovat generátor SELKLIC_GEN. Obraťte se na vašeho administrátora.");
    return {};
  }
};
}  // namespace

QString NewCodeListItem(const NewItem& item) {
  TFNumNovaPol window;
  if (!window.Open(item)) return {};
  window.ShowModal();
  // The modal result need not be asked, as Key alone tells a saved row from a cancelled one.
  return window.Key;
}

static const Picture picture("FNumNovaPol", [](const QString&) {
  auto* window = new TFNumNovaPol;
  window->Open({ .Table = "SELKLIC" });
  return window;
});
