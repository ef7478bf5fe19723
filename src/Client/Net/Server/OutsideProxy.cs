using System.Net;

namespace Toybox.Client;

/// <summary>
/// The proxy that this computer is set to use, for addresses beyond it. Its own addresses lead a proxy to another server or to
/// none, and what is sent there is nobody else's business.
/// </summary>
internal sealed class OutsideProxy : IWebProxy
{
    public static readonly OutsideProxy Instance = new();

    public ICredentials? Credentials
    {
        get => HttpClient.DefaultProxy.Credentials;
        set => HttpClient.DefaultProxy.Credentials = value;
    }

    public Uri? GetProxy(Uri destination) => destination.IsLoopback ? null : HttpClient.DefaultProxy.GetProxy(destination);

    public bool IsBypassed(Uri host) => host.IsLoopback || HttpClient.DefaultProxy.IsBypassed(host);
}
