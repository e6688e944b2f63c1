/*
 * Adjusts OpenSSL's certificate checks for a single curl transfer. ApplyCertificateRules registers
 * a callback that curl runs when the SSL_CTX has been set up, before the handshake. That callback
 * installs the judge that may forgive certain errors and, if revocation is checked, the function
 * that fetches revocation lists during verification.
 */
#include "Libraries/HttpClient/CertificateRules.h"

#include <algorithm>
#include <memory>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>

namespace Orvane {
namespace {

constexpr int SecondsForRevocationList = 15;

// These errors mean that the chain leads to no known root. Others, such as an expired certificate,
// aren't in the list and still fail.
bool IsUnknownAuthority(int error) {
  constexpr int errors[] = {
      X509_V_ERR_UNABLE_TO_GET_ISSUER_CERT,       X509_V_ERR_UNABLE_TO_GET_ISSUER_CERT_LOCALLY,
      X509_V_ERR_UNABLE_TO_VERIFY_LEAF_SIGNATURE, X509_V_ERR_DEPTH_ZERO_SELF_SIGNED_CERT,
      X509_V_ERR_SELF_SIGNED_CERT_IN_CHAIN,       X509_V_ERR_CERT_UNTRUSTED};
  return std::ranges::find(errors, error) != std::end(errors);
}

// A root certificate needs no revocation list: only those who trust it can revoke it.
bool IsRootWithoutList(X509_STORE_CTX* check) {
  // The case arises because X509_V_FLAG_CRL_CHECK_ALL asks for a list for the whole chain, the
  // root included.
  X509* certificate = X509_STORE_CTX_get_current_cert(check);
  return X509_STORE_CTX_get_error(check) == X509_V_ERR_UNABLE_TO_GET_CRL && certificate &&
         X509_self_signed(certificate, 0) == 1;
}

// The verify callback is a plain function pointer without an argument for user data, so the rule
// is built in as a template parameter.
template <bool AllowsUnknownAuthority>
int JudgeCertificate(int isGood, X509_STORE_CTX* check) {
  if (isGood) return 1;
  const bool isAllowed = AllowsUnknownAuthority && IsUnknownAuthority(X509_STORE_CTX_get_error(check));
  if (!isAllowed && !IsRootWithoutList(check)) return 0;
  // Without this, SSL_get_verify_result would still report the forgiven error after the handshake.
  X509_STORE_CTX_set_error(check, X509_V_OK);
  return 1;
}

X509_CRL* FetchRevocationList(const DIST_POINT* point) {
  if (!point->distpoint || point->distpoint->type != 0) return nullptr;  // not a full name
  const GENERAL_NAMES* names = point->distpoint->name.fullname;
  for (int i = 0; i < sk_GENERAL_NAME_num(names); i++) {
    int type;
    const void* value = GENERAL_NAME_get0_value(sk_GENERAL_NAME_value(names, i), &type);
    if (type != GEN_URI) continue;
    const auto* address =
        reinterpret_cast<const char*>(ASN1_STRING_get0_data(static_cast<const ASN1_STRING*>(value)));
    if (!BytesView(address).starts_with("http://")) continue;  // the lists are signed themselves
    // The limit holds for one address, not for all together: three that don't answer can hold up
    // the handshake for 45 seconds.
    if (X509_CRL* list = X509_CRL_load_http(address, nullptr, nullptr, SecondsForRevocationList)) return list;
  }
  return nullptr;
}

// The lists that the certificate itself names.
STACK_OF(X509_CRL)* FetchRevocationLists(const X509_STORE_CTX* check, const X509_NAME*) {
  const X509* certificate = X509_STORE_CTX_get_current_cert(check);
  // The decoded extension belongs to us and has to be freed. It is null when the certificate has
  // none; the count is then -1, and the loop below doesn't run.
  const std::unique_ptr<CRL_DIST_POINTS, decltype(&CRL_DIST_POINTS_free)> points(
      static_cast<CRL_DIST_POINTS*>(X509_get_ext_d2i(certificate, NID_crl_distribution_points, nullptr, nullptr)),
      CRL_DIST_POINTS_free);
  STACK_OF(X509_CRL)* lists = sk_X509_CRL_new_null();
  for (int i = 0; i < sk_DIST_POINT_num(points.get()); i++)
    if (X509_CRL* list = FetchRevocationList(sk_DIST_POINT_value(points.get(), i))) sk_X509_CRL_push(lists, list);
  // OpenSSL frees the stack and the lists in it. If the stack is empty, the check ends in
  // X509_V_ERR_UNABLE_TO_GET_CRL, which JudgeCertificate refuses for anything but a root.
  return lists;
}

CURLcode OnTlsContext(CURL*, void* context, void* data) {
  const auto& rules = *static_cast<const TTlsRules*>(data);
  auto* tls = static_cast<SSL_CTX*>(context);
  SSL_CTX_set_verify(tls, SSL_VERIFY_PEER,
                     rules.AllowsUnknownAuthority ? JudgeCertificate<true> : JudgeCertificate<false>);
  if (rules.ChecksRevocation) {
    X509_STORE* store = SSL_CTX_get_cert_store(tls);
    X509_STORE_set_flags(store, X509_V_FLAG_CRL_CHECK | X509_V_FLAG_CRL_CHECK_ALL);
    X509_STORE_set_lookup_crls(store, FetchRevocationLists);
  }
  return CURLE_OK;
}

}  // namespace

void ApplyCertificateRules(CURL* transfer, const TTlsRules& rules) {
  if (!rules.AllowsUnknownAuthority && !rules.ChecksRevocation) return;
  curl_easy_setopt(transfer, CURLOPT_SSL_CTX_FUNCTION, OnTlsContext);
  // curl keeps only the address, so the rules have to live until the transfer is over.
  curl_easy_setopt(transfer, CURLOPT_SSL_CTX_DATA, &rules);
  // What follows is reached only when unknown authorities are allowed and revocation isn't
  // checked.
  if (rules.ChecksRevocation) return;
  // Reading the known authorities takes longer than all the rest, and isn't needed: any certificate will do
  // here.
  curl_easy_setopt(transfer, CURLOPT_CAINFO, nullptr);
  curl_easy_setopt(transfer, CURLOPT_CAPATH, nullptr);
}

}  // namespace Orvane
