#include "domain/documents/signing/signature_stamp.h"

#include "platform/house.h"

void SignatureOverlayText(Canvas& canvas, const SignatureStamp& stamp) {
  const TextFont before = canvas.Font();
  const auto restore = qScopeGuard([&] {
    canvas.SetFont(before);
    canvas.SetInk(clBlack);
  });
  const double scale = stamp.Scale == 1 ? 1.5 : stamp.Scale;
  canvas.SetFont({ .Family = "Arial", .Size = int(scale * -14) });
  const int line = canvas.TextHeight("XX") + 2;
  if (stamp.Ink == clWhite) {
    canvas.Fill(QRect(QPoint(10, 10), QPoint(2100, 3 * line + 16)), clWhite);
    return;
  }
  canvas.SetInk(stamp.Ink);
  QPoint at(int(scale * 10), int(scale * 10));
  const auto write = [&](const QString& text) {
    canvas.DrawText(at, text);
    at.ry() += line;
  };
  write(stamp.English ? "Official signed document" : "Oficiální elektronicky podepsaný dokument");
  if (SignerName != "***" && !SignerName.isEmpty())
    write((stamp.English ? "Digitally signed by: " : "Digitální podpis: ") + SignerName);
  write((stamp.English ? "Date: " : "Datum: ") + Clock().toString("dd.MM.yyyy HH:mm:ss"));
}
