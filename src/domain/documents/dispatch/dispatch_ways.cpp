/*
 * Translates the numbered ways of dispatch into base ways, wording and permissions, and asks the
 * user for a way, a time or a confirmation. A way in which the data box takes precedence is
 * recognised by BaseWay returning another number than it got; the wording and the permission test
 * both rely on this. The functions that ask return the answer and store nothing.
 */
#include "domain/documents/dispatch/dispatch_ways.h"

#include "common/sql/statements.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/dispatch/data_box_only.h"
#include "domain/services/records_service/dispatch_types.h"
#include "domain/services/records_service/service_gate.h"
#include "platform/house.h"
#include "platform/typed_date.h"
#include "shell/message_window.h"

// Goes from the number to its base code and back to a number. The automatic way, being negative,
// is returned before the lookup.
int BaseWay(int type) { return type < 0 ? type : FindTypVypraveni(GetTypVypraveni(type, DispatchForm::BaseCode)); }

// RequestSpslDispatch demands a city for these and protects their first dispatch against a second
// posting.
bool IsPostalWay(int type) { return QList{ 2, 5, 11, 12, 13 }.contains(type); }

QString WayPhrase(int type) {
  static const QMap<int, QString> phrases{
    { 1, "datovou schránkou" },
    { 2, "českou poštou" },
    { 3, "pomocí Tevoru" },
    { 4, "osobně" },
    { 5, "českou poštou s dodejkou" },
    { 6, "kurýrem" },
    { 10, "na úřední desku" },
    { 11, "českou poštou do vlastních rukou (nevracet)" },
    { 12, "českou poštou do vlastních rukou (nevracet; uložit jen 10 dní)" },
    { 13, "českou poštou doporučeně" },
    { 15, "e-mailem pomoci ESS" },
    { 16, "českou poštou s konverzí" },
  };
  // The automatic -1 is its own base and not in the table, so it gets the general phrase without
  // the addition.
  return phrases.value(BaseWay(type), "automaticky zvoleným způsobem") +
         (BaseWay(type) == type ? "" : " - datová schránka bude mít přednost");
}

// A way with precedence for the data box needs two permissions, that of its base way and that of
// D; one forbidden or already open code blocks it.
bool IsWayFree(int type, const QString& documentType, const QStringList& open) {
  const auto free = [&](const QString& code) {
    return !open.contains(code, Qt::CaseInsensitive) && !IsDispatchTypeForbidden(documentType, code);
  };
  return free(GetTypVypraveni(BaseWay(type))) && (BaseWay(type) == type || free("D"));
}

bool HasForbiddenWays(const QString& documentType) {
  return DispatchesToDataBoxOnly() || !GetCodeListColumn("TPISEMNOSTI", documentType, "ZAKAZVYPR").isEmpty();
}

int ChooseWay(const QString& title, const QList<int>& offered) {
  ListChoice choice{ .Title = title };
  for (const int type : offered) choice.Items << GetTypVypraveni(type, DispatchForm::Text);
  // Relies on the items standing in the order of the offered numbers. An index outside the list
  // gives 0.
  return offered.value(ChooseFromList(choice).Index);
}

std::optional<QDateTime> AskDispatchTime(const QString& caption) {
  const std::optional<QString> typed = AskDateTime(caption);
  if (!typed) return {};
  const QDateTime at = ReadTypedDateTime(*typed);
  // Only the days are compared, so a later hour of today is accepted.
  if (at.isValid() && at.date() <= Clock().date()) return at;
  ShowMsg("Datum nesmí být v budoucnosti. Akce byla přerušena.");
  return {};
}

// Whole days decide: a document made on 5 May at 14:00 and dispatched that day at 9:00 is not
// later, as its time is cut to midnight. Without a row in DOCY the least is null and the date of
// the delivery itself is used.
bool IsMadeAfter(int deliveryId, const QDateTime& dispatched) {
  // A repetition has a younger row than its document.
  return !Value(R"(
            select 1 from DORUCOVANI d left join DOCY y on y.DOCID = d.DOCYID
             where d.ID = :ID and trunc(nvl(least(d.KDY, y.KDY), d.KDY)) > :AT)",
                { { "ID", deliveryId }, { "AT", dispatched } })
              .isNull();
}

// Without legal force the referent is not mentioned and InformReferent keeps its initial value.
DispatchConfirmation ConfirmDispatch(const QString& question, bool withLegalForce) {
  DispatchConfirmation answer;
  answer.Yes = withLegalForce
                   ? AskYesNoOnce(question, "Informovat referenta o nabytí právní moci", answer.InformReferent)
                   : AskYesNo(question);
  return answer;
}
