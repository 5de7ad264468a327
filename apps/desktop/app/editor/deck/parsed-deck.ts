// A deck as the rail reads it from the page's text: its styles, its slides, and what stands around them.
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { readParsedHtml } from '#shared/page/dom/parsed-html.ts';
import { RUNTIME_ATTR_PREFIX } from '#shared/page/editor-marks.ts';
import { createLogger } from '../../core/log/logger.ts';

export interface ParsedDeck {
  /** The markup of every stylesheet link and style element of the page. */
  head: string;
  /** In document order; a slide inside another one as well. */
  slides: Element[];
  /** The presentation element without its children. */
  wrapper: Element | null;
  bodyAttrs: [name: string, value: string][];
  htmlAttrs: [name: string, value: string][];
  doc?: Document;
}

/** A look that slides of the deck have. */
export interface SlideLook {
  /** The class attribute. */
  klass: string;
  /** The index of a slide that has it. */
  sample: number;
}

export const SLIDE_SELECTOR = '[data-lumivex-slide]';

const log = createLogger('deck-rail');

export function parseDeck(content: string): ParsedDeck {
  try {
    const doc = new DOMParser().parseFromString(content, 'text/html');
    const styles = doc.querySelectorAll('link[rel="stylesheet" i], style');
    const root = doc.querySelector(ROOT);
    return {
      head: Array.from(styles, (el) => el.outerHTML).join('\n'),
      slides: [...doc.querySelectorAll(SLIDE_SELECTOR)],
      wrapper: root && withoutRuntimeState(root.cloneNode(false) as Element),
      bodyAttrs: authoredAttributes(doc.body),
      htmlAttrs: authoredAttributes(doc.documentElement),
      doc,
    };
  } catch (error) {
    log.warn('deck parse failed', error);
    return { head: '', slides: [], wrapper: null, bodyAttrs: [], htmlAttrs: [] };
  }
}

/** Others may move and delete slides at any time, so a slide is remembered by its key. One without an id is known by its place. */
export function slideKey({ slides }: ParsedDeck, index: number): string {
  const slide = slides[index];
  return (slide && elementIdOf(slide)) ?? `#${index}`;
}

/** -1 once it is gone. */
export function slideWithKey(deck: ParsedDeck, key: string): number {
  return deck.slides.findIndex((_, index) => slideKey(deck, index) === key);
}

/** The outer slides in copied markup, one after the other; null when there are none. */
export function slidesFromClip(html: string): string | null {
  if (!html?.includes('data-lumivex-slide')) return null;
  try {
    return readParsedHtml(html, (doc) => {
      const slides = [...doc.querySelectorAll(SLIDE_SELECTOR)];
      const outer = slides.filter((slide) => !slide.parentElement?.closest(SLIDE_SELECTOR));
      return outer.map((slide) => slide.outerHTML).join('') || null;
    });
  } catch {
    return null;
  }
}

/** How many of the comments, each given by the id of its element, belong to each slide. */
export function slideCommentCounts(slides: readonly Element[], anchorIds: readonly string[]): number[] {
  const counts = slides.map(() => 0);
  if (!slides.length || !anchorIds.length) return counts;
  const owners = new Map<string, number>();
  for (const [index, slide] of slides.entries()) {
    for (const el of [slide, ...slide.querySelectorAll('*')]) {
      const id = elementIdOf(el);
      if (id && !owners.has(id)) owners.set(id, index);
    }
  }
  for (const id of anchorIds) {
    const owner = owners.get(id);
    if (owner !== undefined) counts[owner]!++;
  }
  return counts;
}

/** The looks of the deck's slides, each once, in the order in which they first occur. */
export function slideLooks(slides: readonly Element[]): SlideLook[] {
  const looks = new Map<string, number>();
  for (const [index, slide] of slides.entries()) {
    const klass = lookOf(slide);
    if (klass && !looks.has(klass)) looks.set(klass, index);
  }
  return Array.from(looks, ([klass, sample]) => ({ klass, sample }));
}

export function lookOf(slide: Element | undefined): string {
  return (slide?.getAttribute('class') ?? '').trim();
}

const ROOT = '[data-lumivex-presentation], [data-lx-visual]';

function withoutRuntimeState(el: Element): Element {
  for (const { name } of [...el.attributes]) if (name.startsWith(RUNTIME_ATTR_PREFIX)) el.removeAttribute(name);
  return el;
}

function authoredAttributes(el: Element): [string, string][] {
  return [...el.attributes]
    .filter(({ name }) => !name.startsWith(RUNTIME_ATTR_PREFIX))
    .map(({ name, value }) => [name, value]);
}
