// Reads one value of a content file, and says what is wrong with it.
#pragma once

#include "engine/content/Layers.h"
#include "engine/content/Node.h"
#include "engine/object/Ref.h"
#include "engine/object/Type.h"
#include "engine/system/EnumNames.h"
#include "engine/system/Range.h"
#include "engine/system/Text.h"

namespace engine {

class Object;

// What belongs to the whole template or asset that is being read.
struct ReadingContext {
    // For messages: "/Board Tumbleweed".
    std::string place;
    // The object that the component is on; null for an asset.
    Object* object = nullptr;
    // By Node::scope: the object at which paths that were written there begin.
    std::vector<Object*> scopeRoots;
    int problems = 0;

    void Complain(const Node& node, std::string_view what);
};

class FieldReader {
public:
    FieldReader(const Node& node, std::string_view value, ReadingContext& context, std::string name)
        : m_node(node), m_value(value), m_context(context), m_name(std::move(name))
    {}

    std::string Text() const { return Unquoted(m_value); }

    // One overload for each plain kind. False when the text is something else.
    template <class T>
    requires std::is_arithmetic_v<T>
    static bool Read(T& value, FieldReader& reader)
    {
        double number;
        if constexpr (std::is_same_v<T, bool>)
            return reader.ReadBool(value);
        else if (!reader.ReadNumber(number, std::is_integral_v<T>) ||
                 (std::is_integral_v<T> && (number < double(std::numeric_limits<T>::lowest()) ||
                                            number > double(std::numeric_limits<T>::max()))))
            return false;
        else
            value = T(number);
        return true;
    }
    static bool Read(std::string& value, FieldReader& reader);
    static bool Read(Vec2& value, FieldReader& reader);
    static bool Read(Vec3& value, FieldReader& reader);
    static bool Read(Vec4& value, FieldReader& reader);
    static bool Read(Quat& value, FieldReader& reader);
    static bool Read(Color& value, FieldReader& reader);
    static bool Read(Rect& value, FieldReader& reader);
    static bool Read(FloatRange& value, FieldReader& reader);
    static bool Read(IntRange& value, FieldReader& reader);
    static bool Read(Vector2Range& value, FieldReader& reader);
    static bool Read(Vector3Range& value, FieldReader& reader);
    static bool Read(LayerMask& value, FieldReader& reader);

    bool ExpectOneOf(const std::vector<Enumerator>& enumerators);
    // Items below, each behind a "- ", or on the line with commas between.
    bool ReadItems(void* list, void (*readItem)(void* list, FieldReader& item));
    bool ReadRecord(void* record, const Type& type);
    // The value is a Ref of any kind.
    bool ReadAssetInto(void* value, const Type& type);
    bool ReadObjectRefInto(void* value, Thing* (*fromObject)(Object&), std::string_view kindName);
    static void NameIfEmpty(const void* value, const std::string& name, std::vector<std::string>& empty);

    // Complains by itself when the value is of another kind.
    void ReadValue(void* value, const FieldKind& kind);

private:
    bool ReadAsset(Ref<Thing>& asset, const Type& type);
    bool ReadObjectRef(Ref<Thing>& found, Thing* (*fromObject)(Object&), std::string_view kindName);
    bool ReadBool(bool& value);
    bool ReadNumber(double& number, bool whole);
    bool HasSpecialComplaint(std::string_view what);

    const Node& m_node;
    std::string_view m_value;
    ReadingContext& m_context;
    std::string m_name;
    bool m_complained = false;
    bool m_readsBelow = false;
};

void CopyFields(const Type& type, void* to, const void* from);
// Adds the names of references that had to be filled and are not.
void FindEmptyFields(const Type& type, const void* thing, const std::string& prefix, std::vector<std::string>& empty);

// The fields of a component, asset or record, from the lines below the node.
void ReadFields(void* thing, const Type& type, const Node& node, ReadingContext& context,
                const std::string& prefix = "");
// The same for a whole component or asset, which is then checked.
template <class T>
void ReadThing(T& thing, const Node& node, ReadingContext& context, const std::string& prefix = "")
{
    int problems = context.problems;
    // A class has its component or asset as the first base, so the offsets of its fields count from there, too.
    ReadFields(&thing, thing.GetType(), node, context, prefix);
    std::vector<std::string> empty;
    // Where something is wrong anyway, a reference is empty because of that.
    if (context.problems == problems)
        FindEmptyFields(thing.GetType(), &thing, prefix, empty);
    for (const std::string& name : empty)
        context.Complain(node, name + ": must be set");
    if (std::string fault = thing.FindFault(); !fault.empty())
        context.Complain(node, prefix + fault);
}

} // namespace engine
