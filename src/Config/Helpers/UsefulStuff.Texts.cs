using System.Globalization;

namespace Toybox.Config;

// Texts for numbers and times, and colours in texts.
public abstract partial class UsefulStuff
{
    private static readonly string[] Units = ["", "万", "亿", "兆", "京", "垓"];
    private static readonly string[] EnglishUnits = ["", "K", "M", "B", "T", "W", "aa"];

    /// <summary>Three significant digits and a unit: 12345 is 1.23万.</summary>
    public static string ToUnit(int number) => Short(number, 10_000, Units);
    public static string ToUnit(long number) => Short(number, 10_000, Units);
    public static string ToUnitEng(long number) => Short(number, 1000, EnglishUnits);

    private static string Short(long number, decimal step, string[] units)
    {
        decimal mantissa = Math.Abs((decimal)number);
        int unit = 0;
        for (; mantissa >= step; mantissa /= step) unit++;
        if (unit > 0) mantissa = Retain(mantissa, 3);
        return (number < 0 ? "-" : "") + mantissa.ToString("0.###", CultureInfo.InvariantCulture) + units[unit];
    }

    /// <summary>The most that <see cref="Math.Round(decimal, int)"/> accepts.</summary>
    private const int MaxDecimals = 28;

    /// <summary>Keeps n significant digits; further digits before the decimal point become zeros.</summary>
    // A decimal can't hold larger numbers.
    public static double Retain(double d, int n) => Math.Abs(d) < 1e27 ? (double)Retain((decimal)d, n) : d;

    private static decimal Retain(decimal d, int n)
    {
        if (d == 0) return 0;
        // Digits before the decimal point; below 0 for the zeros right after it.
        int digits = 0;
        decimal size = Math.Abs(d);
        if (size > 1)
            for (; size >= 1; size /= 10) digits++;
        else
            for (; size * 10 <= 1; size *= 10) digits--;
        if (n >= digits) return Math.Round(d, Math.Min(n - digits, MaxDecimals), MidpointRounding.ToEven);
        decimal unit = (decimal)Math.Pow(10, digits - n);
        return decimal.Truncate(d / unit) * unit;
    }

    /// <summary>The quality colour of a star count.</summary>
    public static int starColor(int star) => star switch { < 2 => 0, <= 5 => star - 1, <= 10 => 5, _ => 6 };

    /// <summary>Seconds from the beginning of 1970 to now on the local clock. Unlike Unix time, they depend on the time zone.</summary>
    public static double GetTimeStamp() => (GameClock.Current.LocalNow.DateTime - DateTime.UnixEpoch).TotalSeconds;

    /// <summary>Whether two times in Unix seconds fall on the same day in UTC.</summary>
    public static bool isToday(long timeStamp, long nowStamp) => Day(timeStamp) == Day(nowStamp);

    private static long Day(long seconds) => (long)Math.Floor(seconds / 86400.0);

    public static string PrefixZero(int num, int n) => num.ToString(CultureInfo.InvariantCulture).PadLeft(n, '0');
    public static string formatMS(int second) => $"{PrefixZero(second / 60, 2)}:{PrefixZero(second % 60, 2)}";
    public static string formatHMS(int second) => $"{PrefixZero(second / 3600, 2)}:{formatMS(second % 3600)}";

    /// <summary>Hours and minutes. When rounded up, one minute is added, so that a countdown doesn't show zero too early.</summary>
    public static string formatHM(int second, bool secUp)
    {
        int minutes = second / 60 % 60;
        // 59 minutes stay, because the hours aren't rounded up.
        return $"{PrefixZero(second / 3600, 2)}:{PrefixZero(secUp && minutes < 59 ? minutes + 1 : minutes, 2)}";
    }

    /// <summary>Local time of a moment in Unix seconds; the next method takes milliseconds.</summary>
    public static DateTime StoDateTime(long stamp) => MStoDateTime(stamp * 1000);
    public static DateTime MStoDateTime(long stamp) =>
        TimeZoneInfo.ConvertTime(DateTimeOffset.FromUnixTimeMilliseconds(stamp), GameClock.Current.Zone).DateTime;

    public static string StrInColor(string text, string color) => $"[color={color}]{text}[/color]";
    public static string strRed(string text) => StrInColor(text, "#FF0000");

    /// <summary>The text, in this colour if the player has less than is needed.</summary>
    public static string isValueRed(string text, int cur, int need, string color) => isValueRed(text, (long)cur, need, color);
    public static string isValueRed(string text, long cur, long need, string color) => cur < need ? StrInColor(text, color) : text;
}
