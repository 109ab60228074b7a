// A web server on this computer for tests: answers each request with whatever bytes the test says.
#pragma once

#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

class LocalServer {
public:
    // From the whole request to the whole answer. An empty one closes the line without a word.
    using Answer = std::function<std::string(const std::string& request)>;

    // With a name for its certificate it speaks TLS.
    explicit LocalServer(Answer answer, const std::string& certificateName = "");
    ~LocalServer();

    std::string Address() const;
    std::vector<std::string> Requests();
    const std::string& Certificate() const { return m_certificate; }

    // An answer with this body, and more headers with \r\n behind each.
    static std::string Reply(const std::string& body, const std::string& headers = "",
                             const std::string& status = "200 OK");

private:
    void Run();
    void Serve(int connection);

    Answer m_answer;
    bool m_isSecure;
    // As it stands in a .pem file.
    std::string m_certificate;
    void* m_context = nullptr;
    int m_socket = -1;
    int m_port = 0;
    std::mutex m_mutex;
    std::vector<std::string> m_requests;
    std::thread m_thread;
};
