using System.Net;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;

namespace Toybox.Server;

/// <summary>
/// Checks the keys of the players' computers, which open accounts without a password, as with SSH. A client signs a challenge, and the host to
/// which it has connected. So a dishonest server at another host can't pass its visitors' logins on to this one.
/// </summary>
/// <param name="certificate">Contains the server's hosts. Without one, only players on this computer connect to it, or a web server.</param>
/// <param name="webHost">The host of that web server.</param>
internal sealed class LoginKeys(X509Certificate2? certificate, string? webHost)
{
    private readonly byte[] secret = RandomNumberGenerator.GetBytes(32);

    private static long Minute => Environment.TickCount64 / 60_000;

    /// <summary>It changes every minute, so the server needn't remember one for each client.</summary>
    public string Challenge => ChallengeOf(Minute);

    /// <summary>The text by which an account knows a key.</summary>
    public static string HashOf(byte[] key) => Convert.ToHexStringLower(SHA256.HashData(key));

    /// <summary>Returns the hash of a key, if the client really has it.</summary>
    /// <exception cref="Refusal">The client doesn't have the key, or has connected to another server.</exception>
    public string Check(KeyProof proof)
    {
        Refusal.If(!IsOwnHost(proof.host), webHost == null
            ? $"服务器不认识这个地址。请服主启动时加上：\n--host {proof.host}"
            : $"这个服务器现在的地址是 {webHost}");
        bool isCurrent = proof.challenge == ChallengeOf(Minute) || proof.challenge == ChallengeOf(Minute - 1);
        Refusal.If(!isCurrent || !IsSigned(proof), "登录没有成功，请重试");
        return HashOf(proof.key);
    }

    private static bool IsSigned(KeyProof proof)
    {
        try
        {
            using var key = ECDsa.Create();
            key.ImportSubjectPublicKeyInfo(proof.key, out _);
            return key.VerifyData(KeyProof.TextOf(proof.host, proof.challenge), proof.signature, HashAlgorithmName.SHA256);
        }
        catch (Exception)
        {
            // A wrong key can lead to many kinds of exceptions, for example when it names an unknown curve.
            return false;
        }
    }

    private bool IsOwnHost(string host)
    {
        if (webHost != null) return host == webHost;
        if (Uri.CheckHostName(host) == UriHostNameType.Unknown) return false;
        if (certificate != null) return certificate.MatchesHostname(host);
        return host == "localhost" || IPAddress.TryParse(host, out var address) && IPAddress.IsLoopback(address);
    }

    private string ChallengeOf(long minute) => Convert.ToHexStringLower(HMACSHA256.HashData(secret, BitConverter.GetBytes(minute)));
}
