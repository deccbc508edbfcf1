#include "../../Shared/tests/check.h"
#include "../claim.h"

static void knowsWhoHoldsTheComponent() {
  CHECK(claimText("abc") == R"({"version":1,"nonce":"abc"})");
  CHECK(claimsFor(claimText("abc"), "abc"));
  for (const char* text : {R"({"version":1,"nonce":"abd"})", R"({"version":1,"nonce":"abc","more":1})", "", "{}"}) {
    CHECK(!claimsFor(text, "abc"));
  }
}

int main() {
  knowsWhoHoldsTheComponent();
  return reportChecks();
}
