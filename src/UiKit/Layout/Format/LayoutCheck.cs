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
        /// <summary>Whether another project has this component. Then only its class is known here, not its layout.</summary>
        bool IsForeign(string package, string name);
    }

    /// <summary>Finds every mistake in a layout, with its line and column.</summary>
    public sealed class LayoutCheck
    {
        // The elements that can't calculate their own size.
        private static readonly string[] TagsThatNeedSize = { "component", "button", "label", "progress", "slider", "combo", "input",
            "frame", "loader", "graph", "list" };

        private readonly LayoutFile file;
        private readonly ILayoutWorld world;
        private readonly List<LayoutMistake> mistakes = new List<LayoutMistake>();
        private readonly HashSet<string> elementNames;

        private LayoutCheck(LayoutFile file, ILayoutWorld world)
        {
            this.file = file;
            this.world = world;
            elementNames = new HashSet<string>(file.NamedElements().Select(node => node.Name));
        }

        public static IReadOnlyList<LayoutMistake> Run(LayoutFile file, ILayoutWorld world)
        {
            var check = new LayoutCheck(file, world);
            check.CheckFile();
            return check.mistakes;
        }

        private void CheckFile()
        {
            var root = file.Root;
            var rules = LayoutRules.Element(root.Tag);
            if (rules == null || !rules.CanBeRoot)
            {
                Add(root, "A layout must begin with one of the tags " + string.Join(", ", LayoutRules.RootTags) + ".");
                return;
            }
            if (root["size"] == null) Add(root, "A component needs size=\"width height\".");
            if (!IsClassName(file.Class))
                Add(root, "\"" + file.Class + "\" can't be the name of a class. Set another name with class=\"...\".");
            CheckAttributes(root, rules, component: null, isRoot: true);
            CheckNames(file.Controllers.Concat(file.Transitions).Concat(file.NamedElements()));
            foreach (var controller in file.Controllers) CheckController(controller);
            foreach (var element in file.Elements) CheckElement(element);
            foreach (var transition in file.Transitions) CheckTransition(transition);
        }

        private void CheckNames(IEnumerable<LayoutNode> nodes)
        {
            var members = new HashSet<string>();
            foreach (var node in nodes)
            {
                if (node.Name.Length == 0) Add(node, "<" + node.Tag + "> needs a name.");
                else if (!members.Add(LayoutFile.MemberName(node.Name))) AddAt(node, "name", "The name \"" + node.Name + "\" is used twice.");
            }
        }

        private void CheckController(LayoutNode node)
        {
            CheckAttributes(node, LayoutRules.Controller);
            var pages = LayoutFile.PagesOf(node);
            if (pages.Length == 0) Add(node, "A controller needs pages=\"first second\".");
            foreach (var duplicate in pages.GroupBy(page => page).Where(samePage => samePage.Count() > 1))
                AddAt(node, "pages", "The page \"" + duplicate.Key + "\" is listed twice.");
            if (node["start"] is string start && !pages.Contains(start)) AddAt(node, "start", "There is no page \"" + start + "\".");
        }

        private void CheckElement(LayoutNode node)
        {
            var rules = LayoutRules.Element(node.Tag);
            // The layout of a component from another file, whose name is the tag.
            LayoutFile? component = null;
            if (rules == null)
            {
                component = world.Component(file.Package, node.Tag);
                if (component == null && !world.IsForeign(file.Package, node.Tag))
                {
                    Add(node, "There is no component \"" + node.Tag + "\", and no element of that name."
                        + Suggest(node.Tag, LayoutRules.ElementTags));
                    return;
                }
                if (component != null && component.Address == file.Address)
                {
                    Add(node, "A component can't contain itself.");
                    return;
                }
            }
            CheckAttributes(node, rules ?? LayoutRules.PlacedComponent, component);
            if (rules != null && TagsThatNeedSize.Contains(node.Tag) && node["size"] == null && node["inset"] == null)
                Add(node, "<" + node.Tag + "> needs a size=\"...\" or inset=\"...\".");
            if (node["at"] != null && node["inset"] != null) AddAt(node, "inset", "Use either at=\"...\" or inset=\"...\", not both.");
            bool canHaveChildren = rules != null && (rules.CanBeRoot || LayoutRules.IsGroup(node.Tag) || node.Tag == "list");
            foreach (var child in node.Children)
            {
                if (child.Tag == "when") CheckWhen(child, node, component);
                else if (canHaveChildren) CheckElement(child);
                else Add(child, "<" + node.Tag + "> can't contain <" + child.Tag + ">.");
            }
        }

        /// <summary>Checks a tag "when", which changes attributes of the element around it, its owner.</summary>
        private void CheckWhen(LayoutNode node, LayoutNode owner, LayoutFile? component)
        {
            if (node["is"] == null) Add(node, "<when> needs is=\"controller=page\".");
            var rules = LayoutRules.When;
            var ownerRules = LayoutRules.Element(owner.Tag) ?? LayoutRules.PlacedComponent;
            CheckAttributes(node, rules, component);
            foreach (var attribute in node.Attributes)
            {
                // CheckAttributes has already reported the unknown ones.
                if (attribute.Name == "is" || rules[attribute.Name] == null) continue;
                if (ownerRules[attribute.Name] == null)
                    Add(attribute, "<" + owner.Tag + "> has no \"" + attribute.Name + "\" to change.");
                // Whether a style is that of a frame or a text depends on the owner.
                else if (attribute.Name == "style") CheckValue(attribute, ownerRules["style"]!, component);
            }
        }

        private void CheckTransition(LayoutNode node)
        {
            CheckAttributes(node, LayoutRules.Transition);
            foreach (var track in node.Children)
            {
                var rules = LayoutRules.TransitionTrack(track.Tag);
                if (rules == null) Add(track, "A transition has no <" + track.Tag + ">." + Suggest(track.Tag, LayoutRules.TrackTags));
                else CheckAttributes(track, rules);
            }
        }

        private void CheckAttributes(LayoutNode node, LayoutRules rules, LayoutFile? component = null, bool isRoot = false)
        {
            foreach (var attribute in node.Attributes)
            {
                if (isRoot && attribute.Name == "class") continue;
                var rule = rules[attribute.Name];
                if (rule == null || component != null && !Accepts(component, attribute.Name))
                    Add(attribute, "<" + node.Tag + "> has no \"" + attribute.Name + "\"." + Suggest(attribute.Name, rules.AttributeNames));
                else CheckValue(attribute, rule, component);
            }
        }

        /// <summary>Whether a component from another file accepts this attribute, which depends on its type.</summary>
        private static bool Accepts(LayoutFile component, string attribute)
        {
            // A group has only the attributes that all elements have.
            bool isCommon = LayoutRules.Element("group")![attribute] != null;
            if (isCommon || attribute is "pages" or "is") return true;
            var rules = LayoutRules.Element(component.Root.Tag);
            // The text of a component is its title.
            return rules == null || rules[attribute == "text" ? "title" : attribute] != null;
        }

        private void CheckValue(LayoutAttribute attribute, LayoutAttributeRule rule, LayoutFile? component)
        {
            if (MistakeIn(attribute, rule, component) is { } mistake)
                Add(attribute, attribute.Name + "=\"" + attribute.Value + "\": " + mistake
                    + (mistake.EndsWith("?", StringComparison.Ordinal) ? "" : "."));
        }

        /// <summary>What is wrong with the attribute's value; null if it is valid.</summary>
        private string? MistakeIn(LayoutAttribute attribute, LayoutAttributeRule rule, LayoutFile? component)
        {
            string value = attribute.Value;
            return rule.Value switch
            {
                LayoutValue.Name => value.Length > 0 && !value.Any(char.IsWhiteSpace) ? null : "A name must be one word",
                LayoutValue.Number => LayoutValues.Number(value, out _) ? null : "A number is expected",
                LayoutValue.Count => int.TryParse(value, out _) ? null : "A whole number is expected",
                LayoutValue.Flag => value is "true" or "false" ? null : "true or false is expected",
                LayoutValue.Color => LayoutValues.Color(value, out _) || world.Colors.Contains(value.Split(' ')[0]) ? null
                    : "A colour is written RRGGBB, RRGGBBAA, or as a colour of the theme",
                LayoutValue.Pair => LayoutValues.Numbers(value, 2, 2) != null ? null : "Two numbers are expected",
                LayoutValue.Size => LayoutValues.Numbers(value, 1, 2) is not { } size ? "A width, or a width and a height is expected"
                    : size.Any(side => side < 0) ? "A size can't be negative" : null,
                LayoutValue.OneOrTwo => LayoutValues.Numbers(value, 1, 2) != null ? null : "One or two numbers are expected",
                LayoutValue.Sides => LayoutValues.Sides(value) != null ? null : "One, two or four numbers are expected",
                LayoutValue.Places => LayoutValues.Places(value, out _, out _) ? null
                    : "A place is written \"24 18\", \"center 40\" or \"right-16 bottom-20\"",
                // An anchor can have several words.
                LayoutValue.Word => (attribute.Name == "anchor" ? LayoutValues.Words(value) : new[] { value }).All(rule.AllowedWords.Contains)
                    ? null : "Expected is one of: " + string.Join(", ", rule.AllowedWords),
                LayoutValue.Frame => MistakeInName(value, world.Frames, "The theme has no frame of this name"),
                // "caption" isn't a style of the theme: the frame around the text defines it.
                LayoutValue.TextStyle => value == "caption" ? null
                    : MistakeInName(value, world.Texts, "The theme has no text style of this name"),
                LayoutValue.Icon => value.Length == 0 || IsAddress(value) ? null
                    : MistakeInName(value, world.Icons, "There is no icon of this name"),
                LayoutValue.Url => value.Length == 0 || IsAddress(value) || world.Component(file.Package, value) != null ? null
                    : MistakeInName(value, world.Icons, "There is no icon or component of this name"),
                LayoutValue.Component => world.Component(file.Package, value) != null || world.IsForeign(file.Package, value) ? null
                    : "There is no component of this name",
                LayoutValue.Element => elementNames.Contains(value) ? null : "There is no element of this name",
                LayoutValue.Controller => file.Controllers.Any(node => node.Name == value) ? null : "There is no controller of this name",
                // "pages" refers to controllers of the component from another file, all other attributes to those of this file.
                LayoutValue.Conditions => MistakeInConditions(value, attribute.Name == "pages" ? component : file),
                _ => null,
            };
        }

        /// <summary>An empty list means that the names aren't known, so every name is accepted.</summary>
        private static string? MistakeInName(string name, IReadOnlyCollection<string> knownNames, string message)
        {
            if (knownNames.Count == 0 || knownNames.Contains(name)) return null;
            string suggestion = Suggest(name, knownNames);
            return suggestion.Length == 0 ? message : message + "." + suggestion;
        }

        /// <param name="value">Such as "tab=bag,gear vip=yes".</param>
        /// <param name="owner">The layout that defines the controllers; null if it isn't known.</param>
        private static string? MistakeInConditions(string value, LayoutFile? owner)
        {
            var conditions = LayoutValues.Conditions(value);
            if (conditions == null) return "Pages are written \"controller=page,page other=page\"";
            if (owner == null) return null;
            foreach (var condition in conditions)
            {
                var controller = owner.Controllers.FirstOrDefault(node => node.Name == condition.Controller);
                if (controller == null)
                {
                    // Every button has this controller without declaring it.
                    if (condition.Controller == "button" && owner.Root.Tag == "button") continue;
                    return owner.Name + " has no controller \"" + condition.Controller + "\"";
                }
                var missing = condition.Pages.FirstOrDefault(page => !LayoutFile.PagesOf(controller).Contains(page));
                if (missing != null) return "The controller \"" + condition.Controller + "\" has no page \"" + missing + "\"";
            }
            return null;
        }

        /// <summary>Whether the value is the address of an existing picture or component, like kit://Main/ShopUI.</summary>
        private bool IsAddress(string value)
        {
            // The build doesn't know the pictures that the program renders. A wrong name is logged when the component is created.
            if (value.StartsWith("photo/", StringComparison.Ordinal)) return true;
            if (!value.StartsWith("kit://", StringComparison.Ordinal)) return false;
            string[] parts = value.Substring("kit://".Length).Split('/');
            if (parts.Length != 2) return false;
            string package = parts[0], name = parts[1];
            return world.Icons.Contains(name) || world.Component(package, name) != null || world.IsForeign(package, name);
        }

        private static bool IsClassName(string name) =>
            name.Length > 0 && (char.IsLetter(name[0]) || name[0] == '_') && name.All(c => c == '_' || c < 128 && char.IsLetterOrDigit(c));

        /// <summary>Suggests the most similar known word; empty if none is similar enough.</summary>
        private static string Suggest(string word, IEnumerable<string> knownWords)
        {
            string? best = null;
            // Up to two wrong letters in a short word, and a third of a long one.
            int bestDistance = Math.Max(3, word.Length / 3 + 1);
            foreach (string candidate in knownWords)
            {
                int distance = EditDistance(word.ToLowerInvariant(), candidate.ToLowerInvariant());
                if (distance < bestDistance) (best, bestDistance) = (candidate, distance);
            }
            return best == null ? "" : " Is \"" + best + "\" meant?";
        }

        /// <summary>How many letters must be inserted, removed or replaced to turn one word into the other.</summary>
        private static int EditDistance(string a, string b)
        {
            // distances[j]: from the first i letters of a to the first j letters of b.
            var distances = Enumerable.Range(0, b.Length + 1).ToArray();
            for (int i = 1; i <= a.Length; i++)
            {
                int diagonal = distances[0];
                distances[0] = i;
                for (int j = 1; j <= b.Length; j++)
                {
                    int insertOrRemove = Math.Min(distances[j], distances[j - 1]) + 1;
                    int replace = diagonal + (a[i - 1] == b[j - 1] ? 0 : 1);
                    diagonal = distances[j];
                    distances[j] = Math.Min(insertOrRemove, replace);
                }
            }
            return distances[b.Length];
        }

        private void Add(LayoutNode node, string message) => mistakes.Add(new LayoutMistake(node.Line, node.Column, message));
        private void Add(LayoutAttribute attribute, string message) => mistakes.Add(new LayoutMistake(attribute.Line, attribute.Column, message));

        /// <summary>Reports a mistake at this attribute of the tag, or at the tag itself if the attribute is missing.</summary>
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
