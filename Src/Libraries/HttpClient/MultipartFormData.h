#pragma once

#include "Libraries/HttpClient/Forward.h"
#include "Runtime/Streams.h"

namespace Orvane {

// Builds the body of a form with fields and files. It collects parts until the body is taken.
class TMultipartFormData : public TObject {
public:
  TMultipartFormData();
  Text GetContentType() const { return u"multipart/form-data; boundary=" + FBoundary; }
  const Text& GetBoundary() const { return FBoundary; }

  void AddField(TextView name, TextView value);
  // An empty content type is found by the file's name.
  void AddFile(TextView fieldName, const Text& filePath, TextView contentType = {});
  void AddStream(TextView fieldName, TStream& stream, TextView contentType = {}, TextView fileName = {});
  Ref<TStream> GetStream();  // closes the form

private:
  void BeginPart(TextView parameters);
  void WriteLine(TextView line);

  Text FBoundary;
  Ref<TMemoryStream> FDataStream = Make<TMemoryStream>();  // null once the body is taken
};

class TMultipartFormDataFactory {
public:
  static Ref<TMultipartFormData> Create() { return Make<TMultipartFormData>(); }
};

}  // namespace Orvane
