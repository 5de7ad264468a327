// Keeps an edit inside one slide of a deck.
import { ELEMENT_ID_ATTR, ELEMENT_ID_PATTERN } from '../element-id.ts';
import type { EditScope } from '../making/page-edit-job.ts';
import { attributeSpans, TagReader } from '../markup-tags.ts';
import { attributeOf, endOfElement } from './element-range.ts';

export interface SlideRange {
  start: number;
  end: number;
  id: string | null;
}

export type SlideConfinement =
  /** `trimmed`: something outside the slide had to be put back. */
  { ok: true; html: string; trimmed: boolean } | { ok: false; reason: 'no-slide' | 'slide-gone' };

const SLIDE_ATTR = 'data-lumivex-slide';
const MOST_SLIDES = 500;

/** In page order. A slide inside a slide is part of it. */
export function slideRanges(html: string): SlideRange[] {
  const slides: SlideRange[] = [];
  const tags = new TagReader(html);
  while (tags.next()) {
    if (tags.kind !== 'open' || !attributeSpans(html, tags.nameEnd).some(({ name }) => name === SLIDE_ATTR))
      continue;
    // Start and id are read before endOfElement gets the reader, since the loop goes on with that
    // same reader.
    const { start } = tags;
    const id = attributeOf(tags, ELEMENT_ID_ATTR) || attributeOf(tags, 'id') || null;
    const end = endOfElement(tags);
    // A slide without an end stops the search: it and whatever follows are left out, while those
    // found before it stay.
    if (end === -1) break;
    slides.push({ start, end, id });
  }
  return slides;
}

/** The page after an edit, with every change outside the slide undone. */
export function confineToSlide(
  before: string,
  after: string,
  slide: number,
  slideId?: string,
): SlideConfinement {
  // Where there is an id, it alone decides, with no falling back on the number. Numbers begin at
  // 1: slide 3 is slides[2].
  const find = (slides: SlideRange[], id: string | null | undefined) =>
    id ? slides.find((one) => one.id === id) : slides[slide - 1];
  const old = find(slideRanges(before), slideId);
  if (!old) return { ok: false, reason: 'no-slide' };
  // Goes by the id that the slide had before, if any: a new slide put in front of it would shift
  // the numbers and lead to the wrong one.
  const edited = find(slideRanges(after), slideId ?? old.id);
  if (!edited) return { ok: false, reason: 'slide-gone' };
  const head = before.slice(0, old.start);
  const tail = before.slice(old.end);
  if (after.slice(0, edited.start) === head && after.slice(edited.end) === tail)
    return { ok: true, html: after, trimmed: false };
  // Only the slide itself comes from the edited page. Another one that the edit put beside it is
  // dropped with the rest.
  return { ok: true, html: head + after.slice(edited.start, edited.end) + tail, trimmed: true };
}

export function cleanScope(value: unknown): EditScope | undefined {
  if (!value || typeof value !== 'object') return undefined;
  const { slide, slideId } = value as Record<string, unknown>;
  // '3' counts as 3. A blank string stays a string and fails isInteger, as 2.5 does.
  const number = typeof slide === 'string' && slide.trim() ? Number(slide) : slide;
  if (!Number.isInteger(number) || (number as number) < 1 || (number as number) > MOST_SLIDES) return undefined;
  // An id that doesn't fit the pattern is left out, and the number alone still makes a scope.
  const isId = typeof slideId === 'string' && ELEMENT_ID_PATTERN.test(slideId);
  return { slide: number as number, ...(isId && { slideId }) };
}
