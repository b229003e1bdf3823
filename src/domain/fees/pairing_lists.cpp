// The two lists of the manual pairing window: their statements, with the searches and filters.
#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_dialect.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/pairing_window.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/filtered_list.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// Builds and opens the SQL of two linked lists, fees in QPoplatky and payments in QPlatby.
// OpenFees and OpenPayments gather a Where, which is condition text plus named bound values, from
// fixed rules and from either the typed filters or Matching, which searches by the current row of
// the other list. BestFirst then puts the likeliest partner of that row on top, adding its own
// bound values to the same Where, so it has to run before OpenList. Because each list is searched
// by columns of the other one's row, the two select lists and the search code depend on each
// other's column names.
static bool AtThird() { return AtInstallation(Settings().InstallationC); }
static bool AtFourth() { return AtInstallation(Settings().InstallationD); }

// The conditions of the ticked boxes; all or none of them ticked ask for nothing.
static QString AnyTicked(const std::vector<std::pair<const TCheckBox*, QString>>& classes) {
  QStringList ticked;
  for (const auto& [box, condition] : classes) {
    if (box->Checked()) ticked << "(" + condition + ")";
  }
  // With all boxes ticked the condition is dropped rather than joined, since the classes need not
  // cover every row. A fee of zero fits none of the three fee classes, yet it stays listed when
  // all three are ticked.
  return ticked.size() == qsizetype(classes.size()) ? QString() : ticked.join(" or ");
}

// ---- the sort in sight

static void MarkSortedTitle(TDBGrid& grid, const QString& sort) {
  // The sort starts with the field name, so "ACASTKA DESC" makes the title of ACASTKA bold and
  // resets all others.
  for (GridColumn* column : grid.Columns()) column->SetTitleBold(column->FieldName == sort.section(' ', 0, 0));
}

// A click on a title goes before the order that the user has set for the agendas.
static QString SortInWords(TDBGrid& grid, const QString& clicked, QStringList usual) {
  const GridColumn* column = grid.FindColumn(clicked.section(' ', 0, 0));
  // Agendas without a caption would otherwise leave stray commas in the joined text.
  usual.removeAll(QString());
  const QString words = column ? column->Title() + (clicked.endsWith("DESC") ? " sestupně" : "") : usual.join(", ");
  return "Třídění: " + words;
}

// ---- searching one list by the current row of the other

Where TFParovaniVQ::Matching(Search search, bool feesWanted) {
  Dataset& given = feesWanted ? QPlatby : QPoplatky;
  // Without a search or a current row on the other side there is nothing to compare with, and the
  // result sets no condition.
  if (search == Nothing || !HasRow(given)) return {};
  Where where;
  // Each side is a column of the wanted list, or the value that the current row of the other one has.
  const auto bound = [&](const QString& column) {
    where.Values["GIVEN_" + column] = given[column].Value();
    // The prefix keeps these values apart from those of the filters and of BestFirst, which may
    // end up in the same Where. Calling bound has a side effect: it stores the value as well as
    // naming its placeholder.
    return ":GIVEN_" + column;
  };
  // UCET is only an alias in the select of OpenFees, and Oracle does not know aliases in the where
  // clause, so the expression behind it is used when fees are wanted. In the other direction the
  // value is read from the current row, where the alias does exist.
  const auto fee = [&](const QString& column) {
    return !feesWanted ? bound(column) : column == "UCET" ? PayerAccount() : column;
  };
  const auto payment = [&](const QString& column) { return feesWanted ? bound(column) : column; };
  switch (search) {
    case ByAccount:
      where.Text = fee("UCET") + " = " + payment("CISLO_UCTU");
      break;
    case ByAmount:
      where.Text = fee("ACASTKA") + " = " + payment("CASTKA") + " and " + fee("MENA") + " = " + payment("CASTKA_MENA");
      break;
    // For a payment of 1500 the fees are searched by "SP1CASTKA = :GIVEN_CASTKA" with 1500 bound;
    // for a fee whose first instalment is 1500 the payments are searched by ":GIVEN_SP1CASTKA =
    // CASTKA".
    case ByFirstInstalment:
    case BySecondInstalment:
      where.Text = fee(search == ByFirstInstalment ? "SP1CASTKA" : "SP2CASTKA") + " = " + payment("CASTKA");
      break;
    case BySpecific:
      where.Text = fee("SPECSYMB") + " = " + payment("SPEC_SMB");
      if (WorksOnApplications())  // before he had a number of his own
        where.Text += " or to_char(" + fee("UWEBID") + ") = " + payment("SPEC_SMB");
      break;
    case ByVariable:
      where.Text = fee("VARS") + " = " + payment("VAR_SMB");
      // The payment may lack one leading zero: a payment with 12345 also finds the fee with
      // 012345.
      if (AtFourth()) where.Text += " or " + fee("VARS") + " = '0' || " + payment("VAR_SMB");
      if (AtThird()) where.Text += " or " + fee(PayerColumn("RODC")) + " = " + payment("VAR_SMB");
      break;
    case ByText: {
      // A payer without a number finds nothing here, because instr with a null gives null, which
      // is not greater than 0.
      const QString number = fee(PayerColumn("STCISLO"));
      where.Text = "instr(" + payment("TEXT") + ", " + number + ") > 0";
      if (!feesWanted) where.Text += " and TEXT like '%' || " + number;
      break;
    }
    default: {
      // Both names are prepared once and used in both tests. The one that is bound repeats its
      // placeholder in the text but needs a single value.
      const QString account = payment("NAZEV_UCTU"), surname = fee(PayerColumn("PRIJMENI"));
      where.Text = NameContains(account, surname) + " or " + AccountBearsFamily(surname, account);
    }
  }
  return where;
}

// Either argument may be a column or a placeholder. Both sides go through the same conversion, so
// with the box unticked "Novák" becomes NOVAK and is found in "Novak Jan"; with it ticked the
// accents must agree and only the case is ignored.
QString TFParovaniVQ::NameContains(const QString& name, const QString& part) const {
  const QString compared =  // banks often send names without accents
      cbDiakritika.Checked() ? "upper(%1)" : "convert(upper(%1), 'US7ASCII')";
  return "instr(" + compared.arg(name) + ", " + compared.arg(part) + ") > 0";
}

// "Spáruj" takes the first one that was found, and most people owe one fee. Of several, the one that also has the
// symbols and the sum of the other side comes first, also where a title was clicked once: that order is kept for good.
// Payers often leave out the specific symbol, and all pay under the variable one: their names tell who is meant.
// "Novák" is found for Nováková, too, and a parent of either for both. Nobody pays any more for an application that he
// has withdrawn or, having applied again, for last year's.
QString TFParovaniVQ::BestFirst(Search search, bool feesWanted, Where& where) {
  Dataset& given = feesWanted ? QPlatby : QPoplatky;
  const bool ofOneFee = !eIDpopl.Text().trimmed().isEmpty();  // from its detail
  // An empty result leaves the caller's usual order alone. It returns before any BEST_ value is
  // stored, so no value is bound without a placeholder in the statement.
  if ((search == Nothing && !ofOneFee) || sortsByTitle_ || !HasRow(given)) return {};
  where.Values["BEST_PAYER"] = given[feesWanted ? "SPEC_SMB" : "SPECSYMB"].Text();
  where.Values["BEST_SYMBOL"] = given[feesWanted ? "VAR_SMB" : "VARS"].Text();
  where.Values["BEST_SUM"] =
      feesWanted ? given["CZBYVA"].Value() : SqlMoney(given["ACASTKA"].AsMoney() - given["UHRAZENO"].AsMoney());
  // As in Matching, each name is a column of the wanted list or a placeholder for the other side's
  // row, so the same name tests serve both directions.
  const QString account = feesWanted ? ":BEST_ACCOUNT" : "NAZEV_UCTU",
                surname = feesWanted ? PayerColumn("PRIJMENI") : ":BEST_SURNAME",
                firstName = feesWanted ? PayerColumn("JMENO") : ":BEST_FIRST_NAME";
  if (feesWanted) {
    where.Values["BEST_ACCOUNT"] = given["NAZEV_UCTU"].Text();
  } else {
    // The fee list has no column for the first name alone, only JMENO made of the surname, a space
    // and the first name. For "Nováková Jana" the surname has 8 letters, and the text from
    // position 9 is "Jana".
    const QString payer = given[PayerColumn("PRIJMENI")].Text();
    where.Values["BEST_SURNAME"] = payer;
    where.Values["BEST_FIRST_NAME"] = given["JMENO"].Text().mid(payer.size() + 1);
  }
  // The longest surname found in the account name wins: "Nováková Jana" contains both Novák and
  // Nováková, and 8 letters go before 5. Only then do the whole name and the family count. The sum
  // is what is left to pay or to use, so a fee of 3000 with 1000 paid looks for payments with 2000
  // left.
  const QString wholeName = NameContains(account, surname) + " and " + NameContains(account, firstName),
                name = "case when " + NameContains(account, surname) + " then length(" + surname +
                       ") else 0 end desc, case when " + wholeName + " then 0 else 1 end, case when " +
                       AccountBearsFamily(surname, account) + " then 0 else 1 end, ",
                sum = feesWanted ? "round(ACASTKA - nvl(UHRAZENO, 0), 2)" : "round(" + kSignedAmount + " - USED, 2)";
  const bool ofSeveral = feesWanted && WorksOnApplications();
  // Bound only for applications, as the last term of the order is the only one that uses it.
  if (ofSeveral) where.Values["BEST_DAY"] = given["PRIPSANO"].Value();
  // A row that fits gets 0 and sorts before those with 1. Each term ends in a comma, since the
  // callers always append their own order.
  const auto fits = [](const QString& column, const char* value) {  // two empty ones do not
    return QString("case when %1 = :%2 then 0 else 1 end, ").arg(column, value);
  };
  // The symbols may stand for each other. Without his number the whole name tells his money from that of others, but
  // not from his rent.
  const QString ofPayer = ofSeveral    ? "case when :BEST_PAYER in (SPECSYMB, to_char(UWEBID)) then 0 else 1 end, "
                          : feesWanted ? fits("SPECSYMB", "BEST_PAYER")
                                       : "case when :BEST_PAYER in (SPEC_SMB, VAR_SMB) then 0 else 1 end, case when " +
                                             wholeName + " and (VAR_SMB is null or VAR_SMB = :BEST_SYMBOL or " + sum +
                                             " = :BEST_SUM) then 0 else 1 end, ";
  // Earlier terms outweigh later ones: the payer's symbol, then the variable symbol, the sum and
  // the name. In a search by name the name moves up ahead of the variable symbol and the sum. The
  // last term puts behind the others an application that was stopped, was filed after the payment
  // came, or had its first instalment due before the payment while the same person had already
  // applied for a later year.
  return ofPayer + (search == ByName ? name : QString()) + fits(feesWanted ? "VARS" : "VAR_SMB", "BEST_SYMBOL") +
         fits(sum, "BEST_SUM") + name +
         (ofSeveral ? R"(
            case when UZASTAVENEPRIJRIZ = 'A' or UDPRIHL > :BEST_DAY
                      or SP1SPLATNOSTR < :BEST_DAY
                         and exists (select 1 from PRIHLASKA later
                                      where later.UOIDENT = NUCHA.UOIDENT and later.USKR > NUCHA.USKR
                                        and later.UDPRIHL <= :BEST_DAY) then 1 else 0 end, )"
                    : "");
}

// ---- typed filters

Where TFParovaniVQ::Containing(const QStringList& columns, QString text) const {
  if (text.isEmpty()) return {};
  QString pattern = "%1";
  // The typed text is changed here in the program exactly as the column is in the database,
  // otherwise they could not meet. With both boxes unticked "Nováková" is searched as
  // upper(convert(PRIJMENI, 'US7ASCII')) like '%NOVAKOVA%'.
  if (!cbDiakritika.Checked()) {
    pattern = "convert(%1, 'US7ASCII')";
    text = RemoveDiacritics(text);
  }
  if (!cbMalaVelka.Checked()) {
    pattern = "upper(" + pattern + ")";
    text = text.toUpper();
  }
  QStringList any;
  for (const QString& column : columns) any << pattern.arg(column) + " like :PART";
  return { any.join(" or "), { { "PART", "%" + text + "%" } } };
}

Where TFParovaniVQ::FeeFilters() {
  Where where = Containing({ PayerColumn("PRIJMENI") }, ePrijmeni.Text().trimmed());
  AddAmount(where, "ACASTKA", eCastka);
  AddAmount(where, "SP1CASTKA", eSpl1);
  if (const QString symbol = eVS.Text().trimmed(); !symbol.isEmpty()) {
    // The same leading zero as in Matching: 123 typed here also finds 0123.
    AddCondition(where, { AtFourth() ? "VARS in (:VS, '0' || :VS)" : "VARS = :VS", { { "VS", symbol } } });
  }
  AddEqual(where, "SPECSYMB", eSS.Text().trimmed());
  AddEqual(where, PayerAccount(), edCU.Text().trimmed());
  // A faculty left in the field while its box is hidden must not narrow the list unseen.
  if (cbFak.Visible()) AddEqual(where, PayerColumn("FAK"), EditFak.Text());
  // UHRAZENO may be null, which nvl counts as unpaid. Of a fee of 1000, nothing or 0 paid is the
  // first class, 400 the second and 1000 the third; an overpaid one is in none.
  AddCondition(where, AnyTicked({ { &cbPoplatekNeuhrazeny, "nvl(UHRAZENO, 0) <= 0 and ACASTKA <> 0" },
                                  { &cbPoplatekCastecneUhrazeny, "UHRAZENO > 0 and UHRAZENO < ACASTKA" },
                                  { &cbPoplatekPlneUhrazeny, "UHRAZENO = ACASTKA and ACASTKA <> 0" } }));
  return where;
}

Where TFParovaniVQ::PaymentFilters() {
  Where where = Containing({ "TEXT", "NAZEV_UCTU" }, eText.Text().trimmed());
  AddAmount(where, "CASTKA", eCena);
  AddPaymentDay(where, ePripsano);
  // The first pair is spelled out so that the type of the braced ones after it can be deduced.
  for (const auto& [column, edit] :
       { std::pair("AKCE", &eAkce), { "VAR_SMB", &EditVS }, { "SPEC_SMB", &EditSS }, { "CISLO_UCTU", &eCU } }) {
    if (!edit->Text().trimmed().isEmpty()) AddSearchCondition(where, { column, edit->Text(), Match::Contains, true });
  }
  if (cbVars.ItemIndex() > 0) AddEqual(where, "VAR_SMB", cbVars.Data(cbVars.ItemIndex()));
  AddEqual(where, "CASTKA_MENA", cbMena.Text());
  AddCondition(where, ListedBy({ tbFISPRIJ }));
  return where;
}

// Whether they were taken out of pairing, and how much of them is used.
Where TFParovaniVQ::OfKindAndUse() {
  const int kind = rgDruhPlatby.ItemIndex();
  // The parenthesis stays open on purpose: each kind below adds its own test of FNTYP, or none,
  // and closes it. KEY_ID and KEY_FAK come from the inner select of OpenPayments, so these
  // conditions work only there.
  const QString marked = "exists (select 1 from FISNEPAROVAT where FNID = KEY_ID and FNFAKULTA = KEY_FAK";
  // Absolute values let negative payments take part: with -200 used of -500, 200 is less than 500,
  // and something is left.
  const QString unused = "abs(USED) < abs(CASTKA)", usedUp = "USED = " + kSignedAmount;
  Where where = kind == Normal    ? "not " + marked + ")"
                : kind == Settled ? marked + " and FNTYP = 'V')"
                                  : marked + " and FNTYP in ('N', 'Z'))";
  // An index beyond the two entries, or -1, gives an empty text and so no condition.
  AddCondition(where, QStringList{ unused, usedUp }.value(rgJakePlatby.ItemIndex()));
  AddCondition(where, AnyTicked({ { &cbPlatbyNepouzite, "USED = 0" },
                                  { &cbPlatbyCastecnePouzite, unused + " and USED <> 0" },
                                  { &cbPlatbyPlnePouzite, usedUp } }));
  return where;
}

// ---- the lists

void TFParovaniVQ::OpenFees(Search search, bool ofPayment) {
  payment_.Keep();
  const tCo payers = PayerAgenda();
  // This, the typed ID and the fee types below hold in every mode, also for the fees of one
  // payment.
  Where where = "STAV <> 'O'";
  const QString id = eIDpopl.Text().trimmed();
  if (!id.isEmpty()) AddEqual(where, "POPLATKY.ID", id.toLongLong());
  // Only the type tells a study's fee from that of the application with the same number.
  AddCondition(where, WorksOnApplications() ? kApplicantFeeTypes + " or " + OtherApplicantFeeTypes() : kStudyFeeTypes);
  // The fees linked to the current payment are shown whatever their state, and without the typed
  // filters or the limit to one faculty, so that no existing link stays hidden by them. A link
  // counts when its payment belongs to the payer's faculty or to the installation.
  if (ofPayment) {
    QVariantMap values = PaymentKeyOf(QPlatby).Values();
    values["INSTALLATION"] = InstallationCode;
    AddCondition(where,
                 { "POPLATKY.ID in (select ID_DLUH from FISMEZI where ID_FIS = :PAYMENT and FISMEZI.FAKULTA = :FAK)"
                   " and :FAK in (" +
                       PayerColumn("FAK") + ", :INSTALLATION)",
                   values });
  } else {
    if (id.isEmpty() || search != Nothing) {  // else that fee, also when it is paid: a wrong pairing is cancelled there
      // Ticking both boxes is not the same as ticking none: both ask for F or S and leave out fees
      // in other states, none sets no condition on the state.
      QStringList states;
      if (cbVyrizene.Checked()) states << "F";
      if (cbNevyrizene.Checked()) states << "S";
      if (!states.isEmpty()) AddCondition(where, InList("STAV", states));
      // A search replaces the typed filters instead of narrowing them further.
      AddCondition(where, search == Nothing ? FeeFilters() : Matching(search, true));
    }
    if (WorksForOneFaculty()) AddEqual(where, PayerColumn("FAK"), CurrentFaculty);
    AddCondition(where, ListedBy({ tbPOPLATKY, payers }));
  }
  // Matching and BestFirst read these columns from the current fee when they look for its
  // payments. Removing one breaks the searches that need it, though the grid itself may not show
  // it.
  QStringList ofPayer;
  for (const char* column : { "IDENT", "IDOS", "RODC", "PRIJMENI", "OBOR", "STCISLO", "WEBID" })
    ofPayer << PayerColumn(column);
  // nullif turns an account with neither number nor bank, which is a bare slash, into null, so
  // that it matches no payment. UHRAZENO stays null where nothing was recorded, while UHRAZENO2
  // shows 0.
  const QString select = QString(R"(
    select POPLATKY.ID, PIDENT, TYP, STAV, ACASTKA, MENA, VARS, SPECSYMB, UHRAZENO, cast(nvl(UHRAZENO, 0) as number(12, 2)) UHRAZENO2, DUHRAZENO,
           PLATNOSTOD, SP1CASTKA, SP1SPLATNOSTR, SP1STAV, SP1VYZVADORU, SP2CASTKA, %1, %2FAK FAK,
           %2PRIJMENI || ' ' || %2JMENO JMENO, nullif(%3, '/') UCET
      from POPLATKY join %4 on %2IDENT = PIDENT)")
                             .arg(ofPayer.join(", "), PayerColumn(""), PayerAccount(), PayerTable());
  // A kept sort may name the faculty CFAKULTA, but this select calls it FAK, and the one of
  // payments FAKULTA.
  QString order = QString(fees_.Sort).replace("CFAKULTA", "FAK");
  if (order.isEmpty() && !ofPayment) order = SortOf({ payers, tbPOPLATKY });
  LPopF.SetText("Filtry: " + ShownCaption(payers) + " / " + GetFilterCaptionWithRights(tbPOPLATKY));
  LPopT.SetText(SortInWords(dbPoplatky, fees_.Sort, { GetSortCaption(payers), GetSortCaption(tbPOPLATKY) }));
  ExplainEmptyList(dbPoplatky, { payers, tbPOPLATKY });
  fee_.Choose();
  // BestFirst comes after the conditions and before OpenList, because it also writes its values
  // into where. The ID at the end decides between equal rows, so their order does not change from
  // one opening to the next.
  order = BestFirst(search, true, where) + DefaultIfEmpty(order, "JMENO, SP1SPLATNOSTR");
  OpenList(QPoplatky, select, where, order + ", POPLATKY.ID", "Nezdařilo se otevření dotazu na Poplatky");
  MarkSortedTitle(dbPoplatky, fees_.Sort);
}

// Which accounting actions the faculty's fees come under.
static QString ActionCondition() {
  const bool applicants = WorksOnApplications();
  QString codes = applicants ? GetFacultyParams().pmPopAkceU : GetFacultyParams().pmPopAkceS;
  // The value -1 refers to the codes listed for the faculty in the settings. If these are empty as
  // well, payments of all actions are let through.
  if (codes.trimmed() == "-1") codes = ValueOfCode(Settings().FacultyActionCodes, CurrentFaculty);
  if (codes.trimmed().isEmpty()) return {};
  const QString condition = InList("AKCE", codes.split(','));
  // Payments of the installation that are already linked stay visible under any action. The mix of
  // or and and relies on and binding tighter.
  if (!applicants) return condition + " or LINKS > 0 and KEY_FAK = " + SqlLiteral(InstallationCode);
  const QString symbols = ValueOfCode(Settings().FacultyActionSymbols, CurrentFaculty);
  return symbols.isEmpty() ? condition : condition + " or " + InList("VAR_SMB", symbols.split(','));
}

// What never is a fee payment at this faculty and installation.
static Where WithoutForeignPayments(bool onlyTasks) {
  Where where = ActionCondition();
  // A comparison with null is never true, so without nvl every payment lacking an account name
  // would vanish. The substitute 'OK' matches none of the excluded names.
  if (SameCode(Settings().CardExclusionFaculty, CurrentFaculty)) {
    AddCondition(where, R"(nvl(NAZEV_UCTU, 'OK') not like 'VISA - UHRADY%' and nvl(NAZEV_UCTU, 'OK') <> 'PRIPSANY UROK'
                           and nvl(NAZEV_UCTU, 'OK') not like 'EC/MC - UHRADY%')");
    if (WorksOnApplications()) {
      const QStringList symbols = Settings().ExcludedVariableSymbols.Codes();
      // An empty symbol counts as '1' here and as '0' in the test of the specific symbol below, so
      // payments without a symbol stay unless just that value is excluded.
      if (!symbols.isEmpty()) AddCondition(where, "not " + InList("nvl(VAR_SMB, '1')", symbols));
      AddEqual(where, "KEY_FAK", CurrentFaculty);
    }
  }
  if (AtUniversity() && !Settings().ExcludedSpecificSymbol.isEmpty()) {
    AddCondition(where, "nvl(SPEC_SMB, '0') <> " + SqlLiteral(Settings().ExcludedSpecificSymbol));
  }
  if (onlyTasks && AtInstallation(Settings().InstallationB)) AddCondition(where, "KEY_ID > 999000000000");
  return where;
}

// The faculty's own payments, and of the installation's those that can concern it.
static Where OfOwnFaculty() {
  // For studies at the university, a payment of the installation is listed only once it is linked
  // to a study fee of this faculty that is not in state O. Elsewhere it is enough that it is not
  // negative or has a link; a missing sign counts as plus.
  const bool ofStudies = AtUniversity() && !WorksOnApplications();
  const QString paid = R"(exists (
      select 1 from FISMEZI m join POPLATKY f on f.ID = m.ID_DLUH join STUDIUM s on s.SIDENT = f.PIDENT
       where m.ID_FIS = KEY_ID and m.FAKULTA = KEY_FAK and s.SFAK = :OWN and f.STAV <> 'O' and )";
  const QString shared = ofStudies ? paid + kStudyFeeTypes + ")" : "(nvl(ZNAMENKO, '+') <> '-' or LINKS > 0)";
  return { "KEY_FAK = :OWN or KEY_FAK = :INSTALLATION and " + shared,
           { { "OWN", CurrentFaculty }, { "INSTALLATION", InstallationCode } } };
}

void TFParovaniVQ::OpenPayments(bool ofFee) {
  const QString question = "Opravdu chcete zrušit omezení na platby s fakultou " + Settings().UniversityInstallation +
                           " - zobrazení může trvat dlouho (použít jen v nejvyšší nouzi)";
  // Refusing leaves before anything is changed, so the list in sight stays as it was.
  if (!cbJenVQplatby.Checked() && !AskYesNo(question, true)) return;
  fee_.Keep();
  // Has to come before the search is read below. The payments of one fee are found by their links,
  // not by a search.
  if (ofFee) rgDohledej.SetItemIndex(Nothing);
  // For the payments of a fee the kind decides only the text of the state, as OfKindAndUse is left
  // out.
  const int kind = ofFee ? Normal : rgDruhPlatby.ItemIndex();
  Where where = WithoutForeignPayments(cbPouzeNIP.Checked());
  if (ofFee) {
    AddCondition(where, { R"(KEY_FAK in (:OF_PAYER, :INSTALLATION) and exists (
        select 1 from FISMEZI m where m.ID_DLUH = :FEE and m.ID_FIS = KEY_ID and m.FAKULTA = KEY_FAK))",
                          { { "FEE", QPoplatky["ID"].Value() },
                            { "OF_PAYER", QPoplatky["FAK"].Text() },
                            { "INSTALLATION", InstallationCode } } });
  } else {
    AddCondition(where, OfKindAndUse());
  }
  if (cbJenVQplatby.Checked()) AddCondition(where, OfOwnFaculty());
  const auto search = Search(rgDohledej.ItemIndex());
  AddCondition(where, search == Nothing ? PaymentFilters() : Matching(search, false));
  // The inner select gives each payment one row with 0 and each link one row with its used amount.
  // A payment of 1000 with links of 600 and 300 thus has USED 900, LINKS 2 and 100 left. A key
  // without a row in FISPRIJ can come only from a link, so its LINKS is never 0 and it reaches the
  // second case.
  const QString state = kind == NotFees ? "'nepoplatkova platba'"
                        : kind == Settled
                            ? "'vyporadana platba'"
                            : "case when LINKS = 0 then 'nenaparovana_platba' when FISPRIJ.ID is null then '" +
                                  kPaymentMissing + "' else 'naparovana_platba' end";
  // Every payment once with its used amount, and every link whose payment is missing.
  const QString select = QString(R"(
    select KEY_ID ID, KEY_FAK FAKULTA, %1 CASTKA, cast(USED as number(12, 2)) POUZITO, cast(%1 - USED as number(12, 2)) CZBYVA, %2 STAV_PROPOJENI, CASTKA_MENA,
           NAZEV_UCTU, CISLO_UCTU, SPEC_SMB, VAR_SMB, PRIPSANO, TEXT, NAZEV_UCTU_KAM, CISLO_UCTU_KAM, AKCE, AKCE_TEXT,
           KONTACE, KONTACE_TEXT, PAROVANIJAK
      from (select KEY_ID, KEY_FAK, round(nvl(sum(USED), 0), 2) USED, sum(LINKS) LINKS
              from (select ID KEY_ID, FAKULTA KEY_FAK, 0 USED, 0 LINKS from FISPRIJ
                    union all
                    select m.ID_FIS, m.FAKULTA, %3, 1
                      from FISMEZI m left join FISPRIJ p on p.ID = m.ID_FIS and p.FAKULTA = m.FAKULTA)
             group by KEY_ID, KEY_FAK) USES
      left join FISPRIJ on FISPRIJ.ID = KEY_ID and FISPRIJ.FAKULTA = KEY_FAK)")
                             .arg(kSignedAmount, state, kUsedOfPayment);
  QString order = QString(payments_.Sort).replace("CFAKULTA", "FAKULTA");
  // Where no order is set here, DefaultIfEmpty below sorts by account name and day.
  if (order.isEmpty()) order = AtFourth() ? "PRIPSANO" : AtUniversity() ? SortOf({ tbFISPRIJ }) : QString();
  LPlatF.SetText("Filtry: " + GetFilterCaptionWithRights(tbFISPRIJ));
  LPlatT.SetText(SortInWords(dbPlatby, payments_.Sort, { GetSortCaption(tbFISPRIJ) }));
  payment_.Choose();
  // The choice is cleared before the rows are replaced, and the sum of the chosen payments is made
  // again once the new list is open.
  dbPlatby.ClearSelection();
  order = BestFirst(search, false, where) + DefaultIfEmpty(order, "NAZEV_UCTU, PRIPSANO");
  OpenList(QPlatby, select, where, order + ", KEY_ID", "Nezdařilo se otevření dotazu na nespárované platby");
  MarkSortedTitle(dbPlatby, payments_.Sort);
  SumChosenPayments();
}
