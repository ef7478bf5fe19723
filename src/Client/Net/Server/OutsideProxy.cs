using System.Net;

namespace Toybox.Client;

/// <summary>
/// Uses this computer's proxy settings, but not for servers on the same computer (loopback addresses): on
/// a proxy, such an address would mean the proxy itself, and it must not see what is sent to them.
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
