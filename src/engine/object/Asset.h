// Data that many share by identity: a sound, a material, a theme. Written like a component, with ASSET and FIELDS.
#pragma once

#include "engine/object/Thing.h"
#include "engine/object/Type.h"

#include <string>

namespace engine {

#define ASSET(Class, BaseClass)                                                                                        \
public:                                                                                                                \
    using Super = BaseClass;                                                                                           \
    const ::engine::Type& GetType() const override { return StaticType(); }                                            \
    static const ::engine::Type& StaticType();                                                                         \
                                                                                                                       \
private:

class Asset : public Thing {
public:
    using Super = void;
    static const Type& StaticType();

    // Where it was loaded from; empty for one that was made by the game.
    const std::string& Address() const { return m_address; }
    // The last part of the address.
    std::string Name() const;

    // What is wrong with the values that content gave it, or nothing.
    virtual std::string FindFault() const { return {}; }

protected:
    Asset() = default;

private:
    friend class Content;
    std::string m_address;
};

} // namespace engine
