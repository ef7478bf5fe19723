using System;
using System.Collections.Generic;
using System.Linq;

namespace Toybox.UiKit.Layout
{
    /// <summary>The names outside its own file that a layout can refer to.</summary>
    public interface ILayoutWorld
    {
        IReadOnlyCollection<string> Frames { get; }
        IReadOnlyCollection<string> Texts { get; }
        IReadOnlyCollection<string> Icons { get; }
        IReadOnlyCollection<string> Colors { get; }
        /// <summary>A component by its name or by "Package.Name".</summary>
        LayoutFile? Component(string package, string name);
        /// <summary>A component of another program part, known only by its class.</summary>
        bool IsForeign(string package, string name);
    }

    /// <summary>Finds every mistake of a layout, each with its place.</summary>
    public sealed class LayoutCheck
    {
        // Elements that can't calculate their own size.
        private static readonly string[] NeedsSize = { "component", "button", "label", "progress", "slider", "combo", "input",
            "frame", "loader", "graph", "list" };

        private readonly LayoutFile file;
        private readonly ILayoutWorld world;
        private readonly List<LayoutMistake> mistakes = new List<LayoutMistake>();
        private readonly HashSet<string> names;

        private LayoutCheck(LayoutFile file, ILayoutWorld world)
        {
            this.file = file;
            this.world = world;
            names = new HashSet<string>(file.Named().Select(node => node.Name));
        }

        public static IReadOnlyList<LayoutMistake> Run(LayoutFile file, ILayoutWorld world)
        {
            var check = new LayoutCheck(file, world);
            check.Root();
            return check.mistakes;
        }

        private void Root()
        {
            var root = file.Root;
            var rules = LayoutRules.Element(root.Tag);
            if (rules == null || !rules.IsOwn)
            {
                Add(root, "A component begins with one of: " + string.Join(", ", LayoutRules.RootTags) + ".");
                return;
            }
            if (root["size"] == null) Add(root, "A component needs its size=\"width height\".");
            if (!IsClassName(file.Class))
                Add(root, "\"" + file.Class + "\" can't be the name of a class. Give it one with class=\"...\".");
            Attributes(root, rules, null, root: true);
            Duplicates(file.Controllers.Concat(file.Transitions).Concat(file.Named()));
            foreach (var controller in file.Controllers) Controller(controller);
            foreach (var element in file.Elements) Element(element);
            foreach (var transition in file.Transitions) Transition(transition);
        }

        private void Duplicates(IEnumerable<LayoutNode> nodes)
        {
            var members = new HashSet<string>();
            foreach (var node in nodes)
            {
                if (node.Name.Length == 0) Add(node, "<" + node.Tag + "> needs a name.");
                else if (!members.Add(LayoutFile.Member(node.Name))) AddAt(node, "name", "The name \"" + node.Name + "\" is taken twice.");
            }
        }

        private void Controller(LayoutNode node)
        {
            Attributes(node, LayoutRules.Other("controller")!, null);
            var pages = LayoutFile.PagesOf(node);
            if (pages.Length == 0) Add(node, "A controller needs its pages=\"first second\".");
            foreach (var twice in pages.GroupBy(page => page).Where(group => group.Count() > 1))
                AddAt(node, "pages", "The page \"" + twice.Key + "\" is there twice.");
            if (node["start"] is string start && !pages.Contains(start)) AddAt(node, "start", "There is no page \"" + start + "\".");
        }

        private void Element(LayoutNode node)
        {
            var rules = LayoutRules.Element(node.Tag);
            LayoutFile? component = null;
            if (rules == null)
            {
                component = world.Component(file.Package, node.Tag);
                if (component == null && !world.IsForeign(file.Package, node.Tag))
                {
                    Add(node, "There is no component \"" + node.Tag + "\", and no element of that name."
                        + Nearest(node.Tag, LayoutRules.ElementTags));
                    return;
                }
                if (component != null && component.Address == file.Address)
                {
                    Add(node, "A component can't contain itself.");
                    return;
                }
            }
            Attributes(node, rules ?? LayoutRules.Placed, component);
            if (rules != null && NeedsSize.Contains(node.Tag) && node["size"] == null && node["inset"] == null)
                Add(node, "<" + node.Tag + "> needs a size=\"...\" or inset=\"...\".");
            if (node["at"] != null && node["inset"] != null) AddAt(node, "inset", "Either at=\"...\" or inset=\"...\".");
            foreach (var child in node.Children)
            {
                if (child.Tag == "when") When(child, node, component);
                else if (rules != null && (rules.IsOwn || LayoutRules.IsGroup(node.Tag) || node.Tag == "list")) Element(child);
                else Add(child, "<" + node.Tag + "> takes no <" + child.Tag + "> inside.");
            }
        }

        private void When(LayoutNode node, LayoutNode owner, LayoutFile? component)
        {
            if (node["is"] == null) Add(node, "<when> needs is=\"controller=page\".");
            var rules = LayoutRules.Other("when")!;
            var ownerRules = LayoutRules.Element(owner.Tag) ?? LayoutRules.Placed;
            Attributes(node, rules, component);
            foreach (var attribute in node.Attributes)
            {
                if (attribute.Name == "is" || rules[attribute.Name] == null) continue;
                if (ownerRules[attribute.Name] == null)
                    Add(attribute, "<" + owner.Tag + "> has no \"" + attribute.Name + "\" to change.");
                else if (attribute.Name == "style") Value(attribute, ownerRules["style"]!, component);
            }
        }

        private void Transition(LayoutNode node)
        {
            Attributes(node, LayoutRules.Other("transition")!, null);
            foreach (var track in node.Children)
            {
                var rules = LayoutRules.TrackOf(track.Tag);
                if (rules == null) Add(track, "A transition has no <" + track.Tag + ">." + Nearest(track.Tag, LayoutRules.TrackTags));
                else Attributes(track, rules, null);
            }
        }

        private void Attributes(LayoutNode node, LayoutRules rules, LayoutFile? component, bool root = false)
        {
            foreach (var attribute in node.Attributes)
            {
                if (root && attribute.Name == "class") continue;
                var rule = rules[attribute.Name];
                if (rule == null || component != null && !Takes(component, attribute.Name))
                    Add(attribute, "<" + node.Tag + "> has no \"" + attribute.Name + "\"." + Nearest(attribute.Name, rules.Names));
                else Value(attribute, rule, component);
            }
        }

        /// <summary>
        /// Whether a placed component accepts this attribute, which depends on its type. "text" also needs a text element named "title".
        /// </summary>
        private static bool Takes(LayoutFile component, string attribute)
        {
            if (attribute is "pages" or "is" || LayoutRules.Element("group")![attribute] != null) return true;
            var kind = LayoutRules.Element(component.Root.Tag);
            return kind == null || kind[attribute == "text" ? "title" : attribute] != null;
        }

        private void Value(LayoutAttribute attribute, LayoutAttributeRule rule, LayoutFile? component)
        {
            if (MistakeIn(attribute, rule, component) is { } mistake)
                Add(attribute, attribute.Name + "=\"" + attribute.Value + "\": " + mistake
                    + (mistake.EndsWith("?", StringComparison.Ordinal) ? "" : "."));
        }

        private string? MistakeIn(LayoutAttribute attribute, LayoutAttributeRule rule, LayoutFile? component)
        {
            string value = attribute.Value;
            return rule.Value switch
            {
                LayoutValue.Name => value.Trim().Length > 0 && !value.Any(char.IsWhiteSpace) ? null : "A name is one word",
                LayoutValue.Number => LayoutValues.Number(value, out _) ? null : "A number is expected",
                LayoutValue.Count => int.TryParse(value, out _) ? null : "A whole number is expected",
                LayoutValue.Flag => value is "true" or "false" ? null : "true or false is expected",
                LayoutValue.Color => LayoutValues.Color(value, out _) || world.Colors.Contains(value.Split(' ')[0]) ? null
                    : "A colour is written RRGGBB, RRGGBBAA, or as a colour of the theme",
                LayoutValue.Pair => LayoutValues.Numbers(value, 2, 2) != null ? null : "Two numbers are expected",
                LayoutValue.Size => LayoutValues.Numbers(value, 1, 2) is not { } size ? "A width, or a width and a height is expected"
                    : size.Any(side => side < 0) ? "A size is never negative" : null,
                LayoutValue.OneOrTwo => LayoutValues.Numbers(value, 1, 2) != null ? null : "One or two numbers are expected",
                LayoutValue.Sides => LayoutValues.Sides(value) != null ? null : "One, two or four numbers are expected",
                LayoutValue.Places => LayoutValues.Places(value, out _, out _) ? null
                    : "A place is written \"24 18\", \"center 40\" or \"right-16 bottom-20\"",
                LayoutValue.Word => (attribute.Name == "anchor" ? LayoutValues.Words(value) : new[] { value }).All(rule.Words.Contains) ? null
                    : "Expected is one of: " + string.Join(", ", rule.Words),
                LayoutValue.Frame => Known(value, world.Frames, "The theme has no frame of this name"),
                LayoutValue.TextStyle => value == "caption" ? null : Known(value, world.Texts, "The theme has no text style of this name"),
                LayoutValue.Icon => value.Length == 0 || IsAddress(value) ? null : Known(value, world.Icons, "There is no icon of this name"),
                LayoutValue.Url => value.Length == 0 || IsAddress(value) || world.Component(file.Package, value) != null ? null
                    : Known(value, world.Icons, "There is no icon or component of this name"),
                LayoutValue.Component => world.Component(file.Package, value) != null || world.IsForeign(file.Package, value) ? null
                    : "There is no component of this name",
                LayoutValue.Element => names.Contains(value) ? null : "There is no element of this name",
                LayoutValue.Controller => file.Controllers.Any(node => node.Name == value) ? null : "There is no controller of this name",
                LayoutValue.Conditions => Conditions(value, attribute.Name == "pages" ? component : file),
                _ => null,
            };
        }

        // Without a list of names nothing can be said about them.
        private static string? Known(string value, IReadOnlyCollection<string> names, string wrong)
        {
            if (names.Count == 0 || names.Contains(value)) return null;
            string hint = Nearest(value, names);
            return hint.Length == 0 ? wrong : wrong + "." + hint;
        }

        private static string? Conditions(string value, LayoutFile? owner)
        {
            var conditions = LayoutValues.Conditions(value);
            if (conditions == null) return "Pages are written \"controller=page,page other=page\"";
            if (owner == null) return null;
            foreach (var condition in conditions)
            {
                var controller = owner.Controllers.FirstOrDefault(node => node.Name == condition.Controller);
                if (controller == null)
                {
                    if (condition.Controller == "button" && owner.Root.Tag == "button") continue;
                    return owner.Name + " has no controller \"" + condition.Controller + "\"";
                }
                var missing = condition.Pages.FirstOrDefault(page => !LayoutFile.PagesOf(controller).Contains(page));
                if (missing != null) return "The controller \"" + condition.Controller + "\" has no page \"" + missing + "\"";
            }
            return null;
        }

        private bool IsAddress(string value)
        {
            // Photographs are content, which the build doesn't know; a wrong name is logged when the component is made.
            if (value.StartsWith("photo/", StringComparison.Ordinal)) return true;
            if (!value.StartsWith("kit://", StringComparison.Ordinal)) return false;
            string[] parts = value.Substring(6).Split('/');
            return parts.Length == 2
                && (world.Icons.Contains(parts[1]) || world.Component(parts[0], parts[1]) != null || world.IsForeign(parts[0], parts[1]));
        }

        private static bool IsClassName(string name) =>
            name.Length > 0 && (char.IsLetter(name[0]) || name[0] == '_') && name.All(c => c == '_' || c < 128 && char.IsLetterOrDigit(c));

        private static string Nearest(string word, IEnumerable<string> known)
        {
            string? best = null;
            int least = Math.Max(3, word.Length / 3 + 1);
            foreach (string candidate in known)
            {
                int distance = Distance(word.ToLowerInvariant(), candidate.ToLowerInvariant());
                if (distance < least) (best, least) = (candidate, distance);
            }
            return best == null ? "" : " Is \"" + best + "\" meant?";
        }

        private static int Distance(string a, string b)
        {
            var row = Enumerable.Range(0, b.Length + 1).ToArray();
            for (int i = 1; i <= a.Length; i++)
            {
                int corner = row[0];
                row[0] = i;
                for (int j = 1; j <= b.Length; j++)
                {
                    int above = row[j];
                    row[j] = Math.Min(Math.Min(row[j] + 1, row[j - 1] + 1), corner + (a[i - 1] == b[j - 1] ? 0 : 1));
                    corner = above;
                }
            }
            return row[b.Length];
        }

        private void Add(LayoutNode node, string message) => mistakes.Add(new LayoutMistake(node.Line, node.Column, message));
        private void Add(LayoutAttribute attribute, string message) => mistakes.Add(new LayoutMistake(attribute.Line, attribute.Column, message));

        private void AddAt(LayoutNode node, string attribute, string message)
        {
            foreach (var found in node.Attributes)
                if (found.Name == attribute)
                {
                    Add(found, message);
                    return;
                }
            Add(node, message);
        }
    }
}
