// The titles, topics and annotation in the thesis editor, and the fields that only some types of theses have.
#include "common/forms/form_texts.h"
#include "common/sql/statements.h"
#include "domain/theses/thesis_window.h"
#include "shell/faculty_parameters.h"
#include "shell/icon_message_windows.h"
#include "shell/session_state.h"

// The order of the rows decides: 'frm_prace_zobrazit' sorts before 'tema', so the latter counts
// only where the former has no row. With MULTI = 0 the faculty is not tested. Anything but "1",
// and so a missing setting too, means that topics are not used.
static bool IsTopicUsed() {
  return Value(R"(
      select CVALUE from WCONFIG
       where CMODUL = 'dipl_uc' and (CNAME = 'frm_prace_zobrazit' and CLEVEL1 = 'tema' or CNAME = 'tema')
         and (CFAK = :FAK or :MULTI = 0)
       order by CNAME, CFAK)",
               { { "FAK", CurrentFaculty }, { "MULTI", int(IsMultiFaculty) } })
             .toString()
             .trimmed() == "1";
}

// Fills the memos from the record and only then connects their handlers, so that loading is not
// taken for typing. topicUsed_ is set here and read by UpdateTitleEditability and FollowLanguage,
// which must therefore run later.
void TDiplEdit::LoadTitles() {
  topicUsed_ = IsTopicUsed();
  for (const Title& title : Titles()) title.Memo.SetText(Q1Dipl[title.Column].Text());
  eDTema.SetText(Now("DTEMA"));
  eDCTema.SetText(Now("DCTEMA"));
  eDATema.SetText(Now("DATEMA"));
  // The main title is also the title in the language of the thesis. If DJAZYK is "CZE" and the
  // Czech title is empty, the Czech memo gets the main one; text already there is kept. A
  // read-only thesis is shown just as it is stored.
  if (const QString language = Now("DJAZYK"); !readOnly_ && (language == "CZE" || language == "ENG")) {
    TMemo& title = language == "CZE" ? eDCNazev : eDANazev;
    TMemo& topic = language == "CZE" ? eDCTema : eDATema;
    if (title.Text().isEmpty()) title.SetText(eDNazev.Text());
    if (topic.Text().isEmpty()) topic.SetText(eDTema.Text());
  }
  // The starting point for FollowLanguage, which would otherwise take its first call for a change
  // of language.
  titleLanguage_ = Now("DJAZYK");
  ShowTitleParts();
  eDNazev.OnChange = eDPNazev.OnChange = [this](TComponent*) { ShowTitleParts(); };
  // A language version writes through to the main memo only while that memo is locked and the
  // language is its own. With "CZE" the test for the Czech memo is false == false, so it leads,
  // and the English one does not. With "GER" the main memo is open for typing and neither may
  // overwrite it.
  const auto leads = [this](TMemo& typed, bool english, TMemo& main) {
    typed.OnChange = [this, &typed, english, &main](TComponent*) {
      if (main.ReadOnly() && (Now("DJAZYK") == "ENG") == english) main.SetText(typed.Text());
      ShowTitleParts();
    };
  };
  leads(eDCNazev, false, eDNazev);
  leads(eDANazev, true, eDNazev);
  leads(eDCTema, false, eDTema);
  leads(eDATema, true, eDTema);
  // Leaving the Czech or English memo counts too, as typing there can change the main title. The
  // comparison with testedTitle_ spares a new search when nothing has changed.
  eDNazev.OnExit = eDCNazev.OnExit = eDANazev.OnExit = [this](TComponent*) {
    if (eDNazev.Text().trimmed() != testedTitle_) MarkDuplicateTitle();
  };
}

// Shows the lines into which "//" breaks each title on a print.
void TDiplEdit::ShowTitleParts() {
  QStringList warnings;
  for (const Title& title : Titles()) {
    const QString text = title.Memo.Text();
    // StoreTitles cuts at the same size, so the user is warned of the loss before saving.
    if (text.size() > Q1Dipl[title.Column].Size)
      warnings << title.Item + ": je delší než datová velikost položky, nadbytečné znaky budou oříznuty";
    const bool broken = text.contains("//") && title.Memo.Visible();
    for (int line = 1; line <= 3; ++line) {
      // The third part takes all that remains: "A//B//C//D" gives "A", "B" and "C//D". The length
      // is counted with the spaces around the separator although the shown text is without them,
      // so "A // B" gives 2 and 2.
      const QString part = broken ? text.section("//", line - 1, line == 3 ? -1 : line - 1) : QString();
      title.Parts[line].SetText(EllipsizeText(part.simplified(), title.Parts[line], qRound(240 * Scale())));
      title.Lengths[line].SetText(part.isEmpty() ? QString() : QString::number(part.size()));
      SetVisible({ title.Parts[line], title.Lengths[line] }, broken);
    }
  }
  LUpozorneni.SetText(warnings.join('\n'));
  LUpozorneni.SetVisible(!warnings.isEmpty());
}

// The main title and topic of a thesis in Czech or English are those of its language. Others that are stored stay until
// the language changes, or the text that they follow.
void TDiplEdit::FollowLanguage() {
  if (readOnly_) return;
  const QString language = Now("DJAZYK");
  // Stores the new language and compares the old one in a single step, so a second call with the
  // same language finds no change and leaves a differing stored title alone.
  const bool changed = std::exchange(titleLanguage_, language) != language;
  const auto follow = [&](TMemo& main, TMemo& czech, TMemo& english) {
    if (main.ReadOnly() && (changed || main.Text().trimmed().isEmpty()))
      main.SetText((language == "ENG" ? english : czech).Text());
  };
  follow(eDNazev, eDCNazev, eDANazev);
  if (topicUsed_) follow(eDTema, eDCTema, eDATema);
}

void TDiplEdit::UpdateTitleEditability() {
  const QString language = Now("DJAZYK");
  // The main title is typed by hand for type M and for languages other than Czech and English. An
  // empty language keeps it locked, just as "CZE" does.
  const bool typed = IsType("M") || !(language.isEmpty() || language == "CZE" || language == "ENG");
  // Where topics are used, the titles stay disabled until the thesis is assigned.
  const bool topicFirst = topicUsed_ && !IsAssigned();
  eDNazev.SetReadOnly(readOnly_ || !typed);
  eDTema.SetReadOnly(readOnly_ || !typed);
  SetEnabled({ eDNazev, eDCNazev, eDANazev, eDPNazev }, !topicFirst);
  SetVisible({ LDTema, eDTema, LDCTema, eDCTema, LDATema, eDATema }, topicUsed_);
}

void TDiplEdit::ShowTypeFields() {
  UpdateTitleEditability();
  const bool translation = IsType("M");
  SetVisible({ LDPNazev, eDPNazev, LDJazykOrig, eDJazykOrig, cbDJazykOrig, LDRozsah, eDRozsah, LDPocetN, eDPocetN },
             translation);
  SetVisible({ LDCzvGarant, eDCzvGarant, eCzvGarant }, IsType("Z"));
  SetVisible({ LDFinanceDok, eDFinanceDok, cbDFinanceDok }, IsType("I"));
  // The hint carries the key and the default caption, so it has to be changed before
  // ApplyWlangTexts turns hints into captions.
  LDNazev.Hint = translation ? "dipl_uc@Nazev_originalu@Název originálu@DNazev" : "dipl_uc@Nazev@Název práce@DNazev";
  LSVyJazyk.Hint =
      translation ? "dipl_uc@Jazyk_prekladu@Jazyk překladu@DJazyk" : "dipl_uc@Jazyk_prace@Jazyk stud. práce@DJazyk";
  ApplyWlangTexts(*this, GetFacultyParams().pmExeLangy ? CollectWlangModules(*this) : QStringList());
  // Must follow the change of visibility, since a title is broken into lines only while its memo
  // is visible.
  ShowTitleParts();
}

bool TDiplEdit::MarkDuplicateTitle() {
  // Remembered even when the search below is skipped for a thesis that is not assigned, so leaving
  // the field does not repeat the call for the same text.
  testedTitle_ = eDNazev.Text().trimmed();
  const bool duplicate = IsAssigned() && IsDuplicateThesisTitle({ testedTitle_, Now("DFAK"), Now("DTYP"), Key() });
  LDuplNazev.SetVisible(duplicate);
  eDNazev.SetGround(duplicate ? Color::Rgb(255, 215, 215) : clWindow);
  return duplicate;
}

// Puts the memos into the fields of Q1Dipl and does not post them. Spaces are trimmed before the
// cut, so they do not use up the column's size.
void TDiplEdit::StoreTitles() {
  const auto store = [this](const TMemo& memo, const QString& column) {
    Q1Dipl[column].Set(memo.Text().trimmed().left(Q1Dipl[column].Size));
  };
  for (const Title& title : Titles()) store(title.Memo, title.Column);
  store(eDTema, "DTEMA");
  store(eDCTema, "DCTEMA");
  store(eDATema, "DATEMA");
}

void TDiplEdit::RGanotaceClick(TComponent*) {
  // The memo still holds the text of the part shown so far, so it is put away before the index
  // moves on. Until such a switch the latest typing is in mAnotace only, and annotation_ is out of
  // date for the shown part.
  annotation_[shownPart_] = mAnotace.Text();
  shownPart_ = size_t(RGanotace.ItemIndex());
  mAnotace.SetText(annotation_[shownPart_]);
}

// The faculty's own words for the columns of the files and for the parts of the annotation.
void TDiplEdit::ApplyWlangCaptions() {
  // Keys are upper-case names. If reading fails, the error is shown and the built-in captions
  // stay.
  QMap<QString, QString> texts;
  try {
    for (Dataset& row : Rows(R"(
             select upper(LNAME) LNAME, Nvl(LVALUE_CS, LDEF_CS) TEXT
               from WLANG
              where upper(LMODUL) = 'DIPL_UC' and (LFAK = :FAK or :MULTI = 0) and Nvl(LVALUE_CS, LDEF_CS) is not null
                and (upper(LNAME) like 'DE.%' or upper(LNAME) like 'ANOTACE%'
                     or upper(LNAME) in ('SEZNAM_ODBOR_LIT', 'ZASADY_PRO_VYP')))",
                             { { "FAK", CurrentFaculty }, { "MULTI", int(IsMultiFaculty) } }))
      texts[row["LNAME"].Text()] = row["TEXT"].Text();
  } catch (const Error& error) {
    return ShowError("Chyba načtení definovaných langů: " + error.Text);
  }
  // Matched by position to the columns that SetUpControls adds. The seventh column has no key
  // here, finds no text and keeps its title.
  const QStringList columns = { "DE.TYP", "DE.AUTOR", "DE.KDO", "DE.KDY", "DE.VELIKOST", "DE.STAV_KONTROLY" };
  for (GridColumn* column : dbgPrilohy.Columns())
    column->SetTitle(texts.value(columns.value(column->Index()), column->Title()));
  gbPrilohy.SetText(EllipsizeText(texts.value("DE.NAZEV", gbPrilohy.Text()), gbPrilohy, 800));

  // In the order of the items of RGanotace. An item may be shortened to fit, so the faculty's full
  // text goes into its hint.
  const QStringList parts = { "ANOTACE_UPOUTAVKA_CESKY", "ZASADY_PRO_VYP", "SEZNAM_ODBOR_LIT",
                              "ANOTACE_UPOUTAVKA_ANGLICKY" };
  QStringList items = RGanotace.Items();
  for (int part = 0; part < parts.size(); ++part)
    items[part] = EllipsizeText(texts.value(parts[part], items[part]), RGanotace, 200);
  RGanotace.SetItems(items);
  for (int part = 0; part < parts.size(); ++part) {
    if (texts.contains(parts[part])) RGanotace.SetItemHint(part, texts[parts[part]]);
  }
}
