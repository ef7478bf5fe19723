using System;
using System.Collections.Generic;
using System.Globalization;

namespace Toybox.UiKit.Layout
{
    /// <summary>A horizontal or vertical position: an offset from the start, the middle or the end of the surrounding box.</summary>
    public readonly struct LayoutPlace
    {
        public LayoutPlace(float alignment, float offset)
        {
            Alignment = alignment;
            Offset = offset;
        }

        /// <summary>0 = the offset counts from the start, .5 = from the middle, 1 = from the end.</summary>
        public float Alignment { get; }
        public float Offset { get; }

        /// <summary>Where an element of this length begins in a box of that length.</summary>
        public float StartIn(float boxLength, float length) => (boxLength - length) * Alignment + Offset;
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

    /// <summary>Parses the values of attributes. Methods that return a bool return false if the text has the wrong form.</summary>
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
            var n = Numbers(text, fewest: 1, most: 4);
            switch (n?.Length)
            {
                case 1: return new[] { n[0], n[0], n[0], n[0] };
                case 2: return new[] { n[0], n[1], n[0], n[1] };
                case 4: return n;
                default: return null;
            }
        }

        /// <summary>Parses a horizontal and a vertical position: "24 18", "center 40", "right-16 bottom-20".</summary>
        public static bool Places(string text, out LayoutPlace x, out LayoutPlace y)
        {
            x = y = default;
            var words = Words(text);
            return words.Length == 2
                && Place(words[0], middleWord: "center", endWord: "right", out x)
                && Place(words[1], middleWord: "middle", endWord: "bottom", out y);
        }

        private static bool Place(string text, string middleWord, string endWord, out LayoutPlace place)
        {
            float alignment = 0;
            string number = text;
            if (text.StartsWith(middleWord, StringComparison.Ordinal))
            {
                alignment = .5f;
                number = text.Substring(middleWord.Length);
            }
            else if (text.StartsWith(endWord, StringComparison.Ordinal))
            {
                alignment = 1;
                number = text.Substring(endWord.Length);
            }
            float offset = 0;
            // After a word, the number can be left out.
            bool isValid = alignment != 0 && number.Length == 0 || Number(number, out offset);
            place = new LayoutPlace(alignment, offset);
            return isValid;
        }

        /// <summary>Converts RRGGBB or RRGGBBAA, with or without #, to AARRGGBB.</summary>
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

        /// <summary>Parses "tab=bag,gear vip=yes"; null if the text is empty or has another form.</summary>
        public static List<PageCondition>? Conditions(string text)
        {
            var conditions = new List<PageCondition>();
            foreach (string word in Words(text))
            {
                int equals = word.IndexOf('=');
                if (equals <= 0 || equals == word.Length - 1) return null;
                conditions.Add(new PageCondition(word.Substring(0, equals), word.Substring(equals + 1).Split(',')));
            }
            return conditions.Count == 0 ? null : conditions;
        }
    }
}
