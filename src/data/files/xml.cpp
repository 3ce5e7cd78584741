/*
 * Reads, edits and writes XML through pugixml, which stays out of the header: an element holds an
 * untyped node pointer that Node() turns back into a pugi handle. Pugi handles accept null and
 * then give empty results, so Child can be followed by Attribute without a check in between.
 * XmlDocument owns the tree, and elements must not outlive it. XmlSource also keeps the text, from
 * which it works out line numbers for messages, and rejects some input that pugi accepts.
 */
#include "data/files/xml.h"

#include <algorithm>
#include <pugixml.hpp>
#include <sstream>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/utf16.h"

namespace rail {

namespace {

pugi::xml_node Node(void* node) { return pugi::xml_node(static_cast<pugi::xml_node_struct*>(node)); }

bool IsText(pugi::xml_node node) { return node.type() == pugi::node_pcdata || node.type() == pugi::node_cdata; }

// The given node itself counts, so Next() has to start from the sibling. Gives a null handle if no
// element follows.
pugi::xml_node FirstElementFrom(pugi::xml_node node) {
    while (node && node.type() != pugi::node_element) node = node.next_sibling();
    return node;
}

// Iterative, because deeply nested input would overflow the stack.
void AppendTexts(pugi::xml_node top, std::string& text) {
    // Visits the nodes in document order, so "<a>x<b>y</b>z</a>" gives "xyz".
    pugi::xml_node node = top.first_child();
    while (node) {
        if (IsText(node)) text += node.value();
        if (node.first_child()) {
            node = node.first_child();
            continue;
        }
        while (node != top && !node.next_sibling()) node = node.parent();
        // Must come before the step to the next sibling, which would otherwise leave the subtree
        // and collect the text after `top`.
        if (node == top) return;
        node = node.next_sibling();
    }
}

}  // namespace

std::string_view XmlElement::Name() const { return Node(_node).name(); }

std::string XmlElement::InnerText() const {
    std::string buffer;
    return std::string(InnerText(buffer));
}

// The view points either into the document or into `buffer`, so both must stay alive and unchanged
// while it is used. The buffer keeps its old content when it isn't needed.
std::string_view XmlElement::InnerText(std::string& buffer) const {
    const pugi::xml_node first = Node(_node).first_child();
    if (!first) return {};
    if (IsText(first) && !first.next_sibling()) return first.value();
    buffer.clear();
    AppendTexts(Node(_node), buffer);
    return buffer;
}

std::vector<std::pair<std::string_view, std::string_view>> XmlElement::Attributes() const {
    std::vector<std::pair<std::string_view, std::string_view>> all;
    for (const pugi::xml_attribute attribute : Node(_node).attributes())
        all.emplace_back(attribute.name(), attribute.value());
    return all;
}

// Compares by hand because pugi's lookup expects a null-terminated name, which a view doesn't
// guarantee. An attribute with an empty value looks the same as a missing one.
std::string_view XmlElement::Attribute(std::string_view name) const {
    for (const pugi::xml_attribute attribute : Node(_node).attributes()) {
        if (name == attribute.name()) return attribute.value();
    }
    return {};
}

std::size_t XmlElement::Offset() const { return static_cast<std::size_t>(Node(_node).offset_debug()); }

bool XmlElement::HasContent() const {
    return std::ranges::any_of(Node(_node).children(), [](pugi::xml_node child) {
        return IsText(child) || child.type() == pugi::node_element;
    });
}

XmlElement XmlElement::FirstChild() const {
    return XmlElement(FirstElementFrom(Node(_node).first_child()).internal_object());
}

XmlElement XmlElement::Next() const {
    return XmlElement(FirstElementFrom(Node(_node).next_sibling()).internal_object());
}

XmlElement XmlElement::Child(std::string_view name) const {
    XmlElement child = FirstChild();
    while (child && child.Name() != name) child = child.Next();
    return child;
}

// Returns the new element, not the parent, so that calls can build nested levels. Empty text adds
// no text node.
XmlElement XmlElement::Append(std::string_view name, std::string_view text) {
    pugi::xml_node added = Node(_node).append_child(std::string(name).c_str());
    if (!text.empty()) added.append_child(pugi::node_pcdata).set_value(std::string(text).c_str());
    return XmlElement(added.internal_object());
}

// Replaces the first text child or adds one, so child elements stay.
void XmlElement::SetText(std::string_view text) { Node(_node).text().set(std::string(text).c_str()); }

void XmlElement::SetAttribute(std::string_view name, std::string_view value) {
    const std::string key(name);
    pugi::xml_attribute attribute = Node(_node).attribute(key.c_str());
    if (!attribute) attribute = Node(_node).append_attribute(key.c_str());
    attribute.set_value(std::string(value).c_str());
}

// Lives on the heap, so elements stay valid when their XmlDocument is moved.
struct XmlDocument::Content {
    pugi::xml_document document;
};

XmlDocument::XmlDocument() : _content(std::make_unique<Content>()) {}

XmlDocument::XmlDocument(std::string_view text, std::string_view name) : XmlDocument() {
    const pugi::xml_parse_result result = _content->document.load_buffer(text.data(), text.size(), pugi::parse_default);
    if (result) return;
    const std::string_view before = text.substr(0, static_cast<std::size_t>(result.offset));
    const auto line = 1 + std::ranges::count(before, '\n');
    throw FormatException(std::string(name) + ", line " + std::to_string(line) + ": " + result.description());
}

// Defaulted here because the unique_ptr can delete Content only where that type is complete.
XmlDocument::XmlDocument(XmlDocument&&) noexcept = default;
XmlDocument& XmlDocument::operator=(XmlDocument&&) noexcept = default;
XmlDocument::~XmlDocument() = default;

XmlElement XmlDocument::Root() const { return XmlElement(_content->document.document_element().internal_object()); }

XmlElement XmlDocument::AppendRoot(std::string_view name) {
    return XmlElement(_content->document.append_child(std::string(name).c_str()).internal_object());
}

std::string XmlDocument::Text() const {
    std::ostringstream text;
    _content->document.save(text, "    ", pugi::format_default, pugi::encoding_utf8);
    return std::move(text).str();
}

// `content` is parsed from the members `text` and `file`, so both must stay declared before it.
XmlSource::XmlSource(std::string givenText, std::string givenFile)
    : file(std::move(givenFile)), text(std::move(givenText)), content(text, file) {
    // Checks the saved tree instead of the raw text, so bytes in comments, which the default parse
    // drops, don't count.
    if (!utf16::IsUtf8(content.Text())) throw FormatException(file + " has another encoding, expected UTF-8");
    pugi::xml_document withComments;
    // The first parse dropped the comments, so a second one keeps them. In "<!-- a <b/> <!-- c
    // -->" the single comment contains another "<!--", which shows that <b/> was swallowed.
    withComments.load_buffer(text.data(), text.size(), pugi::parse_comments);
    const pugi::xml_node open = withComments.select_node("//comment()[contains(., '<!--')]").node();
    if (!open) return;
    throw FormatException(Format("{0}:{1}: this comment goes on into the next one, expected its end \"-->\"", file,
                                 Line(static_cast<std::size_t>(open.offset_debug()))));
}

int XmlSource::Line(std::size_t offset) const {
    return static_cast<int>(1 + std::ranges::count(std::string_view(text).substr(0, offset), '\n'));
}

std::string XmlSource::Place(XmlElement element) const {
    return Format("{0}:{1}, {2}", file, Line(element.Offset()), element.Name());
}

}  // namespace rail
