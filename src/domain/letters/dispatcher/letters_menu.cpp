/*
 * Fills an empty menu with an item for each kind of document that the code list offers to the
 * running program with GENERATOR "A". A click hands only the code to HromadnePIS: the request
 * names no list, so the rows come from DocumentActionList, which is set here before the first
 * item. Where the program works on studies, the letter about the maximum length of study and the
 * calls follow, and the calls run the window's own handlers.
 */
#include "domain/letters/dispatcher/letters_menu.h"

#include "common/program_kind.h"
#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "common/text/text_character_filter.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/bulk/bulk_document_actions.h"
#include "domain/documents/delivery/offered_document_types.h"
#include "domain/letters/dispatcher/letters_dispatcher.h"
#include "shell/organisation_settings.h"

// The items have no Tag: the main windows would read it as a rule that disables them.
static TMenuItem& AddItem(TMenuItem& menu, const QString& name, QString caption, const std::function<void()>& action) {
  // A single & in a caption marks the next letter as its access key and is not shown, so "Věda &
  // výzkum" has to become "Věda && výzkum".
  TMenuItem& item = menu.Add(name, caption.replace("&", "&&"));
  if (action) item.OnClick = [action](TComponent*) { action(); };
  return item;
}

static void AddCalls(TMenuItem& menu, const LettersMenuHandlers& handlers) {
  // Without a handler the action is an empty function, and AddItem then sets no OnClick. Handler
  // and code are copied into the lambda, because the item outlives this call.
  const auto newCall = [&](const QString& code) -> std::function<void()> {
    if (!handlers.NewCall) return {};
    return [start = handlers.NewCall, code] { start(code); };
  };
  if (AtUniversity()) {
    for (const QString code : { "VYZVY", "VYZVYZ", "VYZVYP" })
      AddItem(menu, menu.Name + "_NEW_" + code, GetCodeName("TPISEMNOSTI", code) + " (" + code + ")", newCall(code))
          .Hint = code;
    menu.Add(menu.Name + "_caravyzvaVQ", "-");
  } else {
    TMenuItem& item = AddItem(menu, menu.Name + "_vyzvanova", "Výzva - nová", newCall("VYZVY"));
    item.Hint = "Umožní založit novou výzvu";
    item.SetShortCut("Ctrl+W");
  }
  TMenuItem& item = AddItem(menu, menu.Name + "_vyzvaoprava", "Výzva - oprava", handlers.CorrectCall);
  item.Hint = "Umožní upravit aktuální výzvu";
  item.SetShortCut("Ctrl+Z");
}

void BuildLettersMenu(TMenuItem& menu, Dataset& list, const LettersMenuHandlers& handlers) {
  if (!menu.Items().empty()) return;
  DocumentActionList = &list;
  const auto letter = [](const QString& code) { return [code] { HromadnePIS({ .Code = code }); }; };
  const Where offered("(PROGRAM in (:PROGRAM, '*')" + ProgramFilterExtra() +
                      ") and KOD <> 'PRIJ' and NEPLATNOST is null");
  for (Dataset& row : Rows("select KOD, NAZEV, GENERATOR from TPISEMNOSTI where " + offered.Sql() + " order by KOD",
                           { { "PROGRAM", QString(AgendaLetter()) } })) {
    if (row["GENERATOR"].Text().trimmed() != "A") continue;
    const QString code = row["KOD"].Text().trimmed();
    // The row number keeps two names apart even where FilterChars leaves the same text of both
    // codes. Rows skipped above still count, so the numbers may have gaps.
    const QString name =
        QString("%1_%2_%3").arg(menu.Name.toUpper()).arg(row.Row() + 1).arg(FilterChars(code, 7, true));
    const bool own = code == "STANDEKOD" && handlers.DeanStatement;
    AddItem(menu, name, row["NAZEV"].Text().trimmed(), own ? handlers.DeanStatement : letter(code)).Hint = code;
  }
  if (!WorksOnStudies()) return;
  if (!menu.Items().empty()) menu.Add(menu.Name + "_caravyzvy", "-");
  AddItem(menu, menu.Name + "_maxdobastud",
          "Dokument o změně max. doby studia - " + GetCodeName("TPISEMNOSTI", "INFOS"), letter("INFOS"))
      .Hint = "INFOS";
  menu.Add(menu.Name + "_caradobastud", "-");
  AddCalls(menu, handlers);
}
