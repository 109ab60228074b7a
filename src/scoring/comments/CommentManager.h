// The commentator's mind: which remarks are armed, and who speaks through him.
#pragma once

#include "core/Singleton.h"

#include <map>

namespace vantrel {

class Comment;
class GUIPiece_Commentator;
class Item;
struct CommentMessage;

class CommentManager : public Singleton<CommentManager> {
    COMPONENT(CommentManager, Singleton<CommentManager>)
public:
    using CommentList = std::vector<Ref<Comment>>;

    // Those that belong to no item or mission.
    CommentList commonComments;

    static bool IsShowingCommentator();
    static void Show();
    static void Hide();
    // Now, or after what the commentator is saying.
    static void ShowMessage(const CommentMessage& message);
    static void ShowMessages(const std::vector<CommentMessage>& messages, bool clearCurrentMessages);
    // For what comes up again and again: silent when any of it was said in this run or in the two before.
    static void ShowFreshMessages(const std::vector<CommentMessage>& messages);
    static void ClearMessage();

    // Arms and disarms what the templates of a mission say.
    void LoadComments(const CommentList& templates);
    void UnloadComments(const CommentList& templates);
    // The commentator has nothing to remark until the next sync.
    void UnloadAllComments();
    // Common comments and those of what is equipped now.
    void SyncComments();
    // Called at the end of a run: all comments come nearer to being said again.
    void IncrementRuns();
    void ResetComments();
    template <class Action>
    void ForAllComments(Action action) const
    {
        for (Comment* comment : AllComments())
            action(*comment);
    }

    // Called by a comment that has spoken, which is then disarmed.
    void OnComplete(Comment& comment);

protected:
    void OnCreated() override;

private:
    static Ref<GUIPiece_Commentator> Commentator();
    void OnItemSelected(Item*) { SyncItemComments(); }
    void SyncItemComments();
    void Disarm(Comment* instance);
    void OnProgressReset();
    // A comment that several items or missions list is in it as often.
    std::vector<Comment*> AllComments() const;

    // Runs since the start of the game, and in which of them a term was said last.
    static inline PerGame<int> s_run;
    static inline PerGame<std::map<std::string, int>> s_lastRuns;
    CommentList m_activeComments;
    std::vector<Ref<Item>> m_itemsWithComments;
};

} // namespace vantrel
