using Microsoft.CodeAnalysis;

namespace Toybox.UiKit.Generator
{
    /// <summary>Makes a typed class from every layout file.</summary>
    [Generator]
    public sealed class LayoutGenerator : IIncrementalGenerator
    {
        public void Initialize(IncrementalGeneratorInitializationContext context)
        {
        }
    }
}
