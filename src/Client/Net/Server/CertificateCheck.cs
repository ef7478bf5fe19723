using System.Net.Security;
using System.Security.Cryptography.X509Certificates;

namespace Toybox.Client;

/// <summary>Checks a server's certificate in the normal way, and keeps the reason for a refusal, to show it to the player.</summary>
internal sealed class CertificateCheck
{
    private volatile string? objection;

    /// <summary>What is wrong with the last certificate; null if it was accepted.</summary>
    public string? Objection => objection;

    public bool Accepts(object sender, X509Certificate? certificate, X509Chain? chain, SslPolicyErrors errors)
    {
        // The first two problems need a new certificate, so report them before the player installs this one as trusted.
        objection = errors switch
        {
            SslPolicyErrors.None => null,
            _ when errors.HasFlag(SslPolicyErrors.RemoteCertificateNameMismatch) => "服务器的证书不是给这个地址的",
            _ when chain?.ChainStatus.Any(static status => status.Status.HasFlag(X509ChainStatusFlags.NotTimeValid)) == true =>
                "服务器的证书已过期，或者还没有生效",
            _ => "这台电脑不信任服务器的证书",
        };
        return objection == null;
    }
}
