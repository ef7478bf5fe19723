using System.Net.Security;
using System.Security.Cryptography.X509Certificates;

namespace Toybox.Client;

/// <summary>Checks a server's certificate like any other program, and remembers for the player why one was refused.</summary>
internal sealed class CertificateCheck
{
    private volatile string? objection;

    /// <summary>What is wrong with the certificate that was shown last.</summary>
    public string? Objection => objection;

    public bool Accepts(object sender, X509Certificate? certificate, X509Chain? chain, SslPolicyErrors errors)
    {
        // A new one is needed in the first two cases, so they are told before the player begins to trust this one.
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
