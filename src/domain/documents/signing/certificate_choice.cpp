/*
 * Compares stored certificates with a small table of issuers and providers and settles which one
 * signs the run. ChooseSigningCertificate fills CachedCertificate at the first successful call,
 * and later calls reuse it until the end of the run resets it. SigningProviderIndex and SignerName
 * are derived from it again at each successful call.
 */
#include "domain/documents/signing/certificate_choice.h"

#include "domain/documents/signing/signing_token.h"
#include "shell/message_window.h"

// Returns the last of the known providers that the certificate fits, or -1.
static int MatchSigningProvider(const StoredCertificate& stored) {
  static const struct {
    const char *Authority, *Provider;
    bool OnToken;
  } providers[] = { { "POSTSIGNUM", "ETOKEN", true },
                    { "I.CA", "", false },
                    { "POSTSIGNUM", "BIT4ID", true },
                    { "POSTSIGNUM", "SAFENET", true } };
  const QString issuer = stored.Signing.Issuer().toUpper(), provider = stored.Signing.Provider().toUpper();
  for (int row = std::size(providers) - 1; row >= 0; --row) {
    // A row for a token also needs a slot. An issuer with POSTSIGNUM and a provider with ETOKEN
    // give row 0 when the key is on a token, but -1 when the certificate comes from the folder.
    if (issuer.contains(providers[row].Authority) && provider.contains(providers[row].Provider) &&
        (stored.Slot || !providers[row].OnToken))
      return row;
  }
  return -1;
}

static bool OnVirtualCard(const StoredCertificate& stored) {
  return stored.Signing.Provider().contains("VIRTUAL CARD", Qt::CaseInsensitive);
}

static bool Suitable(const StoredCertificate& stored) {
  return OnVirtualCard(stored) || MatchSigningProvider(stored) >= 0;
}

int CountSuitableCertificates() { return int(std::ranges::count_if(StoredCertificates(), Suitable)); }

static std::optional<StoredCertificate> FindSigningCertificate() {
  const std::vector<StoredCertificate> all = StoredCertificates();
  if (all.empty()) return {};
  // A virtual card is suitable too, yet its presence forces the question, even if it is the only
  // certificate.
  if (std::ranges::count_if(all, Suitable) == 1 && std::ranges::none_of(all, OnVirtualCard))
    return *std::ranges::find_if(all, Suitable);
  ListChoice choice{ .Title = "Vyberte certifikát pro podpis" };
  // The list offers the unsuitable ones as well. Items keep the order of the vector, so the chosen
  // index can be used on it directly.
  for (const StoredCertificate& stored : all) {
    choice.Items << stored.Signing.Owner() + " (" + stored.Signing.Issuer() + "), platný do " +
                        stored.Signing.ValidTo().toString("dd.MM.yyyy");
  }
  const int index = ChooseFromList(choice).Index;
  if (index < 0) return {};
  return all[size_t(index)];
}

bool ChooseSigningCertificate() {
  if (!CachedCertificate) CachedCertificate = FindSigningCertificate();
  SigningProviderIndex = CachedCertificate ? MatchSigningProvider(*CachedCertificate) : -1;
  if (!CachedCertificate) return false;
  // An unsuitable certificate that the user picked is still used, but without a name for the
  // stamp.
  SignerName = Suitable(*CachedCertificate) ? CachedCertificate->Signing.Owner() : QString();
  return true;
}
