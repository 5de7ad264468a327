// The footnotes and endnotes of a Word file. A page has a mark in its text for each, and the notes below the text.
import type { Element } from 'domhandler';
import { FOOTNOTE_ATTR, FOOTNOTE_NOTE_ATTR, FOOTNOTES_ATTR } from '../document-markup.ts';
import { attr, childrenOf, type DocxArchive, first } from './archive.ts';

export interface DocxNotes {
  /** The mark for a reference in the text; empty for a note that the file hasn't got. */
  markFor(reference: Element, kind: NoteKind): string;
  /** The notes whose marks were asked for, in that order. `write` gives the words of a paragraph. */
  region(write: (paragraph: Element, kind: NoteKind) => string): string;
}

export type NoteKind = 'footnote' | 'endnote';

export function readNotes(archive: DocxArchive): DocxNotes {
  const notes = new Map<string, { note: Element; kind: NoteKind }>();
  for (const kind of ['footnote', 'endnote'] as const) {
    for (const note of childrenOf(first(archive.main(`${kind}s`).xml, `${kind}s`), kind))
      notes.set(`${kind}-${attr(note, 'id')}`, { note, kind });
  }
  const marked = new Set<string>();
  return {
    markFor(reference, kind) {
      const key = `${kind}-${attr(reference, 'id')}`;
      if (!notes.has(key)) return '';
      marked.add(key);
      return `<sup ${FOOTNOTE_ATTR}="${key}" contenteditable="false"></sup>`;
    },
    region(write) {
      if (!marked.size) return '';
      const written = [...marked].map((key) => {
        const { note, kind } = notes.get(key)!;
        const words = childrenOf(note, 'p').map((paragraph) => write(paragraph, kind).trim());
        return `<p ${FOOTNOTE_NOTE_ATTR}="${key}">${words.filter(Boolean).join('<br>') || '<br>'}</p>`;
      });
      return `<section ${FOOTNOTES_ATTR}>${written.join('')}</section>`;
    },
  };
}
