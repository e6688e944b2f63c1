#pragma once

#include "Libraries/HttpClient/Forward.h"
#include "Runtime/Object.h"
#include "Runtime/Text.h"

namespace Orvane {

// How the server means an answer to be kept: "attachment; filename=..."
class TContentDisposition : public TObject {
public:
  explicit TContentDisposition(TextView headerValue);
  const Text& GetDispositionType() const { return FDisposition; }
  // A bare name: what the server says of folders is no business of its.
  const Text& GetFileName() const { return FFileName; }

private:
  Text FDisposition, FFileName;
};

}  // namespace Orvane
