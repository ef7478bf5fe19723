namespace Toybox.Config;

/// <summary>The list of all assets that may be named by key.</summary>
public interface IAssetKeys
{
    bool Has(string kind, string key);
}
