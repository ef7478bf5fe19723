using System;
using System.Collections.Generic;
using System.IO;
using System.Xml;

// This folder is compiled into the toolkit and into the generator, so that both read layouts alike.
namespace Toybox.UiKit.Layout
{
    /// <summary>One tag of a layout file with its place in it.</summary>
    public sealed class LayoutNode
    {
        private readonly List<LayoutAttribute> attributes = new List<LayoutAttribute>();

        public LayoutNode(string tag, int line, int column)
        {
            Tag = tag;
            Line = line;
            Column = column;
        }

        public string Tag { get; }
        public int Line { get; }
        public int Column { get; }
        public List<LayoutNode> Children { get; } = new List<LayoutNode>();
        public IReadOnlyList<LayoutAttribute> Attributes => attributes;

        /// <summary>The element's name, from which its member is generated; empty for decoration.</summary>
        public string Name => this["name"] ?? "";

        public string? this[string attribute]
        {
            get
            {
                foreach (var found in attributes)
                    if (found.Name == attribute) return found.Value;
                return null;
            }
        }

        /// <summary>This tag and all below it, in drawing order.</summary>
        public IEnumerable<LayoutNode> All()
        {
            yield return this;
            foreach (var child in Children)
                foreach (var node in child.All()) yield return node;
        }

        /// <exception cref="LayoutException">The text is no XML.</exception>
        public static LayoutNode Read(string xml, bool allowText = false)
        {
            var settings = new XmlReaderSettings { DtdProcessing = DtdProcessing.Prohibit, IgnoreComments = true, IgnoreWhitespace = true };
            try
            {
                using (var reader = XmlReader.Create(new StringReader(xml), settings))
                {
                    reader.MoveToContent();
                    return Read(reader, allowText);
                }
            }
            catch (XmlException e)
            {
                throw new LayoutException(new LayoutMistake(Math.Max(1, e.LineNumber), Math.Max(1, e.LinePosition), WithoutPlace(e.Message)));
            }
        }

        private static LayoutNode Read(XmlReader reader, bool allowText)
        {
            var place = (IXmlLineInfo)reader;
            var node = new LayoutNode(reader.Name, place.LineNumber, place.LinePosition);
            bool isEmpty = reader.IsEmptyElement;
            while (reader.MoveToNextAttribute())
                node.attributes.Add(new LayoutAttribute(reader.Name, reader.Value, place.LineNumber, place.LinePosition));
            reader.MoveToElement();
            if (isEmpty) return node;
            while (reader.Read() && reader.NodeType != XmlNodeType.EndElement)
            {
                if (reader.NodeType == XmlNodeType.Element) node.Children.Add(Read(reader, allowText));
                else if (reader.NodeType == XmlNodeType.Text && !allowText)
                    throw new LayoutException(new LayoutMistake(place.LineNumber, place.LinePosition,
                        "Text stands in attributes: text=\"" + reader.Value.Trim() + "\"."));
            }
            return node;
        }

        private static string WithoutPlace(string message)
        {
            int at = message.IndexOf(" Line ", StringComparison.Ordinal);
            return at < 0 ? message : message.Substring(0, at);
        }
    }

    public readonly struct LayoutAttribute
    {
        public LayoutAttribute(string name, string value, int line, int column)
        {
            Name = name;
            Value = value;
            Line = line;
            Column = column;
        }

        public string Name { get; }
        public string Value { get; }
        public int Line { get; }
        public int Column { get; }
    }

    public sealed class LayoutMistake
    {
        public LayoutMistake(int line, int column, string message)
        {
            Line = line;
            Column = column;
            Message = message;
        }

        public int Line { get; }
        public int Column { get; }
        public string Message { get; }

        public override string ToString() => "(" + Line + "," + Column + "): " + Message;
    }

    public sealed class LayoutException : Exception
    {
        public LayoutException(LayoutMistake mistake) : base(mistake.ToString()) => Mistake = mistake;

        public LayoutMistake Mistake { get; }
    }
}
