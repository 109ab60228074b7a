#include "engine/content/FieldReader.h"

#include "engine/content/Content.h"
#include "engine/object/Asset.h"
#include "engine/object/Object.h"
#include "engine/system/Log.h"

namespace engine {

void ReadingContext::Complain(const Node& node, std::string_view what)
{
    problems++;
    Content::Complain(Concat(node.Where(), ": ", place, place.empty() ? "" : ": ", what));
}

namespace {

// Numbers with blanks between them, exactly as many as there is room for.
bool ReadNumbers(std::string_view text, std::span<float> numbers)
{
    size_t count = 0;
    for (std::string_view part : Split(text, ' ')) {
        if (part.empty())
            continue;
        auto number = ParseNumber(part);
        if (!number || count == numbers.size())
            return false;
        numbers[count++] = float(*number);
    }
    return count == numbers.size();
}

// "a..b", or "a" for both.
template <size_t Count>
bool ReadRange(std::string_view text, std::array<float, Count>& min, std::array<float, Count>& max)
{
    size_t dots = text.find("..");
    if (dots == text.npos)
        return ReadNumbers(text, min) && ReadNumbers(text, max);
    return ReadNumbers(text.substr(0, dots), min) && ReadNumbers(text.substr(dots + 2), max);
}

bool ReadHexColor(std::string_view digits, Color& color)
{
    if (digits.size() != 6 && digits.size() != 8)
        return false;
    unsigned value = 0;
    for (char c : digits) {
        size_t digit = std::string_view("0123456789abcdef").find(c >= 'A' && c <= 'F' ? char(c - 'A' + 'a') : c);
        if (digit == std::string_view::npos)
            return false;
        value = value << 4 | unsigned(digit);
    }
    color = digits.size() == 6 ? Color::Hex(value) : Color::Hex(value >> 8, float(value & 255) / 255);
    return true;
}

} // namespace

bool FieldReader::ReadBool(bool& value)
{
    value = m_value == "true";
    return value || m_value == "false";
}

bool FieldReader::ReadNumber(double& number, bool whole)
{
    auto parsed = ParseNumber(m_value);
    number = parsed.value_or(0);
    return parsed && !std::isnan(number) && (!whole || number == std::floor(number));
}

bool FieldReader::Read(std::string& value, FieldReader& reader)
{
    value = reader.Text();
    return true;
}

bool FieldReader::Read(Vec2& value, FieldReader& reader)
{
    std::array<float, 2> n;
    bool read = ReadNumbers(reader.m_value, n);
    value = {n[0], n[1]};
    return read;
}

bool FieldReader::Read(Vec3& value, FieldReader& reader)
{
    std::array<float, 3> n;
    bool read = ReadNumbers(reader.m_value, n);
    value = {n[0], n[1], n[2]};
    return read;
}

bool FieldReader::Read(Vec4& value, FieldReader& reader)
{
    std::array<float, 4> n;
    bool read = ReadNumbers(reader.m_value, n);
    value = {n[0], n[1], n[2], n[3]};
    return read;
}

bool FieldReader::Read(Quat& value, FieldReader& reader)
{
    Vec3 degrees;
    bool read = Read(degrees, reader);
    value = Quat::Euler(degrees);
    return read;
}

bool FieldReader::Read(Color& value, FieldReader& reader)
{
    std::string_view text = reader.m_value;
    if (text.starts_with('#'))
        return ReadHexColor(text.substr(1), value);
    std::array<float, 4> n{0, 0, 0, 1};
    bool read = ReadNumbers(text, std::span(n).first(3)) || ReadNumbers(text, n);
    value = {n[0], n[1], n[2], n[3]};
    return read;
}

bool FieldReader::Read(Rect& value, FieldReader& reader)
{
    Vec4 v;
    bool read = Read(v, reader);
    value = {v.x, v.y, v.z, v.w};
    return read;
}

bool FieldReader::Read(FloatRange& value, FieldReader& reader)
{
    std::array<float, 1> min, max;
    bool read = ReadRange(reader.m_value, min, max);
    value = {min[0], max[0]};
    return read;
}

bool FieldReader::Read(IntRange& value, FieldReader& reader)
{
    FloatRange range;
    bool read = Read(range, reader);
    value = {int(range.min), int(range.max)};
    return read && float(value.min) == range.min && float(value.max) == range.max;
}

bool FieldReader::Read(Vector2Range& value, FieldReader& reader)
{
    std::array<float, 2> min, max;
    bool read = ReadRange(reader.m_value, min, max);
    value = {{min[0], min[1]}, {max[0], max[1]}};
    return read;
}

bool FieldReader::Read(Vector3Range& value, FieldReader& reader)
{
    std::array<float, 3> min, max;
    bool read = ReadRange(reader.m_value, min, max);
    value = {{min[0], min[1], min[2]}, {max[0], max[1], max[2]}};
    return read;
}

bool FieldReader::Read(LayerMask& value, FieldReader& reader)
{
    value = {};
    if (reader.m_value == "Nothing")
        return true;
    for (std::string_view name : Split(reader.m_value, '|')) {
        if (auto layer = Layers::Find(Trimmed(name)))
            value = value | LayerMask::Of(*layer);
        else if (Trimmed(name) == "Everything")
            value = LayerMask::Everything();
        else
            return false;
    }
    return true;
}

bool FieldReader::HasSpecialComplaint(std::string_view what)
{
    m_context.Complain(m_node, Concat(m_name, ": ", what));
    m_complained = true;
    return false;
}

bool FieldReader::ExpectOneOf(const std::vector<Enumerator>& enumerators)
{
    std::string names;
    for (const Enumerator& one : enumerators)
        names += Concat(names.empty() ? "" : ", ", one.name);
    return HasSpecialComplaint(Concat("expected one of ", names, ", found \"", m_value, "\""));
}

bool FieldReader::ReadItems(void* list, void (*readItem)(void* list, FieldReader& item))
{
    int index = 0;
    auto read = [&](const Node& node, std::string_view value) {
        FieldReader item(node, value, m_context, Concat(m_name, "[", index++, "]"));
        if (node.children.empty() && (value.empty() || value == "none"))
            item.HasSpecialComplaint("is empty; is there a comma too many?");
        else
            readItem(list, item);
    };
    m_readsBelow = m_node.IsList();
    if (m_node.IsList() && m_node.value.empty())
        for (const Node& child : m_node.children)
            read(child, child.value);
    else if (m_node.children.empty())
        for (std::string_view value : SplitList(m_value == "none" ? "" : m_value))
            read(m_node, value);
    else
        return false;
    return true;
}

bool FieldReader::ReadRecord(void* record, const Type& type)
{
    if (!m_value.empty())
        return false;
    m_readsBelow = true;
    ReadFields(record, type, m_node, m_context, m_name + ".");
    return true;
}

bool FieldReader::ReadAsset(Ref<Thing>& asset, const Type& type)
{
    if (!m_node.children.empty() && !m_node.IsList()) {
        // Written in place: "material: Material" or, when the field leaves no choice, "material:", with its fields
        // below.
        const Type* made = m_value.empty() ? &type : Type::Find(m_value);
        if (!made || made->IsAbstract() || !made->IsA(type))
            return HasSpecialComplaint(Concat("expected a kind of ", type.Name(), ", found \"", m_value, "\""));
        Asset& written = Content::MakeAsset(*made);
        m_readsBelow = true;
        ReadThing(written, m_node, m_context, m_name + ".");
        asset = &written;
        return true;
    }
    if (m_value.empty() || m_value == "none")
        return true;
    Thing* loaded = Content::LoadThing(Text());
    if (!loaded)
        return HasSpecialComplaint(Concat("there is no ", type.Name(), " at \"", m_value, "\""));
    if (!loaded->GetType().IsA(type))
        return HasSpecialComplaint(
            Concat("expected a kind of ", type.Name(), ", but ", m_value, " is of ", loaded->GetType().Name()));
    asset = loaded;
    return true;
}

bool FieldReader::ReadAssetInto(void* value, const Type& type)
{
    Ref<Thing> found;
    bool read = ReadAsset(found, type);
    std::memcpy(value, static_cast<void*>(&found), sizeof found);
    return read;
}

bool FieldReader::ReadObjectRefInto(void* value, Thing* (*fromObject)(Object&), std::string_view kindName)
{
    Ref<Thing> found;
    bool read = ReadObjectRef(found, fromObject, kindName);
    std::memcpy(value, static_cast<void*>(&found), sizeof found);
    return read;
}

void FieldReader::NameIfEmpty(const void* value, const std::string& name, std::vector<std::string>& empty)
{
    Ref<Thing> reference;
    std::memcpy(static_cast<void*>(&reference), value, sizeof reference);
    if (!reference)
        empty.push_back(name);
}

bool FieldReader::ReadObjectRef(Ref<Thing>& found, Thing* (*fromObject)(Object&), std::string_view kindName)
{
    if (m_value.empty() || m_value == "none")
        return m_node.children.empty();
    std::string text = Text();
    Object* object = nullptr;
    if (text.starts_with('/') || text.starts_with('.')) {
        // "/" is the root of the template that the line was written in, "." the component's own object.
        object = text[0] == '.' ? m_context.object : m_context.scopeRoots.at(size_t(m_node.scope));
        text.erase(0, text[0] == '.' ? text.find('/') : 0);
        if (text.size() > 1) {
            Transform* below = object ? object->GetTransform().Find(std::string_view(text).substr(1)) : nullptr;
            object = below ? &below->GetObject() : nullptr;
        }
        if (!object)
            return HasSpecialComplaint(Concat("there is no \"", m_value, "\" in this template"));
    } else {
        object = dynamic_cast<Object*>(Content::LoadThing(text));
        if (!object)
            return HasSpecialComplaint(Concat("there is no template at \"", m_value, "\""));
    }
    found = fromObject(*object);
    if (!found)
        return HasSpecialComplaint(Concat("\"", m_value, "\" has no ", ClassIn(kindName)));
    return true;
}

void FieldReader::ReadValue(void* value, const FieldKind& kind)
{
    if (!kind.read(value, *this) && !m_complained)
        m_context.Complain(m_node, Concat(m_name, ": expected ", kind.Expected(), ", found \"", m_value, "\""));
    else if (!m_node.children.empty() && !m_readsBelow && !m_complained)
        m_context.Complain(m_node.children[0],
                           Concat(m_name, ": nothing can be below it; is this line indented too far?"));
}

void ReadFields(void* thing, const Type& type, const Node& node, ReadingContext& context, const std::string& prefix)
{
    for (const Node& child : node.children) {
        if (const Field* field = type.FindField(child.key)) {
            if (node.Find(child.key) != &child)
                context.Complain(child, Concat(prefix, child.key, ": appears twice"));
            FieldReader reader(child, child.value, context, prefix + child.key);
            reader.ReadValue(static_cast<char*>(thing) + field->offset, *field->kind);
            continue;
        }
        // Loader::BuildObject reads the switch of every component.
        if (child.key == "enabled" && prefix.empty() && type.IsA(Component::StaticType()))
            continue;
        std::string names;
        for (const Field& field : type.Fields())
            names += Concat(names.empty() ? "" : ", ", field.name);
        context.Complain(child, Concat(type.Name(), " has no field \"", prefix, child.key, "\"; it has ",
                                       names.empty() ? "none" : names));
    }
}

void FindEmptyFields(const Type& type, const void* thing, const std::string& prefix, std::vector<std::string>& empty)
{
    for (const Field& field : type.Fields())
        if (field.kind->findEmpty)
            field.kind->findEmpty(static_cast<const char*>(thing) + field.offset, prefix + field.name, empty);
}

void CopyFields(const Type& type, void* to, const void* from)
{
    for (const Field& field : type.Fields()) {
        void* target = static_cast<char*>(to) + field.offset;
        const void* source = static_cast<const char*>(from) + field.offset;
        if (field.kind->copy)
            field.kind->copy(target, source);
        else
            std::memcpy(target, source, field.kind->size);
    }
}

} // namespace engine
