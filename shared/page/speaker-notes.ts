// What a speaker wants to remember at a slide. Notes stand in the slide itself, in a child of their own that only the
// speaker sees.

export const NOTES_ATTR = 'data-lumivex-notes';
export const NOTES_MAX = 4000;

/** As much of a slide as its notes are read from; an element of a page is one. */
interface NotedSlide {
  children: Iterable<{ hasAttribute(name: string): boolean; textContent: string | null }>;
}

/** Line ends become line feeds, blanks at the end of a line go, and only the first 4000 characters stay. */
export function normalizeNotes(raw: string | null | undefined): string {
  return (raw ?? '')
    .replace(/\r\n?/g, '\n')
    .replace(/[ \t]+$/gm, '')
    .trim()
    .slice(0, NOTES_MAX);
}

/** One text for each slide, empty where a slide has no notes. */
export function notesOfSlides(slides: Iterable<NotedSlide>): string[] {
  return Array.from(slides, (slide) => {
    for (const child of slide.children)
      if (child.hasAttribute(NOTES_ATTR)) return normalizeNotes(child.textContent);
    return '';
  });
}
