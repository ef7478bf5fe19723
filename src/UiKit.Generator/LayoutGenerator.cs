/*
 * Turns the .xml files among the compilation's additional files into C# source and build errors.
 * Initialize gathers all of them, with the compilation, into a single input for Generate. Generate
 * first reads every file into a World, then checks each layout against that World and writes its
 * class, and last writes one binder per package. Reading must be finished before checking starts,
 * because a layout can refer to styles and components from files that come later in the order.
 * Mistakes from both steps go through Report.
 */
using System.Collections.Generic;
using System.Collections.Immutable;
using System.IO;
using System.Linq;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.Text;
using Toybox.UiKit.Layout;

namespace Toybox.UiKit.Generator
{
    /// <summary>Makes a typed class from every layout file, and reports the mistakes of layouts as errors of the build.</summary>
    [Generator]
    public sealed class LayoutGenerator : IIncrementalGenerator
    {
        private static readonly DiagnosticDescriptor MistakeInLayout = new DiagnosticDescriptor("UI001", "Mistake in a layout",
            messageFormat: "{0}", category: "Layout", DiagnosticSeverity.Error, isEnabledByDefault: true);

        public void Initialize(IncrementalGeneratorInitializationContext context)
        {
            var files = context.AdditionalTextsProvider
                .Where(text => text.Path.EndsWith(".xml", System.StringComparison.OrdinalIgnoreCase))
                .Select((text, cancel) => new Source(text.Path, text.GetText(cancel)?.ToString() ?? ""))
                .Collect();
            // The compilation is part of the input because World looks up component classes of
            // other projects in it. A change to C# code therefore runs Generate again too, not
            // just a change to a layout.
            context.RegisterSourceOutput(files.Combine(context.CompilationProvider), (output, pair) => Generate(output, pair.Left, pair.Right));
        }

        private static void Generate(SourceProductionContext output, ImmutableArray<Source> sources, Compilation compilation)
        {
            var world = new World(compilation);
            var layouts = new List<(Source Source, LayoutFile File)>();
            // A fixed order makes the output independent of the order in which the compiler passes
            // the files. It also decides which of two layouts with the same class gets it: the one
            // whose path sorts first.
            foreach (var source in sources.OrderBy(source => source.Path, System.StringComparer.Ordinal))
            {
                try
                {
                    if (source.Name == "theme" || source.Name == "icons")
                    {
                        world.AddStyles(LayoutNode.Read(source.Text, allowText: true));
                        continue;
                    }
                    var file = LayoutFile.Read(source.Package, source.Name, source.Text);
                    layouts.Add((source, file));
                    world.Add(file);
                }
                catch (LayoutException e)
                {
                    // Reading stops at the first mistake, so a file reports one here and is left
                    // out of the later steps, while the other files continue.
                    Report(output, source, e.Mistake);
                }
            }
            var classes = new HashSet<string>();
            foreach (var (source, file) in layouts)
            {
                // These mistakes don't keep the class from being written below, so code that uses
                // it still finds its type.
                foreach (var mistake in LayoutCheck.Run(file, world)) Report(output, source, mistake);
                // AddSource throws when a name is used twice, so a repeated class must be caught
                // before the call.
                if (classes.Add(file.Package + "." + file.Class))
                    output.AddSource(file.Package + "." + file.Class + ".g.cs", ClassWriter.WriteComponent(file, world));
                else
                    Report(output, source,
                        new LayoutMistake(line: 1, column: 1, "The class " + file.Class + " already belongs to another layout."));
            }
            foreach (var package in layouts.Select(layout => layout.File).GroupBy(file => file.Package))
                output.AddSource(package.Key + "Binder.g.cs", ClassWriter.WriteBinder(package.Key, package));
        }

        private static void Report(SourceProductionContext output, Source source, LayoutMistake mistake)
        {
            // The compiler counts lines and columns from 0.
            var position = new LinePosition(mistake.Line - 1, mistake.Column - 1);
            var location = Location.Create(source.Path, textSpan: default, new LinePositionSpan(position, position));
            output.ReportDiagnostic(Diagnostic.Create(MistakeInLayout, location, mistake.Message));
        }

        /// <summary>A file with its text. The compiler only runs the generator again when one of them is no longer equal.</summary>
        private sealed class Source : System.IEquatable<Source>
        {
            public Source(string path, string text)
            {
                Path = path;
                Text = text;
            }

            public string Path { get; }
            public string Text { get; }
            public string Name => System.IO.Path.GetFileNameWithoutExtension(Path);

            /// <summary>The name of the first folder below "ui", whatever subfolder the file is in.</summary>
            public string Package
            {
                get
                {
                    string[] folders = Path.Split('/', '\\');
                    // For "game/ui/shop/parts/row.xml" the last "ui" is at index 1, so the result
                    // is folders[2], "shop".
                    return folders[System.Array.LastIndexOf(folders, "ui") + 1];
                }
            }

            public bool Equals(Source? other) => other != null && Path == other.Path && Text == other.Text;
            public override bool Equals(object? other) => Equals(other as Source);
            public override int GetHashCode() => Path.GetHashCode() ^ Text.GetHashCode();
        }
    }
}
