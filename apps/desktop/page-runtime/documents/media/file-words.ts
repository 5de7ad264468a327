/** Names of files as people read them. */

/** What a file's name says in words: "1712345678901-old_harbour.jpg" is the old harbour. */
export function wordsOfAddress(address: string): string {
  return fileNameOf(address)
    .replace(/\.[a-z0-9]+$/i, '')
    .replace(/^\d{10,}[-_\s]*/, '')
    .replace(/[-_]+/g, ' ')
    .trim();
}

/** Whether a picture's description is only the name of its file. */
export function looksLikeFileName(alt: string, address: string): boolean {
  const text = alt.trim();
  if (!text || /^\d{10,}[-_\s]/.test(text) || /\.(?:png|jpe?g|gif|webp|avif|svg|heic|bmp)$/i.test(text))
    return true;
  const name = fileNameOf(address).replace(/\.[a-z0-9]+$/i, '');
  return name !== '' && text.replace(/\.[a-z0-9]+$/i, '') === name;
}

function fileNameOf(address: string): string {
  const last = address.split(/[?#]/, 1)[0]!.split('/').at(-1) ?? '';
  try {
    return decodeURIComponent(last);
  } catch {
    return last;
  }
}
