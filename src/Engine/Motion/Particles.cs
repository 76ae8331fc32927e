using System.Numerics;

namespace GinRummy.Engine;

/// <summary>One spark, coin or piece of confetti, at a point of the stage.</summary>
public struct Particle
{
    public Vector2 Position, Velocity;
    public float StartLife, Life;

    /// <summary>How large it is, compared with the picture.</summary>
    public float Size;

    /// <summary>In degrees, and how they change each second.</summary>
    public float Angle, Spin;
}

/// <summary>Throws small pictures from the object's middle. Other code may move them on their way through <see cref="Live"/>.</summary>
public sealed class Particles : Graphic, IUpdate
{
    /// <summary>Compared with the picture.</summary>
    const float Smallest = 0.7f, Largest = 1.4f;

    readonly Random random = new();
    Particle[] particles = new Particle[16];
    int count;
    float owed;

    public Picture? Picture { get; set; }

    /// <summary>New particles per second; 0 for bursts only.</summary>
    public float Rate { get; set { field = value; Wake(); } }

    /// <summary>In seconds; each particle lives up to a quarter less.</summary>
    public float Life { get; set; } = 1;

    /// <summary>In units per second, in all directions.</summary>
    public float Speed { get; set; } = 200;

    /// <summary>How they accelerate, in units per second, each second.</summary>
    public Vector2 Gravity { get; set; } = new(0, -300);

    /// <summary>How strongly the air slows them down: the faster they are, the more.</summary>
    public float Drag { get; set; }

    /// <summary>Pieces of paper turn and tumble, at up to so many degrees per second. All others stay upright.</summary>
    public float Spin { get; set; }

    /// <summary>The object that they are drawn to, wherever they were thrown; by default, none.</summary>
    public SceneObject? Target { get; set; }

    /// <summary>The part of its life that each particle has before it is drawn to the target.</summary>
    public float FreePart { get; set; }

    /// <summary>How the way to the target is spread over the rest of their lives.</summary>
    public Func<float, float> Pull { get; set; } = Easing.InCubic;

    /// <summary>How soon they gather on the straight way to the target: 0 where they keep beside it, 1 where they are on it.</summary>
    public Func<float, float> Gathering { get; set; } = Easing.InCubic;

    /// <summary>Raised for each particle, for example to let it be heard.</summary>
    public Signal Born { get; } = new();

    /// <inheritdoc cref="Born"/>
    public Signal Died { get; } = new();

    /// <summary>The particles that can be seen now. Changes to them last.</summary>
    public Span<Particle> Live => particles.AsSpan(0, count);

    public void Burst(int number)
    {
        while (number-- > 0) Throw();
        Wake();
    }

    void Throw()
    {
        if (count == particles.Length) Array.Resize(ref particles, count * 2);
        var life = Life * (1 - random.NextSingle() / 4);
        var (sin, cos) = MathF.SinCos(random.NextSingle() * MathF.Tau);
        particles[count++] = new()
        {
            Position = Object.WorldBounds.Center,
            Velocity = new Vector2(cos, sin) * Speed * (0.5f + random.NextSingle() / 2),
            StartLife = life,
            Life = life,
            Size = Smallest + (Largest - Smallest) * random.NextSingle(),
            Angle = Spin * random.NextSingle(),
            Spin = Spin * (2 * random.NextSingle() - 1),
        };
        Born.Invoke();
    }

    void IUpdate.Update(float seconds)
    {
        for (owed += Rate * seconds; owed >= 1; owed--) Throw();
        var before = count;
        for (var i = count - 1; i >= 0; i--)
        {
            ref var particle = ref particles[i];
            particle.Life -= seconds;
            particle.Velocity += (Gravity - particle.Velocity * Drag) * seconds;
            particle.Position += particle.Velocity * seconds;
            particle.Angle += particle.Spin * seconds;
            if (Target is { IsDestroyed: false }) Attract(ref particle, Target, seconds);
            if (particle.Life <= 0) particle = particles[--count];
        }
        Invalidate();
        if (count == 0 && Rate <= 0) Sleep();
        for (var died = before - count; died > 0; died--) Died.Invoke();
    }

    /// <summary>Moves a particle along the way to the target, together with its distance from that way.</summary>
    void Attract(ref Particle particle, SceneObject target, float seconds)
    {
        var time = particle.StartLife * (1 - FreePart);
        if (particle.Life > time) return;
        var (start, way) = (Object.WorldBounds.Center, target.WorldBounds.Center - Object.WorldBounds.Center);
        var (done, before) = (Pull(Part(particle.Life)), Pull(Part(particle.Life + seconds)));
        particle.Position = start + way * done + (particle.Position - start - way * before) * (1 - Gathering(done));

        float Part(float left) => Math.Clamp(1 - left / time, 0, 1);
    }

    protected override void OnDisabled() => count = 0;

    /// <summary>They fade in the last third of their lives.</summary>
    public override void Draw(Painter painter)
    {
        if (Picture == null) return;
        var (opacity, corner) = (painter.Opacity, new Vector2(Object.Rect.Left, Object.Rect.Top));
        foreach (ref var particle in Live)
        {
            var place = Object.FromWorld(particle.Position) - corner;
            painter.Opacity = opacity * Math.Min(1, 3 * particle.Life / particle.StartLife);
            // They tumble about three times as fast as they turn.
            painter.Draw(Picture, new(place.X, -place.Y), particle.Size, Largest, particle.Angle, MathF.Abs(MathF.Cos(particle.Angle / 20)));
        }
        painter.Opacity = opacity;
    }
}
