#include "engine/gui/TextLayout.h"

#include <fribidi.h>

namespace engine {

namespace {

// What stays together on a line: a word with the blanks behind it.
struct Word {
    std::vector<Font::Placed> placed;
    float width = 0;
    // Without the blanks, as at the end of a line.
    std::vector<Font::Placed> ink;
    float inkWidth = 0;
    int level = 0;
    size_t start = 0;
    size_t length = 0;
};

struct Line {
    size_t firstLetter;
    float width;
};

// Laying out keeps its memory from one text to the next: a label that counts changes with nearly every frame.
struct Workshop {
    std::vector<int8_t> levels;
    // Only the first ones are in use.
    std::vector<Word> words;
    size_t wordCount = 0;
    std::vector<const Word*> line;
    // The word behind the last one of each line.
    std::vector<size_t> ends;
    std::vector<Line> lines;
};
Workshop s_workshop;

// The direction of each byte of the text: even from the left, odd from the right.
const std::vector<int8_t>& LevelsOf(std::string_view text)
{
    std::vector<int8_t>& levels = s_workshop.levels;
    levels.assign(text.size(), 0);
    if (std::none_of(text.begin(), text.end(), [](char c) { return (c & 0xff) >= 0xd6; }))
        return levels;
    std::vector<FriBidiChar> letters(text.size() + 1);
    auto count =
        fribidi_charset_to_unicode(FRIBIDI_CHAR_SET_UTF8, text.data(), FriBidiStrIndex(text.size()), letters.data());
    std::vector<FriBidiCharType> types(size_t(count) + 1);
    std::vector<FriBidiLevel> found(size_t(count) + 1);
    fribidi_get_bidi_types(letters.data(), count, types.data());
    FriBidiParType base = FRIBIDI_PAR_ON;
    if (fribidi_get_par_embedding_levels_ex(types.data(), nullptr, count, &base, found.data()) == 0)
        return levels;
    size_t letter = 0;
    for (size_t i = 0; i < text.size(); i++) {
        if (i > 0 && (text[i] & 0xc0) != 0x80)
            letter++;
        levels[i] = int8_t(found[std::min(letter, size_t(count))]);
    }
    return levels;
}

void SplitWords(std::string_view line, const Font& font, bool evenDigits)
{
    const std::vector<int8_t>& levels = LevelsOf(line);
    std::vector<Word>& words = s_workshop.words;
    s_workshop.wordCount = 0;
    for (size_t start = 0; start < line.size();) {
        size_t ink = start;
        while (ink < line.size() && line[ink] != ' ' && levels[ink] == levels[start])
            ink++;
        size_t end = ink;
        while (end < line.size() && line[end] == ' ')
            end++;
        if (s_workshop.wordCount == words.size())
            words.emplace_back();
        Word& word = words[s_workshop.wordCount++];
        word.level = levels[start];
        word.start = start;
        word.length = end - start;
        bool rightToLeft = word.level % 2 == 1;
        word.placed.clear();
        word.width = font.Shape(line.substr(start, end - start), rightToLeft, word.placed, evenDigits);
        word.ink = word.placed;
        word.inkWidth = word.width;
        if (end != ink) {
            word.ink.clear();
            word.inkWidth = font.Shape(line.substr(start, ink - start), rightToLeft, word.ink, evenDigits);
        }
        start = end;
    }
}

// From the highest level down, whatever lies together at or above it is turned around.
void OrderByDirection(std::vector<const Word*>& words)
{
    int highest = 0;
    for (const Word* word : words)
        highest = std::max(highest, word->level);
    for (int level = highest; level > 0; level--)
        for (size_t i = 0; i < words.size(); i++) {
            size_t end = i;
            while (end < words.size() && words[end]->level >= level)
                end++;
            std::reverse(words.begin() + ptrdiff_t(i), words.begin() + ptrdiff_t(end));
            i = end;
        }
}

// Puts the words of one text on lines.
class Typesetter {
public:
    Typesetter(const TextStyle& style, TextLayout& layout)
        : m_style(style),
          m_font(style.font->Effective()),
          m_layout(layout),
          m_lineStep(style.size * m_font.lineHeight + style.spacing.y)
    {
        m_lines.clear();
    }

    // `offset` is the byte of the text at which the paragraph begins.
    void AddParagraph(std::string_view paragraph, size_t offset)
    {
        SplitWords(paragraph, m_font, m_style.evenDigits);
        Break(m_style.wrapWidth);
        if (size_t lines = m_ends.size(); lines > 1) {
            // Lines of about one length: a word that stands alone below looks forgotten.
            float enough = m_style.wrapWidth, tooNarrow = 0;
            for (int step = 0; step < 10; step++) {
                float width = (enough + tooNarrow) / 2;
                Break(width);
                (m_ends.size() > lines ? tooNarrow : enough) = width;
            }
            Break(enough);
        }
        size_t i = 0;
        for (size_t end : m_ends) {
            m_line.clear();
            while (i < end)
                m_line.push_back(&s_workshop.words[i++]);
            FinishLine(offset);
        }
    }

    void Finish()
    {
        for (const Line& line : m_lines)
            m_layout.size.x = std::max(m_layout.size.x, line.width);
        m_layout.size.y = m_lineStep * float(m_lines.size()) - m_style.spacing.y;
        m_layout.lineCount = int(m_lines.size());
        if (m_style.alignment <= 0)
            return;
        for (size_t i = 0; i < m_lines.size(); i++) {
            size_t end = i + 1 < m_lines.size() ? m_lines[i + 1].firstLetter : m_layout.letters.size();
            for (size_t letter = m_lines[i].firstLetter; letter < end; letter++)
                m_layout.letters[letter].position.x += (m_layout.size.x - m_lines[i].width) * m_style.alignment;
        }
    }

private:
    // Fills each line as far as its words go; 0 for a single one.
    void Break(float wrapWidth)
    {
        m_ends.clear();
        float width = 0;
        for (size_t i = 0; i < s_workshop.wordCount; i++) {
            const Word& word = s_workshop.words[i];
            float spacing = m_style.spacing.x * float(word.placed.size());
            if (wrapWidth > 0 && width > 0 && width + word.inkWidth * m_style.size + spacing > wrapWidth) {
                m_ends.push_back(i);
                width = 0;
            }
            width += word.width * m_style.size + spacing;
        }
        m_ends.push_back(s_workshop.wordCount);
    }

    void FinishLine(size_t offset)
    {
        if (m_style.maxLines > 0 && int(m_lines.size()) >= m_style.maxLines)
            return;
        const Word* last = m_line.empty() ? nullptr : m_line.back();
        OrderByDirection(m_line);
        Vec2 pen{0, -m_lineStep * float(m_lines.size()) - m_style.size * (0.92f - m_font.raise)};
        m_lines.push_back({m_layout.letters.size(), 0});
        for (const Word* word : m_line)
            pen.x = SetWord(*word, word == last, pen, &m_layout.pens[offset + word->start]);
        m_lines.back().width = std::max(pen.x - m_style.spacing.x, 0.0f);
    }

    // Returns how far the pen has come. The blanks behind the last word of a line take no room.
    float SetWord(const Word& word, bool isLast, Vec2 pen, float* pens)
    {
        bool isLeftToRight = word.level % 2 == 0;
        for (size_t i = 0; i <= word.length; i++)
            pens[i] = pen.x + word.width * m_style.size * (isLeftToRight ? 1 : 1 - float(i) / float(word.length));
        for (const Font::Placed& placed : isLast ? word.ink : word.placed) {
            Vec2 at = pen + placed.position * m_style.size;
            m_layout.letters.push_back({placed, at});
            if (isLeftToRight)
                pens[placed.byte] = at.x;
            pen.x += m_style.spacing.x;
        }
        return pen.x + (isLast ? word.inkWidth : word.width) * m_style.size;
    }

    const TextStyle& m_style;
    const Font& m_font;
    TextLayout& m_layout;
    float m_lineStep;
    std::vector<const Word*>& m_line = s_workshop.line;
    std::vector<size_t>& m_ends = s_workshop.ends;
    std::vector<Line>& m_lines = s_workshop.lines;
};

} // namespace

TextLayout LayoutText(std::string_view text, const TextStyle& style, TextLayout layout)
{
    layout.letters.clear();
    layout.size = {};
    layout.pens.assign(text.size() + 1, 0);
    Typesetter typesetter(style, layout);
    for (size_t offset = 0; offset <= text.size();) {
        std::string_view paragraph = text.substr(offset, text.find('\n', offset) - offset);
        typesetter.AddParagraph(paragraph, offset);
        offset += paragraph.size() + 1;
    }
    typesetter.Finish();
    return layout;
}

} // namespace engine
