// The two dialogs in which a template of bulk filling is made: the choice of its items, and how it is to be saved.
// Neither writes anything.
#pragma once
#include "domain/bulk_fill/template_store.h"

// Begins with these items. None: the user left by "Návrat", or changed nothing. Throws when the catalogue cannot be
// read.
std::optional<TemplateItems> DefineTemplateItems(tCo table, const TemplateItems& items);

struct TemplateSaveQuestion {
  bool MayOverwrite = false;
  QString Pattern = {};  // "01-%": its beginning may head the name; empty = this is not offered
  bool WithPrefix = false;
};
struct TemplateSaveAnswer {
  bool Overwrite = false;
  QString Name = {}, Note = {};  // of a new template
  bool Public = true;
};
std::optional<TemplateSaveAnswer> AskHowToSaveTemplate(const TemplateSaveQuestion& question);
