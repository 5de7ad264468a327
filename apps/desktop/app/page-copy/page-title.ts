// The name that a page gives itself in its head.
import { beforeChange } from './source-text.ts';

/** Gives the copy a title. False when nothing changed. */
export function setSourceTitle(doc: Document, title: string): boolean {
  const name = title.trim();
  if (!name) return false;
  // A drawing's label is called title as well.
  const known = doc.head?.querySelector('title') ?? doc.getElementsByTagNameNS(HTML, 'title')[0];
  if (known?.textContent === name || (!known && !doc.head)) return false;
  beforeChange(doc);
  const element = known ?? doc.createElement('title');
  element.textContent = name;
  if (!known) doc.head.prepend(element);
  return true;
}

const HTML = 'http://www.w3.org/1999/xhtml';
