namespace GinRummy.Engine.Tests;

public class SignalTests
{
    [Fact]
    public void A_signal_reaches_everybody_who_was_listening_when_it_was_raised()
    {
        var signal = new Signal<string>();
        var heard = new List<string>();
        signal.AddListener(A);
        signal.AddListener(B);
        signal.AddListener(B);
        signal.Invoke("1");
        signal.Invoke("2");
        Assert.Equal(["A1", "B1", "B1", "A2", "C2"], heard);

        void A(string value)
        {
            heard.Add("A" + value);
            signal.RemoveListener(B);
            if (value == "1") signal.AddListener(C);
        }

        void B(string value) => heard.Add("B" + value);
        void C(string value) => heard.Add("C" + value);
    }
}
