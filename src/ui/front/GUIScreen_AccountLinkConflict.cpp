#include "ui/front/GUIScreen_AccountLinkConflict.h"

#include "engine/content/Fields.h"
#include "save/online/OnlineAccount.h"
#include "ui/front/FriendRows.h"

namespace vantrel {

FIELDS(GUIScreen_AccountLinkConflict, mainTransition, mainTransition2, accountIconSprite, accountPlayerNameLabel,
       dontLinkButton, player, otherPlayer, confirmLinkAccountTransition, confirmLinkAccountButton,
       cancelLinkAccountButton, confirmSwitchProfileTransition, confirmSwitchProfileButton, cancelSwitchProfileButton,
       loadingTransition)

} // namespace vantrel
