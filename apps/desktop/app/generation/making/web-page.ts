// Lays out a web page that this computer's own model has written: its name over the whole width, and a band for each section.
import type { WebItem, WebSection } from '#shared/device-ai/words/web-page.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import { madePageHtml, paragraphs } from './made-page.ts';
import css from './web-page.css?raw';

export interface WebPageParts {
  lang?: string;
  title: string;
  tagline: string;
  /** The page's picture, as `heroPicture` writes it. */
  hero?: string;
  /** The bands. */
  main: string;
}

/**
 * `hero` and `main` go in as markup and must be escaped already, while title and tagline are
 * escaped here. A title of 48 characters keeps the normal size, one of 49 gets the class `long`.
 */
export function shell({ lang = 'en', title, tagline, hero = '', main }: WebPageParts): string {
  const size = title.length > LONG_TITLE ? ' class="long"' : '';
  return madePageHtml({
    lang,
    title,
    css,
    body: [
      '<header class="lx-hero">',
      `<h1${size}>${escapeHtml(title)}</h1>`,
      tagline && `<p>${escapeHtml(tagline)}</p>`,
      HEADER_END,
      hero,
      `<main>\n${main}\n</main>`,
    ],
  });
}

/**
 * For a kind in `LISTS` the text becomes a lead above the items. For any other kind the text is
 * the content itself and the items are not shown. Empty parts drop out, so they leave no blank
 * lines.
 */
export function band(section: WebSection): string {
  const { kind, heading, text } = section;
  return [
    `<section class="lx-band" data-lx-band="${escapeHtml(kind)}">`,
    heading && `<h2>${escapeHtml(heading)}</h2>`,
    Object.hasOwn(LISTS, kind) && paragraphs(text, ' class="lx-lead"'),
    contentOf(section),
    '</section>',
  ]
    .filter(Boolean)
    .join('\n');
}

export function heroPicture(figure: string): string {
  return `<div class="lx-hero-picture">${figure}</div>`;
}

/** The page with a picture below its name; null when the page has changed so much that there is no place for one. */
export function withHeroPicture(html: string, figure: string): string | null {
  const at = html.indexOf(`\n${HEADER_END}\n`);
  // A page that already has a picture is refused too, so a second call can't add another.
  if (at < 0 || html.includes('class="lx-hero-picture"')) return null;
  // The 2 counts the line breaks around the header's end. Found at 100, with its 9 characters, it
  // gives 111, the start of the next line.
  const end = at + HEADER_END.length + 2;
  return `${html.slice(0, end)}${heroPicture(figure)}\n${html.slice(end)}`;
}

/**
 * `shell` writes it on a line of its own and `withHeroPicture` searches for exactly that, so both
 * must keep using it.
 */
const HEADER_END = '</header>';
const LONG_TITLE = 48;

const LISTS: Record<string, (items: readonly WebItem[]) => string> = {
  cards: (items) => `<div class="lx-cards">\n${items.map(card).join('\n')}\n</div>`,
  steps: (items) => `<ol class="lx-steps">\n${items.map(step).join('\n')}\n</ol>`,
  list: (items) => `<ul class="lx-list">\n${items.map(listLine).join('\n')}\n</ul>`,
  faq: (items) => `<div class="lx-faq">\n${items.map(question).join('\n')}\n</div>`,
};

function contentOf({ kind, text, items }: WebSection): string {
  // Asks for own keys only; a kind such as `constructor` would otherwise find an inherited
  // function.
  const list = Object.hasOwn(LISTS, kind) ? LISTS[kind] : undefined;
  return list ? list(items) : `<div class="lx-prose">\n${paragraphs(text)}\n</div>`;
}

function card(item: WebItem): string {
  return `<div class="lx-card">${titled(item)}</div>`;
}

function step(item: WebItem): string {
  return `<li><div>${titled(item)}</div></li>`;
}

function listLine({ title, text }: WebItem): string {
  const parts = [title && `<strong>${escapeHtml(title)}</strong>`, escapeHtml(text)];
  return `<li>${parts.filter(Boolean).join(' — ')}</li>`;
}

function question({ title, text }: WebItem): string {
  // Without a title the text serves as the question and is not repeated below it.
  return `<details><summary>${escapeHtml(title || text)}</summary>${title ? paragraphs(text) : ''}</details>`;
}

function titled({ title, text }: WebItem): string {
  return (title && `<h3>${escapeHtml(title)}</h3>`) + paragraphs(text);
}
