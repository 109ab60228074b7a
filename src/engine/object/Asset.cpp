#include "engine/object/Asset.h"

namespace engine {

const Type& Asset::StaticType()
{
    static const Type type({.name = "Asset"}, {});
    return type;
}

std::string Asset::Name() const { return m_address.substr(m_address.rfind('/') + 1); }

} // namespace engine
