// A kit's page as something new begins with it: fewer layouts than the kit shows, and the sections of a plan, each with what
// is written there already or a hint on what belongs there.
import type { SectionBlock } from '#shared/device-ai/words/section-blocks.ts';
import {
  type AnyNode,
  append,
  childrenOf,
  detach,
  type Element,
  elementsIn,
  isEl,
  type ParentNode,
  putBefore,
} from '../page-writing/source/page-tree.ts';
import type { KitOutline, OutlineSection } from './kit-words.ts';
import { layoutsOf, ROLE_ATTR, slidesIn } from './reflow-deck.ts';
import {
  asWritten,
  changedPage,
  copyOf,
  drop,
  HINT_ATTR,
  isEmpty,
  newElement,
  put,
  retagged,
  SLOT_ATTR,
  setWords,
  slotsIn,
  slotsOf,
} from './slots.ts';

/** The faces of the kits that have slots. */
export type KitFace = 'presentation' | 'doc';

/** A deck begins with its cover, one slide for text, and its end. */
export function simplifyForStart(html: string, face: KitFace): string {
  if (face !== 'presentation') return html;
  return changedPage(html, (page) => {
    const slides = slidesIn(page);
    const { cover, closing, content } = layoutsOf(slides);
    // A slide with exactly one text slot wins over an earlier one with two; failing that, the
    // first content slide stands in. A deck without content slides leaves this undefined, and only
    // its cover and closing stay.
    const text = content.find((slide) => slotsOf(slide, 'text').length === 1) ?? content[0];
    for (const slide of slides) if (![cover, closing, text].includes(slide)) detach(slide);
    for (const slide of [text, closing]) for (const label of slide ? slotsOf(slide, 'label') : []) drop(label);
  });
}

export function fillOutline(html: string, outline: KitOutline, face: KitFace): string {
  return face === 'presentation' ? fillDeck(html, outline) : fillDocument(html, outline);
}

export function fillDeck(html: string, outline: KitOutline): string {
  return changedPage(html, (page) => {
    const slides = slidesIn(page);
    if (slides.length === 0) return;
    // A deck that marks no cover has its first slide treated as one.
    const cover = slides.find((slide) => slide.attribs[ROLE_ATTR] === 'cover') ?? slides[0]!;
    const title = slotsOf(cover, 'title')[0] ?? elementsIn(cover, 'h1')[0];
    if (title) put(title, outline.title);
    aroundTitle(cover, title, outline);
    // Runs after the title, kicker and subtitle are in, because whatever is still empty now is
    // taken off the cover.
    for (const slot of slotsOf(cover, 'text', 'label')) if (slot !== title && isEmpty(slot)) drop(slot);

    const last = slides.at(-1)!;
    // Two slides are too few for a closing: the second becomes the template instead. With cover,
    // body and end, the third is kept and the sections go before it.
    const closing = slides.length >= 3 && last !== cover ? last : null;
    const middle = slides.filter((slide) => slide !== cover && slide !== closing);
    // A slide with no role, or an empty one, counts as content too.
    const isContent = (slide: Element) => /^(?:body|content)?$/.test(slide.attribs[ROLE_ATTR] ?? '');
    const template = middle.find(isContent) ?? middle[0];
    if (!template) return;
    // The template leaves the page with the others but stays in hand, and each section gets a copy
    // of it. An outline without sections leaves just the cover and any closing.
    for (const slide of middle) detach(slide);
    for (const section of outline.sections) {
      const slide = slideFor(section, template);
      if (closing) putBefore(closing, slide);
      else append(cover.parent!, slide);
    }
  });
}

/** Writes the kicker and the subtitle where the page has places for them, and answers which it had. */
export function aroundTitle(
  scope: AnyNode,
  title: Element | undefined,
  { kicker, subtitle }: Pick<KitOutline, 'kicker' | 'subtitle'>,
): { subtitle: boolean; kicker: boolean } {
  const order = elementsIn(scope, '*');
  // Without a title every slot counts as after it, so a subtitle can still find a place.
  const isAfter = (slot: Element) => !title || order.indexOf(slot) > order.indexOf(title);
  const free = slotsIn(scope).filter((slot) => slot !== title && isEmpty(slot));
  const texts = free.filter((slot) => slotsOf(scope, 'text').includes(slot));
  // The first empty label takes the kicker, wherever it stands; else the empty text slot nearest
  // above the title does.
  const above =
    free.find((slot) => slotsOf(scope, 'label').includes(slot)) ??
    (title ? texts.findLast((slot) => !isAfter(slot)) : undefined);
  const below = texts.find((slot) => slot !== above && isAfter(slot));
  if (kicker && above) put(above, kicker);
  if (subtitle && below) put(below, subtitle);
  return { subtitle: Boolean(subtitle && below), kicker: Boolean(kicker && above) };
}

/** `own` are the blocks below the section's heading, `all` those of the whole face but its title. */
export function writtenBlocks(
  blocks: readonly SectionBlock[],
  heading: Element,
  own: readonly Element[],
  all: readonly Element[],
): Element[] {
  const named = (list: readonly Element[], ...names: string[]) =>
    list.filter(({ name }) => names.includes(name));
  const isSlot = (el: Element) => SLOT_ATTR in el.attribs || slotsOf(el, 'text').length > 0;
  // A slot paragraph of the section comes first, then any paragraph of it, and last a slot
  // paragraph from elsewhere on the face.
  const paragraph = named(own, 'p').find(isSlot) ?? named(own, 'p')[0] ?? named(all, 'p').find(isSlot);
  const level = /^h([2-5])$/.exec(heading.name)?.[1];
  // Subheadings go one level below the section's own: under an `h2` they are `h3`, under an `h5`
  // they are `h6`. Any other element gives `h3`, and is then not retagged as a model.
  const smaller = level ? `h${Number(level) + 1}` : 'h3';
  const models = {
    heading: named(all, smaller)[0] ?? (level ? retagged(heading, smaller) : undefined),
    list: named(all, 'ul', 'ol')[0],
    quote: named(all, 'blockquote')[0],
  };
  return blocks.map((block) => {
    if ('items' in block) return listOf(block.type, block.items, models.list);
    const tag = { h3: smaller, quote: 'blockquote', p: 'p' }[block.type];
    const model = { h3: models.heading, quote: models.quote, p: paragraph }[block.type];
    // Each block needs its own copy, since one element cannot stand in two places. A kind that the
    // face has no model for becomes a bare element.
    const el = model ? asWritten(copyOf(model)) : newElement(tag);
    setWords(el, block.text);
    return el;
  });
}

function slideFor({ title, holds }: OutlineSection, template: Element): Element {
  const slide = copyOf(template);
  const heading = slotsOf(slide, 'heading')[0] ?? slotsOf(slide, 'title')[0] ?? elementsIn(slide, 'h2, h3')[0];
  if (heading) put(heading, title);
  const place = slotsOf(slide, 'text').find((slot) => slot !== heading);
  if (place && holds) place.attribs[HINT_ATTR] = holds;
  return slide;
}

function fillDocument(html: string, outline: KitOutline): string {
  return changedPage(html, (page) => {
    const title = slotsOf(page, 'title')[0] ?? elementsIn(page, 'h1')[0];
    const heading = slotsOf(page, 'heading')[0] ?? elementsIn(page, 'h2')[0];
    if (title) put(title, outline.title);
    const holder = heading?.parent ?? title?.parent;
    // Without a heading there is no model for a section, so only the title gets written.
    if (!heading || !holder) return;
    const blocks = childrenOf(holder).filter(isEl);
    const own = blocks.slice(blocks.indexOf(heading) + 1);
    const all = blocks.filter((block) => block !== title);

    // The places below the first heading are no subtitle.
    for (const block of own) detach(block);
    aroundTitle(page, title, outline);
    // The blocks in `own` are off the page by now, so their empty slots survive as models for the
    // sections.
    for (const slot of slotsOf(page, 'text', 'label')) if (slot !== title && isEmpty(slot)) drop(slot);
    for (const section of outline.sections) {
      for (const block of sectionBlocks(section, heading, own, all)) append(holder, block);
    }
    // The first heading was the model for the copies; left in, it would stand before the first
    // section as an extra one.
    detach(heading);
  });
}

function sectionBlocks(
  { title, holds, blocks }: OutlineSection,
  heading: Element,
  own: readonly Element[],
  all: readonly Element[],
): Element[] {
  const named = copyOf(heading);
  put(named, title);
  // An empty `blocks` list counts as written too: the section is then its heading alone, without
  // places or a hint.
  if (blocks) return [named, ...writtenBlocks(blocks, heading, own, all)];
  const places = own.map(copyOf);
  // A block may be a slot itself or hold slots further in; the hint goes to the first one in page
  // order.
  const first = places.flatMap((place) => (SLOT_ATTR in place.attribs ? [place] : slotsOf(place, 'text')))[0];
  if (first && holds) first.attribs[HINT_ATTR] = holds;
  return [named, ...places];
}

function listOf(type: 'ul' | 'ol', items: readonly string[], model: Element | undefined): Element {
  const list = model ? asWritten(retagged(model, type)) : newElement(type);
  // Taken before the list is emptied, so that new items can be copied from it.
  const first = elementsIn(list, 'li')[0];
  for (const child of [...childrenOf(list)]) detach(child);
  for (const words of items) {
    const item = first ? asWritten(copyOf(first)) : newElement('li');
    setWords(item, words);
    append(list as ParentNode, item);
  }
  return list;
}
