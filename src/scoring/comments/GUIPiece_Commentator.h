// The commentator at the edge of the screen: his face and a bubble with one line at a time. What he says is the
// business of CommentManager. He goes on talking while the game is paused. A screen's place for him gives his height;
// if it is a widget, his words are no wider.
//
// At the catch he is silent: what he has to say about it comes on the result.
#pragma once

#include "scoring/comments/CommentMessage.h"
#include "ui/core/GUIPiece.h"

#include <deque>

namespace engine {
class Label;
class Panel;
class Sprite;
} // namespace engine

namespace vantrel {

class GUIScreen;
class Player;
class Sound;

class GUIPiece_Commentator : public GUIPiece {
    COMPONENT(GUIPiece_Commentator, GUIPiece)
public:
    struct ExpressionSprite {
        RECORD(ExpressionSprite)
        Ref<Sprite> sprite;
        // The expressions in which it is seen.
        CommentExpressionFlags flags{};
    };
    // While he speaks, no names of stunts are written, as they would stand in his place.
    static inline PerGame<bool> SuppressStyleText;

    // Moved to his place and mirrored with the picture.
    Ref<Transform> screenOffsetRoot;
    // Where the screen has no place of its own for him.
    float defaultOffset = 70;
    // Shown and hidden by GUIPiece, which finds it by itself.
    Ref<GUITransition> transition;
    std::vector<ExpressionSprite> expressionSprites;
    // In the order of the expressions.
    std::vector<Ref<Sound>> expressionSounds;
    Ref<Label> messageText;
    Vec3 messageTextPosition{-125, 114, 0};
    // In windows that are higher than wide, where there is room for a second line.
    float uprightFontSize = 62;
    Ref<Object> speechBubbleRoot;
    Ref<Sprite> bubbleBackground;
    // Real seconds.
    float messageShowDuration = 3;
    int bubbleBackgroundPadding = 120;

    void UpdatePosition();
    // Now, or after what he is saying.
    void ShowMessage(const CommentMessage& message);
    // Goes on to his next line. After the last one he leaves.
    void ClearMessage();
    // The hero was caught a moment ago. Comments of that very moment wait for the result; none is made after them.
    bool HasLastWord() const;
    void ShowBubble(float delay);
    void HideBubble();

protected:
    void OnCreated() override;
    void OnShowing() override { m_currentMessage.reset(); }
    void OnHiding() override;
    void OnUpdate() override;

private:
    // The commentator moves to where the new screen has room for him. On the result he says what he kept back at the
    // catch.
    void OnScreenOpening(GUIScreen& screen);
    void OnScreenClosing(GUIScreen& screen);
    void OnPlayerAdded(Player& player, Player*);
    void SetExpression(CommentExpression expression);

    std::optional<CommentMessage> m_currentMessage;
    std::deque<CommentMessage> m_queuedMessages;
    // Said at the catch, and shown on the result.
    std::vector<CommentMessage> m_lastWords;
    bool m_isHoldingBack = false;
    double m_catchTime = 0;
    CommentExpression m_lastExpression = CommentExpression::None;
    Ref<Panel> m_speechBubble;
    float m_fontSize = 0;
    // Where the screen doesn't say how much room there is.
    int m_textWidth = 0;
    int m_placedInWidth = 0;
    // The screen's place for him, and where he stands or slides to.
    Ref<Transform> m_place;
    Vec3 m_position;
    bool m_isShowingBubble = false;
    double m_completeShowTime = 0;
};

} // namespace vantrel
