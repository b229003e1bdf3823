/*
 * Checks the contact data and the payer's data of the application being edited. Both entry points
 * read the values through an EditedApplication, which knows what is in the form now and what was
 * there before. The checks are chained so that the first refusal ends them, and the user deals
 * with one problem at a time. Their order therefore decides which message comes first: single
 * items are checked before the agreement of country, district and town. The delivery and the
 * invoice address share one rule on district and country.
 */
#include "programs/applicant/record/address_and_payer_checks.h"

#include "domain/codelists/code_list_bindings.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "domain/validation/address_checks.h"
#include "domain/validation/personal_data_checks.h"
#include "domain/validation/value_checks.h"
#include "programs/applicant/record/edited_application.h"
#include "programs/applicant/record/web_access_check.h"
#include "shell/organisation_settings.h"

static const QString kHome = "203", kDistrictAbroad = "7777";

// The inequality works as an exclusive or: 7777 with 203 is refused, and so is another district
// with another country, while 7777 with a foreign country or a home district with 203 passes. If
// either is empty there is nothing to compare.
static bool DistrictFitsCountry(const QString& district, const QString& country) {
  return district.isEmpty() || country.isEmpty() || (district == kDistrictAbroad) != (country == kHome);
}

// An address abroad may use more letters and marks than one at home. The slash is allowed in the
// street and the house number but not in the town.
static bool CheckAddressCharacters(TFUchazec& f, bool atHome) {
  const int allowed = Chars::Ascii | Chars::Digits | Chars::Czech |
                      (atHome ? Chars::Separators : Chars::Latin | Chars::NameMarks | Chars::AddressMarks);
  return CheckEditChars({ f.EditUUliceP2, "Ulice doručovací adresy" }, allowed, "/") &&
         CheckEditChars({ f.EditUCPoriP2, "Číslo popisné/orientační doručovací adresy" }, allowed, "/") &&
         CheckEditChars({ f.EditUMestoP2, "Obec doručovací adresy" }, allowed);
}

static bool CheckDeliveryItems(const EditedApplication& a) {
  TFUchazec& f = a.Window;
  // The town alone decides whether the delivery address counts as filled. The postcode, the
  // district and the country are demanded on that basis, the postcode only for the home country.
  const bool filled = !a.Now("UMESTOP2").isEmpty();
  const QString country = a.Now("USTATP2");
  if (!CheckCodeListBinding(f.btUStatP2, "stát doručovací adresy") ||
      !CheckCodeListBinding(f.btUKrOkP2, "okres doručovací adresy") ||
      (AtUniversity() && !CheckCzechAddress({ &f.EditUUliceP2, &f.EditUCPoriP2, &f.EditUStatP2, &f.EditUMestoP2,
                                              "doručovací adresy" })) ||
      !CheckCode({ f.EditUObecP2, "obec doručovací adresy" }, { .Table = "OBEC" }) ||
      !CheckCode({ f.EditUCObecP2, "část obce doručovací adresy" }, { .Table = "COBEC" }) ||
      !CheckPostcode({ f.EditUPscP2, "PSČ doručovací adresy", filled && country == kHome }, country))
    return false;
  QStringList missing;
  if (a.Now("UKROKP2").isEmpty()) missing << "okres";
  if (country.isEmpty()) missing << "stát";
  // Both may be missing, and the message then names them together: "okres a stát".
  if (filled && !missing.isEmpty())
    return Refuse({ f.EditUPscP2 }, "Vyplňte " + missing.join(" a ") + " doručovací adresy");
  // An empty address is refused only when it was chosen as the contact address.
  if (!filled && a.Now("UUJAKAADR") == "2")
    return Refuse({ f.rgUUJakaAdr }, "Chcete-li použít doručovací adresu jako kontaktní, musíte ji vyplnit");
  return !AtUniversity() || CheckAddressCharacters(f, country == kHome);
}

static bool CheckDeliveryPlace(const EditedApplication& a) {
  TFUchazec& f = a.Window;
  const QString town = a.Now("UOBECP2");
  const bool abroad = a.Now("UKROKP2") == kDistrictAbroad;
  if (!DistrictFitsCountry(a.Now("UKROKP2"), a.Now("USTATP2"))) {
    return Refuse(
        { f.EditUStatP2 },
        "Okres doručovací adresy je nepovinný. Když ho vyplníte, musí být okres a stát v ČR nebo oba mimo ČR");
  }
  if (abroad && !a.Now("UCOBECP2").isEmpty())
    return Refuse({ f.EditUCObecP2 }, "U adresy mimo ČR nesmí být vyplněna část obce");
  // A town code beginning with 999 counts as abroad and must agree with the district. With an
  // empty district the address counts as home, so such a town is refused there too.
  if (!town.isEmpty() && town.startsWith("999") != abroad)
    return Refuse({ f.EditUObecP2 }, "Okres a obec doručovací adresy musí být oba v ČR nebo oba mimo ČR");
  // By now the codes agree on home or abroad; this last check gets the controls with their
  // captions, so that its messages can use the labels seen in the form.
  return CheckAddressCodes({ .OfApplicant = true,
                             .Country = a.Now("USTATP2"),
                             .Postcode = &f.EditUPscP2,
                             .District = &f.EditUKrOkP2,
                             .Town = &f.EditUObecP2,
                             .TownPart = &f.EditUCObecP2,
                             .PostcodeLabel = f.LUPscP2.Caption(),
                             .DistrictLabel = f.LUKrOkP2.Caption(),
                             .TownLabel = f.LUObecP2.Caption(),
                             .TownPartLabel = f.LUCObecP2.Caption() });
}

bool CheckApplicantContacts() {
  const EditedApplication a;
  TFUchazec& f = a.Window;
  // The name is passed twice because the Czech messages need it in two cases: "předvolba mobil"
  // but "číslo mobilu".
  const auto phone = [](TControl& prefixes, TControl& number, const QString& name, const QString& ofName) {
    return CheckCodeListBinding(prefixes, "předvolba " + name + " - uchazeč") &&
           CheckDigitChars(number, "číslo " + ofName + " - uchazeč");
  };
  // The e-mail is checked as text each time, but the further check of the application runs only
  // when it has changed. A change between small and capital letters does not count.
  return CheckDeliveryItems(a) && CheckDeliveryPlace(a) && phone(f.btUPredMobil, f.EditUMobil, "mobil", "mobilu") &&
         phone(f.btUPredTelefon, f.EditUTelefon, "telefon 1", "telefonu 1") &&
         phone(f.btUPredTelefon2, f.EditUTelefon2, "telefon 2", "telefonu 2") &&
         CheckEmailField({ .Text = a.Now("UMAIL"), .Control = &f.EditUMail }) &&
         (a.Now("UMAIL").toUpper() == a.Before("UMAIL").toUpper() || CheckEmailOfApplication());
}

static bool ConfirmIncompleteInvoiceAddress(const EditedApplication& a) {
  TFUchazec& f = a.Window;
  const bool postcode = !a.Now("UPSCF").isEmpty(), town = !a.Now("UMESTOF").isEmpty();
  const bool street = !(a.Now("UULICEF") + a.Now("UCPORIF")).isEmpty();
  QStringList missing;
  if (!postcode) missing << "PSČ";
  if (!town) missing << "obec";
  if (!street) missing << "ulice/č.p.";
  // An address counts as begun with a town, with a company as payer, or with postcode and street
  // together. A postcode alone therefore raises no question, while postcode and street without a
  // town do.
  const bool begun = town || a.Flag("UFAKTURAFIRMA") || (postcode && street);
  // The user may accept the gaps, so this is a question and not a refusal. It is tied to the first
  // empty control in the order postcode, street, town.
  return !begun || missing.isEmpty() ||
         Ask({ !postcode ? f.EditUPscF
               : !street ? f.EditUUliceF
                         : f.EditUMestoF },
             "Fakturační adresa není kompletní (chybí " + missing.join(", ") + ").\r\nJe to v pořádku");
}

bool CheckPayer() {
  const EditedApplication a;
  TFUchazec& f = a.Window;
  if (a.Now("UFAKTURAFIRMA") == "N") return true;  // the applicant pays
  const QString country = a.Now("USTATF");
  // The postcode is demanded only for a home address with a town. The number of the firm may have
  // fewer than eight digits or be empty; only a longer one is refused.
  return ConfirmIncompleteInvoiceAddress(a) && CheckCodeListBinding(f.btUStatF, "stát fakturační adresy") &&
         CheckCodeListBinding(f.btUKrOkF, "okres fakturační adresy") &&
         CheckPostcode({ f.EditUPscF, "PSČ fakturační adresy", country == kHome && !a.Now("UMESTOF").isEmpty() },
                       country) &&
         (DistrictFitsCountry(a.Now("UKROKF"), country) ||
          Refuse(
              { f.EditUStatF },
              "Okres fakturační adresy je nepovinný. Když ho vyplníte, musí být okres a stát v ČR nebo oba mimo ČR.")) &&
         CheckDigits({ f.EditUICF, "IČO" }) &&
         (a.Now("UICF").size() <= 8 || Refuse({ f.EditUICF }, "Zadejte max. 8-mi místné číslo"));
}
