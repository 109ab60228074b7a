// Plain tables in files: a line with the columns' names, then a line for each row, with commas between the values.
// Nothing is quoted, so a value may hold neither comma nor line end.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace vantrel {

class CSVReader {
public:
    // A file that can't be read has no rows.
    explicit CSVReader(const std::string& fileName, bool silent = false);
    CSVReader(const CSVReader&) = delete;
    CSVReader& operator=(const CSVReader&) = delete;

    bool NextRow();
    // Blanks and quotes at both ends are taken off. "" and 0 where the row has no more.
    std::string ReadString();
    int ReadInt();
    std::string NextToken();

private:
    std::string m_text;
    size_t m_place = 0;
    std::vector<std::string_view> m_tokens;
    size_t m_tokenIndex = 0;
};

// The file stands, whole, once Close has said so.
class CSVWriter {
public:
    CSVWriter(std::string fileName, const std::vector<std::string>& columns);
    ~CSVWriter() { Close(); }
    CSVWriter(const CSVWriter&) = delete;
    CSVWriter& operator=(const CSVWriter&) = delete;

    void WriteString(std::string_view value);
    void WriteInt(int value);
    void EndRow();
    bool Close();

private:
    std::string m_fileName;
    std::string m_text;
    bool m_startOfLine = true;
    std::optional<bool> m_written;
};

} // namespace vantrel
