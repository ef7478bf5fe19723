using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using System.Text;

namespace Toybox.Server;

/// <summary>Proves that a client has the private half of a key.</summary>
/// <param name="key">The public half.</param>
/// <param name="host">The host name or address to which the client has connected.</param>
/// <param name="signature">Signs the server's challenge and the host.</param>
internal sealed record KeyProof(byte[] key, string host, byte[] signature);

/// <summary>
/// Checks the keys of the players' computers, which open accounts without a password, as with SSH. A client signs a random text, the challenge,
/// and the host to which it has connected. So a dishonest server that players visit can't pass their logins on to this one.
/// </summary>
/// <param name="certificate">The server's certificate. Without one, only its own computer or a proxy connects to it, and any host is right.</param>
internal sealed class LoginKeys(X509Certificate2? certificate)
{
    private readonly byte[] secret = RandomNumberGenerator.GetBytes(32);

    private static long Minute => Environment.TickCount64 / 60_000;

    /// <summary>The text to be signed. It changes every minute, so the server needn't remember one for each client.</summary>
    public string Challenge => ChallengeOf(Minute);

    /// <summary>Returns the hash of the key, by which accounts know it.</summary>
    /// <exception cref="Refusal">The proof is wrong.</exception>
    public string Check(KeyProof proof)
    {
        const string Invalid = "登录没有成功，请重试";
        try
        {
            Refusal.If(certificate?.MatchesHostname(proof.host) == false, "服务器的证书不是给这个地址的");
            using var key = ECDsa.Create();
            key.ImportSubjectPublicKeyInfo(proof.key, out _);
            Refusal.If(!HasSigned(key, Minute) && !HasSigned(key, Minute - 1), Invalid);
            return Convert.ToHexStringLower(SHA256.HashData(key.ExportSubjectPublicKeyInfo()));
        }
        catch (Exception e) when (e is CryptographicException or ArgumentException)
        {
            throw new Refusal(Invalid);
        }

        bool HasSigned(ECDsa key, long minute) =>
            key.VerifyData(Encoding.UTF8.GetBytes($"{ChallengeOf(minute)} {proof.host}"), proof.signature, HashAlgorithmName.SHA256);
    }

    private string ChallengeOf(long minute) => Convert.ToHexStringLower(HMACSHA256.HashData(secret, BitConverter.GetBytes(minute)));
}
