// The checks of the person window before a save, in their fixed order. The first fault is shown and leads to its field;
// some checks only ask, and some correct a value on the way.
#pragma once
#include "domain/validation/required_items.h"
struct TFStudos;

std::vector<CheckedItem> RequiredOfPerson(TFStudos& f);

// Of a known person it also asks on which document the changes rest, and fills their dates. None: the save is refused.
// Otherwise the report of the changes, which is empty without any.
std::optional<QString> ValidatePersonBeforeSave(TFStudos& f, bool townCodeDefaulted);

// Its parts in person_address_checks.cpp
bool CheckPermanentAddress(TFStudos& f);
bool CheckAddressCharacters(TFStudos& f);  // the university's rule for the permanent address
bool CheckAddresses(TFStudos& f);          // that the parts of both addresses agree, and the contact address with them
bool CheckDeliveryCodesAndDataBox(TFStudos& f);
bool CheckDeliveryTown(TFStudos& f);
