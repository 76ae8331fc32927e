// Makes the game's sounds: run "dotnet run Sounds.cs" in this folder. Wood and paper for what hands do, soft bells for rewards.

const int Rate = 44100;
var rustles = new Dictionary<double, double[]>();

// Cards and chips
Write("card-deal", 0.16, t => 0.36 * Paper(t, 0.012, 0.035, 2600) + 0.2 * Wood(t - 0.05, 210, 0.02));
Write("card-take", 0.16, t => 0.45 * Paper(t, 0.02, 0.03, 2400) + 0.22 * Wood(t - 0.012, 240, 0.018));
Write("card-place", 0.16, t => 0.42 * Paper(t, 0.004, 0.02, 1800) + 0.76 * Wood(t - 0.012, 230, 0.024));
Write("card-flip", 0.2, t => 0.4 * Paper(t, 0.02, 0.02, 2900) + 0.45 * Paper(t - 0.07, 0.003, 0.018, 2000));
// The cards fall ever faster, each with a rustle of its own.
Write("shuffle", 0.5, t => Each(26, i => 0.17 * Paper(t - 0.44 * (1 - Math.Pow(1 - i / 26.0, 1.6)), 0.002, 0.01, 2400, 0.037 * i)));
// Half of the knock is high enough for a laptop's speakers, which leave out what is below 400 Hz or so.
Write("knock", 0.5, t => Each(2, i => 0.42 * Wood(t - 0.15 * i, 190 + 14 * i, 0.05) + 0.42 * Wood(t - 0.15 * i, 488 + 36 * i, 0.045)
    + 0.34 * Paper(t - 0.15 * i, 0.001, 0.01, 1500)));
Write("chip", 0.14, t => 0.35 * Clay(t, 2900) + 0.25 * Clay(t - 0.028, 3500));
Write("chips", 0.5, t => Each(7, i => 0.45 * Clay(t - 0.045 * i - 0.004 * (i % 3), 2700 + 190 * (i * 3 % 7))));

// Hands on the screen
Write("tap", 0.1, t => 0.55 * Wood(t, 420, 0.014));
Write("back", 0.12, t => 0.55 * Wood(t, 350, 0.016));
Write("toggle", 0.14, t => 0.4 * Wood(t, 380, 0.012) + 0.45 * Wood(t - 0.045, 520, 0.012));
Write("swipe", 0.22, t => 0.3 * Paper(t, 0.07, 0.04, 1500));
Write("error", 0.3, t => Each(2, i => 0.5 * Wood(t - 0.1 * i, 370 - 50 * i, 0.035)));
Write("tick", 0.07, t => 0.4 * Wood(t, 900, 0.008));

// Rewards
Write("coin", 0.5, t => 0.22 * Bell(t, 1568, 0.12) + 0.2 * Bell(t - 0.05, 2093, 0.14));
Write("gem", 0.7, t => Each(3, i => 0.16 * Bell(t - 0.05 * i, Note(new[] { 24, 31, 36 }[i]), 0.2)));
// One of several gems or points that land in quick succession: together they are as loud as as many chips.
Write("glint", 0.3, t => 0.18 * Bell(t, Note(31), 0.07));
Write("notice", 0.8, t => 0.25 * Bell(t, Note(12), 0.25) + 0.22 * Bell(t - 0.12, Note(19), 0.3));
Write("reward", 1.4, t => Each(4, i => 0.22 * Bell(t - 0.09 * i, Note(new[] { 12, 16, 19, 24 }[i]), 0.4)));
Write("gin", 1.8,
    t => 0.3 * Wood(t, 196, 0.04) + Each(6, i => 0.2 * Bell(t - 0.07 * i, Note(new[] { 7, 12, 16, 19, 24, 28 }[i]), i == 5 ? 0.6 : 0.3)));
Write("win", 2.2, t => Each(7, i => 0.19 * Bell(t - 0.11 * i, Note(new[] { 7, 12, 16, 19, 24, 28, 31 }[i]), 0.55)));
Write("lose", 1.2, t => Each(3, i => 0.3 * Marimba(t - 0.2 * i, Note(new[] { 16, 12, 7 }[i]), 0.2)));
Write("box-open", 1.1,
    t => 0.5 * Wood(t, 130, 0.05) + Each(5, i => 0.14 * Bell(t - 0.16 - 0.05 * i, Note(19 + new[] { 0, 5, 9, 12, 17 }[i]), 0.3)));

// Music that does not ask for attention: a marimba over a soft bass. Twice around four chords, a second part, and a way back with rests.
Music("music-menu", 0.42, [[0, 4, 7, 11], [9, 12, 16, 19], [5, 9, 12, 16], [7, 11, 14, 17]],
    [[2, 5, 9, 12], [7, 11, 14, 17], [4, 7, 11, 14], [9, 12, 16, 19], [5, 9, 12, 16], [4, 7, 11, 14], [2, 5, 9, 12], [7, 11, 14, 17]]);
Music("music-table", 0.5, [[9, 12, 16, 19], [5, 9, 12, 16], [2, 5, 9, 12], [4, 8, 11, 14]],
    [[5, 9, 12, 16], [7, 11, 14, 17], [4, 7, 11, 14], [9, 12, 16, 19], [2, 5, 9, 12], [5, 9, 12, 16], [0, 4, 7, 11], [4, 8, 11, 14]]);
Music("music-table-short", 0.38, [[9, 12, 16, 19], [7, 11, 14, 17], [5, 9, 12, 16], [4, 8, 11, 14]],
    [[2, 5, 9, 12], [9, 12, 16, 19], [7, 11, 14, 17], [0, 4, 7, 11], [5, 9, 12, 16], [2, 5, 9, 12], [7, 11, 14, 17], [4, 8, 11, 14]]);

// Deadwood is counted up a scale. Higher notes need less to be as loud.
for (var i = 0; i < 6; i++)
{
    var note = Note(new[] { 12, 14, 16, 19, 21, 24 }[i]);
    var loudness = Math.Sqrt(Note(12) / note);
    Write($"count-{i + 1}", 0.3, t => loudness * (0.37 * Marimba(t, note, 0.09) + 0.17 * Wood(t, 420, 0.01)));
}

// Out of cards: nobody has won, and the note stays where it is.
Write("draw", 0.6, t => Each(2, i => 0.3 * Marimba(t - 0.2 * i, Note(12), 0.14)));

// The clock
Write("time-low", 1, t => 0.5 * Wood(t, 900, 0.025) + 0.4 * Wood(t - 0.5, 700, 0.025));
Write("time-out", 0.7, t => Each(3, i => 0.5 * Wood(t - 0.12 * i, 420 - 55 * i, 0.05)));

// A finger taps the table twice, where the player may draw, a moment after the card that was thrown there.
Write("your-turn", 0.42,
    t => Each(2, i => 0.19 * Marimba(t - 0.12 - 0.11 * i, Note(9 + 5 * i), 0.06) + 0.08 * Wood(t - 0.12 - 0.11 * i, 330, 0.012)));

// Two players face each other.
Write("versus", 1.1,
    t => 0.42 * Wood(t, 110, 0.07) + 0.32 * Wood(t, 330, 0.045) + Each(2, i => 0.17 * Bell(t - 0.03, Note(7 + 5 * i), 0.35)));

static double Each(int count, Func<int, double> part) => Enumerable.Range(0, count).Sum(part);

// Half tones above middle C.
static double Note(int step) => 261.63 * Math.Pow(2, step / 12.0);

static double Ring(double t, double frequency, double decay) => t < 0 ? 0 : Math.Sin(2 * Math.PI * frequency * t) * Math.Exp(-t / decay);

static double Wood(double t, double frequency, double decay) =>
    t < 0 ? 0 : (1 - Math.Exp(-t * 4000))
        * (Ring(t, frequency, decay) + 0.5 * Ring(t, frequency * 2.57, decay * 0.6) + 0.25 * Ring(t, frequency * 4.95, decay * 0.35));

static double Clay(double t, double frequency) =>
    Ring(t, frequency, 0.007) + 0.6 * Ring(t, frequency * 1.47, 0.005) + 0.3 * Ring(t, frequency * 0.52, 0.01);

static double Bell(double t, double frequency, double decay) =>
    t < 0 ? 0 : (1 - Math.Exp(-t * 700))
        * (Ring(t, frequency, decay) + 0.35 * Ring(t, frequency * 2, decay * 0.6) + 0.18 * Ring(t, frequency * 2.76, decay * 0.4));

// The music's files hold nothing above 5.5 kHz. There, the overtones of the highest notes would turn into wrong notes.
static double Marimba(double t, double frequency, double decay) =>
    t < 0 ? 0 : (1 - Math.Exp(-t * 900))
        * (Ring(t, frequency, decay) + (frequency > 1300 ? 0 : 0.22 * Ring(t, frequency * 3.93, decay * 0.25)));

// Noise around a frequency that swells and fades: a card on cloth.
double Paper(double t, double attack, double decay, double frequency, double place = 0)
{
    if (t < 0) return 0;
    var loudness = t < attack ? t / attack : Math.Exp(-(t - attack) / decay);
    if (loudness < 0.001) return 0;
    if (!rustles.TryGetValue(frequency, out var rustle)) rustles[frequency] = rustle = Rustle(frequency);
    return loudness * rustle[(int)((t + place) * Rate) % rustle.Length];
}

// A second of noise, sent twice through a band pass.
static double[] Rustle(double frequency)
{
    var random = new Random((int)frequency);
    var noise = Enumerable.Range(0, Rate).Select(_ => random.NextDouble() * 2 - 1).ToArray();
    var (sin, cos) = Math.SinCos(2 * Math.PI * frequency / Rate);
    var width = sin / 1.4;
    for (var pass = 0; pass < 2; pass++)
    {
        double in1 = 0, in2 = 0, out1 = 0, out2 = 0;
        for (var i = 0; i < noise.Length; i++)
        {
            var value = (width * (noise[i] - in2) + 2 * cos * out1 - (1 - width) * out2) / (1 + width);
            (in2, in1, out2, out1, noise[i]) = (in1, noise[i], out1, value, value);
        }
    }
    var loudness = Math.Sqrt(noise.Average(value => value * value));
    return Array.ConvertAll(noise, value => 0.5 * value / loudness);
}

void Music(string name, double beat, int[][] first, int[][] second)
{
    const int Beats = 8, Rest = -1;
    int[] flowing = [0, 2, 1, 3, 2, 1, 3, 2], lighter = [0, 2, Rest, 3, Rest, 1, 3, Rest],
        rising = [0, 1, 2, 3, 2, 3, Rest, 1], sparse = [0, Rest, Rest, 2, Rest, 1, Rest, Rest];
    (int[][] Chords, int[] Pattern, bool Sings)[] parts =
        [(first, flowing, false), (first, lighter, true), (second, rising, true), (first, sparse, false)];
    var notes = new List<(double Start, double Frequency, double Loudness, double Decay)>();
    var (start, hand) = (0.0, new Random(1));
    foreach (var (chords, pattern, sings) in parts)
        foreach (var (number, chord) in chords.Index())
        {
            for (var step = 0; step < Beats; step++)
                if (pattern[step] != Rest) Add(step, chord[pattern[step]], step % 4 == 0 ? 0.16 : 0.1, 0.45);
            Add(0, chord[0] - 24, 0.22, 0.9);
            if (pattern != sparse) Add(5, chord[0] - 24, 0.22, 0.9);
            // A few long notes above it, every other chord another turn.
            if (sings)
                foreach (var (step, tone) in number % 2 == 0 ? new[] { (0, 2), (3, 3), (6, 1) } : [(0, 3), (4, 2)])
                    Add(step, chord[tone] + 12, 0.07, 0.8);
            start += Beats * beat;
        }

    // A player is never quite on the beat, and strikes no two notes alike.
    void Add(int step, int tone, double loudness, double decay) =>
        notes.Add((start + step * beat + 0.012 * hand.NextDouble(), Note(tone), loudness * (0.8 + 0.4 * hand.NextDouble()), decay));

    // What still rings at the end rings into the beginning, so that the loop has no seam.
    const double Ringing = 6;
    var length = start;
    Write(name, length, t => notes.Sum(note => Heard(note, (t - note.Start + length) % length)), 11025, loops: true);

    static double Heard((double Start, double Frequency, double Loudness, double Decay) note, double age) =>
        age < Ringing ? note.Loudness * Marimba(age, note.Frequency, note.Decay) : 0;
}

static void Write(string name, double seconds, Func<double, double> sound, int rate = Rate, bool loops = false)
{
    var samples = new double[(int)(seconds * rate)];
    // Takes off the hiss above 7 kHz or so.
    var (low, share) = (0.0, 1 - Math.Exp(-2 * Math.PI * 6800 / rate));
    // Before a loop's first samples the filter hears the last ones, so that its beginning continues its end.
    for (var i = loops ? -64 : 0; i < samples.Length; i++)
    {
        var t = (double)((i + samples.Length) % samples.Length) / rate;
        var value = sound(t) * (loops ? 1 : Math.Min(1, (seconds - t) / 0.02));
        low += share * (value - low);
        if (i >= 0) samples[i] = Math.Tanh(low);
    }
    using var file = new BinaryWriter(File.Create(name + ".wav"));
    file.Write("RIFF"u8);
    file.Write(36 + samples.Length * 2);
    file.Write("WAVEfmt "u8);
    file.Write(16);
    file.Write((short)1);
    file.Write((short)1);
    file.Write(rate);
    file.Write(rate * 2);
    file.Write((short)2);
    file.Write((short)16);
    file.Write("data"u8);
    file.Write(samples.Length * 2);
    foreach (var sample in samples) file.Write((short)(sample * 30000));
}
