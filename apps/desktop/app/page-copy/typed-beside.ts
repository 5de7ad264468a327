// Puts what is being typed into the notes of a slide, or as the name of a tab, into the page copy.
import { setSlideNotes, slideNotes } from '#shared/page/dom/slide-notes.ts';
import { soleHolder } from './id-index.ts';
import { beforeChange } from './source-text.ts';

interface TypedBeside {
  as: 'notes' | 'name';
  id: string;
  text: string;
}

/** Answers how to take it out again, which must come before any other change; null when the copy has no such slide or tab. */
export function putTypedBeside(copy: Document, { as, id, text }: TypedBeside): (() => void) | null {
  const holder = soleHolder(copy, id);
  if (!holder) return null;
  beforeChange(copy);
  return as === 'notes' ? putNotes(holder, text) : putName(holder, text);
}

function putNotes(slide: Element, text: string): () => void {
  const notes = slideNotes(slide);
  const [before, behind] = [notes?.textContent ?? '', notes?.nextSibling ?? null];
  if (!setSlideNotes(slide, text)) return () => {};
  return () => {
    if (!notes) slideNotes(slide)?.remove();
    else {
      notes.textContent = before;
      if (!notes.parentNode) slide.insertBefore(notes, behind);
    }
  };
}

function putName(tab: Element, name: string): () => void {
  const title = tab.hasAttribute('data-lx-sheet-tab') ? 'data-lx-sheet-tab-title' : 'data-lx-doc-tab-title';
  const before = tab.getAttribute(title);
  tab.setAttribute(title, name);
  return () => (before === null ? tab.removeAttribute(title) : tab.setAttribute(title, before));
}
