// The works that a document cites, as its root keeps them.

export interface CitationSource {
  id: string;
  title: string;
  /** "journal", "newspaper", "book", "website" and "video" are written their own way. */
  type?: string;
  authors: CitationAuthor[];
  year?: string;
  month?: string;
  day?: string;
  /** The journal, newspaper, site or channel that published it. */
  container?: string;
  volume?: string;
  issue?: string;
  pages?: string;
  publisher?: string;
  url?: string;
  doi?: string;
}

export interface CitationAuthor {
  first: string;
  last: string;
}

export type CitationStyle = 'apa' | 'mla' | 'chicago';

export const MOST_SOURCES = 300;

/** By type, what can be said of a source beside its title and authors: all of it stands in a reference. */
export const SOURCE_FIELDS: Readonly<Record<string, readonly (keyof CitationSource)[]>> = {
  book: ['publisher', 'year', 'doi', 'url'],
  journal: ['container', 'volume', 'issue', 'pages', 'year', 'doi', 'url'],
  newspaper: ['container', 'year', 'month', 'day', 'url'],
  website: ['container', 'year', 'month', 'day', 'url'],
  video: ['container', 'year', 'month', 'day', 'url'],
  other: ['container', 'year', 'month', 'day', 'doi', 'url'],
};

/** Entries that can't be read are left out, one by one. */
export function readSources(json: string | null | undefined): CitationSource[] {
  let list: unknown;
  try {
    list = JSON.parse(json || '[]');
  } catch {
    return [];
  }
  if (!Array.isArray(list)) return [];
  return list
    .filter(isSource)
    .slice(0, MOST_SOURCES)
    .map((source) => ({ ...source, authors: readAuthors(source.authors) }));
}

/** A field as text; it may have come as a number, or not at all. */
export function tidy(value: unknown): string {
  return typeof value === 'string' || typeof value === 'number' ? String(value).trim() : '';
}

function isSource(entry: unknown): entry is CitationSource {
  const { id, title } = (entry ?? {}) as Partial<CitationSource>;
  return typeof id === 'string' && id !== '' && typeof title === 'string' && title !== '';
}

function readAuthors(authors: unknown): CitationAuthor[] {
  if (!Array.isArray(authors)) return [];
  return authors
    .filter((author) => typeof author === 'object' && author !== null)
    .map(({ first, last }) => ({ first: tidy(first), last: tidy(last) }));
}
