using System.Collections.Generic;
using System.Linq;
using Microsoft.CodeAnalysis;
using Toybox.UiKit.Layout;

namespace Toybox.UiKit.Generator
{
    /// <summary>All layouts and styles of one build.</summary>
    internal sealed class World : ILayoutWorld
    {
        private readonly Compilation compilation;
        private readonly Dictionary<string, LayoutFile> components = new Dictionary<string, LayoutFile>();
        private readonly HashSet<string> frames = new HashSet<string>(), texts = new HashSet<string>(),
            icons = new HashSet<string>(), colors = new HashSet<string>();

        public World(Compilation compilation) => this.compilation = compilation;

        public void Add(LayoutFile file) => components[file.Package + "." + file.Name] = file;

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

        public LayoutFile? Component(string package, string name) =>
            components.TryGetValue(package + "." + name, out var file) || components.TryGetValue(name, out file) ? file : null;

        /// <summary>Whether a transition plays by itself, or is started by another one.</summary>
        public bool Starts(LayoutFile file, string transition) =>
            file.Transitions.Any(node => node.Name == transition && node["auto"] == "true")
            || components.Values.Any(other => other.Transitions.SelectMany(node => node.Children).Any(track =>
                track.Tag == "set" && track["play"] == transition && (other == file || track["of"] != null)));

        public bool IsForeign(string package, string name) => ForeignClass(package, name) != null;

        /// <summary>The class of a component that another project has made.</summary>
        public string? ForeignClass(string package, string name) =>
            compilation.GetTypeByMetadataName(package + "." + name) != null ? package + "." + name
            : name.IndexOf('.') > 0 && compilation.GetTypeByMetadataName(name) != null ? name : null;
    }
}
