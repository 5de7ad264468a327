// The id that every authored element keeps for life. Edits, comments and collaborators point at elements by it.
// An id is 1 to 64 letters, digits, "_" and "-", and names one element of its page.

/** Where ids are written. */
export const ELEMENT_ID_ATTR = 'data-lumivex-ele-id';

/** Older pages keep their ids in one of these. They are read and never written. */
export const LEGACY_ELEMENT_ID_ATTR = 'data-veskarune-ele-id';
export const LEGACY_ID_ATTR_V1 = 'data-veska-rune-ele-id';
export const LEGACY_ID_ATTR_V2 = 'data-veskarune-id';

/** All of them, in the order in which they are read: the first that is not empty is the element's id. */
export const ELEMENT_ID_ATTRS = [
  ELEMENT_ID_ATTR,
  LEGACY_ELEMENT_ID_ATTR,
  LEGACY_ID_ATTR_V1,
  LEGACY_ID_ATTR_V2,
] as const;

/** Every element that carries an id, of whatever age. */
export const IDENTIFIED_SELECTOR = ELEMENT_ID_ATTRS.map((name) => `[${name}]`).join(',');

/** Elements that get no id, and nothing in them does: there is nothing about them to point at. */
export const UNIDENTIFIED_ELEMENTS: ReadonlySet<string> = new Set([
  'script',
  'style',
  'link',
  'meta',
  'head',
  'noscript',
  'br',
  'hr',
]);

/** The form in which ids are accepted from outside. */
export const ELEMENT_ID_PATTERN = /^[A-Za-z0-9_-]{1,64}$/;

/** Finds the elements that carry this id, whatever characters it holds. */
export function selectorForElementId(id: string): string {
  const value = quotedForSelector(id);
  return ELEMENT_ID_ATTRS.map((name) => `[${name}=${value}]`).join(',');
}

/** A text as a quoted value of an attribute selector. */
export function quotedForSelector(text: string): string {
  const escaped = text
    .replace(/["\\]/g, '\\$&')
    .replace(/[\n\r\f\0]/g, (c) => `\\${c.charCodeAt(0).toString(16)} `);
  return `"${escaped}"`;
}
