/*
 * Finds and edits the bands of a report; SetSection keeps them in layout order, one for each kind
 * and, among groups, each level.
 */
#include "domain/reports/run_state.h"

static std::pair<BandKind, int> PlaceOf(BandKind kind, int level) {
  return { kind, kind == BandKind::Group ? level : -1 };
}

const TReportBand* InformaceOSestavach::Band(BandKind kind, int level) const {
  for (const TReportBand& band : TZ) {
    if (PlaceOf(band.Kind, band.Level) == PlaceOf(kind, level)) return &band;
  }
  return nullptr;
}

void InformaceOSestavach::SetSection(BandKind kind, int level, bool footer, const QStringList& lines) {
  const auto place = PlaceOf(kind, level);
  const TReportBand* known = Band(kind, level);
  // A new band goes before the first one of a greater place. Inserting or erasing moves the
  // others, so pointers from Band do not outlive this call.
  const auto follows = [&](const TReportBand& band) { return PlaceOf(band.Kind, band.Level) > place; };
  const auto band = known ? TZ.begin() + (known - TZ.data())
                          : TZ.insert(std::ranges::find_if(TZ, follows), { .Kind = kind, .Level = place.second });
  (footer ? band->FooterLines : band->HeaderLines) = lines;
  if (band->HeaderLines.isEmpty() && band->FooterLines.isEmpty()) TZ.erase(band);
}
