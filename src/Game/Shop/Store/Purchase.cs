namespace GinRummy.Game;

/// <summary>Something that was paid with real money.</summary>
/// <param name="receipt">The store's proof. Some stores put the next two into it.</param>
/// <param name="originalJson">What the store has signed.</param>
sealed record Purchase(string productId, string transactionId, string receipt, string? originalJson = null, string? signature = null)
{
    /// <summary>Receipts belong in no log.</summary>
    public override string ToString() => $"{productId}, transaction {transactionId}";
}

/// <summary>Reads a store's answer to a purchase. Each kind of store has its own form.</summary>
delegate Purchase ReceiptForm(string productId, string transactionId, string answer);

static class ReceiptForms
{
    public static readonly ReceiptForm
        // Signed data, within the answer that counts as a whole.
        Signed = (product, transaction, answer) =>
        {
            var payload = Json.Read<Payload>(PayloadOf(answer) ?? "{}");
            return new(product, transaction, answer, payload?.json, payload?.signature);
        },
        // A receipt that the store's own server can check.
        Enclosed = (product, transaction, answer) => new(product, transaction, PayloadOf(answer) ?? ""),
        Plain = (product, transaction, answer) => new(product, transaction, answer);

    static string? PayloadOf(string answer) => Json.Read<Receipt>(answer)?.Payload;

    sealed record Receipt(string? Payload = null);

    sealed record Payload(string? json = null, string? signature = null);
}
