using System.Collections.Generic;
using System.Linq;
using Microsoft.CodeAnalysis;
using Toybox.UiKit.Layout;

namespace Toybox.UiKit.Generator
{
    /// <summary>All layouts and styles of one build: the names that layouts can refer to.</summary>
    internal sealed class World : ILayoutWorld
    {
        private readonly Compilation compilation;
        private readonly Dictionary<string, LayoutFile> components = new Dictionary<string, LayoutFile>();
        private readonly HashSet<string> frames = new HashSet<string>(), texts = new HashSet<string>(),
            icons = new HashSet<string>(), colors = new HashSet<string>();

        public World(Compilation compilation) => this.compilation = compilation;

        public void Add(LayoutFile file) => components[file.Package + "." + file.Name] = file;

        /// <summary>Adds the names from theme.xml or icons.xml.</summary>
        public void AddStyles(LayoutNode root)
        {
            foreach (var node in root.Children)
                switch (node.Tag)
                {
                    case "frame": frames.Add(node.Name); break;
                    case "text": texts.Add(node.Name); break;
                    case "color": colors.Add(node.Name); break;
                    case "icon": case "glyph": case "picture": icons.Add(node.Name); break;
                }
        }

        public IReadOnlyCollection<string> Frames => frames;
        public IReadOnlyCollection<string> Texts => texts;
        public IReadOnlyCollection<string> Icons => icons;
        public IReadOnlyCollection<string> Colors => colors;

        public LayoutFile? Component(string package, string name)
        {
            if (components.TryGetValue(package + "." + name, out var inPackage)) return inPackage;
            return components.TryGetValue(name, out var byFullName) ? byFullName : null;
        }

        /// <summary>Whether a transition plays automatically, or is played by another transition.</summary>
        public bool PlaysWithoutCode(LayoutFile file, string transition) =>
            file.Transitions.Any(node => node.Name == transition && node["auto"] == "true")
            || components.Values.Any(other => HasTrackThatPlays(other, file, transition));

        /// <summary>A &lt;set play="..."&gt; plays a transition of its own layout, or with "of" one of a component inside it.</summary>
        private static bool HasTrackThatPlays(LayoutFile layout, LayoutFile owner, string transition) =>
            layout.Transitions.SelectMany(node => node.Children)
                .Any(track => track.Tag == "set" && track["play"] == transition && (layout == owner || track["of"] != null));

        public bool IsForeign(string package, string name) => ForeignClass(package, name) != null;

        /// <summary>The full name of a component's class that another project has generated.</summary>
        public string? ForeignClass(string package, string name)
        {
            string inPackage = package + "." + name;
            if (compilation.GetTypeByMetadataName(inPackage) != null) return inPackage;
            bool hasPackage = name.IndexOf('.') > 0;
            return hasPackage && compilation.GetTypeByMetadataName(name) != null ? name : null;
        }
    }
}
