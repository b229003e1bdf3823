// All stand-ins for the outside services, running inside of this process, which finds them for as long as this lives.
#pragma once
#include "workshop/partners/partner.h"

class OwnPartners {
 public:
  // MainSession() is signed in to the database.
  OwnPartners(const QString& database, const QString& folder);
  // What they do without being asked, such as dispatching marked rows: only when this is called.
  std::function<void()> Round;

 private:
  std::vector<std::shared_ptr<Partner>> running_;
};
