/*
 * Answers HTTPS requests with one fixed reply, under a certificate made in the constructor.
 * OpenSSL never touches a socket: arriving bytes go into one memory buffer, and what the session
 * puts into the other is sent back. `WriteCertificate` saves the certificate as PEM, so that a
 * client can be given it.
 */
#pragma once

#include "host/net/tcp_listener.h"

#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>

/// An HTTPS server whose certificate nobody but itself has signed.
class SelfSignedServer
{
public:
    // `address` is a subject alternative name in OpenSSL's notation, with its kind in front, as in
    // "DNS:localhost".
    explicit SelfSignedServer(const char* address) : key(EVP_EC_gen("P-256")), certificate(X509_new())
    {
        // Versions count from zero, so 2 means version 3, the one that allows extensions.
        X509_set_version(certificate, 2);
        X509_gmtime_adj(X509_getm_notBefore(certificate), -3600);
        X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
        X509_set_pubkey(certificate, key);
        const auto* name = reinterpret_cast<const unsigned char*>("test");
        X509_NAME_add_entry_by_txt(X509_get_subject_name(certificate), "CN", MBSTRING_ASC, name, -1, -1, 0);
        X509_set_issuer_name(certificate, X509_get_subject_name(certificate));
        X509_EXTENSION* names = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, address);
        X509_add_ext(certificate, names, -1);
        // `X509_add_ext` stores a copy, so this one is still ours to free.
        X509_EXTENSION_free(names);
        // The signature covers all the fields above, so it comes after them.
        X509_sign(certificate, key, EVP_sha256());
        SSL_CTX_use_certificate(context, certificate);
        SSL_CTX_use_PrivateKey(context, key);
    }
    ~SelfSignedServer()
    {
        // Ends first, because its callback makes sessions from the context.
        listener = nullptr;
        SSL_CTX_free(context);
        X509_free(certificate);
        EVP_PKEY_free(key);
    }

    std::string url() const { return "https://127.0.0.1:" + std::to_string(listener->port()) + "/"; }
    void WriteCertificate(const std::string& path) const
    {
        BIO* file = BIO_new_file(path.c_str(), "w");
        PEM_write_bio_X509(file, certificate);
        BIO_free(file);
    }

private:
    void Serve(const std::shared_ptr<host::TcpConnection>& connection)
    {
        const std::shared_ptr<SSL> session(SSL_new(context), &SSL_free);
        BIO *in = BIO_new(BIO_s_mem()), *out = BIO_new(BIO_s_mem());
        // The session now owns both buffers and frees them with itself. The handler's copy of
        // `session` keeps it alive between calls.
        SSL_set_bio(session.get(), in, out);
        SSL_set_accept_state(session.get());
        // A plain pointer, since a shared one would make the connection own itself through its
        // handler.
        connection->received = [=, to = connection.get()](std::string_view bytes) {
            static constexpr std::string_view Answer = "HTTP/1.1 200 OK\r\nContent-Length: 6\r\n\r\nsecret";
            char buffer[4096];
            BIO_write(in, bytes.data(), static_cast<int>(bytes.size()));
            // `SSL_read` also carries the handshake on, and gives nothing positive until request
            // data can be read.
            if (SSL_read(session.get(), buffer, sizeof buffer) > 0) SSL_write(session.get(), Answer.data(), Answer.size());
            // Runs even without a request, because handshake replies wait here too. 5000 bytes
            // leave as 4096 and 904.
            for (int count; (count = BIO_read(out, buffer, sizeof buffer)) > 0;) to->Send({buffer, static_cast<size_t>(count)});
        };
    }

    SSL_CTX* const context = SSL_CTX_new(TLS_server_method());
    EVP_PKEY* const key;
    X509* const certificate;
    // Port 0 lets the system choose a free one, which `url` then reports.
    std::unique_ptr<host::TcpListener> listener =
        std::make_unique<host::TcpListener>(0, 65536, [this](const auto& connection) { Serve(connection); });
};
