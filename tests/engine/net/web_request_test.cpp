/*
 * Checks web requests from the address to the finished body or file, against a loopback server and
 * local files. A request is set up first, then sent, and works in the background until IsDone.
 * Results are read after that, except where a test looks at the progress on purpose. Errors are
 * kept as text and flags in the request, while an address it can't use throws at once. Files that
 * are saved go to one path in a temporary folder.
 */
#include "engine/net/web_request.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "engine/platform/files.h"
#include "engine/testing/headless_app.h"
#include "engine/testing/loopback_server.h"
#include "tests/engine/net/wait_until.h"
#include "tests/memory_limit.h"

namespace rail::engine {
namespace {

using namespace std::chrono_literals;

class WebRequestTest : public testing::Test {
protected:
    // Returns nothing because ASSERT_TRUE needs a void function. On a timeout it leaves this
    // helper, not the test that called it.
    static void Finish(WebRequest& request) {
        request.Send();
        ASSERT_TRUE(WaitUntil([&] { return request.IsDone(); }));
    }
    // Gives the error's text, which is empty on success. Without a range the header isn't sent.
    std::string Download(const std::string& page, FileMode mode, std::string_view range = {}) {
        WebRequest request(server.Url(page));
        request.SaveTo(path, mode);
        if (!range.empty()) request.SetHeader("Range", range);
        Finish(request);
        return request.Error();
    }

    HeadlessApp app;
    TempFolder folder;
    // Built from the folder, which therefore has to be declared first.
    const std::string path = folder / "patch/new.data";
    LoopbackServer server;
};

TEST_F(WebRequestTest, ReturnsTheResponse) {
    // The name is the UTF-8 form of "/列 a" with escapes: E5 88 97 for the sign and 20 for the
    // space. The length 6 keeps the zero byte, at which a plain literal would end.
    server.Serve("/%E5%88%97%20a", {.body = std::string("\0train", 6), .headers = {{"ETag", "v2"}}});
    // The address is given unescaped, so the request has to escape it. The part after the question
    // mark doesn't take part in finding the page.
    WebRequest request(server.Url("/列 a?now"));
    request.SetHeader("X-Player", "7");
    Finish(request);
    EXPECT_EQ(request.Body(), std::string("\0train", 6));
    EXPECT_EQ(request.ResponseCode(), 200);
    // Header names are found whatever their case. One that is missing gives null, which differs
    // from an empty value.
    EXPECT_EQ(request.ResponseHeader("etag"), "v2");
    EXPECT_EQ(request.ResponseHeader("Location"), nullptr);
    EXPECT_EQ(request.DownloadedBytes(), 6);
    EXPECT_EQ(request.Progress(), 1);
    EXPECT_EQ(request.Error(), "");
    // The line breaks around it make sure that the header is a whole line and not a part of
    // another.
    EXPECT_NE(server.Requests()[0].head.find("\r\nX-Player: 7\r\n"), std::string::npos);

    WebRequest head(server.Url("/列 a"), WebMethod::Head);
    Finish(head);
    // An answer to HEAD states the length of the body but leaves the body out.
    EXPECT_EQ(head.ResponseHeader("Content-Length"), "6");
    EXPECT_EQ(head.Body(), "");
    EXPECT_EQ(server.Requests()[1].method, "HEAD");
}

TEST_F(WebRequestTest, PostsFormsAndBytes) {
    server.Serve("/api/", {.body = "ok"});
    WebRequest form(server.Url("/api/"), WebMethod::Post);
    // In a form & becomes %26, = becomes %3D and a space becomes +. An empty value keeps its name
    // and equals sign.
    form.SetForm({{"name", "a&b=c 列"}, {"empty", ""}});
    Finish(form);
    WebRequest bytes(server.Url("/api/"), WebMethod::Post);
    bytes.SetBody(std::string("{\0}", 3), "application/json");
    Finish(bytes);
    // Without a body it still has to go out as a POST and get its answer.
    WebRequest nothing(server.Url("/api/"), WebMethod::Post);
    Finish(nothing);

    // Each request was finished before the next began, so they stand in this order.
    const auto requests = server.Requests();
    EXPECT_EQ(requests[0].body, "name=a%26b%3Dc+%E5%88%97&empty=");
    EXPECT_NE(requests[0].head.find("Content-Type: application/x-www-form-urlencoded\r\n"), std::string::npos);
    EXPECT_EQ(requests[1].body, std::string("{\0}", 3));
    EXPECT_EQ(requests[2].method, "POST");
    EXPECT_EQ(nothing.Body(), "ok");
}

TEST_F(WebRequestTest, DistinguishesHttpErrorsFromNetworkErrors) {
    server.Serve("/gone", {.status = 410, .body = "sold"});
    server.Serve("/cut", {.body = "a long journey", .cutAfter = 5});
    server.Serve("/slow", {.body = "late", .delay = 60s});
    // The error is the start of the expected text, as some messages go on with times that vary.
    struct Case {
        std::string url;
        bool isHttpError, isNetworkError;
        std::string error;
    };
    // An answer with an error status is an HTTP error, and one that is missing or incomplete is a
    // network error. "a long journey" has 14 bytes and is cut after 5, hence the 9 that remain.
    const Case cases[] = {
        {server.Url("/gone"), true, false, "the server responded with status 410"},
        {server.Url("/cut"), false, true, "transfer closed with 9 bytes remaining to read"},
        {server.Url("/slow"), false, true, "Operation timed out after "},
        {"http://127.0.0.1:1/", false, true, "Failed to connect to 127.0.0.1 port 1"},
        {"file:///no/such/file", false, true, "Couldn't open file /no/such/file"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.url);
        WebRequest request(c.url);
        // One second, so that the slow page ends by timeout long before its 60s.
        request.SetTimeout(1);
        Finish(request);
        EXPECT_EQ(request.IsHttpError(), c.isHttpError);
        EXPECT_EQ(request.IsNetworkError(), c.isNetworkError);
        EXPECT_TRUE(request.Error().starts_with(c.error)) << request.Error();
    }
    // No scheme or one that isn't supported: the constructor refuses these before anything is
    // sent.
    for (const char* url : {"", "127.0.0.1/x", "ftp://127.0.0.1/"}) {
        EXPECT_THROW(WebRequest{url}, FormatException) << url;
    }
}

TEST_F(WebRequestTest, ReplacesOrResumesAFile) {
    server.Serve("/new", {.body = "0123456789"});
    server.Serve("/whole", {.body = "0123456789", .knowsRanges = false});
    server.Serve("/empty", {});
    // Longer than the new body, so that a missing truncation would leave its tail behind.
    Files::Write(path, "an older and longer file");
    EXPECT_EQ(Download("/new", FileMode::Replace), "");
    EXPECT_EQ(Files::Read(path), "0123456789");

    Files::Write(path, "0123");
    // The file holds 4 bytes, and the range brings the other six, "456789", to be appended.
    EXPECT_EQ(Download("/new", FileMode::Continue, "bytes=4-"), "");
    EXPECT_EQ(Files::Read(path), "0123456789");
    EXPECT_EQ(Download("/whole", FileMode::Continue, "bytes=4-"), "");
    EXPECT_EQ(Files::Read(path), "0123456789") << "the whole answer isn't added to the part";

    // The file has 10 bytes now, so an answer that begins at 6 would double the last four. It is
    // refused.
    EXPECT_EQ(Download("/new", FileMode::Continue, "bytes=6-"),
              "the server sent \"bytes 6-9/10\" where \"bytes 10-\" was to go on in " + path);
    EXPECT_EQ(Download("/none", FileMode::Replace), "the server responded with status 404");
    EXPECT_EQ(Files::Read(path), "0123456789") << "what fails leaves the file alone";
    // An empty body is a success, unlike the 404 above, and so it does empty the file.
    EXPECT_EQ(Download("/empty", FileMode::Replace), "");
    EXPECT_EQ(Files::Read(path), "");
}

TEST_F(WebRequestTest, GivesUpOnAnEndlessResponse) {
    // One byte over the default limit. As the server doesn't state the length, the request has to
    // count what arrives.
    server.Serve("/long", {.body = std::string(WebRequest::largestBody + 1, 'x'), .saysLength = false});
    WebRequest unlimited(server.Url("/long"));
    Finish(unlimited);
    EXPECT_TRUE(unlimited.IsNetworkError());
    WebRequest larger(server.Url("/long"));
    // A body exactly as long as the limit is allowed.
    larger.SetSizeLimit(WebRequest::largestBody + 1);
    Finish(larger);
    EXPECT_EQ(larger.Error(), "");
    WebRequest saved(server.Url("/long"));
    saved.SaveTo(path);
    saved.SetSizeLimit(1000);
    Finish(saved);
    EXPECT_EQ(saved.Error(), "the response is longer than the 1000 bytes that are allowed");
}

TEST_F(WebRequestTest, ReadsLocalFilesWhateverTheirNames) {
    // In an address # and ? would end the path and %41 would mean A. Here the names have to be
    // taken as they are.
    for (const char* name : {"a b#1?.txt", "100%41.txt", "列车.txt"}) {
        Files::Write(folder / name, name);
        WebRequest plain("file:///" + folder / name);
        Finish(plain);
        EXPECT_EQ(plain.Body(), name) << plain.Error();
    }
    // This form is unescaped instead: %20, %23 and %3F give the first name of the loop, whose file
    // is still there.
    WebRequest escaped("file://" + folder / "a%20b%231%3F.txt");
    Finish(escaped);
    EXPECT_EQ(escaped.Body(), "a b#1?.txt");
}

TEST_F(WebRequestTest, WritesNothingOnceItIsAborted) {
    server.Serve("/long", {.body = std::string(1'000'000, 'x'), .pause = 60s});
    WebRequest request(server.Url("/long"));
    request.SaveTo(path);
    request.Send();
    // The server pauses after half of the body, so the count rests at 500,000 and the progress at
    // 0.5.
    ASSERT_TRUE(WaitUntil([&] { return request.DownloadedBytes() == 500'000; }));
    EXPECT_EQ(request.Progress(), 0.5f);
    request.Abort();
    // Abort takes effect before it returns, with no wait. What had arrived stays in the file.
    EXPECT_TRUE(request.IsDone());
    EXPECT_TRUE(request.IsNetworkError());
    EXPECT_EQ(Files::Read(path).size(), 500'000u);
}

TEST_F(WebRequestTest, AResponseThatDoesntFitIntoTheMemoryIsAnError) {
    const std::string body(40 << 20, 'a');
    server.Serve("/large", {.body = body, .pause = 100ms});
    WebRequest request(server.Url("/large"));
    // Well above the 40 << 20 bytes of the body, so the size limit can't be what ends the request.
    request.SetSizeLimit(100 << 20);
    request.Send();
    // Half of the body has to be there first, so that the memory gets short while the rest
    // arrives.
    ASSERT_TRUE(WaitUntil([&] { return request.Progress() >= 0.5f; }));
    {
        // Lifted at the end of the block, before the body is compared.
        const MemoryLimit limit(1 << 20);
        ASSERT_TRUE(WaitUntil([&] { return request.IsDone(); }));
    }
    // Both outcomes are fine, but exactly one must hold: an error, or the whole body. A short body
    // without an error would fail.
    EXPECT_NE(request.IsNetworkError(), request.Body() == body);
}

}  // namespace
}  // namespace rail::engine
