/** Names of files as people read them. */

/** What a file's name says in words: "1712345678901-old_harbour.jpg" is the old harbour. */
export function wordsOfAddress(address: string): string {
  return fileNameOf(address)
    .replace(/\.[a-z0-9]+$/i, '')
    .replace(/^\d{10,}[-_\s]*/, '')
    .replace(/[-_]+/g, ' ')
    .trim();
}

function fileNameOf(address: string): string {
  const last = address.split(/[?#]/, 1)[0]!.split('/').at(-1) ?? '';
  try {
    return decodeURIComponent(last);
  } catch {
    return last;
  }
}
