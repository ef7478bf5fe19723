using System.Net.Security;
using System.Security.Cryptography.X509Certificates;

namespace Toybox.Client;

/// <summary>Checks a server's certificate in the normal way, and keeps the reason for a refusal, to show it to the player.</summary>
internal sealed class CertificateCheck
{
    // Written on the thread of the connection, read on the main thread.
    private volatile string? problem;

    /// <summary>What is wrong with the last certificate, as a text for the player; null if it was accepted.</summary>
    public string? Problem => problem;

    /// <summary>Called for each new connection, with the errors that the system has found.</summary>
    public bool Accepts(object sender, X509Certificate? certificate, X509Chain? chain, SslPolicyErrors errors)
    {
        problem = ProblemOf(chain, errors);
        return problem == null;
    }

    /// <summary>
    /// A certificate can have several problems. A wrong address and a wrong date need a new certificate, so
    /// report them first. Otherwise the player would install this one as trusted, and it still wouldn't work.
    /// </summary>
    private static string? ProblemOf(X509Chain? chain, SslPolicyErrors errors)
    {
        if (errors == SslPolicyErrors.None) return null;
        if (errors.HasFlag(SslPolicyErrors.RemoteCertificateNameMismatch)) return "服务器的证书不是给这个地址的";
        bool isDateWrong = chain?.ChainStatus.Any(static status => status.Status.HasFlag(X509ChainStatusFlags.NotTimeValid)) == true;
        // A certificate that isn't valid yet was made by a computer whose clock was fast, or this one's clock is slow.
        return isDateWrong ? "证书已过期，请服主更换；也可能电脑时间不对" : "证书不受信任，请用服主最新的 host.crt";
    }
}
