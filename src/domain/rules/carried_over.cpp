/*
 * Hands over what belongs to a person from one stage to the next. Attachments stay the same rows
 * of UPPRILOHA and get a new owner by an update, with the columns chosen by the source; specific
 * needs are linked by a database package. Both functions return false when a statement fails.
 */
#include "domain/rules/carried_over.h"

#include "common/sql/sql_execution.h"
#include "shell/faculty_parameters.h"
#include "shell/rights.h"

bool TransferAttachments(const AttachmentTransfer& transfer) {
  struct Way {
    const char *Column, *Key, *What;
  };
  // The first two ways fill another column than the one they search by, so the former link stays.
  // FromStudy overwrites its own key: the former study loses the attachments.
  static const std::map<CarriedOver, Way> ways = {
    { CarriedOver::FromWebApplication, { "UPUIDENT", "UPUWEBID", "uchazeče z webové přihlášky" } },
    { CarriedOver::FromApplication, { "UPSIDENT", "UPUIDENT", "z Uchazeče (UPPRILOHA)" } },
    { CarriedOver::FromStudy, { "UPSIDENT", "UPSIDENT", "do nového studia (UPPRILOHA)" } },
  };
  const Way& way = ways.at(transfer.From);
  Query attachments;
  attachments.Params["FORMER"].Value = transfer.FormerOwner;
  // For FromStudy the Year of the transfer is ignored.
  attachments.Params["SKR"].Value =
      transfer.From == CarriedOver::FromStudy ? QString::number(GetFacultyParams().pmNoveZkSkr) : transfer.Year;
  const QString which = QString(" where %1 = :FORMER and UPSKR = :SKR").arg(way.Key);
  const auto update = [&](const QString& change, const QVariant& value, const QString& caption) {
    attachments.SetSql("update UPPRILOHA set " + change);
    attachments.Params["VALUE"].Value = value;
    return ExecQuery(attachments, { .Execute = true, .Caption = caption });
  };
  if (!update(way.Column + QString(" = :VALUE") + which, transfer.Owner,
              QString("Nepodařil se přenos příloh ") + way.What))
    return false;
  if (transfer.From != CarriedOver::FromWebApplication) return true;
  // UPUWEBID is untouched by the first update, so the same condition finds the rows again. An
  // inserter already recorded is kept.
  return update("UPPKDOVLOZIL = :VALUE" + which + " and UPPDVLOZENI is not null and UPPKDOVLOZIL is null",
                transfer.InsertedBy, "U příloh se nepodařilo nastavit, kdo přílohy vložil");
}

bool LinkSpecificNeeds(CarriedOver from, int person) {
  Query block;
  block.SetSql("BEGIN pkg_zdravomez.VazbaZdravOmezeni(:OIDENT); END;");
  block.Params["OIDENT"].Value = person;
  const QString source = from == CarriedOver::FromWebApplication ? "z webové přihlášky" : "z Uchazeče";
  // Without the right to specific needs the caption names only a check, so that the error does not
  // disclose them.
  return ExecQuery(block, { .Execute = true,
                            .Caption = CurrentRights.akZdravOmez ? "Nepodařil se přenos specifických potřeb " + source
                                                                 : "Chyba při kontrole (3)" });
}
