/*
 * Turns a menu into a choice of document types, whose items all run the bulk action that belongs
 * to the menu. ActionOf finds that action by the menu's name, and a menu it does not know is left
 * alone. The items carry the type code in Hint, where the handler reads it, and DocumentActionList
 * tells the handler which list to work on. ChooseTypeInWindow comes last, once the items are
 * there.
 */
#include "domain/documents/bulk/document_menus.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/text_character_filter.h"
#include "domain/documents/bulk/bulk_document_actions.h"
#include "domain/documents/bulk/bulk_download.h"
#include "domain/documents/bulk/document_type_choice.h"
#include "domain/documents/delivery/offered_document_types.h"
#include "platform/ui/menus.h"
#include "shell/session_state.h"

namespace {
// Condition and StudentPrograms are pasted into the SQL as they stand, so their quotes and the
// leading "and" belong to the text.
struct MenuAction {
  QStringList Names;  // in the student window, and in those of applicants and appeals
  Event Handler;
  QString Condition = {};           // on the types t
  QString StudentPrograms = "'T'";  // whose types the student agenda offers beside its own
  bool WithCancellation = false;
};
}  // namespace

static Event Downloading(DownloadOf what) {
  return [what](TComponent* sender) {
    if (DocumentActionList) BulkDownloadDocuments(*DocumentActionList, { static_cast<TMenuItem*>(sender)->Hint, what });
  };
}

static const MenuAction* ActionOf(const TMenuItem& menu) {
  using Actions = TMenuActions;
  // A null HROMDORUC counts as 'A', so only an explicit 'N' drops a type.
  static const QString bulk = "and nvl(t.HROMDORUC, 'A') <> 'N'";
  static const std::vector<MenuAction> actions{
    { { "mniHromadndoruen1", "MDoruceni" }, Actions::HromadneDoruceni, bulk },
    { { "MOpakovaneDoruceniS", "MOpakovaneDoruceni" }, Actions::OpakovaneHromadneDoruceni, bulk },
    { { "mniHromadnstaendoruen1", "MStazeniDorucene" }, Downloading(DownloadOf::Delivered), bulk },
    { { "mniHromadnstaennedoruen1", "MStazeniNedorucene" }, Downloading(DownloadOf::Undelivered), bulk },
    { { "mniHromadnstaendoruenek1", "MStazeniDorucenky" }, Downloading(DownloadOf::Receipts), bulk },
    { { "mniHromadnexportnedoruenchpsemnosti1", "MExportPDFNedorucene" }, Actions::HromadnyExport, "", "'T'", true },
    { { "mniHromadnrezervaceslajednacho1", "MRezervaceCJ" }, Actions::HromadnaRezervaceCJ, "", "" },
    { { "MMazaniNedorucene" }, Actions::HromadneMazaniNedoruc, "", "" },
    { { "MZaznamenaniDPMS", "MZaznamenaniDPM" }, Actions::HromadneZaznamenaniDPM, "and t.PRAVNIMOC is not null" },
    { { "mniHromDodatElPodpis" }, Actions::HromadneDodatPodepis, "", "'T', 'D'" },
  };
  const auto found = std::ranges::find_if(
      actions, [&](const MenuAction& action) { return action.Names.contains(menu.Name, Qt::CaseInsensitive); });
  return found == actions.end() ? nullptr : &*found;
}

// Handlers must take the code from Hint, as the one in the name is filtered. The doubled "&" shows
// as a plain one in the menu, and TypeName turns it back.
static void AddType(TMenuItem& parent, const QString& namePrefix, Dataset& type, const Event& handler) {
  const QString code = type["KOD"].Text();
  parent
      .Add(namePrefix + "_" + FilterChars(code, 7, true), type["NAZEV"].Text().replace("&", "&&") + " (" + code + ")",
           handler)
      .Hint = code;
}

// DDO is compared with the start of today, so a type that ends today at 00:00 is still offered at
// 14:00. Nulls pass each test, which also keeps the types that the left join finds no group for.
static QString ValidToday(const QString& alias) {
  return QString("%1.NEPLATNOST is null and nvl(%1.DOD, sysdate) <= sysdate and nvl(%1.DDO, sysdate) >= trunc(sysdate)")
      .arg(alias);
}

void BuildDocumentMenus(TMenuItem& menu, Dataset& list) {
  const MenuAction* action = ActionOf(menu);
  if (!action) return;
  // Runs at each return below, so a menu that already has items gets the window too.
  const auto choose = qScopeGuard([&] { ChooseTypeInWindow(menu); });
  if (!menu.Items().empty()) return;
  DocumentActionList = &list;
  const bool more = WorksOnStudies() && !action->StudentPrograms.isEmpty();
  // The condition on STORNO must stay last. "and" binds tighter than "or", so STORNO comes in
  // whatever its program or validity.
  QueryRows types =
      Rows(QString(R"(
        select t.KOD, t.NAZEV, t.NADSK, nvl(n.NAZEV, 'Ostatní dokumenty') GROUP_NAME
          from TPISEMNOSTI t left join TPISEMNOSTI_NADSK n on n.KOD = t.NADSK
         where (t.PROGRAM in (:PROGRAM, '*'%1) %2) and t.KOD <> 'PRIJ' and %3 and %4 %5 %6 %7
         order by t.NADSK nulls last, decode(t.KOD, 'STORNO', 1, 0), t.KOD)")
               .arg(more ? ", " + action->StudentPrograms : "", ProgramFilterExtra({}, "t"), ValidToday("t"),
                    ValidToday("n"), action->Condition, RunningProgram == 'O' ? "and t.REKTORATNI = 'A'" : "",
                    action->WithCancellation ? "or t.KOD = 'STORNO'" : ""),
           { { "PROGRAM", QString(AgendaLetter()) } });
  if (types.Empty() && RunningProgram == 'O') menu.SetVisible(false);
  TMenuItem* group = nullptr;
  for (Dataset& type : types) {
    const QString number = QString::number(type.Row() + 1), code = type["NADSK"].Text();
    const QString caption = type["GROUP_NAME"].Text().replace("&", "&&") + " (" + code + ")";
    // A new group starts when the caption changes, which relies on the order by NADSK. For groups
    // A, A, B the rows 1 and 3 open one. The row number keeps the names apart when filtered codes
    // are equal.
    if (!group || group->Caption() != caption)
      group = &menu.Add(menu.Name.toUpper() + "_" + FilterChars(code, 7, true) + "_" + number, caption);
    AddType(*group, menu.Name.toUpper() + "_" + number, type, action->Handler);
  }
}

// On a menu that BuildDocumentMenus fills too, this must come second, as that function adds
// nothing to a menu with items.
void AddDoctoralDispatchTypes(TMenuItem& menu, Dataset& list) {
  const MenuAction* action = ActionOf(menu);
  if (!WorksOnStudies() || !action) return;
  QueryRows types = Rows(R"(
    select KOD, NAZEV from TPISEMNOSTI
     where PROGRAM = 'D' and nvl(HROMDORUC, 'A') <> 'N' and NEPLATNOST is null
     order by NAZEV)");
  if (types.Empty()) return;
  DocumentActionList = &list;
  menu.Add(menu.Name.toUpper() + "_LINE", "-");
  for (Dataset& type : types)
    AddType(menu, menu.Name.toUpper() + "_" + QString::number(type.Row() + 1), type, action->Handler);
  ChooseTypeInWindow(menu);
}

void AddDecisionInvitationMenuItem(TMenuItem& menu, Dataset& list) {
  const MenuAction* action = ActionOf(menu);
  if (RunningProgram == 'O' || !action) return;
  const auto name = [](const char* code) {
    return Value("select NAZEV from TPISEMNOSTI where KOD = :KOD", { { "KOD", code } }).toString().trimmed();
  };
  DocumentActionList = &list;
  menu.Add(menu.Name.toUpper() + "_LINE", "-");
  // One item stands for two types, and the handler gets both codes in one Hint, parted by a comma.
  menu.Add(menu.Name.toUpper() + "_ROZHZVDOP", name("ROZH") + " + " + name("POZVZAP") + " (ROZH+POZVZAP)",
           action->Handler)
      .Hint = "ROZH,POZVZAP";
  ChooseTypeInWindow(menu);
}
