#include "scoring/comments/CommentManager.h"

#include "core/DataUtils.h"
#include "engine/content/Fields.h"
#include "missions/ItemManager.h"
#include "missions/Mission.h"
#include "missions/MissionManager.h"
#include "save/SaveGameManager.h"
#include "scoring/comments/Comment.h"
#include "scoring/comments/GUIPiece_Commentator.h"

namespace vantrel {

FIELDS(CommentManager, commonComments)

void CommentManager::OnCreated()
{
    Super::OnCreated();
    ListenForLife(ItemManager::ItemEquipped, &CommentManager::OnItemSelected);
    ListenForLife(SaveGameManager::ProgressReset, &CommentManager::OnProgressReset);
}

// Looked up each time, as the interface is made after the managers.
Ref<GUIPiece_Commentator> CommentManager::Commentator() { return GUIPiece::Get<GUIPiece_Commentator>(); }

bool CommentManager::IsShowingCommentator() { return Commentator()->IsShowing() || Commentator()->HasLastWord(); }
void CommentManager::Show() { Commentator()->Show(); }
void CommentManager::Hide() { Commentator()->Hide(); }
void CommentManager::ClearMessage() { Commentator()->ClearMessage(); }

void CommentManager::ShowMessage(const CommentMessage& message)
{
    Commentator()->UpdatePosition();
    Commentator()->ShowMessage(message);
}

void CommentManager::ShowMessages(const std::vector<CommentMessage>& messages, bool clearCurrentMessages)
{
    Commentator()->UpdatePosition();
    if (clearCurrentMessages)
        Commentator()->ClearMessage();
    for (const CommentMessage& message : messages)
        Commentator()->ShowMessage(message);
}

void CommentManager::ShowFreshMessages(const std::vector<CommentMessage>& messages)
{
    constexpr int SilentRuns = 2;
    for (const CommentMessage& message : messages)
        if (auto said = s_lastRuns->find(message.text.key);
            said != s_lastRuns->end() && *s_run - said->second <= SilentRuns)
            return;
    for (const CommentMessage& message : messages) {
        (*s_lastRuns)[message.text.key] = *s_run;
        ShowMessage(message);
    }
}

void CommentManager::LoadComments(const CommentList& templates)
{
    for (const Ref<Comment>& comment : templates)
        if (comment->CanActivate() && !ListUtils::FindByName(m_activeComments, comment->Name()))
            m_activeComments.push_back(Instantiate(comment.Get(), &GetObject()));
}

void CommentManager::UnloadComments(const CommentList& templates)
{
    for (const Ref<Comment>& comment : templates)
        Disarm(ListUtils::FindByName(m_activeComments, comment->Name()));
}

void CommentManager::UnloadAllComments()
{
    for (const Ref<Comment>& comment : std::exchange(m_activeComments, {}))
        Disarm(comment);
}

void CommentManager::Disarm(Comment* instance)
{
    if (!instance)
        return;
    std::erase(m_activeComments, instance);
    // It is destroyed only at the end of the frame, and must hear nothing until then.
    instance->GetObject().SetActive(false);
    Destroy(&instance->GetObject());
}

void CommentManager::OnComplete(Comment& comment) { Disarm(&comment); }

void CommentManager::SyncComments()
{
    LoadComments(commonComments);
    SyncItemComments();
}

void CommentManager::SyncItemComments()
{
    std::vector<Ref<Item>> before = std::exchange(m_itemsWithComments, {});
    CommentList wanted;
    for (const ItemSet& set : ItemManager::Instance()->itemSets)
        if (Item* item = set.EquippedItem(); item && !item->comments.empty()) {
            m_itemsWithComments.push_back(item);
            wanted.insert(wanted.end(), item->comments.begin(), item->comments.end());
            LoadComments(item->comments);
        }
    // What another item says too stays armed.
    for (const Ref<Item>& item : before)
        if (item && !Contains(m_itemsWithComments, item))
            for (const Ref<Comment>& comment : item->comments)
                if (!ListUtils::FindByName(wanted, comment->Name()))
                    UnloadComments({comment});
}

void CommentManager::IncrementRuns()
{
    ++*s_run;
    ForAllComments([](Comment& comment) { comment.IncrementRuns(); });
    SyncComments();
}

void CommentManager::ResetComments()
{
    ForAllComments([](Comment& comment) { comment.Reset(); });
}

void CommentManager::OnProgressReset()
{
    ResetComments();
    SyncComments();
}

std::vector<Comment*> CommentManager::AllComments() const
{
    std::vector<Comment*> all;
    auto add = [&](const CommentList& comments) { all.insert(all.end(), comments.begin(), comments.end()); };
    add(commonComments);
    for (const ItemSet& set : ItemManager::Instance()->itemSets)
        for (const Ref<Item>& item : set.items)
            add(item->comments);
    MissionManager::Instance()->ForAllMissions([&](Mission& mission) { add(mission.comments); });
    return all;
}

} // namespace vantrel
