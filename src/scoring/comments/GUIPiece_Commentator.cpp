#include "scoring/comments/GUIPiece_Commentator.h"

#include "core/GUIUtils.h"
#include "core/ScreenEvents.h"
#include "engine/content/Fields.h"
#include "engine/gui/Pictures.h"
#include "engine/picture/Screen.h"
#include "engine/system/Time.h"
#include "player/PlayerManager.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/camera/MainCamera.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/core/LocManager.h"

namespace vantrel {

FIELDS(GUIPiece_Commentator::ExpressionSprite, sprite, flags)
FIELDS(GUIPiece_Commentator, screenOffsetRoot, defaultOffset, transition, expressionSprites, expressionSounds,
       messageText, messageTextPosition, uprightFontSize, speechBubbleRoot, bubbleBackground, messageShowDuration,
       bubbleBackgroundPadding)

void GUIPiece_Commentator::OnCreated()
{
    Super::OnCreated();
    m_speechBubble = speechBubbleRoot->GetComponent<Panel>();
    speechBubbleRoot->GetTransform().SetScale({});
    m_speechBubble->SetAlpha(0);
    m_fontSize = messageText->FontSize();
    m_textWidth = messageText->Width();
    for (const ExpressionSprite& part : expressionSprites)
        part.sprite->GetObject().SetActive(false);
    ListenForLife(GUIScreen::AnyOpening, &GUIPiece_Commentator::OnScreenOpening);
    ListenForLife(GUIScreen::AnyClosing, &GUIPiece_Commentator::OnScreenClosing);
    // This listens before any comment does, so that comments on the catch find him silent already.
    ListenForLife(PlayerManager::PlayerAdded, &GUIPiece_Commentator::OnPlayerAdded);
    // He may praise the goal that asks for a second chance: it is reached before the hero is back.
    ListenForLife(ScreenEvents::SecondChanceUsed, [this](Item_Booster&) { m_isHoldingBack = false; });
}

void GUIPiece_Commentator::OnScreenOpening(GUIScreen&)
{
    if (IsShowing())
        UpdatePosition();
    bool isResult = *ScreenEvents::IsResultOpen;
    if (!m_isHoldingBack || (Player::Instance() && !isResult))
        return;
    m_isHoldingBack = false;
    std::vector<CommentMessage> lastWords = std::exchange(m_lastWords, {});
    if (!isResult)
        return;
    UpdatePosition();
    for (const CommentMessage& message : lastWords)
        ShowMessage(message);
}

void GUIPiece_Commentator::OnScreenClosing(GUIScreen& screen)
{
    if (screen.hideCommentatorOnClose)
        Hide();
}

// What there was to say on a catch is dropped when the hero is brought back.
void GUIPiece_Commentator::OnPlayerAdded(Player& player, Player*)
{
    if (!PlayerManager::IsHumanPlayer(&player))
        return;
    m_isHoldingBack = player.IsCaught();
    m_catchTime = Time::Now();
    m_lastWords.clear();
    if (m_isHoldingBack)
        Hide();
}

bool GUIPiece_Commentator::HasLastWord() const { return m_isHoldingBack && Time::Now() > m_catchTime; }

void GUIPiece_Commentator::UpdatePosition()
{
    GUIScreen* screen = GUIScreenManager::CurrentScreen();
    if (!screen)
        return;
    m_placedInWidth = GUIUtils::UIWidth();
    auto x = float(m_placedInWidth / 2);
    Transform* place = screen->CurrentCommentatorPosition();
    m_place = place;
    float y = place ? place->Position().y : defaultOffset;
    bool isFlipped = screen->AllowFlipCommentatorHorizontal() && MainCamera::Instance()->FlipHorizontal();
    // Mirrored twice, the text reads as before.
    Vec3 scale = isFlipped ? Vec3{-1, 1, 1} : Vec3::One;
    screenOffsetRoot->SetScale(scale);
    messageText->GetTransform().SetScale(scale);
    const Widget* room = place ? place->GetObject().GetComponent<Widget>() : nullptr;
    messageText->SetWidth(room ? room->Width() : m_textWidth);
    messageText->SetFontSize(Screen::Height() > Screen::Width() ? uprightFontSize : m_fontSize);
    Vec3 position{isFlipped ? -x : x, y, 0};
    if (std::exchange(m_position, position) != position) {
        Tween::KillAll(*screenOffsetRoot);
        // While he is seen he slides up or down.
        if (IsShowing() && screenOffsetRoot->Position().x == position.x)
            Tween::Position(*screenOffsetRoot, position, 0.5f).SetEase(Ease::QuintOut);
        else
            screenOffsetRoot->SetPosition(position);
    }
    float width = messageText->PrintedSize().x;
    messageText->GetTransform().SetPosition(messageTextPosition - Vec3{width / 2, 0, 0});
    bubbleBackground->SetWidth(int(width) + bubbleBackgroundPadding);
}

void GUIPiece_Commentator::ShowMessage(const CommentMessage& message)
{
    if (m_isHoldingBack) {
        m_lastWords.push_back(message);
        return;
    }
    float delay = 0;
    if (!IsShowing()) {
        delay = Show() / 2;
        SuppressStyleText = true;
    }
    if (m_currentMessage) {
        m_queuedMessages.push_back(message);
        return;
    }
    if (message.text.IsEmpty()) {
        HideBubble();
    } else {
        GUIUtils::SetTerm(*messageText, TermInHand(message.text.key));
        UpdatePosition();
        ShowBubble(delay);
    }
    SetExpression(message.expression);
    m_currentMessage = message;
    m_completeShowTime = Time::RealSinceStart() + messageShowDuration;
}

void GUIPiece_Commentator::SetExpression(CommentExpression expression)
{
    if (expression == CommentExpression::None || expression == m_lastExpression)
        return;
    m_lastExpression = expression;
    auto index = size_t(expression);
    if (index < expressionSounds.size())
        SoundManager::PlaySound(expressionSounds[index], SoundGroup::UI);
    for (const ExpressionSprite& part : expressionSprites)
        part.sprite->GetObject().SetActive(int(part.flags) & 1 << index);
}

void GUIPiece_Commentator::ClearMessage()
{
    m_currentMessage.reset();
    if (!m_queuedMessages.empty()) {
        CommentMessage next = m_queuedMessages.front();
        m_queuedMessages.pop_front();
        ShowMessage(next);
        return;
    }
    HideBubble();
    Hide();
    SuppressStyleText = false;
}

void GUIPiece_Commentator::OnHiding()
{
    m_queuedMessages.clear();
    ClearMessage();
}

void GUIPiece_Commentator::OnUpdate()
{
    // He stays at the edge of a window that becomes wider or narrower, and makes room for what comes above him.
    const GUIScreen* screen = GUIScreenManager::CurrentScreen();
    const Transform* place = screen ? screen->CurrentCommentatorPosition() : nullptr;
    // His place is higher up in upright windows, but only moves there once the window is upright.
    if (m_placedInWidth != GUIUtils::UIWidth() || (screen && m_place != place) ||
        (place && place->Position().y != m_position.y))
        UpdatePosition();
    if (m_currentMessage && Time::RealSinceStart() >= m_completeShowTime)
        ClearMessage();
}

void GUIPiece_Commentator::ShowBubble(float delay)
{
    if (std::exchange(m_isShowingBubble, true))
        return;
    Transform& root = speechBubbleRoot->GetTransform();
    Tween::KillAll(root);
    Tween::KillAll(*m_speechBubble);
    root.SetScale({});
    m_speechBubble->SetAlpha(0);
    Tween::Scale(root, Vec3::One, 0.4f).SetEase(Ease::BounceOut).SetDelay(delay);
    Tween::Value(*m_speechBubble, &Panel::Alpha, &Panel::SetAlpha, 1, 0.15f).SetEase(Ease::Linear).SetDelay(delay);
}

void GUIPiece_Commentator::HideBubble()
{
    if (!std::exchange(m_isShowingBubble, false))
        return;
    Transform& root = speechBubbleRoot->GetTransform();
    Tween::KillAll(root);
    Tween::KillAll(*m_speechBubble);
    Tween::Scale(root, {}, 0.15f).SetEase(Ease::CubicIn);
    Tween::Value(*m_speechBubble, &Panel::Alpha, &Panel::SetAlpha, 0, 0.15f).SetEase(Ease::Linear);
}

} // namespace vantrel
