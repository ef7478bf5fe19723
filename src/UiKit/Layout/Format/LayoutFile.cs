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
        /// <summary>The name of the generated class. A file whose name isn't a valid class name needs the attribute class="...".</summary>
        public string Class => Root["class"] ?? Name;
        public IReadOnlyList<LayoutNode> Controllers { get; }
        public IReadOnlyList<LayoutNode> Transitions { get; }
        /// <summary>The elements to draw; groups contain their members.</summary>
        public IReadOnlyList<LayoutNode> Elements { get; }

        /// <exception cref="LayoutException">The text isn't valid XML.</exception>
        public static LayoutFile Read(string package, string name, string xml) => new LayoutFile(package, name, LayoutNode.Read(xml));

        /// <summary>All elements with a name, including those in groups and inner components.</summary>
        public IEnumerable<LayoutNode> NamedElements() => NamedElements(Elements);

        private static IEnumerable<LayoutNode> NamedElements(IEnumerable<LayoutNode> nodes)
        {
            foreach (var node in nodes)
            {
                // A "when" isn't an element: it holds the element's values for some pages.
                if (node.Tag == "when") continue;
                if (node.Name.Length > 0) yield return node;
                foreach (var inner in NamedElements(node.Children)) yield return inner;
            }
        }

        public static string[] PagesOf(LayoutNode controller) => LayoutValues.Words(controller["pages"] ?? "");

        /// <summary>The member of the generated class: "m_" and the element's name, with "_" for each character that C# doesn't allow.</summary>
        public static string MemberName(string name)
        {
            var member = new StringBuilder("m_");
            foreach (char c in name) member.Append(char.IsLetterOrDigit(c) ? c : '_');
            return member.ToString();
        }
    }
}
