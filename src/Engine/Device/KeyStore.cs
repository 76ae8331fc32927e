using System.Runtime.InteropServices;
using System.Text;

namespace GinRummy.Engine;

/// <summary>
/// The place where the system keeps its user's passwords: the credential manager on Windows, the keychain on macOS, the secret service on a
/// Linux desktop. Where there is none, nothing is found and nothing is kept.
/// </summary>
static unsafe partial class KeyStore
{
    public static string? Find(string name) =>
        OperatingSystem.IsWindows() ? Windows.Find(name) : OperatingSystem.IsMacOS() ? Mac.Find(name) : Linux.Find(name);

    public static bool Keep(string name, string secret) =>
        OperatingSystem.IsWindows() ? Windows.Keep(name, secret)
            : OperatingSystem.IsMacOS() ? Mac.Keep(name, secret) : Linux.Keep(name, secret);

    static partial class Windows
    {
        const uint Generic = 1, ForThisMachine = 2;

        public static string? Find(string name)
        {
            if (!CredReadW(name, Generic, 0, out var found)) return null;
            try { return Encoding.UTF8.GetString(found->Secret, found->SecretSize); }
            finally { CredFree(found); }
        }

        public static bool Keep(string name, string secret)
        {
            var bytes = Encoding.UTF8.GetBytes(secret);
            fixed (char* target = name)
            fixed (byte* data = bytes)
            {
                var credential =
                    new Credential { Type = Generic, Name = target, Secret = data, SecretSize = bytes.Length, Persist = ForThisMachine };
                return CredWriteW(&credential, 0);
            }
        }

        struct Credential
        {
            public uint Flags, Type;
            public char* Name, Comment;
            public uint WrittenLow, WrittenHigh;
            public int SecretSize;
            public byte* Secret;
            public uint Persist, AttributeCount;
            public void* Attributes;
            public char* Alias, UserName;
        }

        [LibraryImport("advapi32", StringMarshalling = StringMarshalling.Utf16)]
        [return: MarshalAs(UnmanagedType.Bool)]
        private static partial bool CredReadW(string name, uint type, uint flags, out Credential* credential);

        [LibraryImport("advapi32")]
        [return: MarshalAs(UnmanagedType.Bool)]
        private static partial bool CredWriteW(Credential* credential, uint flags);

        [LibraryImport("advapi32")]
        private static partial void CredFree(Credential* credential);
    }

    static partial class Mac
    {
        const string Security = "/System/Library/Frameworks/Security.framework/Security";

        public static string? Find(string name)
        {
            var service = Encoding.UTF8.GetBytes(name);
            if (SecKeychainFindGenericPassword(0, service.Length, service, service.Length, service, out var length, out var secret, 0) != 0)
                return null;
            try { return Encoding.UTF8.GetString(secret, length); }
            finally { _ = SecKeychainItemFreeContent(0, secret); }
        }

        public static bool Keep(string name, string secret)
        {
            var (service, bytes) = (Encoding.UTF8.GetBytes(name), Encoding.UTF8.GetBytes(secret));
            return SecKeychainAddGenericPassword(0, service.Length, service, service.Length, service, bytes.Length, bytes, 0) == 0;
        }

        [LibraryImport(Security)]
        private static partial int SecKeychainFindGenericPassword(
            nint keychain, int serviceLength, byte[] service, int accountLength, byte[] account, out int length,
            out byte* secret, nint item);

        [LibraryImport(Security)]
        private static partial int SecKeychainAddGenericPassword(
            nint keychain, int serviceLength, byte[] service, int accountLength, byte[] account, int length, byte[] secret, nint item);

        [LibraryImport(Security)]
        private static partial int SecKeychainItemFreeContent(nint attributes, byte* secret);
    }

    static partial class Linux
    {
        const string Secret = "libsecret-1.so.0", GLib = "libglib-2.0.so.0", GObject = "libgobject-2.0.so.0";

        public static string? Find(string name)
        {
            using var attributes = new Attributes(name);
            var found = secret_password_lookupv_sync(0, attributes.Table, 0, 0);
            if (found == 0) return null;
            try { return Marshal.PtrToStringUTF8(found); }
            finally { secret_password_free(found); }
        }

        /// <summary>Where the store isn't open yet, or was never set up, the desktop would ask for a password, and the game would wait.</summary>
        public static bool Keep(string name, string secret)
        {
            if (!IsOpen()) return false;
            using var attributes = new Attributes(name);
            return secret_password_storev_sync(0, attributes.Table, null, name, secret, 0, 0);
        }

        static bool IsOpen()
        {
            var service = secret_service_get_sync(0, 0, 0);
            if (service == 0) return false;
            var collection = secret_collection_for_alias_sync(service, "default", 0, 0, 0);
            var isOpen = collection != 0 && !secret_collection_get_locked(collection);
            if (collection != 0) g_object_unref(collection);
            g_object_unref(service);
            return isOpen;
        }

        /// <summary>The names and values by which the store finds a secret.</summary>
        readonly struct Attributes : IDisposable
        {
            readonly nint key = Marshal.StringToCoTaskMemUTF8("application"), value;

            public Attributes(string name)
            {
                value = Marshal.StringToCoTaskMemUTF8(name);
                var glib = NativeLibrary.Load(GLib);
                Table = g_hash_table_new(NativeLibrary.GetExport(glib, "g_str_hash"), NativeLibrary.GetExport(glib, "g_str_equal"));
                g_hash_table_insert(Table, key, value);
            }

            public nint Table { get; }

            public void Dispose()
            {
                g_hash_table_unref(Table);
                Marshal.FreeCoTaskMem(key);
                Marshal.FreeCoTaskMem(value);
            }
        }

        [LibraryImport(Secret)]
        private static partial nint secret_password_lookupv_sync(nint schema, nint attributes, nint cancellable, nint error);

        [LibraryImport(Secret, StringMarshalling = StringMarshalling.Utf8)]
        [return: MarshalAs(UnmanagedType.Bool)]
        private static partial bool secret_password_storev_sync(
            nint schema, nint attributes, string? collection, string label, string secret, nint cancellable, nint error);

        [LibraryImport(Secret)]
        private static partial void secret_password_free(nint secret);

        [LibraryImport(Secret)]
        private static partial nint secret_service_get_sync(int flags, nint cancellable, nint error);

        [LibraryImport(Secret, StringMarshalling = StringMarshalling.Utf8)]
        private static partial nint secret_collection_for_alias_sync(nint service, string alias, int flags, nint cancellable, nint error);

        [LibraryImport(Secret)]
        [return: MarshalAs(UnmanagedType.Bool)]
        private static partial bool secret_collection_get_locked(nint collection);

        [LibraryImport(GLib)]
        private static partial nint g_hash_table_new(nint hash, nint equal);

        [LibraryImport(GLib)]
        private static partial int g_hash_table_insert(nint table, nint key, nint value);

        [LibraryImport(GLib)]
        private static partial void g_hash_table_unref(nint table);

        [LibraryImport(GObject)]
        private static partial void g_object_unref(nint instance);
    }
}
