/*
 * Builds the XML message about one pairing, dated today, and passes it to the accounting queue
 * through a PL/SQL block. The namespace and the queue come from the settings, and the receipt
 * returns in PX_OUT.
 */
#include "domain/fees/accounting_message.h"

#include "common/sql/sql_execution.h"
#include "platform/house.h"
#include "platform/web/xml_element.h"
#include "shell/organisation_settings.h"

static QString PairingMessage(const TNip& nip) {
  XmlElement message("sparovani_pohl");
  message.SetAttribute("xmlns", Settings().AccountingNamespace + "/v650/opohl");
  message.Add("cislo_dokladu").SetText(QString::number(nip.cislo_dokladu));
  message.Add("ekj_id").SetText("1");
  XmlElement& payment = message.Add("id_platby");
  payment.Add("uloha").SetText(nip.uloha);
  payment.Add("id").SetText(nip.id);
  message.Add("datum").SetText(Clock().date().toString(Qt::ISODate));
  message.Add("castka").SetText(MoneyText(nip.castka));
  message.Add("castka_platby");
  return message.ToText();
}

bool SendAqPairing(const TNip& nip, const QString& source) {
  if (source != "F") throw Error("Chyba parovani iFIS.");
  Query block;
  // The commit inside the block also ends a transaction of the caller, so don't call this between
  // writes that must stand or fall together.
  block.SetSql(R"(
    declare
      MSG xmltype;
    begin
      MSG := xmltype(:MESSAGE);
      SendAQxml(MSG, :QUEUE_NAME, false, null, null, :PX_OUT);
      commit;
    end;)",
               { { "MESSAGE", PairingMessage(nip) }, { "QUEUE_NAME", Settings().AccountingQueueName } });
  block.Params["PX_OUT"].Direction = ParamDirection::Out;
  RunQuery(block);
  // The block has already committed here, so false undoes nothing.
  return !block.Params["PX_OUT"].Value.toString().isEmpty();
}
