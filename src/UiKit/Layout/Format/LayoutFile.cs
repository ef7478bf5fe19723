using System.Collections.Generic;
using System.Linq;
using System.Text;

namespace Toybox.UiKit.Layout
{
    /// <summary>The layout of one component.</summary>
    public sealed class LayoutFile
    {
        private LayoutFile(string package, string name, LayoutNode root)
        {
            Package = package;
            Name = name;
            Root = root;
            Controllers = root.Children.Where(node => node.Tag == "controller").ToList();
            Transitions = root.Children.Where(node => node.Tag == "transition").ToList();
            Elements = root.Children.Where(node => node.Tag != "controller" && node.Tag != "transition").ToList();
        }

        public string Package { get; }
        /// <summary>The component's name in its package, which is the file's name.</summary>
        public string Name { get; }
        public LayoutNode Root { get; }
        public string Address => "kit://" + Package + "/" + Name;
        /// <summary>The name of the generated class. A file whose name isn't a valid class name must set it.</summary>
        public string Class => Root["class"] ?? Name;
        public IReadOnlyList<LayoutNode> Controllers { get; }
        public IReadOnlyList<LayoutNode> Transitions { get; }
        /// <summary>The elements to draw; groups contain their members.</summary>
        public IReadOnlyList<LayoutNode> Elements { get; }

        /// <exception cref="LayoutException">The text is no XML.</exception>
        public static LayoutFile Read(string package, string name, string xml) => new LayoutFile(package, name, LayoutNode.Read(xml));

        /// <summary>All named elements, including those in groups and inner components.</summary>
        public IEnumerable<LayoutNode> Named() => Named(Elements);

        private static IEnumerable<LayoutNode> Named(IEnumerable<LayoutNode> nodes)
        {
            foreach (var node in nodes)
            {
                if (node.Tag == "when") continue;
                if (node.Name.Length > 0) yield return node;
                foreach (var below in Named(node.Children)) yield return below;
            }
        }

        public static string[] PagesOf(LayoutNode controller) => LayoutValues.Words(controller["pages"] ?? "");

        /// <summary>A member's name: "m_" and the element's name, in which signs that C# doesn't allow become "_".</summary>
        public static string Member(string name)
        {
            var member = new StringBuilder("m_");
            foreach (char c in name) member.Append(char.IsLetterOrDigit(c) ? c : '_');
            return member.ToString();
        }
    }
}
