#include "tests/save/LocalServer.h"

#include <arpa/inet.h>
#include <csignal>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <stdexcept>
#include <sys/socket.h>
#include <unistd.h>

namespace {

// A certificate that is signed by itself, for a day.
SSL_CTX* MakeContext(const std::string& name, std::string& certificate)
{
    EVP_PKEY* key = EVP_RSA_gen(2048);
    X509* x509 = X509_new();
    X509_set_version(x509, 2);
    ASN1_INTEGER_set(X509_get_serialNumber(x509), 1);
    X509_gmtime_adj(X509_getm_notBefore(x509), -3600);
    X509_gmtime_adj(X509_getm_notAfter(x509), 86400);
    X509_set_pubkey(x509, key);
    X509_NAME* subject = X509_get_subject_name(x509);
    X509_NAME_add_entry_by_txt(subject, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("test"), -1, -1, 0);
    X509_set_issuer_name(x509, subject);
    X509_EXTENSION* names = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, name.c_str());
    X509_add_ext(x509, names, -1);
    X509_EXTENSION_free(names);
    X509_sign(x509, key, EVP_sha256());

    SSL_CTX* context = SSL_CTX_new(TLS_server_method());
    SSL_CTX_use_certificate(context, x509);
    SSL_CTX_use_PrivateKey(context, key);
    BIO* memory = BIO_new(BIO_s_mem());
    PEM_write_bio_X509(memory, x509);
    char* text = nullptr;
    auto size = size_t(BIO_get_mem_data(memory, &text));
    certificate.assign(text, size);
    BIO_free(memory);
    X509_free(x509);
    EVP_PKEY_free(key);
    return context;
}

bool IsWhole(const std::string& request)
{
    size_t end = request.find("\r\n\r\n");
    if (end == request.npos)
        return false;
    size_t length = request.find("Content-Length: ");
    return length == request.npos || request.size() >= end + 4 + std::stoul(request.substr(length + 16));
}

} // namespace

LocalServer::LocalServer(Answer answer, const std::string& certificateName)
    : m_answer(std::move(answer)), m_isSecure(!certificateName.empty())
{
    if (m_isSecure)
        m_context = MakeContext(certificateName, m_certificate);
    m_socket = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    if (bind(m_socket, reinterpret_cast<sockaddr*>(&address), size) != 0 || listen(m_socket, 8) != 0 ||
        getsockname(m_socket, reinterpret_cast<sockaddr*>(&address), &size) != 0)
        throw std::runtime_error("no port for the test's server");
    m_port = ntohs(address.sin_port);
    m_thread = std::thread([this] { Run(); });
}

LocalServer::~LocalServer()
{
    shutdown(m_socket, SHUT_RDWR);
    m_thread.join();
    close(m_socket);
    SSL_CTX_free(static_cast<SSL_CTX*>(m_context));
}

std::string LocalServer::Address() const
{
    return (m_isSecure ? "https://127.0.0.1:" : "http://127.0.0.1:") + std::to_string(m_port);
}

std::vector<std::string> LocalServer::Requests()
{
    std::scoped_lock lock(m_mutex);
    return m_requests;
}

std::string LocalServer::Reply(const std::string& body, const std::string& headers, const std::string& status)
{
    return "HTTP/1.1 " + status + "\r\n" + headers + "Content-Length: " + std::to_string(body.size()) +
           "\r\nConnection: close\r\n\r\n" + body;
}

void LocalServer::Run()
{
    // A client that doesn't trust the certificate hangs up, and writing to it must not end the tests.
    sigset_t signals;
    sigemptyset(&signals);
    sigaddset(&signals, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);
    while (true) {
        int connection = accept(m_socket, nullptr, nullptr);
        if (connection < 0)
            return;
        timeval patience{.tv_sec = 5, .tv_usec = 0};
        setsockopt(connection, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
        Serve(connection);
        close(connection);
    }
}

void LocalServer::Serve(int connection)
{
    SSL* ssl = nullptr;
    if (m_isSecure) {
        ssl = SSL_new(static_cast<SSL_CTX*>(m_context));
        SSL_set_fd(ssl, connection);
        if (SSL_accept(ssl) != 1) {
            SSL_free(ssl);
            return;
        }
    }
    std::string request;
    char bytes[4096];
    while (!IsWhole(request)) {
        auto count = ssl ? SSL_read(ssl, bytes, sizeof bytes) : recv(connection, bytes, sizeof bytes, 0);
        if (count <= 0)
            break;
        request.append(bytes, size_t(count));
    }
    {
        std::scoped_lock lock(m_mutex);
        m_requests.push_back(request);
    }
    std::string reply = m_answer(request);
    for (size_t at = 0; at < reply.size();) {
        auto count = ssl ? SSL_write(ssl, reply.data() + at, int(reply.size() - at))
                         : send(connection, reply.data() + at, reply.size() - at, MSG_NOSIGNAL);
        if (count <= 0)
            break;
        at += size_t(count);
    }
    if (ssl)
        SSL_shutdown(ssl);
    SSL_free(ssl);
}
