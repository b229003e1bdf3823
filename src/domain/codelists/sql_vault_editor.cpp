/*
 * Edits one query of the vault: its name, description, text, audience and the keywords, faculties
 * and roles it is meant for. EditVaultQuery opens the window; Load fills it from a stored query, a
 * copy, a file or nothing, and bEditOKClick checks and saves it, after which the id in Saved goes
 * back to the caller. The four groups share one path, in which a Choice supplies the statements
 * and the list box holds the current assignment until saving. ConfirmVaultParameters also serves
 * the browser when it saves a text directly.
 */
#include "domain/codelists/sql_vault_editor.h"

#include "common/forms/form_entries.h"
#include "common/program_kind.h"
#include "common/sql/sql_execution.h"
#include "domain/codelists/code_list_maintenance.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/sql_vault_parameters.h"
#include "domain/codelists/sql_vault_queries.h"
#include "domain/codelists/vault_choice_window.h"
#include "domain/validation/value_checks.h"
#include "platform/files/code_page.h"
#include "platform/files/file_bytes.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/rights.h"
#include "shell/session_state.h"

namespace {
// Opening can throw from the constructor, so a window that exists has all its data loaded.
struct TFSelecty_edit : TVanteroForm {
  UI(TLabel, LNazev, LPopis, LDotaz)
  UI(TEdit, dbeNazev)
  UI(TMemo, dbmPopis, mDotazEdit)
  UI(TRadioGroup, dbrgTyp)
  UI(TGroupBox, gbKlic, gbFakulty, gbRoleW, gbRoleE)
  UI(TListBox, lbKlic, lbFakulty, lbRoleW, lbRoleE)
  UI(TButton, bNastavKlic, bNastavFak, bNastavRoleW, bNastavRoleE, bVymazat, bEditOK, bEditNavrat)
  explicit TFSelecty_edit(const VaultEdit& edit);
  QString Saved = {};

 private:
  struct Choice {  // one of the four groups that a query is meant for
    TListBox& List;
    TButton& Button;
    QString Caption, Assigned, Offered, Failure;  // the statements give texts and keys
    bool Roles = false, OfFaculty = false;        // OfFaculty: who works for one faculty changes only what is its own
    // Set when the list box has to be saved; otherwise Keys reports the group as untouched.
    bool Changed = false;
  };
  void Load(const VaultEdit& edit);
  void LoadChoice(Choice& choice, const QString& query);
  void Choose(Choice& choice);
  bool ShownHere(const Choice& choice, const QString& text, const QString& code) const;
  std::optional<QStringList> Keys(const Choice& choice) const;
  void bEditOKClick(TComponent* sender);

  // Its Query is empty for a new query, a copy and a file alike, so these are saved without an id.
  const VaultEdit edit_;
  // For a copy this holds the source query.
  SavedQuery read_;  // the edited query as it was stored
  const bool ofFaculty_ = WorksForOneFaculty();
  Choice keywords_, faculties_, webRoles_, roles_;
};

using ListedItems = std::vector<std::pair<QString, QString>>;  // text and key

std::optional<ListedItems> ReadItems(const QString& sql, const QString& id, const QString& caption) {
  Query query;
  query.SetSql(sql);
  // A parameter is set only if the statement names it, so one function serves both the assigned
  // and the offered items. The first column must be the text and the second the key. No result
  // means failure, an empty list means no rows.
  if (sql.contains(":ID")) query.Params["ID"].Value = id;
  if (sql.contains(":FACULTY")) query.Params["FACULTY"].Value = CurrentFaculty;
  if (!ExecQuery(query, { .Caption = caption })) return {};
  ListedItems items;
  for (; !query.Eof(); query.Next()) items.emplace_back(query.Fields()[0]->Text(), query.Fields()[1]->Text());
  return items;
}
}  // namespace

TFSelecty_edit::TFSelecty_edit(const VaultEdit& edit)
    : TVanteroForm("FSelecty_edit", "SQL Vault - Úprava dotazu"),
      edit_(edit),
      keywords_{ lbKlic,
                 bNastavKlic,
                 "Výběr klíčových slov",
                 "select NAZEV, SKID from SELECTY2SELKLIC, SELKLIC where SKID = KOD and SELID = :ID order by NAZEV",
                 "select NAZEV, KOD from SELKLIC where FAKULTA = :FACULTY order by NAZEV",
                 "Chyba načítání klíčových slov" },
      faculties_{ lbFakulty,
                  bNastavFak,
                  "Výběr fakult",
                  "select SFAKULTA || ' - ' || NAZEV, SFAKULTA from SELECTYFAK, FAK where SFAKULTA = KOD and SFID = :ID"
                  " order by SFAKULTA",
                  "select KOD || ' - ' || NAZEV, KOD from FAK order by KOD",
                  "Chyba načítání fakult",
                  false,
                  true },
      webRoles_{ lbRoleW,
                 bNastavRoleW,
                 "Výběr webových rolí",
                 "select NVL2(RID, RFAKULTA || ' - ' || RNAZEV, '\?\?\?') TEXT, RWID from SELECTY2ROLEWEB"
                 " left join ROLEWEB on RID = RWID where RWSELID = :ID order by RFAKULTA, RNAZEV",
                 "select RFAKULTA || ' - ' || RNAZEV, RID from ROLEWEB where RSESTAVY = 'T' order by RFAKULTA, RNAZEV",
                 "Chyba načítání web. rolí",
                 true,
                 true },
      roles_{
        lbRoleE,
        bNastavRoleE,
        "Výběr exe rolí",
        "select r.RNAZEV, s.RID from SELECTY2ROLE s, ROLE r where s.RID = r.RID and s.RSELID = :ID order by r.RNAZEV",
        "select RNAZEV, RID from ROLE where RID in (select PRID from ROLEPRAVA"
        " where UPPER(PRNAZEV) = 'AKLIBSELECT') order by RNAZEV",
        "Chyba načítání exe rolí",
        true
      } {
  const auto group = [](TControl& box, TControl& list, TControl& button) {
    return Fill(In(box, { Fill(list), Row({ Spring, button }) }));
  };
  Body({ Fill(Row({ Fill(Col({ Lines({ { LNazev("Název &dotazu"), dbeNazev }, { LPopis("&Popis dotazu"), dbmPopis } }),
                               dbrgTyp, LDotaz("&Text dotazu"), Fill(mDotazEdit) })),
                      Col({ group(gbKlic(" Klíčová slova "), lbKlic, bNastavKlic("&Klíčová slova...")),
                            group(gbFakulty(" Platný pro fakulty "), lbFakulty, bNastavFak("&Fakulty...")),
                            group(gbRoleW(" Omezit platnost pro vybrané web. role "), lbRoleW,
                                  bNastavRoleW("&Web. role...")),
                            group(gbRoleE(" Omezit platnost pro vybrané EXE role "), lbRoleE,
                                  bNastavRoleE("&EXE role...")) }) })),
         Buttons({ bVymazat("Vy&mazat dotaz") }, { bEditOK("&OK"), bEditNavrat("&Návrat") }) },
       1000, 680);
  dbrgTyp.SetCaption(" Pro koho je dotaz určen ");
  // The position is the stored audience: "0", "1" and "2" are converted to the index and back, so
  // the order must not change.
  dbrgTyp.SetItems({ "Správce", "EXE", "EXE + web" });
  dbrgTyp.SetColumns(3);
  dbeNazev.SetMaxLength(200);
  dbmPopis.SetHeight(64);
  // Checked at each change because the length in UTF-8 depends on the letters: "č" takes two
  // bytes, "c" one.
  dbmPopis.OnChange = [this](TComponent*) { SetMemoMaxLengthUtf8(dbmPopis, 2000); };
  mDotazEdit.SetFont({ .Family = "Courier New", .Size = 8 });
  mDotazEdit.SetWordWrap(false);
  for (TGroupBox* box : { &gbKlic, &gbFakulty, &gbRoleW, &gbRoleE }) box->SetWidth(320);
  bNastavFak.SetHint("Výběr fakult, pro které je dotaz určen");
  bNastavKlic.SetHint("Výběr klíčových slov");
  bEditNavrat.ModalResult = mrCancel;
  ON(bEditOK, Click);
  bVymazat.OnClick = [this](TComponent*) {
    mDotazEdit.SetText("");
    mDotazEdit.SetFocus();
  };
  for (Choice* choice : { &keywords_, &faculties_, &webRoles_, &roles_ }) {
    choice->Button.OnClick = [this, choice](TComponent*) { Choose(*choice); };
  }
  Load(edit);
}

// ---- opening

static QString TextOfFile(const QString& path) {
  const QByteArray bytes = LoadFile(path, 10 << 20);
  // Bytes that are not valid UTF-8 turn into the replacement character, which is the sign to read
  // the file as 1250 instead. An "ř" in 1250 is the single byte F8, which UTF-8 does not allow.
  // Plain ASCII reads the same either way.
  const QString text = QString::fromUtf8(bytes);
  return text.contains(QChar::ReplacementCharacter) ? FromCodePage(bytes, 1250) : text;
}

void TFSelecty_edit::Load(const VaultEdit& edit) {
  // An edited query takes precedence over a copied one; below, an empty edit.Query tells the copy
  // apart.
  const QString source = edit.Query.isEmpty() ? edit.CopyOf : edit.Query;
  dbrgTyp.SetItemIndex(1);
  if (!source.isEmpty()) {
    const auto query =
        ReadQuery(source, edit.Query.isEmpty() ? "Nepodařilo se provést kopii dotazu" : "Nepodařilo se otevřít dotaz");
    if (!query) throw Abort();
    read_ = *query;
    dbeNazev.SetText(read_.Name + (edit.Query.isEmpty() ? " - kopie" : ""));
    dbmPopis.SetText(read_.Description);
    mDotazEdit.SetText(read_.Text);
    dbrgTyp.SetItemIndex(read_.Audience.toInt());
  } else if (!edit.File.isEmpty()) {
    try {
      mDotazEdit.SetText(TextOfFile(edit.File));
    } catch (const Error& error) {
      throw Error("Nepodařilo se načíst dotaz ze souboru.\r\n" + error.Text);
    }
  } else {
    mDotazEdit.SetText("SELECT ");
    // Right behind the seven characters of "SELECT ".
    mDotazEdit.SetCaret(7);
  }
  // The id passed is that of the edited query, not of the source, so a copy starts with the lists
  // of a new query.
  for (Choice* choice : { &faculties_, &keywords_, &webRoles_, &roles_ }) LoadChoice(*choice, edit.Query);
}

void TFSelecty_edit::LoadChoice(Choice& choice, const QString& query) {
  if (query.isEmpty()) {  // a new one is for the faculty that made it
    if (&choice != &faculties_) return;
    choice.List.Add(CurrentFaculty + " - " + GetCodeName("FAK", CurrentFaculty), CurrentFaculty);
    // The user has not touched the list, but without this mark Keys would leave the faculty out of
    // the save.
    choice.Changed = true;
    return;
  }
  const auto items = ReadItems(choice.Assigned, query, choice.Failure);
  if (!items) throw Abort();  // what is not shown must not be saved either
  for (const auto& [text, code] : *items) choice.List.Add(text, code);
}

// ---- whom the query is meant for

bool TFSelecty_edit::ShownHere(const Choice& choice, const QString& text, const QString& code) const {
  return !ofFaculty_ || !choice.OfFaculty || text == "???" ||
         (choice.Roles ? text.startsWith(CurrentFaculty) : code == CurrentFaculty);
}

void TFSelecty_edit::Choose(Choice& choice) {
  const auto offered = ReadItems(choice.Offered, {}, "Chyba při načítání hodnot");
  if (!offered) return;
  // kept collects what the list will hold afterwards: first the assigned items this user does not
  // see, then those ticked. Without the first part, a choice made for one faculty would erase the
  // assignments of the others.
  ListedItems assigned, kept;
  for (int i = 0; i < choice.List.Count(); ++i)
    assigned.emplace_back(choice.List.Items()[i], choice.List.Data(i).toString());
  const auto has = [](const ListedItems& items, const QString& code) {
    return std::any_of(items.begin(), items.end(), [&](const auto& item) { return item.second == code; });
  };

  VaultChoice ask{ .Caption = choice.Caption,
                   .CodesShown = false,
                   .OffersAll = !ofFaculty_ || &choice == &keywords_,
                   .OffersMaintenance = &choice == &keywords_ };
  // Ticks come from the list box and not from the database, so an earlier choice that is not yet
  // saved is respected.
  for (const auto& [text, code] : *offered) {
    if (ShownHere(choice, text, code)) ask.Items.push_back({ text, code, has(assigned, code) });
  }
  for (const auto& [text, code] : assigned) {
    if (!ShownHere(choice, text, code)) {
      kept.emplace_back(text, code);
    } else if (choice.Roles && !has(*offered, code)) {
      // An assigned role that is no longer offered cannot be ticked and drops out when the choice
      // is confirmed; here it is named to the user beforehand.
      ask.Leaving << code + " - " + text;
    }
  }
  const VaultChoiceEnd end = ChooseForVault(ask);
  if (end == VaultChoiceEnd::Maintenance) {
    OpenCodeListBrowser({ .Table = "SELKLIC",
                          .Faculty = CurrentFaculty,
                          .Caption = "SQL Vault - Klíčová slova",
                          .AllowEdit = CurrentRights.akNum,
                          .AllowNew = CurrentRights.akNum });
    // Refreshed before the choice starts over, so that keywords just added or renamed are known.
    // The new round takes its ticks from the list box again.
    ReloadCachedCodeList("SELKLIC");
    return Choose(choice);
  }
  // Any other end leaves both the list and its Changed mark as they were.
  if (end != VaultChoiceEnd::Chosen) return;
  for (const VaultChoiceItem& item : ask.Items) {
    if (item.Ticked) kept.emplace_back(item.Text, item.Code);
  }
  // Kept and ticked items come from two sources, so they are put in order by text once more.
  std::stable_sort(kept.begin(), kept.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
  choice.List.SetItems({});
  for (const auto& [text, code] : kept) choice.List.Add(text, code);
  choice.Changed = true;
}

std::optional<QStringList> TFSelecty_edit::Keys(const Choice& choice) const {
  // No value means "not touched", while an empty list means that the user removed everything; the
  // two must stay distinct up to SaveQuery.
  if (!choice.Changed) return {};
  QStringList keys;
  for (int i = 0; i < choice.List.Count(); ++i) keys << choice.List.Data(i).toString();
  return keys;
}

// ---- saving

bool ConfirmVaultParameters(const QStringList& query, QString& audience) {
  const QString missing = MissingVaultParameters(query);
  // Nothing is asked if all parameters are used or the user may not create queries.
  if (missing.isEmpty() || !CurrentRights.akCreaSelect) return true;
  QString question =
      "V dotazu nejsou použity všechny nadefinované parametry:\r\n" + missing + "\r\n\r\nJe to v pořádku?";
  if (audience == "2")
    question +=
        "\r\n\r\nUpozornění: Dotaz je nyní označen pro použití \"EXE + web\". Pokud zvolíte \"Ano\", bude změněno použití dotazu na \"EXE\".";
  if (!AskWithButtons({ .Text = question, .YesCaption = "Ano", .NoCaption = "Ne" })) return false;
  // Changed only after "Ano": with unused parameters "2" (EXE + web) becomes "1" (EXE), while "0"
  // and "1" stay. After "Ne" the caller's value is untouched.
  if (audience == "2") audience = "1";
  return true;
}

void TFSelecty_edit::bEditOKClick(TComponent*) {
  if (!CheckFilled(dbeNazev, "Název dotazu")) return;
  const QStringList lines = mDotazEdit.Lines();
  // Only a query typed from scratch may be saved unfinished; an edited, copied or loaded one may
  // not.
  const bool fresh = edit_.Query.isEmpty() && edit_.CopyOf.isEmpty() && edit_.File.isEmpty();
  if (!CheckSqlStatementStart({ .FirstLine = lines.value(0).trimmed().toUpper(),
                                .LineCount = int(lines.size()),
                                .MayBeUnfinished = fresh }))
    return;
  QString audience = QString::number(dbrgTyp.ItemIndex());
  if (!ConfirmVaultParameters(lines, audience)) return;
  // The question may have lowered the audience, so the window shows what is really going to be
  // saved, even if saving then fails.
  dbrgTyp.SetItemIndex(audience.toInt());
  // Only a warning; the web roles are saved as chosen.
  if (audience != "2" && lbRoleW.Count() > 0)
    ShowMsg("Upozornění: dotaz není povolen pro web, ale jsou vybrány webové role");
  try {
    Saved = SaveQuery({ .Id = edit_.Query,
                        .Name = dbeNazev.Text(),
                        .Text = mDotazEdit.Text(),
                        .Description = dbmPopis.Text(),
                        .Audience = audience,
                        .Faculties = Keys(faculties_),
                        .Keywords = Keys(keywords_),
                        .WebRoles = Keys(webRoles_),
                        .Roles = Keys(roles_) },
                      read_);
  } catch (const Error& error) {
    ShowMsg(error.Text);
    // ModalResult is not set, so the window stays open with everything typed.
    return;
  }
  ModalResult = mrOk;
}

std::optional<QString> EditVaultQuery(const VaultEdit& edit) {
  TFSelecty_edit window(edit);
  // Closing without OK gives no value, by which the caller knows that nothing was saved.
  if (window.ShowModal() != mrOk) return {};
  return window.Saved;
}

static const Picture picture("FSelecty_edit", [](const QString& key) {
  // Without a key the picture shows query 1.
  return new TFSelecty_edit({ .Query = key.isEmpty() ? "1" : key });
});
