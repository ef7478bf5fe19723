using System;
using System.Collections.Generic;
using System.Globalization;

namespace Toybox.UiKit.Layout
{
    /// <summary>A place along one side of the surrounding box: a number from its start, middle or end.</summary>
    public readonly struct LayoutPlace
    {
        public LayoutPlace(float share, float offset)
        {
            Share = share;
            Offset = offset;
        }

        /// <summary>0 = counted from the start, .5 = from the middle, 1 = from the end.</summary>
        public float Share { get; }
        public float Offset { get; }

        /// <summary>Where an element of this length begins.</summary>
        public float In(float room, float length) => (room - length) * Share + Offset;
    }

    /// <summary>A condition such as "tab=bag,gear vip=yes". It is true if every named controller is on one of its listed pages.</summary>
    public readonly struct PageCondition
    {
        public PageCondition(string controller, string[] pages)
        {
            Controller = controller;
            Pages = pages;
        }

        public string Controller { get; }
        public string[] Pages { get; }
    }

    /// <summary>Parses the values of attributes.</summary>
    public static class LayoutValues
    {
        private static readonly char[] Blanks = { ' ', '\t', '\r', '\n' };

        public static bool Number(string text, out float value) =>
            float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out value) && !float.IsNaN(value) && !float.IsInfinity(value);

        public static float Number(string text) =>
            Number(text, out float value) ? value : throw new FormatException("\"" + text + "\" is not a number.");

        public static string[] Words(string text) => text.Split(Blanks, StringSplitOptions.RemoveEmptyEntries);

        /// <summary>Parses between the given minimum and maximum count of numbers; null if the text doesn't match.</summary>
        public static float[]? Numbers(string text, int fewest, int most)
        {
            var words = Words(text);
            if (words.Length < fewest || words.Length > most) return null;
            var values = new float[words.Length];
            for (int i = 0; i < words.Length; i++)
                if (!Number(words[i], out values[i])) return null;
            return values;
        }

        /// <summary>Left, top, right, bottom from one, two or four numbers.</summary>
        public static float[]? Sides(string text)
        {
            var n = Numbers(text, 1, 4);
            if (n == null || n.Length == 3) return null;
            return n.Length == 1 ? new[] { n[0], n[0], n[0], n[0] } : n.Length == 2 ? new[] { n[0], n[1], n[0], n[1] } : n;
        }

        /// <summary>"24 18", "center 40", "right-16 bottom-20".</summary>
        public static bool Places(string text, out LayoutPlace x, out LayoutPlace y)
        {
            x = y = default;
            var words = Words(text);
            return words.Length == 2 && Place(words[0], "center", "right", out x) && Place(words[1], "middle", "bottom", out y);
        }

        private static bool Place(string word, string middle, string end, out LayoutPlace place)
        {
            float share = word.StartsWith(middle, StringComparison.Ordinal) ? .5f : word.StartsWith(end, StringComparison.Ordinal) ? 1 : 0;
            string rest = share == 0 ? word : word.Substring(share == 1 ? end.Length : middle.Length);
            float offset = 0;
            bool good = share != 0 && rest.Length == 0 || Number(rest, out offset);
            place = new LayoutPlace(share, offset);
            return good;
        }

        /// <summary>RRGGBB or RRGGBBAA, with or without #, as ARGB.</summary>
        public static bool Color(string text, out uint argb)
        {
            string digits = text.StartsWith("#", StringComparison.Ordinal) ? text.Substring(1) : text;
            argb = 0;
            if (digits.Length != 6 && digits.Length != 8
                || !uint.TryParse(digits, NumberStyles.HexNumber, CultureInfo.InvariantCulture, out uint value))
                return false;
            argb = digits.Length == 6 ? 0xFF000000 | value : (value << 24) | (value >> 8);
            return true;
        }

        public static uint Color(string text) => Color(text, out uint argb) ? argb : throw new FormatException("\"" + text + "\" is not a colour.");

        public static bool Flag(string text) => text == "true";

        /// <summary>Null when the text has another form.</summary>
        public static List<PageCondition>? Conditions(string text)
        {
            var all = new List<PageCondition>();
            foreach (string word in Words(text))
            {
                int at = word.IndexOf('=');
                if (at <= 0 || at == word.Length - 1) return null;
                all.Add(new PageCondition(word.Substring(0, at), word.Substring(at + 1).Split(',')));
            }
            return all.Count == 0 ? null : all;
        }
    }
}
