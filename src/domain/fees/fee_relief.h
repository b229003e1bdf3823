// The relief of the rector's order 04/2007: a follow-up master's student may be let off the fee for longer study, or a
// part of it, for the sake of the bachelor's study before. It is only recorded; the fee stays as it is.
#pragma once
#include "domain/fees/fee_context.h"

// For the fee that the obligation batch has just stored, with its periods: one row of POPULEVY for each completed
// bachelor's study. All or nothing; throws Error.
void OR042007(const TStudP& study);
