// One slide of a deck, drawn small. It is drawn apart from the shell's own styles, only while it is near the visible part
// of its list, and nothing in it runs.
import { memo, type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { drawnCopy, mayBeDrawn } from '../../core/foreign/drawn-copy.ts';
import { learnFonts } from './deck-fonts.ts';
import type { ParsedDeck } from './parsed-deck.ts';
import { forIsolatedScope, resolveUrls, SLIDE_HEIGHT, SLIDE_WIDTH } from './slide-styles.ts';

export interface ThumbProps {
  deck: ParsedDeck;
  index: number;
  /** In pixels. */
  width: number;
  /** The deck's head styles, as `useShadowStyles` answers them. */
  styles: string;
  /** The page's address, for what it names by relative ones. */
  baseUrl: string;
  /** Told after each drawing, with the place that holds the slide. */
  onDrawn?(root: ShadowRoot): void;
}

export const Thumb = memo(function Thumb(props: ThumbProps): ReactNode {
  const { deck, index, width, styles, baseUrl, onDrawn } = props;
  const host = useRef<HTMLDivElement>(null);
  const isNear = useIsNear(host);
  const slide = deck.slides[index];
  const markup = isNear && slide ? slide.outerHTML : '';
  const drawn = useRef(onDrawn);
  drawn.current = onDrawn;
  const source = useRef({ deck, slide });
  source.current = { deck, slide };

  useLayoutEffect(() => {
    const { deck: from, slide: shown } = source.current;
    if (!markup || !shown) return;
    const root = host.current!.shadowRoot ?? host.current!.attachShadow({ mode: 'open' });
    drawSlide(root, from, shown, styles, baseUrl);
    drawn.current?.(root);
  }, [markup, styles, baseUrl]);

  const height = Math.floor((width * SLIDE_HEIGHT) / SLIDE_WIDTH);
  const scale = width / SLIDE_WIDTH;
  return (
    <div className="dk-thumb-place" style={{ width, height }} aria-hidden="true" inert>
      <div
        ref={host}
        className="dk-thumb"
        style={{ width, height, '--lx-slide-scale': scale } as React.CSSProperties}
      />
    </div>
  );
});

/** Puts one slide, with what stands around it in its page, into a place of its own. */
export function drawSlide(
  root: ShadowRoot,
  deck: ParsedDeck,
  slide: Element,
  styles: string,
  baseUrl: string,
): void {
  const doc = root.ownerDocument;
  const html = shellOf(doc, 'html', deck.htmlAttrs);
  const body = shellOf(doc, 'body', deck.bodyAttrs);
  const wrapper = (deck.wrapper && drawnCopy(deck.wrapper)) ?? divLike(doc, deck.wrapper);
  wrapper.setAttribute('data-lx-thumb', 'deck');
  const copy = drawnCopy(slide) ?? divLike(doc, slide);
  resolveUrls(copy, baseUrl);
  copy.setAttribute('data-lx-thumb', 'slide');
  wrapper.append(copy);
  body.append(wrapper);
  html.append(body);

  const shared = sheetsOf(styles, doc);
  root.adoptedStyleSheets = shared.sheets;
  root.replaceChildren(...shared.links.map((link) => link.cloneNode()), html);
  showWhole(html, shapeOf([copy, wrapper, body, html], shared));
}

/** To know it, the browser works out the styles of the whole window. So it is asked once for all slides with the same tags. */
function shapeOf(around: [slide: Element, ...Element[]], { links, shapes }: DeckSheets): string {
  const tags = around.map(({ localName, attributes }) => [
    localName,
    ...Array.from(attributes, ({ name, value }) => (name === ELEMENT_ID_ATTR ? '' : `${name}=${value}`)),
  ]);
  const key = JSON.stringify(tags);
  const known = shapes.get(key);
  if (known !== undefined) return known;
  const shape = around[0].ownerDocument.defaultView?.getComputedStyle(around[0]).aspectRatio ?? '';
  // What loads by itself may still be on its way.
  if (!links.length) shapes.set(key, shape);
  return shape;
}

/** A slide of another shape, such as 4 by 3, stands in the middle of the same place, as large as it fits. */
function showWhole(html: HTMLElement, shape: string): void {
  const [, width, height] = /([\d.]+) \/ ([\d.]+)/.exec(shape)?.map(Number) ?? [];
  const tall = width && height ? (SLIDE_WIDTH * height) / width : SLIDE_HEIGHT;
  if (Math.abs(tall - SLIDE_HEIGHT) < 1) return;
  const share = Math.min(1, SLIDE_HEIGHT / tall);
  const left = (SLIDE_WIDTH * (1 - share)) / 2;
  const top = (SLIDE_HEIGHT - tall * share) / 2;
  html.style.setProperty('--lx-slide-tall', `${tall}px`);
  html.style.setProperty('--lx-slide-fitted', `translate(${left}px, ${top}px) scale(${share})`);
}

const TALL = `var(--lx-slide-tall, ${SLIDE_HEIGHT}px)`;

/** What every drawn slide has in common; it comes after the deck's own styles. */
const THUMB_CSS = `
/* The direction is left out of "all": a slide is laid out as in its own page. */
:host { all: initial; display: block; overflow: hidden; contain: strict; direction: ltr; }
html {
  display: block !important; width: ${SLIDE_WIDTH}px !important; height: ${TALL} !important; min-height: 0 !important;
  margin: 0 !important; padding: 0 !important; overflow: hidden !important; background: none !important;
  transform: scale(var(--lx-slide-scale, 1)) var(--lx-slide-fitted,) !important; transform-origin: 0 0 !important;
}
body, [data-lx-thumb="deck"] {
  display: block !important; position: static !important; width: auto !important; max-width: none !important;
  height: 100% !important; min-height: 0 !important; margin: 0 !important; padding: 0 !important; overflow: hidden !important;
}
[data-lx-thumb="slide"] {
  width: ${SLIDE_WIDTH}px !important; max-width: none !important; height: ${TALL} !important;
  overflow: hidden !important; margin: 0 !important; border-radius: 0 !important; box-shadow: none !important; opacity: 1 !important;
  visibility: visible !important; transform: none !important;
}
[data-lumivex-notes] { display: none !important; }
/* The empty lines of a slide show where words will stand. */
:host(.dk-thumb) [data-lumivex-box] :is(h1, h2, h3, p, li):empty::before {
  content: ""; display: inline-block; width: min(9em, 70%); height: 0.62em; border-radius: 0.2em; background: currentColor;
  opacity: 0.13;
}
*, *::before, *::after { animation: none !important; transition: none !important; }
`;

interface DeckSheets {
  sheets: CSSStyleSheet[];
  /** Sheets that the shell can't read load by themselves. */
  links: HTMLLinkElement[];
  /** By the tags of a slide and of what stands around it. */
  shapes: Map<string, string>;
}

/** All slides of a deck share its sheets. The last decks' are kept: an edit often comes back to the styles before. */
const deckSheets = new Map<string, DeckSheets>();
const MOST_DECKS = 6;

function sheetsOf(styles: string, doc: Document): DeckSheets {
  const view = doc.defaultView ?? window;
  // A sheet belongs to the window that it was made in.
  const key = `${view === window ? '' : 'other '}${styles}`;
  const known = view === window ? deckSheets.get(key) : undefined;
  if (known) return known;
  const read = new DOMParser().parseFromString(styles, 'text/html');
  const make = (css: string): CSSStyleSheet => {
    const sheet = new (view as typeof globalThis & Window).CSSStyleSheet();
    sheet.replaceSync(css);
    return sheet;
  };
  const texts = Array.from(read.querySelectorAll('style'), (style) => {
    const css = forIsolatedScope(style.textContent!.replaceAll('<\\/style', '</style'));
    return style.media ? `@media ${style.media} { ${css} }` : css;
  });
  const links = Array.from(read.querySelectorAll<HTMLLinkElement>('link[rel="stylesheet" i]'), (link) => {
    const own = doc.createElement('link');
    own.rel = 'stylesheet';
    own.href = link.getAttribute('href') ?? '';
    return own;
  });
  learnFonts(doc, texts, links);
  const made = { sheets: [...texts, THUMB_CSS].map(make), links, shapes: new Map<string, string>() };
  if (view !== window) return made;
  deckSheets.set(key, made);
  if (deckSheets.size > MOST_DECKS) deckSheets.delete(deckSheets.keys().next().value!);
  return made;
}

function shellOf(doc: Document, tag: string, attributes: readonly [string, string][]): HTMLElement {
  const el = doc.createElement(tag);
  for (const [name, value] of attributes) if (mayBeDrawn(name, value)) el.setAttribute(name, value);
  return el;
}

/** Styles go by its attributes, too. */
function divLike(doc: Document, el: Element | null): HTMLElement {
  return shellOf(
    doc,
    'div',
    Array.from(el?.attributes ?? [], ({ name, value }) => [name, value]),
  );
}

/** Once a thumbnail has been near, it stays drawn. */
function useIsNear(host: React.RefObject<HTMLElement | null>): boolean {
  const [isNear, setNear] = useState(false);
  useEffect(() => {
    const watch = new IntersectionObserver(
      (entries) => {
        if (!entries.some((entry) => entry.isIntersecting)) return;
        setNear(true);
        watch.disconnect();
      },
      { rootMargin: '400px' },
    );
    watch.observe(host.current!);
    return () => watch.disconnect();
  }, [host]);
  return isNear;
}
