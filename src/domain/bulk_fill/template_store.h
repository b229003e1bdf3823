// The templates of bulk filling in the database: a tree of folders, public or private to their author, each template
// with its items from the field catalogue of one table. Every change is whole or not there; a failure throws.
#pragma once
#include "domain/bulk_fill/filled_records.h"

struct TEditSabl_Row {  // a template or a folder
  int Id = 0, ParentId = 0;
  QString Name = {}, Note = {}, Who = {}, Changed = {};
  bool Folder = false, Protected = false;
  int Shown = 0;  // order among its siblings
};
constexpr int kPublicRoot = 1, kPrivateRoot = 2;  // values of Shown

struct TEditSabPol_Row {
  QString Number = {}, Name = {};  // FF.CISLO, FF.NAZEV
  bool OnlyShown = false;
  bool operator==(const TEditSabPol_Row&) const = default;
};
using TemplateItems = std::vector<TEditSabPol_Row>;

// What the user may see, siblings in their order. With a pattern, public templates need a name like it.
std::vector<TEditSabl_Row> LoadTemplates(tCo table, const QString& pattern = {});
TemplateItems LoadTemplateItems(int id);
std::vector<FillItem> ReadFillItems(int id, tCo table);  // those that the catalogue still has

int InsertTemplate(tCo table, const TEditSabl_Row& row, bool isPublic, const TemplateItems& items);  // its key
// `before` are those that were changed. False: a colleague has stored others since, and they stay.
bool SaveTemplateItems(int id, tCo table, const TemplateItems& before, const TemplateItems& items);
void RenameTemplate(int id, const QString& name, const QString& note);
void DeleteTemplate(int id);

// While no template has items, the definitions of older versions (VYPLN) become public templates.
void ConvertLegacyDefinitions();
