// All stand-ins for the outside services, running inside of this process, which finds them for as long as this lives.
#pragma once
#include "workshop/partners/partner.h"

class OwnPartners {
 public:
  OwnPartners(const QString& database, const QString& folder);  // MainSession() is signed in to the database

 private:
  std::vector<std::shared_ptr<Partner>> running_;
};
