namespace Toybox.Content.Sounds;

/// <summary>
/// All instruments by name. Drums and other noises are recipes of the file drums.txt. The numbers of a <see cref="Peak"/> are its frequency in
/// Hz, its width in Hz and its level.
/// </summary>
internal static class Timbres
{
    // The resonances of a wooden body, and of a mouth that sings "ah" or "ooh".
    private static readonly Peak[] Wood = [new(290, 90, .7), new(520, 140, .8), new(1250, 400, .6), new(2600, 900, .5)];
    private static readonly Peak[] Ah = [new(740, 130, 1), new(1150, 160, .7), new(2700, 300, .25), new(3400, 400, .12)];
    private static readonly Peak[] Ooh = [new(360, 110, 1), new(780, 150, .45), new(2500, 350, .08)];

    private static readonly Dictionary<string, Instrument> All = new()
    {
        // Struck. Each partial has its frequency as a multiple of the note, its level, and the seconds until it has faded out.
        ["musicbox"] = new Struck(knock: .10, damped: false, new(1, 1, 1.9), new(2, .22, 1.0), new(3.01, .10, .5), new(5.4, .12, .12),
            new(8.9, .05, .05)),
        ["glock"] = new Struck(knock: .06, damped: false, new(1, 1, 1.5), new(2.76, .25, .5), new(5.4, .10, .2)),
        ["bell"] = new Struck(knock: .03, damped: false, new(.5, .25, 2.6), new(1, 1, 2.2), new(1.19, .35, 1.7), new(1.5, .25, 1.4),
            new(2, .45, 1.3), new(2.74, .2, .8), new(4.1, .1, .4)),
        ["chime"] = new Struck(knock: .02, damped: false, new(1, 1, 2.4), new(2.01, .5, 1.6), new(3.9, .2, .7), new(5.6, .12, .4)),
        ["gong"] = new Struck(knock: .02, damped: false, new(1, 1, 3.2), new(1.34, .6, 2.8), new(1.82, .7, 2.5), new(2.63, .5, 2),
            new(3.41, .4, 1.4), new(4.7, .25, 1), new(6.3, .15, .6)),
        ["marimba"] = new Struck(knock: .25, damped: false, new(1, 1, .75), new(3.95, .22, .18), new(9.2, .06, .05)),
        ["wood"] = new Struck(knock: .6, damped: false, new(1, 1, .16), new(2.4, .5, .10), new(4.2, .25, .05)),
        ["bass"] = new Struck(knock: .08, damped: true, new(1, 1, 1.0), new(2, .55, .7), new(3, .28, .45), new(4, .14, .3), new(5, .07, .2)),

        // Plucked
        ["harp"] = new Plucked(bright: .35, dull: .75, rings: 1.7),
        ["zither"] = new Plucked(bright: .8, dull: .36, rings: 2.4, at: .11),
        ["lute"] = new Plucked(bright: .7, dull: .6, rings: .9, at: .13),

        // Blown
        ["flute"] = new Held { Slope = 2.3, Attack = .06, Release = .11, Breath = .07, VibratoCents = 13, VibratoHz = 5.2 },
        ["whistle"] = new Held { Slope = 3, Attack = .035, Release = .08, Breath = .05, VibratoCents = 9, VibratoHz = 6 },
        ["horn"] = new Held
        {
            Slope = 1.6, Body = [new(520, 300, 1), new(1100, 500, .5)], Attack = .05, Release = .14, VibratoCents = 4,
            Blare = .7, Ensemble = 5
        },
        ["trumpet"] = new Held
        {
            Slope = 1.05, Body = [new(1200, 700, 1), new(2400, 900, .4)], Attack = .025, Release = .09, VibratoCents = 7,
            Blare = .6
        },
        ["reed"] = new Held
        {
            Slope = 1.3, Body = [new(900, 350, 1), new(1900, 500, .5)], Attack = .04, Release = .1, Breath = .03,
            VibratoCents = 12, VibratoHz = 5.5
        },

        // Bowed and sung
        ["fiddle"] = new Held { Slope = 1.35, Body = Wood, Attack = .08, Release = .14, Breath = .02, VibratoCents = 20, VibratoHz = 5.6 },
        ["strings"] = new Held { Slope = 1.5, Body = Wood, Attack = .18, Release = .4, Ensemble = 11, VibratoCents = 8 },
        ["bows"] = new Held { Slope = 1.3, Body = Wood, Attack = .025, Release = .09, Ensemble = 9, VibratoCents = 0 },
        ["choir"] = new Held { Slope = 1.2, Body = Ah, Attack = .22, Release = .45, Ensemble = 14, VibratoCents = 12, Breath = .02 },
        ["hum"] = new Held { Slope = 1.3, Body = Ooh, Attack = .25, Release = .5, Ensemble = 12, VibratoCents = 10, Breath = .02 },
    };

    public static bool Has(string name) => All.ContainsKey(name) || Notes.Drums.ContainsKey(name);

    /// <summary>All instruments except the drums.</summary>
    public static IEnumerable<string> Names => All.Keys;

    /// <summary>Only for names that exist: any other would count as a drum too.</summary>
    public static bool IsDrum(string name) => !All.ContainsKey(name);

    public static Instrument Find(string name) => All.TryGetValue(name, out var found) ? found : Notes.Drums[name];
}
