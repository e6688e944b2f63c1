/*
 * Checks how HTTP requests, multipart forms and responses are built and read; none of the tests
 * sends a request. Requests come from a client and are asked for their headers, parameters and
 * body, while responses are fed header text and bytes by hand and then told to save themselves.
 * The media types come from a registry text that is imported during static initialization.
 */
#include "Libraries/HttpClient/ContentDisposition.h"
#include "Libraries/HttpClient/HttpClient.h"
#include "Libraries/HttpClient/MediaTypes.h"
#include "Libraries/HttpClient/MultipartFormData.h"
#include "Runtime/Registry.h"
#include "Support.h"

#include <gmock/gmock.h>

using namespace Orvane;
using namespace std::string_literals;

namespace {

// The media types are planted before any test, since the process reads them once.
const bool HasPlantedMediaTypes = [] {
  // The first entry leads from an extension to a type, the second from a type to an extension. The
  // lookups of a.JSON and a.jpg below need one each, the first of them in another case.
  ImportRegistry(u"[HKEY_CLASSES_ROOT\\.Json]\n\"Content Type\"=\"application/json\"\n"
                 u"[HKEY_CLASSES_ROOT\\MIME\\Database\\Content Type\\image/jpeg]\n\"Extension\"=\".jpg\"\n");
  return true;
}();

}  // namespace

TEST(Request, CollectsByName) {
  const auto client = THttpClientFactory::CreateClient(u"http://h/ignored/");
  EXPECT_EQ(client->GetConnectionTimeout(), 60000);
  // The query is split off and decoded: %2B becomes a plus, the bare + a space, and y is dropped
  // because its value is empty.
  auto request = client->CreateRequest(u"/a?x=1&y=&z=a%2Bb+c")->WithHeader(u"A", u"1")->WithHeader(u"B", u"2");
  // Names match in any case, so a=3 replaces A=1 along with its spelling, and an empty value
  // removes B.
  request->WithHeader(u"a", u"3")->WithHeader(u"b", u"");
  EXPECT_EQ(request->GetHeaders()->GetText(), u"a=3\r\n");
  EXPECT_EQ(request->GetParameters()->GetText(), u"x=1\r\nz=a+b c\r\n");
  EXPECT_EQ(request->GetResource(), u"/a");
  request->SetResource(request->GetResource());
  EXPECT_EQ(request->GetResource(), u"/a");
  EXPECT_FALSE(request->GetBody());

  // The parameters turn into the body only now, encoded anew.
  request->SetHttpMethod(THttpMethod::POST);
  const auto body = request->GetBody();
  EXPECT_EQ(body->ReadToEnd(), "x=1&z=a%2Bb+c");
  EXPECT_EQ(request->GetBody(), body);
  // The body was read to its end above, yet must stand at its start again.
  EXPECT_EQ(body->GetPosition(), 0);
}

TEST(MultipartFormData, IsLaidOutAsFormsAre) {
  const TemporaryFolder folder;
  const auto form = TMultipartFormDataFactory::Create();
  // A quote or line break in the name would end the quoted string or the header line, so it is
  // escaped; in the value it stays.
  form->AddField(u"a\"\r\nb", u"1\r\n2");
  form->AddFile(u"f", folder.File(u"A.TXT", "text"));
  // Without the s suffix the literal would end at its leading NUL.
  TMemoryStream bytes("\0\xFF"s);
  form->AddStream(u"s", bytes);
  // The refused file leaves no part behind, as the layout below shows.
  EXPECT_EQ(ErrorOf([&] { form->AddFile(u"f", u"/nowhere"); }), u"File not found: /nowhere");

  const Bytes boundary = "--" + ToUtf8(form->GetBoundary());
  EXPECT_EQ(boundary.size(), 56u);
  EXPECT_EQ(form->GetStream()->ReadToEnd(),
            boundary + "\r\nContent-Disposition: form-data; name=\"a%22%0D%0Ab\"\r\n\r\n1\r\n2\r\n" + boundary +
                "\r\nContent-Disposition: form-data; name=\"f\"; filename=\"A.TXT\"\r\n"
                "Content-Type: text/plain\r\n\r\ntext\r\n" +
                boundary + "\r\nContent-Disposition: form-data; name=\"s\"\r\n" +
                "Content-Type: application/octet-stream\r\n\r\n\0\xFF\r\n"s + boundary + "--\r\n");
}

TEST(MediaTypes, ComeFromTheStoreFirst) {
  ASSERT_TRUE(HasPlantedMediaTypes);
  // The first two have planted entries, .zip and .a get a type without one, and the rest fall back
  // to application/octet-stream.
  const std::pair<const char16_t*, const char16_t*> cases[] = {
      {u"a.JSON", u"application/json"}, {u"a.jpg", u"image/jpeg"}, {u"a.zip", u"multipart/x-zip"},
      {u"a.a", u"audio/x-au"}, {u"a.docx", u"application/octet-stream"}, {u"a", u"application/octet-stream"}};
  for (auto [name, type] : cases) EXPECT_EQ(MediaTypeOf(name), type);
}

TEST(Response, ReadsItsHeaders) {
  const auto response = Make<THttpResponse>(200);
  // Repeated names stay separate here, unlike in a request.
  response->SetHeaders(
      u"HTTP/1.1 200 OK\r\nContent-Type: text/plain\r\nX-A : 1\r\nX-a:2\r\nGet-Well: soon\r\n\r\n");
  EXPECT_EQ(response->GetHeaders()->GetText(), u"Content-Type=text/plain\r\nX-A=1\r\nX-a=2\r\nGet-Well=soon\r\n");
  EXPECT_EQ(response->GetContentType(), u"text/plain");
  EXPECT_EQ(response->GetErrorMessage(), u"");
}

TEST(Response, SavesWhereItIsTold) {
  const TemporaryFolder folder;
  const auto response = Make<THttpResponse>(200);
  response->WriteBuffer("body");
  response->FinalizeContent();
  EXPECT_EQ(response->GetResponse(), u"body");
  EXPECT_EQ(ErrorOf([&] { response->SaveTo(folder.Path()); }),
            u"Filename parameter is empty and content-disposition header did not provide a filename");
  response->SaveTo(folder.File(u"new"), u"mine");
  EXPECT_EQ(FileSystem::ReadFile(folder.File(u"new/mine")), "body");
  // Only the last part of the name counts, so the file stays inside the folder.
  response->SetHeaders(u"Content-Disposition: attachment; filename=\"../../its.txt\"");
  response->SaveTo(folder.Path());
  EXPECT_EQ(FileSystem::ReadFile(folder.File(u"its.txt")), "body");
  EXPECT_EQ(response->GetResponse(), u"");  // a file isn't text

  const auto kept = Make<THttpResponse>(200, u"", u"", folder.File(u"kept"));
  kept->WriteBuffer("kept");
  kept->FinalizeContent();
  kept->SaveTo(folder.Path(), u"copy");
  EXPECT_EQ(FileSystem::ReadFile(folder.File(u"copy")), "kept");
}

TEST(ContentDisposition, NamesNoFolder) {
  // A semicolon within quotes belongs to the name, and the first of two filenames wins.
  const struct {
    const char16_t *Value, *Type, *Name;
  } cases[] = {
      {u"attachment; filename=\"a; b.txt\"", u"attachment", u"a; b.txt"},
      {u" inline ;size=1; FileName = a.txt ; filename=b", u"inline", u"a.txt"},
      {u"attachment; filename=C:\\x\\a.txt", u"attachment", u"a.txt"},
      {u"attachment; filename=\"../..\"", u"attachment", u""},
      {u"inline", u"inline", u""},
  };
  for (auto& c : cases) {
    const TContentDisposition disposition(c.Value);
    EXPECT_EQ(disposition.GetDispositionType(), c.Type);
    EXPECT_EQ(disposition.GetFileName(), c.Name);
  }
}
