#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace rail {

// A lent place in an `XmlDocument`, or none: then it has no name, no text and no children.
class XmlElement {
public:
    XmlElement() = default;
    explicit operator bool() const { return _node != nullptr; }
    friend bool operator==(XmlElement a, XmlElement b) { return a._node == b._node; }

    std::string_view Name() const;
    std::string InnerText() const;  // of everything below, one behind the other
    // The same without a copy when it lies in one piece, as most texts do; else in `room`.
    std::string_view InnerText(std::string& room) const;
    std::string_view Attribute(std::string_view name) const;  // empty when missing

    bool HasContent() const;        // an element or a text
    XmlElement FirstChild() const;  // elements only
    XmlElement Next() const;
    XmlElement Child(std::string_view name) const;  // the first of that name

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
    XmlDocument();  // empty
    // Throws FormatException with the place of the fault; `name` tells which text it was.
    XmlDocument(std::string_view text, std::string_view name);
    XmlDocument(XmlDocument&&) noexcept;
    XmlDocument& operator=(XmlDocument&&) noexcept;
    ~XmlDocument();

    XmlElement Root() const;  // the one element at the top
    XmlElement AppendRoot(std::string_view name);
    std::string Text() const;

private:
    struct Content;
    std::unique_ptr<Content> _content;
};

}  // namespace rail
