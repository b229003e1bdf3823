// The visible stamp of a signed document: that it is official, who signed it and when.
#pragma once
#include "domain/documents/signing/signing_token.h"
#include "platform/drawing/canvas.h"

struct SignatureStamp {
  bool English = false;
  Color Ink = clBlack;  // white erases the stamp
  double Scale = 1;     // of the page's pixels: 3 on a large page
};
// In a run with the token the first stamp has the certificate chosen, to name its owner.
void SignatureOverlayText(Canvas& canvas, const SignatureStamp& stamp);
QStringList SignatureStampLines(bool english, const QString& signer);
