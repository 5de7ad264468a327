// Pours what a deck says into the layouts of a kit: each slide gets the layout that has the most fitting places, and none of
// its words is lost.
import type { DeckSlideWords } from '#shared/page/making/kit-request.ts';
import { SKIP_ATTR } from '#shared/page/slide-operations.ts';
import { NOTES_ATTR } from '#shared/page/speaker-notes.ts';
import {
  append,
  detach,
  type Element,
  elementsIn,
  type ParentNode,
  textNode,
} from '../page-writing/source/page-tree.ts';
import type { DeckWords } from './kit-words.ts';
import { changedPage, copyOf, drop, HINT_ATTR, newElement, put, setWords, sizeIn, slotsOf } from './slots.ts';

export interface DeckLayouts {
  cover: Element | null;
  section: Element | null;
  closing: Element | null;
  content: Element[];
}

export const ROLE_ATTR = 'data-slide-role';

/** A face without slides comes back as it is. */
export function reflowDeck(html: string, { slides }: DeckWords): string {
  const page = changedPage(html, (page) => {
    const own = slidesIn(page);
    const parent = own[0]?.parent;
    if (!parent || slides.length === 0) return;
    const layouts = layoutsOf(own);
    const copies = slides.map((words, place) => {
      // Each slide gets its own copy, so one layout can serve many slides.
      const copy = copyOf(layoutFor(words, place, layouts, own));
      // A copy brings the role of its layout along. It has to go, or a content slide made from
      // another layout would pass for a cover or closing.
      if (words.role === 'content') delete copy.attribs[ROLE_ATTR];
      else copy.attribs[ROLE_ATTR] = words.role;
      fillSlide(copy, words);
      if (words.isSkipped) copy.attribs[SKIP_ATTR] = '';
      if (words.notes) append(copy, notesOf(words.notes));
      return copy;
    });
    // Only now, since the copies are made from these slides.
    for (const slide of own) detach(slide);
    for (const copy of copies) append(parent, copy);
  });
  if (slides.length === 0 || !html.includes('data-lumivex-slide')) return html;
  return /^\s*<!doctype/i.test(page) ? page : `<!DOCTYPE html>\n${page}`;
}

export function slidesIn(page: ParentNode): Element[] {
  return elementsIn(page, '[data-lumivex-slide]');
}

export function layoutsOf(slides: readonly Element[]): DeckLayouts {
  const withRole = (role: string) => slides.find((slide) => slide.attribs[ROLE_ATTR] === role) ?? null;
  const cover = withRole('cover') ?? slides[0] ?? null;
  // With fewer than three slides, the last one is needed for content and isn't guessed to be a
  // closing.
  const last = slides.length >= 3 ? slides.at(-1)! : null;
  const closing = withRole('closing') ?? (last && last !== cover && !last.attribs[ROLE_ATTR] ? last : null);
  const section = withRole('section');
  // Leaves out all section slides, also those beyond the first, which `section` doesn't hold.
  const content = slides.filter(
    (slide) => ![cover, closing, section].includes(slide) && slide.attribs[ROLE_ATTR] !== 'section',
  );
  return { cover, section, closing, content };
}

/** The layout for a number of texts. Far too many are better off as one long list than as the end of a short one. */
export function bestContent(layouts: readonly Element[], texts: number): Element | undefined {
  // Sorted by room, so each `find` below meets the smallest layout that will do.
  const rooms = layouts
    .map((slide) => ({ slide, places: slotsOf(slide, 'text').length }))
    .sort((a, b) => a.places - b.places);
  const most = rooms.at(-1)?.places ?? 0;
  const roomiest = rooms.find(({ places }) => places === most);
  const enough = rooms.find(({ places }) => places >= texts);
  const oneList = rooms.find(({ places }) => places > 0);
  // With layouts of 1 and 3 places, 2 texts get the one with 3. 4 texts get it too, and
  // `fillSlide` joins the last two. 6 texts get the single place as one list. Without layouts the
  // result is undefined.
  return (enough ?? (texts === most + 1 ? roomiest : oneList))?.slide;
}

export function fillSlide(slide: Element, words: DeckSlideWords): void {
  const texts = [...words.texts];
  let { title } = words;
  // "Costs\nRent\nFood" without a title gives the title "Costs" and leaves "Rent\nFood" as the
  // text.
  if (!title && texts.length > 0) {
    const [first = '', ...rest] = texts.shift()!.split('\n');
    title = first;
    if (rest.length > 0) texts.unshift(rest.join('\n'));
  }
  const heading =
    slotsOf(slide, 'title')[0] ?? slotsOf(slide, 'heading')[0] ?? elementsIn(slide, 'h1, h2, h3')[0];
  const labels = slotsOf(slide, 'label').filter((slot) => slot !== heading);
  const places = slotsOf(slide, 'text').filter((slot) => slot !== heading);

  // A layout may lack the place for them.
  if (words.kicker && labels.length === 0) texts.unshift(words.kicker);
  // Put in front after the kicker, so the title ends up first.
  if (title && !heading) texts.unshift(title);
  if (heading && title) {
    // Without places for texts, the heading takes them all as further lines, so that no words are
    // lost.
    const all = places.length === 0 ? [title, ...texts] : [title];
    put(heading, all.join('\n'));
  } else if (heading) drop(heading);
  labels.forEach((label, at) => {
    if (at === 0 && words.kicker) put(label, words.kicker);
    else drop(label);
  });

  // With 3 places and 5 texts, the first two stay and the last three become one text of several
  // lines.
  if (places.length > 0 && texts.length > places.length) {
    texts.push(texts.splice(places.length - 1).join('\n'));
  }
  // Texts beside each other have one size.
  const sizes = places.flatMap((place, at) =>
    texts[at] ? [sizeIn(place, texts[at], place.name === 'li' ? LARGEST_TEXT : 1)] : [],
  );
  // Texts fill the places in order. The first free place takes the hint about what belongs there,
  // if there is one, and the others are removed.
  places.forEach((place, at) => {
    const text = texts[at];
    if (text) put(place, text, Math.min(...sizes));
    else if (at === texts.length && words.holds) {
      setWords(place, '');
      place.attribs[HINT_ATTR] = words.holds;
    } else drop(place);
  });
}

function notesOf(words: string): Element {
  const notes = newElement('div');
  notes.attribs = { [NOTES_ATTR]: '', hidden: '' };
  append(notes, textNode(words));
  return notes;
}

const LARGEST_TEXT = 1.32;

function layoutFor(words: DeckSlideWords, place: number, layouts: DeckLayouts, slides: Element[]): Element {
  const { cover, section, closing, content } = layouts;
  // The first slide gets the cover layout even if its role is content or closing; only a section
  // keeps its own. `cover` can't be null here, as `reflowDeck` stops when there are no slides.
  if (words.role === 'cover' || (place === 0 && words.role !== 'section')) return cover!;
  if (words.role === 'closing' && closing) return closing;
  if (words.role === 'section' && section) return section;
  // Without content layouts, any slide but the cover will do, and at last the cover too. A hint
  // counts as one more text, so that a place is left for it.
  const others = content.length > 0 ? content : slides.filter((slide) => slide !== cover);
  const wanted = words.texts.length + (words.holds ? 1 : 0);
  return bestContent(others.length > 0 ? others : slides, wanted) ?? cover!;
}
