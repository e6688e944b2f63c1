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
  // The name without folders, whatever the server says: where the file goes is not for the server to decide.
  const Text& GetFileName() const { return FFileName; }

private:
  Text FDisposition, FFileName;
};

}  // namespace Orvane
