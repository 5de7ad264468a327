// Whole pages parsed beside the one on screen. A parsed page that holds subtitles stays in memory for as long as the
// browser knows of them, so whoever parses one lets go of it here.

/** Parses the text into a document of its own and answers what `read` answers. The document ends with the call. */
export function readParsedHtml<T>(html: string, read: (doc: Document) => T): T {
  const doc = new DOMParser().parseFromString(html, 'text/html');
  try {
    return read(doc);
  } finally {
    releaseParsedDocument(doc);
  }
}

/** Frees a parsed document. Nothing of it can be used afterwards. */
export function releaseParsedDocument(doc: Document): void {
  for (const track of doc.querySelectorAll('track')) track.remove();
  doc.replaceChildren();
}
