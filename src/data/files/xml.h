#pragma once

#include <cstddef>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace rail {

// A non-owning handle to an element of an `XmlDocument`. A null handle has no name, text or children.
class XmlElement {
public:
    XmlElement() = default;
    explicit operator bool() const { return _node != nullptr; }
    friend bool operator==(XmlElement a, XmlElement b) { return a._node == b._node; }

    std::string_view Name() const;
    std::string InnerText() const;  // the concatenated text of all descendants
    // Avoids the copy if the text is contiguous, as it usually is. Otherwise builds it in `buffer`.
    std::string_view InnerText(std::string& buffer) const;
    std::string_view Attribute(std::string_view name) const;                        // empty when missing
    std::vector<std::pair<std::string_view, std::string_view>> Attributes() const;  // names and values

    std::size_t Offset() const;     // the position of its name in the document's text
    bool HasContent() const;        // true if it has a child element or text
    XmlElement FirstChild() const;  // elements only
    XmlElement Next() const;
    XmlElement Child(std::string_view name) const;  // the first with that name

    XmlElement Append(std::string_view name, std::string_view text = {});
    void SetText(std::string_view text);
    void SetAttribute(std::string_view name, std::string_view value);

private:
    friend class XmlDocument;
    explicit XmlElement(void* node) : _node(node) {}

    void* _node = nullptr;
};

class XmlDocument {
public:
    XmlDocument();
    // Throws FormatException with the error's position. `name` identifies the document in the message.
    XmlDocument(std::string_view text, std::string_view name);
    XmlDocument(XmlDocument&&) noexcept;
    XmlDocument& operator=(XmlDocument&&) noexcept;
    ~XmlDocument();

    XmlElement Root() const;
    XmlElement AppendRoot(std::string_view name);
    std::string Text() const;

private:
    struct Content;
    std::unique_ptr<Content> _content;
};

// A document that people write, with its text, so that messages can name its lines.
struct XmlSource {
    XmlSource() = default;
    // Also throws for what the parser would misread without a word: texts in another encoding, and comments without a
    // proper end, which hide all elements up to the next comment's.
    XmlSource(std::string text, std::string file);

    int Line(std::size_t offset) const;
    std::string Place(XmlElement element) const;  // its file, line and name

    std::string file, text;
    XmlDocument content;
};

}  // namespace rail
