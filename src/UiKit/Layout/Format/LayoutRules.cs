using System;
using System.Collections.Generic;
using System.Linq;

namespace Toybox.UiKit.Layout
{
    /// <summary>The type of an attribute's value.</summary>
    public enum LayoutValue
    {
        Text, Name, Number, Count, Flag, Color,
        /// <summary>Two numbers: "12 40".</summary>
        Pair,
        /// <summary>Two numbers, or one for both directions.</summary>
        OneOrTwo,
        /// <summary>A horizontal and a vertical position, as <see cref="LayoutValues.Places"/> reads them: "center 40".</summary>
        Places,
        /// <summary>A width, or a width and a height.</summary>
        Size,
        /// <summary>Distances from the left, top, right and bottom side.</summary>
        Sides,
        /// <summary>One of the words that the rule lists.</summary>
        Word,
        // Names of things in the theme, in other layouts or in the same one.
        Frame, TextStyle, Icon, Url, Component, Controller, Element,
        /// <summary>Pages of controllers: "tab=bag,gear vip=yes".</summary>
        Conditions,
    }

    /// <summary>An attribute that a tag can have.</summary>
    public sealed class LayoutAttributeRule
    {
        public LayoutAttributeRule(string name, LayoutValue value, string allowedWords)
        {
            Name = name;
            Value = value;
            AllowedWords = allowedWords.Length == 0 ? Array.Empty<string>() : allowedWords.Split('|');
        }

        public string Name { get; }
        public LayoutValue Value { get; }
        /// <summary>For <see cref="LayoutValue.Word"/>.</summary>
        public string[] AllowedWords { get; }
    }

    /// <summary>
    /// The attributes of one tag in layout files, and the class of its elements. The static members contain all tags; ui/README.md explains what
    /// they do.
    /// </summary>
    public sealed class LayoutRules
    {
        // Attributes are written as name:type, or name:Word=first|second with the allowed words.
        private const string Common =
            "name:Name at:Places size:Size inset:Sides anchor:Word=left|right|top|bottom|center|middle|all " +
            "pivot:Pair placedByPivot:Flag turn:Number scale:OneOrTwo alpha:Number visible:Flag touchable:Flag greyed:Flag " +
            "data:Text show:Conditions tween:Number";
        private const string Box = " style:Frame param:Text clip:Flag opaque:Flag hidesBelow:Flag hole:Element " + Scrolling;
        private const string Scrolling = "scroll:Word=none|vertical|horizontal|both padding:Sides fade:Number page:Flag drag:Flag";
        private const string TextContent = " text:Text color:Color fontSize:Number";
        private const string TextBox = " style:TextStyle align:Word=left|center|right verticalAlign:Word=top|middle|bottom " +
            "wrap:Flag fit:Word=shrink|grow|cut|none" + TextContent;
        private const string ButtonLike = " title:Text icon:Icon selected:Flag selects:Conditions " +
            "mode:Word=tap|check|radio titleSize:Number press:Word=frame|shrink";
        private const string ValueLike = " value:Number min:Number max:Number caption:Word=none|percent|value|both wholeNumbers:Flag";
        private const string Flow = " gap:OneOrTwo align:Word=left|center|right verticalAlign:Word=top|middle|bottom";

        private static readonly Dictionary<string, LayoutRules> Elements = new[]
        {
            Rule("component", "UiComponent", Box, canBeRoot: true),
            Rule("button", "UiButton", Box + ButtonLike, canBeRoot: true),
            Rule("label", "UiLabel", Box + " title:Text icon:Icon", canBeRoot: true),
            Rule("progress", "UiProgressBar", Box + ValueLike, canBeRoot: true),
            Rule("slider", "UiSlider", Box + ValueLike, canBeRoot: true),
            Rule("combo", "UiComboBox", Box + " items:Text title:Text picks:Controller", canBeRoot: true),
            Rule("text", "UiText", TextBox),
            Rule("rich", "UiRichText", TextBox),
            Rule("input", "UiInput", " style:Frame prompt:Text maxLength:Count password:Flag " +
                "lines:Word=one|many align:Word=left|center|right only:Word=any|digits" + TextContent),
            Rule("frame", "UiFrame", " style:Frame param:Text state:Word=normal|pressed|off|selected"),
            Rule("icon", "UiImage", " icon:Icon color:Color flip:Word=none|x|y|both fill:Word=fit|stretch|cover"),
            Rule("loader", "UiLoader", " url:Url color:Color fill:Word=fit|stretch|cover|none"),
            Rule("graph", "UiGraph", " shape:Word=none|rect|ellipse color:Color colorBelow:Color lineWidth:Number lineColor:Color radius:Number"),
            Rule("group", "UiGroup", ""),
            Rule("row", "UiGroup", Flow),
            Rule("column", "UiGroup", Flow),
            Rule("list", "UiList", " item:Component layout:Word=column|row|grid|pages columns:Count rows:Count gap:OneOrTwo " +
                "align:Word=left|center|right verticalAlign:Word=top|middle|bottom " +
                "select:Word=none|one|many picks:Controller turns:Controller virtual:Flag entrance:Word=none|row|pop " +
                "count:Count style:Frame clip:Flag opaque:Flag " + Scrolling),
        }.ToDictionary(rule => rule.Tag);

        public static readonly LayoutRules Controller = new LayoutRules("controller", "name:Name pages:Text start:Text");
        public static readonly LayoutRules Transition =
            new LayoutRules("transition", "name:Name auto:Flag loops:Count clock:Word=screen|game");
        /// <summary>
        /// The attributes that an element has on some pages of its controllers. "style" is only a text here: <see cref="LayoutCheck"/> checks it
        /// by the rules of the element.
        /// </summary>
        public static readonly LayoutRules When = new LayoutRules("when",
            "is:Conditions at:Places size:Size turn:Number scale:OneOrTwo alpha:Number greyed:Flag touchable:Flag " +
            "color:Color text:Text title:Text icon:Icon url:Url style:Text fontSize:Number " +
            "state:Word=normal|pressed|off|selected selected:Flag value:Number pages:Conditions param:Text");

        /// <summary>
        /// The attributes of a component from another file, whose tag is that file's name. <see cref="LayoutCheck"/> checks whether the
        /// component's type supports them.
        /// </summary>
        public static readonly LayoutRules PlacedComponent = Rule(tag: "", type: "",
            " title:Text icon:Icon text:Text selected:Flag selects:Conditions mode:Word=tap|check|radio " +
            "value:Number min:Number max:Number pages:Conditions");

        private const string Track = "of:Element after:Number for:Number repeat:Count swing:Flag " +
            "ease:Word=linear|quadIn|quadOut|quadInOut|backIn|backOut|backInOut|sineInOut ";
        // The tags inside <transition>: what happens at one time to one element.
        private static readonly Dictionary<string, LayoutRules> Tracks = new[]
        {
            new LayoutRules("move", Track + "from:Pair to:Pair by:Pair"),
            new LayoutRules("resize", Track + "from:Pair to:Pair by:Pair"),
            new LayoutRules("grow", Track + "from:OneOrTwo to:OneOrTwo by:OneOrTwo"),
            new LayoutRules("turn", Track + "from:Number to:Number by:Number"),
            new LayoutRules("fade", Track + "from:Number to:Number by:Number"),
            new LayoutRules("tint", Track + "from:Color to:Color"),
            new LayoutRules("shake", "of:Element after:Number for:Number by:Number"),
            new LayoutRules("set", "of:Element after:Number visible:Flag page:Conditions text:Text icon:Icon play:Text"),
            new LayoutRules("sound", "after:Number play:Text"),
            new LayoutRules("mark", "after:Number name:Name"),
        }.ToDictionary(rule => rule.Tag);

        private readonly Dictionary<string, LayoutAttributeRule> attributes;

        private LayoutRules(string tag, string attributeText, string type = "", bool canBeRoot = false)
        {
            Tag = tag;
            Type = type;
            CanBeRoot = canBeRoot;
            attributes = LayoutValues.Words(attributeText).Select(ParseAttribute).ToDictionary(attribute => attribute.Name);
        }

        public string Tag { get; }
        /// <summary>The toolkit class of the tag's elements; empty for tags that aren't elements.</summary>
        public string Type { get; }
        /// <summary>Whether a layout file can begin with this tag. Such tags can also contain other elements.</summary>
        public bool CanBeRoot { get; }
        public IEnumerable<string> AttributeNames => attributes.Keys;

        public LayoutAttributeRule? this[string attribute] => attributes.TryGetValue(attribute, out var rule) ? rule : null;

        public static LayoutRules? Element(string tag) => Elements.TryGetValue(tag, out var rule) ? rule : null;
        public static LayoutRules? TransitionTrack(string tag) => Tracks.TryGetValue(tag, out var rule) ? rule : null;
        public static IEnumerable<string> ElementTags => Elements.Keys;
        public static IEnumerable<string> TrackTags => Tracks.Keys;
        public static IEnumerable<string> RootTags => Elements.Values.Where(rule => rule.CanBeRoot).Select(rule => rule.Tag);

        /// <summary>Groups have children too, but these belong to the component around them.</summary>
        public static bool IsGroup(string tag) => tag == "group" || tag == "row" || tag == "column";

        /// <summary>The rules of an element, which has the common attributes and these.</summary>
        private static LayoutRules Rule(string tag, string type, string attributes, bool canBeRoot = false) =>
            new LayoutRules(tag, Common + attributes, type, canBeRoot);

        private static LayoutAttributeRule ParseAttribute(string rule)
        {
            string[] parts = rule.Split(':', '=');
            var value = (LayoutValue)Enum.Parse(typeof(LayoutValue), parts[1]);
            return new LayoutAttributeRule(parts[0], value, allowedWords: parts.Length > 2 ? parts[2] : "");
        }
    }
}
