#include "ui/run/GUIElement_GameChallenge.h"

#include "engine/content/Fields.h"
#include "scoring/challenges/BasicChallenges.h"

namespace vantrel {

FIELDS(GUIElement_GameChallenge, iconSprite, descriptionLabel, descriptionPadding, descriptionNormalTheme,
       descriptionCompleteTheme, descriptionDisabledTheme, tickSprite, starSprite, barWindow, barCurrentFillSprite,
       barBestFillSprite, countContainer, countLabel)

Challenge* GUIElement_GameChallenge::GetChallenge() const { return m_challenge; }

void GUIElement_GameChallenge::SetChallenge(Challenge* challenge)
{
    m_challenge = challenge;
    if (!challenge)
        return;
    if (iconSprite) {
        iconSprite->SetSpriteName(challenge->iconName);
        iconSprite->SetMirrored(challenge->mirrorMode);
    }
    auto* counted = challenge->As<Challenge_Count>();
    m_lastCount = -1;
    ShowBar(!counted);
    countContainer->SetActive(counted && counted->countRequirements.count > 1);
    tickSprite->GetObject().SetActive(false);
    starSprite->GetObject().SetActive(false);
    descriptionLabel->SetText(challenge->Description());
    // Not in OnCreated, which comes only when the row is seen: it is filled before.
    if (m_defaultDescriptionWidth == 0)
        m_defaultDescriptionWidth = descriptionLabel->Width();
    descriptionLabel->SetWidth(m_defaultDescriptionWidth);
    (challenge->HasBasicRequirements() ? descriptionNormalTheme : descriptionDisabledTheme)
        ->ApplyToLabel(*descriptionLabel);
    if (!counted)
        FitDescriptionBefore(*barWindow);
    UpdateCompletion();
}

void GUIElement_GameChallenge::UpdateCompletion()
{
    if (!m_challenge)
        return;
    auto* counted = m_challenge->As<Challenge_Count>();
    if (m_challenge->CompletionRatio() >= 1) {
        bool hasStars = m_challenge->rewardStars > 0;
        tickSprite->GetObject().SetActive(!hasStars);
        starSprite->GetObject().SetActive(hasStars);
        if (hasStars)
            FitDescriptionBefore(*starSprite);
        descriptionCompleteTheme->ApplyToLabel(*descriptionLabel);
        ShowBar(false);
        countContainer->SetActive(false);
    } else if (!counted) {
        barCurrentFillSprite->SetFillAmount(m_challenge->CompletionRatio());
        barBestFillSprite->SetFillAmount(m_challenge->BestCompletionRatio());
    } else if (int target = counted->countRequirements.count; target >= 2 && counted->Count() != m_lastCount) {
        m_lastCount = counted->Count();
        countLabel->SetText(Concat(m_lastCount, "/", target));
        FitDescriptionBefore(*countLabel);
    }
}

void GUIElement_GameChallenge::FitDescriptionBefore(const Widget& widget)
{
    // In units of the parent that both share. Added up step by step, this also holds while the row is hidden or shrunk
    // to nothing.
    float left = widget.LocalRect().x;
    const Transform* face = descriptionLabel->GetTransform().Parent();
    for (const Transform* place = &widget.GetTransform(); place != face; place = place->Parent())
        left = left * place->Scale().x + place->Position().x;
    left -= descriptionLabel->GetTransform().Position().x;
    if (int width = int(std::lround(left)) - descriptionPadding; width < descriptionLabel->Width())
        descriptionLabel->SetWidth(width);
}

} // namespace vantrel
