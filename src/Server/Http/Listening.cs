/*
 * Turns the server's settings into what it needs to listen, and turns failures on the way into an
 * InvalidOperationException with a readable message. AddressOf, CertificateOf and WebHostOf each
 * check one setting and return its parsed form, while Start runs the app and explains network
 * errors. Nothing is stored between calls. AddressOf only looks at whether a certificate is named;
 * whether that file is usable comes out in CertificateOf.
 */
using System.Globalization;
using System.Net;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Connections;

namespace Toybox.Server;

/// <summary>The address, port, certificate and host of the server. Wrong settings are reported in a sentence for the person who started it.</summary>
internal static class Listening
{
    /// <summary>The HResult of the exception when a certificate can't be opened with the given password.</summary>
    private const int WrongPassword = unchecked((int)0x80070056);

    public static IPAddress AddressOf(ServerSettings settings)
    {
        // The name is handled first, because IPAddress.TryParse accepts only numeric addresses and
        // would reject it.
        if (settings.Address == "localhost") return IPAddress.Loopback;
        if (!IPAddress.TryParse(settings.Address, out var address))
            throw new InvalidOperationException($"\"{settings.Address}\" is no IP address. 0.0.0.0 stands for all addresses of this computer.");
        if (!IPAddress.IsLoopback(address) && settings.Certificate == null)
            throw new InvalidOperationException("Other computers can only connect over https, so the server needs a certificate.");
        return address;
    }

    public static X509Certificate2? CertificateOf(ServerSettings settings)
    {
        if (settings.Certificate is not { } file) return null;
        var certificate = Load(file, settings.CertificatePassword);
        // The server needs the private key for the TLS handshake, but a PFX file can also hold a
        // certificate alone.
        if (!certificate.HasPrivateKey) throw new InvalidOperationException($"The file {file} must contain the certificate's private key, too.");
        // NotAfter is in local time, so it is compared with Now and not with UtcNow.
        if (certificate.NotAfter < DateTime.Now)
            throw new InvalidOperationException(string.Create(CultureInfo.InvariantCulture,
                $"The certificate {file} expired on {certificate.NotAfter:yyyy-MM-dd}. The README says how to make a new one."));
        return certificate;
    }

    /// <summary>
    /// Null when no host is set. Building a Uri makes text that can't be a host name fail here,
    /// with a message that quotes the setting.
    /// </summary>
    public static string? WebHostOf(ServerSettings settings)
    {
        if (settings.Host == null) return null;
        try
        {
            return KeyProof.HostOf(new UriBuilder(Uri.UriSchemeHttps, settings.Host).Uri);
        }
        catch (UriFormatException)
        {
            throw new InvalidOperationException($"\"{settings.Host}\" is no host name. Leave out https:// and the port.");
        }
    }

    /// <summary>
    /// Rewords only failures with a network error somewhere in their chain of inner exceptions.
    /// Others pass through unchanged.
    /// </summary>
    public static async Task Start(WebApplication app, ServerSettings settings)
    {
        try
        {
            await app.StartAsync();
        }
        catch (Exception e) when (SocketErrorOf(e) is { } error)
        {
            throw new InvalidOperationException(error switch
            {
                SocketError.AddressAlreadyInUse => $"Another program uses port {settings.Port}.",
                SocketError.AddressNotAvailable => $"This computer doesn't have the address {settings.Address}.",
                SocketError.AccessDenied => $"Port {settings.Port} is only for administrators.",
                _ => $"{settings.Address}:{settings.Port} can't be used: {e.Message}",
            }, e);
        }
    }

    private static X509Certificate2 Load(string file, string? password)
    {
        try
        {
            return X509CertificateLoader.LoadPkcs12(File.ReadAllBytes(file), password);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or CryptographicException)
        {
            // The first matching case wins, so both password cases must stand before the general
            // CryptographicException. Missing access rights and other read errors fall to the last
            // case.
            throw new InvalidOperationException(e switch
            {
                FileNotFoundException or DirectoryNotFoundException => $"There is no certificate {file}.",
                CryptographicException { HResult: WrongPassword } when password == null =>
                    $"The certificate {file} needs a password.",
                CryptographicException { HResult: WrongPassword } => $"The password of the certificate {file} is wrong.",
                CryptographicException => $"{file} isn't a certificate in the PFX format.",
                _ => $"The certificate {file} can't be read: {e.Message}",
            }, e);
        }
    }

    /// <summary>The network error behind an exception; null when it has another reason.</summary>
    private static SocketError? SocketErrorOf(Exception failure) => failure switch
    {
        SocketException socket => socket.SocketErrorCode,
        AddressInUseException => SocketError.AddressAlreadyInUse,
        _ => failure.InnerException is { } inner ? SocketErrorOf(inner) : null,
    };
}
