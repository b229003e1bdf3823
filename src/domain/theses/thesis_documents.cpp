// The uploaded files in the thesis editor, the persons who cannot leave because of them, and the logins of opponents.
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/theses/thesis_web_module.h"
#include "domain/theses/thesis_window.h"
#include "platform/ui/tab_stops.h"
#include "shell/message_window.h"

// Lists the files uploaded to a thesis and offers their download, locks the persons whom the
// database does not let go, and sends opponents their login mails. LoadThesisFiles fills qPrilohy;
// its outcome decides whether btnUlozPrilohu is enabled, and that state in turn guards the author
// check and the download. LockFields calls ApplyPersonRemovability for an editable thesis and may
// call SetUpOpponentMails for a read-only one.
void TDiplEdit::LoadThesisFiles() {
  const QString person = R"((
      select Max(Ltrim(OTITUL || ' ') || OJMENO || ' ' || OPRIJMENI || Nvl2(OTITULZA, ', ' || OTITULZA, null))
        from OSOBAWEB where OIDENT = F.%1))";
  // Min over these ranks prefers A to V and V to S. A file with checks V and A gives 0, so
  // KONTROLA says automatic and DATUMKONTR takes the latest protocol among its A checks alone; a
  // file without a valid check gets an empty text.
  const QString rank = "Decode(K.KTYP, 'A', '0', 'V', '1', 'S', '2', K.KTYP)";
  const QString checks = "from DIPLKONTROLY K where K.DID = F.DID and K.FID = F.FID and K.KNEPLATNY is null";
  qPrilohy.ReadOnly = true;
  qPrilohy.SetSql(QString(R"(
      select F.DID, F.FID, F.FNAZEV SUBOR, T.NAZEV, %1 AUTOR, %2 NAHRAL, To_Char(F.FDT, 'DD.MM.YYYY') DATUM,
             Round(F.FSIZE / 1024) || ' kB' VELKOST,
             Decode(Nvl(F.DRUH, '-'), '-', '', '0', 'automatická kontrola', 'neveřejná kontrola') KONTROLA,
             (select Max(K.KPROTOKOLDATUM) %4 and %3 = F.DRUH) DATUMKONTR
        from (select F.*, (select Min(%3) %4) DRUH from DIPL2DOC F where F.DID = :DID) F
        left join TDPRILOHA T on T.KOD = F.FTYP
       order by F.FDT, F.FID)")
                      .arg(person.arg("FAUTOR"), person.arg("FOKDO"), rank, checks),
                  { { "DID", Key() } });
  if (IsDebugAccount()) SaveDebugSql(qPrilohy, "stud.prace_prilohy", "txt");
  const bool read = ExecQuery(qPrilohy, { .Caption = "Načítání příloh (2)" });
  // A failed read shows as unknown rather than as zero files.
  LPocetPriloh.SetText(read ? QString::number(qPrilohy.Count()) : "nezjištěno");
  btnUlozPrilohu.SetEnabled(read && !qPrilohy.Empty());
  if (btnUlozPrilohu.Enabled()) Attempt([this] { LoadFileAuthorErrors(); });
}

void TDiplEdit::LoadFileAuthorErrors() {
  QStringList lines;
  for (Dataset& row : Rows("select COLUMN_VALUE from table(DIPL_AUTORI_SOUBORU(:DID, 1))", { { "DID", Key() } },
                           "Chyba při volání funkce DIPL_AUTORI_SOUBORU"))
    lines << QString::number(lines.size() + 1) + ". " + row["COLUMN_VALUE"].Text();
  mErrAutor.SetLines(lines);
  pErrAutor.SetVisible(!lines.isEmpty());
}

void TDiplEdit::btnUlozPrilohuClick(TComponent*) {
  // An enabled button means that qPrilohy was read and has a row to name the file.
  if (!btnUlozPrilohu.Enabled()) return;
  DownloadThesisFile({ .Name = qPrilohy["SUBOR"].Text(), .Thesis = Key(), .File = qPrilohy["FID"].AsInt() });
}

// None means that the person in this column may be removed.
static std::optional<QString> WhyPersonStays(int thesis, const QString& column) {
  // Three outcomes: no value lets the person go, a text says why he stays, and an empty text,
  // after a failed call, keeps him locked without a reason.
  ParamList values{ { "P_DID", thesis }, { "P_SLOUPEC", column } };
  try {
    MainSession().Call("STDOWNER.DIPL_LZE_SMAZAT_OSOBU", values);
  } catch (const Error& error) {
    ShowMsgLarge("Chyba při provádění procedury DIPL_LZE_SMAZAT_OSOBU.\r\n" + error.Text);
    return QString();
  }
  const QString reason = values["P_PROBLEMY"].Value.toString();
  return reason.isEmpty() ? std::nullopt : std::optional(reason);
}

void TDiplEdit::ApplyPersonRemovability() {
  for (const Person& person : Persons()) {
    // An empty place stays open, so a person can still be added there.
    if (IsNew() || person.Code.BoundField()->IsNull()) continue;
    const std::optional<QString> reason = WhyPersonStays(Key(), person.Code.DataField);
    if (!reason) continue;
    // After a failed call the reason is empty, and trimming removes the line break that would end
    // the hint.
    const QString hint = ("Osobu nelze odebrat.\r\n" + *reason).trimmed();
    person.Picker.SetEnabled(false);
    person.Code.SetReadOnly(true);
    KeepTabStop(person.Code);  // else an opponent's code would go into the field behind his
    person.Code.SetHint(hint);
    person.Locked.SetHint(hint);
    person.Locked.SetVisible(true);
  }
}

void TDiplEdit::LoadOpponentMailDate(const Opponent& opponent) {
  // Spaces are stripped so that the spacing of the stored text does not matter. For DID 12 the
  // pattern ends with the closing quote after 12, so a mail for thesis 123 does not match.
  opponent.Mailed.SetText(
      Value(R"(
      select To_Char(Max(XDT), 'DD.MM.YYYY HH24:MI')
        from XXWEBTEMP
       where XUCIT = :KOD and XUCEL = 'dipl_oponent' and Replace(XOMEZENI, ' ', '') like :PRACE)",
            { { "KOD", opponent.Who.Code.Text() }, { "PRACE", "%\"did\":\"" + Now("DID") + "\"%" } })
          .toString());
}

void TDiplEdit::SetUpOpponentMails() {
  int number = 0;
  for (const Opponent& opponent : Opponents()) {
    // Counted before the empty places are skipped, so the number stays the opponent's place: with
    // the first place empty, the second still sends 2.
    ++number;
    SetVisible({ opponent.Mail, opponent.Mailed }, true);
    if (opponent.Who.Code.Text().isEmpty()) continue;
    opponent.Mail.SetEnabled(CheckCodeListBinding(opponent.Who.Picker, opponent.Who.Item, false));
    opponent.Mail.OnClick = [this, opponent, number](TComponent*) {
      if (SendOpponentLoginMail(Key(), number, opponent.Who.Name.Text())) LoadOpponentMailDate(opponent);
    };
    LoadOpponentMailDate(opponent);
  }
}
