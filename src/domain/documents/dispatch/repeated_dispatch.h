// Dispatches a document once more, in a new delivery row and by a way that is allowed and not under way already.
#pragma once

class Dataset;

inline constexpr int kAskDispatchType = -2;

struct Redispatch {
  int DeliveryId = 0;
  Dataset& PersonRow;
  int PreferredType = kAskDispatchType;
  int ExistingNewId = 0;  // a row that was made for the repetition already
};
int RedispatchDocument(const Redispatch& repeat);  // the new row; 0 = it was not dispatched
