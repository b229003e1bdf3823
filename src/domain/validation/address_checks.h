// The codes of an address must agree with each other, before persons and applications are saved.
#pragma once
struct TControl;

struct AddressCodes {        // controls with the codes, and what the user calls them
  bool OfApplicant = false;  // the applicant program checks only these
  QString Country = {};
  // The last two may be missing.
  TControl *Postcode = nullptr, *District = nullptr, *Town = nullptr, *TownPart = nullptr;
  QString PostcodeLabel = {}, DistrictLabel = {}, TownLabel = {}, TownPartLabel = {};
};
bool CheckAddressCodes(const AddressCodes& address);  // Czech ones only
