using System;
using System.Collections.Generic;
using System.Linq;

namespace Toybox.UiKit.Layout
{
    /// <summary>The type of an attribute's value.</summary>
    public enum LayoutValue
    {
        Text, Name, Number, Count, Flag, Color, Pair, OneOrTwo, Places, Size, Sides, Word, Frame, TextStyle, Icon, Url, Component,
        Conditions, Controller, Element,
    }

    public sealed class LayoutAttributeRule
    {
        public LayoutAttributeRule(string name, LayoutValue value, string words)
        {
            Name = name;
            Value = value;
            Words = words.Length == 0 ? Array.Empty<string>() : words.Split('|');
        }

        public string Name { get; }
        public LayoutValue Value { get; }
        public string[] Words { get; }
    }

    /// <summary>All tags of layout files, with their attributes and classes.</summary>
    public sealed class LayoutRules
    {
        private const string Common =
            "name:Name at:Places size:Size inset:Sides anchor:Word=left|right|top|bottom|center|middle|all " +
            "pivot:Pair placedByPivot:Flag turn:Number scale:OneOrTwo alpha:Number visible:Flag touchable:Flag greyed:Flag data:Text show:Conditions tween:Number";
        private const string Box = " style:Frame param:Text clip:Flag opaque:Flag hidesBelow:Flag hole:Element " + Scrolling;
        private const string Scrolling = "scroll:Word=none|vertical|horizontal|both padding:Sides fade:Number page:Flag drag:Flag";
        private const string Words = " text:Text color:Color fontSize:Number";
        private const string TextBox = " style:TextStyle align:Word=left|center|right verticalAlign:Word=top|middle|bottom " +
            "wrap:Flag fit:Word=shrink|grow|cut|none" + Words;
        private const string ButtonLike = " title:Text icon:Icon selected:Flag selects:Conditions " +
            "mode:Word=tap|check|radio titleSize:Number press:Word=frame|shrink";
        private const string ValueLike = " value:Number min:Number max:Number caption:Word=none|percent|value|both wholeNumbers:Flag";
        private const string Flow = " gap:OneOrTwo align:Word=left|center|right verticalAlign:Word=top|middle|bottom";

        // A tag, the class behind it, its attributes. "own" marks tags that can be the root of a file.
        private static readonly Dictionary<string, LayoutRules> Elements = new[]
        {
            Rule("component", "UiComponent", Box, true),
            Rule("button", "UiButton", Box + ButtonLike, true),
            Rule("label", "UiLabel", Box + " title:Text icon:Icon", true),
            Rule("progress", "UiProgressBar", Box + ValueLike, true),
            Rule("slider", "UiSlider", Box + ValueLike, true),
            Rule("combo", "UiComboBox", Box + " items:Text title:Text picks:Controller", true),
            Rule("text", "UiText", TextBox),
            Rule("rich", "UiRichText", TextBox),
            Rule("input", "UiInput", " style:Frame prompt:Text maxLength:Count password:Flag " +
                "lines:Word=one|many align:Word=left|center|right only:Word=any|digits" + Words),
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

        private static readonly Dictionary<string, LayoutRules> Others = new[]
        {
            new LayoutRules("controller", "Controller", "name:Name pages:Text start:Text", false),
            new LayoutRules("transition", "Transition", "name:Name auto:Flag loops:Count clock:Word=screen|game", false),
            new LayoutRules("when", "",
                "is:Conditions at:Places size:Size turn:Number scale:OneOrTwo alpha:Number greyed:Flag touchable:Flag " +
                "color:Color text:Text title:Text icon:Icon url:Url style:Text fontSize:Number " +
                "state:Word=normal|pressed|off|selected selected:Flag value:Number pages:Conditions param:Text", false),
        }.ToDictionary(rule => rule.Tag);

        /// <summary>
        /// The additional attributes of a placed component. <see cref="LayoutCheck"/> checks whether the component's type supports them.
        /// </summary>
        public static readonly LayoutRules Placed = Rule("", "",
            " title:Text icon:Icon text:Text selected:Flag selects:Conditions mode:Word=tap|check|radio " +
            "value:Number min:Number max:Number pages:Conditions");

        private const string Track = "of:Element after:Number for:Number repeat:Count swing:Flag " +
            "ease:Word=linear|quadIn|quadOut|quadInOut|backIn|backOut|backInOut|sineInOut ";
        private static readonly Dictionary<string, LayoutRules> Tracks = new[]
        {
            new LayoutRules("move", "", Track + "from:Pair to:Pair by:Pair", false),
            new LayoutRules("resize", "", Track + "from:Pair to:Pair by:Pair", false),
            new LayoutRules("grow", "", Track + "from:OneOrTwo to:OneOrTwo by:OneOrTwo", false),
            new LayoutRules("turn", "", Track + "from:Number to:Number by:Number", false),
            new LayoutRules("fade", "", Track + "from:Number to:Number by:Number", false),
            new LayoutRules("tint", "", Track + "from:Color to:Color", false),
            new LayoutRules("shake", "", "of:Element after:Number for:Number by:Number", false),
            new LayoutRules("set", "", "of:Element after:Number visible:Flag page:Conditions text:Text icon:Icon play:Text", false),
            new LayoutRules("sound", "", "after:Number play:Text", false),
            new LayoutRules("mark", "", "after:Number name:Name", false),
        }.ToDictionary(rule => rule.Tag);

        private readonly Dictionary<string, LayoutAttributeRule> attributes;

        private LayoutRules(string tag, string type, string attributeText, bool isOwn)
        {
            Tag = tag;
            Type = type;
            IsOwn = isOwn;
            attributes = LayoutValues.Words(attributeText).Select(Parse).ToDictionary(attribute => attribute.Name);
        }

        public string Tag { get; }
        /// <summary>The toolkit class that the tag makes.</summary>
        public string Type { get; }
        /// <summary>The tag can be the root of a file, and has children of its own.</summary>
        public bool IsOwn { get; }
        public IEnumerable<string> Names => attributes.Keys;

        public LayoutAttributeRule? this[string attribute] => attributes.TryGetValue(attribute, out var rule) ? rule : null;

        public static LayoutRules? Element(string tag) => Elements.TryGetValue(tag, out var rule) ? rule : null;
        public static LayoutRules? Other(string tag) => Others.TryGetValue(tag, out var rule) ? rule : null;
        public static LayoutRules? TrackOf(string tag) => Tracks.TryGetValue(tag, out var rule) ? rule : null;
        public static IEnumerable<string> ElementTags => Elements.Keys;
        public static IEnumerable<string> TrackTags => Tracks.Keys;
        public static IEnumerable<string> RootTags => Elements.Values.Where(rule => rule.IsOwn).Select(rule => rule.Tag);

        /// <summary>Groups have children too, but these belong to the component around them.</summary>
        public static bool IsGroup(string tag) => tag == "group" || tag == "row" || tag == "column";

        private static LayoutRules Rule(string tag, string type, string more, bool isOwn = false) => new LayoutRules(tag, type, Common + more, isOwn);

        private static LayoutAttributeRule Parse(string word)
        {
            string[] parts = word.Split(':', '=');
            return new LayoutAttributeRule(parts[0], (LayoutValue)Enum.Parse(typeof(LayoutValue), parts[1]), parts.Length > 2 ? parts[2] : "");
        }
    }
}
