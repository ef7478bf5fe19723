using System;
using System.Collections.Generic;
using System.IO;
using System.Xml;

// This folder is compiled into the toolkit and into the code generator, so that both read layouts in the same way. The generator must target
// netstandard2.0, so newer functions of .NET can't be used here.
namespace Toybox.UiKit.Layout
{
    /// <summary>One tag of a layout file, with its line and column.</summary>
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

        /// <summary>This tag and all tags inside it, in the order of the file.</summary>
        public IEnumerable<LayoutNode> All()
        {
            yield return this;
            foreach (var child in Children)
                foreach (var node in child.All()) yield return node;
        }

        /// <param name="allowText">Whether tags can contain text, as those of the theme do.</param>
        /// <exception cref="LayoutException">The text isn't valid XML.</exception>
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
                // Both numbers are 0 if the error has no position.
                int line = Math.Max(1, e.LineNumber), column = Math.Max(1, e.LinePosition);
                throw new LayoutException(new LayoutMistake(line, column, WithoutPosition(e.Message)));
            }
        }

        private static LayoutNode Read(XmlReader reader, bool allowText)
        {
            var position = (IXmlLineInfo)reader;
            var node = new LayoutNode(reader.Name, position.LineNumber, position.LinePosition);
            bool isEmpty = reader.IsEmptyElement;
            while (reader.MoveToNextAttribute())
                node.attributes.Add(new LayoutAttribute(reader.Name, reader.Value, position.LineNumber, position.LinePosition));
            reader.MoveToElement();
            if (isEmpty) return node;
            while (reader.Read() && reader.NodeType != XmlNodeType.EndElement)
            {
                if (reader.NodeType == XmlNodeType.Element) node.Children.Add(Read(reader, allowText));
                else if (reader.NodeType == XmlNodeType.Text && !allowText)
                    throw new LayoutException(new LayoutMistake(position.LineNumber, position.LinePosition,
                        "Text must be in an attribute: text=\"" + reader.Value.Trim() + "\"."));
            }
            return node;
        }

        /// <summary>Messages of the XML reader end with " Line 3, position 5.".</summary>
        private static string WithoutPosition(string message)
        {
            int index = message.IndexOf(" Line ", StringComparison.Ordinal);
            return index < 0 ? message : message.Substring(0, index);
        }
    }

    /// <summary>One attribute of a tag, with its line and column.</summary>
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

    /// <summary>Something wrong in a layout file, with its line and column, counted from 1.</summary>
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

    /// <summary>Thrown for a file that can't be read as a layout at all.</summary>
    public sealed class LayoutException : Exception
    {
        public LayoutException(LayoutMistake mistake) : base(mistake.ToString()) => Mistake = mistake;

        public LayoutMistake Mistake { get; }
    }
}
