#include "core/CSV.h"

#include "core/DataUtils.h"
#include "core/Debug.h"
#include "engine/system/Files.h"

namespace vantrel {

CSVReader::CSVReader(const std::string& fileName, bool silent)
{
    auto bytes = Files::Read(fileName);
    if (!bytes && !silent)
        Debug::Log("Could not open: ", fileName);
    m_text = StringUtils::FromBytes(bytes.value_or(""));
    NextRow();
}

bool CSVReader::NextRow()
{
    m_tokens.clear();
    m_tokenIndex = 0;
    if (m_place >= m_text.size())
        return false;
    size_t end = std::min(m_text.find('\n', m_place), m_text.size());
    std::string_view line = std::string_view(m_text).substr(m_place, end - m_place);
    if (line.ends_with('\r'))
        line.remove_suffix(1);
    m_tokens = Split(line, ',');
    m_place = end + 1;
    return true;
}

std::string CSVReader::NextToken()
{
    if (m_tokenIndex >= m_tokens.size())
        return {};
    std::string_view token = m_tokens[m_tokenIndex++];
    size_t first = token.find_first_not_of(" \"");
    return first == token.npos ? "" : std::string(token.substr(first, token.find_last_not_of(" \"") - first + 1));
}

std::string CSVReader::ReadString() { return NextToken(); }

int CSVReader::ReadInt()
{
    long long number = ParseInteger(Trimmed(NextToken())).value_or(0);
    return number >= INT32_MIN && number <= INT32_MAX ? int(number) : 0;
}

CSVWriter::CSVWriter(std::string fileName, const std::vector<std::string>& columns) : m_fileName(std::move(fileName))
{
    for (const std::string& column : columns)
        WriteString(column);
    EndRow();
}

void CSVWriter::WriteString(std::string_view value)
{
    if (!std::exchange(m_startOfLine, false))
        m_text += ',';
    m_text += value;
}

void CSVWriter::WriteInt(int value) { WriteString(engine::Concat(value)); }

void CSVWriter::EndRow()
{
    m_text += '\n';
    m_startOfLine = true;
}

bool CSVWriter::Close()
{
    if (!m_written)
        m_written = Files::Write(m_fileName, m_text);
    return *m_written;
}

} // namespace vantrel
