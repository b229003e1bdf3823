/*
 * Composes the lines of the stamp and draws them in the top-left corner of a page, or paints that
 * area white. The name comes from SignerName, which is shared by the run; the first stamp may have
 * to ask for the certificate to learn it.
 */
#include "domain/documents/signing/signature_stamp.h"

#include "domain/documents/signing/certificate_choice.h"
#include "platform/house.h"
#include "shell/message_window.h"

void SignatureOverlayText(Canvas& canvas, const SignatureStamp& stamp) {
  if (TokenSlot == kNoToken || SigningProviderIndex == -1) SignerName.clear();
  // kSignerNotRead means that nobody has been asked yet. A name cleared above is empty instead, so
  // a run without a token isn't asked.
  if (stamp.Ink != clWhite && SignerName == kSignerNotRead && !ChooseSigningCertificate())
    ShowMsg("Chyba vytváření podpisu: " + kNoCertificateText);
  const TextFont before = canvas.Font();
  // Runs on both ways out, also after the early return for white.
  const auto restore = qScopeGuard([&] {
    canvas.SetFont(before);
    canvas.SetInk(clBlack);
  });
  // Scale 1 is enlarged to 1.5, which gives font size -21 and a start at 15; scale 3 gives -42 and
  // 30.
  const double scale = stamp.Scale == 1 ? 1.5 : stamp.Scale;
  canvas.SetFont({ .Family = "Arial", .Size = int(scale * -14) });
  // Measured after SetFont, as the height depends on the font just set.
  const int line = canvas.TextHeight("XX") + 2;
  if (stamp.Ink == clWhite) {
    canvas.Fill(QRect(QPoint(10, 10), QPoint(2100, 3 * line + 16)), clWhite);
    return;
  }
  canvas.SetInk(stamp.Ink);
  QPoint at(int(scale * 10), int(scale * 10));
  for (const QString& text : SignatureStampLines(stamp.English, SignerName)) {
    canvas.DrawText(at, text);
    at.ry() += line;
  }
}

QStringList SignatureStampLines(bool english, const QString& signer) {
  QStringList lines{ english ? "Official signed document" : "Oficiální elektronicky podepsaný dokument" };
  // Without a known signer the stamp has two lines instead of three.
  if (signer != kSignerNotRead && !signer.isEmpty())
    lines << (english ? "Digitally signed by: " : "Digitální podpis: ") + signer;
  return lines << (english ? "Date: " : "Datum: ") + Clock().toString("dd.MM.yyyy HH:mm:ss");
}
