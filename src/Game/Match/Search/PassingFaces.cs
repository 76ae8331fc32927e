namespace GinRummy.Game;

/// <summary>Faces that pass by while the game looks for an opponent.</summary>
sealed class PassingFaces : Component, IUpdate
{
    const float Gap = 150, Speed = 330, Sight = 240;

    readonly Image[] faces = new Image[7];
    float way;

    protected override void Created()
    {
        for (var i = 0; i < faces.Length; i++)
        {
            faces[i] = Object.AddPicture(AvatarHelper.GetBundleImageName(1 + i * 5 % 18), 118);
            faces[i].Grey = 0.4f;
        }
        Place();
    }

    void IUpdate.Update(float seconds)
    {
        // While nobody sees them, moving them would still draw the whole window anew.
        if (Object.Parent!.Opacity == 0) return;
        way += seconds * Speed;
        Place();
    }

    /// <summary>Places the faces: they come out of the dark on one side and vanish into it on the other.</summary>
    void Place()
    {
        for (var i = 0; i < faces.Length; i++)
        {
            var x = faces.Length * Gap / 2 - (i * Gap + way) % (faces.Length * Gap);
            var far = Math.Min(1, Math.Abs(x) / Sight);
            var face = faces[i].At(x, 0).Object;
            face.Opacity = 0.85f * (1 - far * far);
            face.Scale = new(1 - 0.35f * far);
        }
    }
}
