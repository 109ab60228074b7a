// Copies trees of objects and points the references inside them to the copies.
#pragma once

#include "engine/object/Object.h"

namespace engine {

class Cloning {
public:
    // The copy belongs to the parent or stands alone; nothing in it is active yet.
    static Object& CopyTree(const Object& original, Object* parent);

    // A reference as it must read in the copy.
    static void CopyRef(Ref<Thing>& to, const Ref<Thing>& from)
    {
        to = from;
        if (from.IsAlive() && from.Unchecked()->m_copy)
            to.Point(from.Unchecked()->m_copy);
    }

    static void CopyRefField(void* to, const void* from)
    {
        CopyRef(*static_cast<Ref<Thing>*>(to), *static_cast<const Ref<Thing>*>(from));
    }

private:
    static Object& CopyObjects(const Object& original);
    static void CopyFields(const Object& original);
    static void Forget(const Object& original);
};

} // namespace engine
