// Sample files as the box of the first run reads them: what each holds, and why that is known.

export interface BoxEntry {
  id: string;
  name: string;
  /** Below the home folder, joined by "/". */
  folder: string;
  kind: 'doc' | 'picture' | 'video';
  /** Read out of its text, seen in the picture, or read off it. */
  why: 'content' | 'shows' | 'image-text';
  /** The one line that was understood. */
  seen: string;
  /** More words by which it is found. */
  terms: string;
  /** The key of its picture in the asset table. */
  asset?: string;
  /** All of a document's text, where `seen` isn't all. */
  text?: string;
  /** How many faces a picture shows. */
  faces?: number;
}

/** A document. */
export function d(
  id: string,
  name: string,
  folder: string,
  seen: string,
  terms: string,
  asset?: string,
): BoxEntry {
  return { id, name, folder, kind: 'doc', why: 'content', seen, terms, ...(asset && { asset }) };
}

/** The n-th sample picture. */
export function p(n: number, seen: string, terms: string): BoxEntry {
  return {
    id: `fb-e${n}`,
    name: `IMG_${4100 + 37 * n}.HEIC`,
    folder: 'Pictures',
    kind: 'picture',
    why: 'shows',
    seen,
    terms,
    asset: `everyday-${String(n).padStart(2, '0')}.webp`,
  };
}
