// A design's page with the person's own title in it. All other words are made neutral, or quiet.
import { oneLine } from '#shared/text/one-line.ts';
import { fillSamples } from './fill-samples.ts';
import { lightPage } from './light-page.ts';
import type { PreviewCopy } from './sample-copy.ts';

export interface PersonaliseOptions {
  copy?: PreviewCopy;
  /** Where addresses in the page lead. */
  baseHref?: string;
}

export function personalisePreview(html: string, title: string, options: PersonaliseOptions = {}): string {
  const { copy, baseHref } = options;
  const name = oneLine(title) || oneLine(copy?.title ?? '');
  if (typeof DOMParser === 'undefined') return html;
  const { text, putBack } = lightPage(html);
  const page = new DOMParser().parseFromString(text, 'text/html');
  const isFilled = copy && name ? fillSamples(page, { ...copy, title: name }) > 0 : false;
  if (baseHref && page.head && !page.querySelector('base')) {
    const base = page.createElement('base');
    base.href = baseHref;
    page.head.prepend(base);
  }
  if (name) giveName(page, name, isFilled);
  const doctype = /^\s*(<!doctype[^>]*>)/i.exec(html)?.[1] ?? '<!doctype html>';
  return `${doctype}\n${putBack(page.documentElement.outerHTML)}`;
}

/** A word of the heading that stands out does so in the name, too: on the same side, and two words of a long name. */
export function setHeadline(page: Document, heading: Element, name: string): void {
  const words = name.split(' ');
  const accent = [...heading.querySelectorAll(ACCENT_TAGS)].find(
    (part) => part.childElementCount === 0 && part.textContent?.trim(),
  );
  if (!accent || words.length < 2) {
    heading.textContent = name;
    return;
  }
  const taken = words.length >= 5 ? 2 : 1;
  const strong = accent.cloneNode(false) as Element;
  if (textBefore(page, heading, accent)) {
    strong.textContent = words.slice(-taken).join(' ');
    heading.replaceChildren(`${words.slice(0, -taken).join(' ')} `, strong);
  } else {
    strong.textContent = words.slice(0, taken).join(' ');
    heading.replaceChildren(strong, ` ${words.slice(taken).join(' ')}`);
  }
}

/** Words become soft bars of their own colour. `keep` spares an element, though not what lies in it. */
export function quietPlaceholderCopy(page: Document, keep: (element: Element) => boolean): void {
  for (const element of page.body?.querySelectorAll('*') ?? []) {
    if (element.matches(NO_WORDS) || element.closest('svg') || keep(element)) continue;
    const hasWords = Array.from(element.childNodes).some(
      (child) => child.nodeType === Node.TEXT_NODE && child.textContent?.trim(),
    );
    if (!hasWords) continue;
    element.setAttribute('data-lx-quiet', '');
    const { style } = element as HTMLElement;
    for (const [property, value] of QUIET) style.setProperty(property, value, 'important');
  }
}

/** What a preview says to the window around it once it can be seen. */
export const REEL_DRAWN_MESSAGE = 'lx-design-face:drawn';

/** The page's own scripts don't run, only those with `nonce`. */
export function silentPage(html: string, nonce: string = crypto.randomUUID()): string {
  // Before all of the page: its own doctype is passed over then.
  return `<!doctype html><meta http-equiv="Content-Security-Policy" content="script-src 'nonce-${nonce}'">${html}`;
}

/** The page, without its own scripts, then says `REEL_DRAWN_MESSAGE` when it is painted. */
export function drawnFace(html: string): string {
  const nonce = crypto.randomUUID();
  const end = html.toLowerCase().lastIndexOf('</body>');
  const at = end < 0 ? html.length : end;
  return silentPage(html.slice(0, at) + drawnScript(nonce) + html.slice(at), nonce);
}

const drawnScript = (nonce: string) => `<script data-lx-drawn nonce="${nonce}">(function () {
  function say() { try { parent.postMessage(${JSON.stringify(REEL_DRAWN_MESSAGE)}, '*'); } catch (error) {} }
  function wait() { requestAnimationFrame(function () { requestAnimationFrame(say); }); }
  if (document.readyState === 'complete') wait(); else addEventListener('load', wait);
})();</script>`;

const ACCENT_TAGS = 'em, i, b, strong, mark, u, span';
const NO_WORDS = 'script, style, noscript, template, svg';
/** What designs call whoever uses them. */
const BRAND_TEXT =
  /^(?:(?:your )?(?:brand|company|studio|school|team|name|logo)(?: name| here)?|acme(?: \w+)?)$/i;
const MOST_BRANDS = 8;

const QUIET = [
  ['-webkit-text-fill-color', 'transparent'],
  ['background-color', 'color-mix(in srgb, currentColor 17%, transparent)'],
  ['border-radius', '3px'],
  ['box-decoration-break', 'clone'],
  ['-webkit-box-decoration-break', 'clone'],
] as const;

function giveName(page: Document, name: string, isFilled: boolean): void {
  page.title = name;
  const heading = page.querySelector('h1');
  if (heading) {
    const before = oneLine(heading.textContent ?? '');
    setHeadline(page, heading, name);
    fitBox(heading, before, name);
  }
  const named = new Set<Element>();
  for (const element of page.body?.querySelectorAll('*') ?? []) {
    if (named.size === MOST_BRANDS) break;
    if (element.childElementCount > 0 || element.closest('h1')) continue;
    if (!BRAND_TEXT.test(oneLine(element.textContent ?? ''))) continue;
    element.textContent = name;
    named.add(element);
  }
  if (isFilled) return;
  quietPlaceholderCopy(
    page,
    (element) => element.closest('h1') !== null || [...named].some((one) => one.contains(element)),
  );
}

/** The box of a slide was made for the words that stood there: more, or longer ones, are set smaller. */
function fitBox(heading: Element, before: string, name: string): void {
  const box = heading.closest<HTMLElement>('[data-lumivex-box]');
  if (!box || !before) return;
  const longest = (text: string) => Math.max(...text.split(' ').map((word) => word.length), LEAST_WORD);
  const shrink = Math.min(1, Math.sqrt(before.length / name.length), longest(before) / longest(name));
  if (shrink === 1) return;
  const size = Number(box.style.getPropertyValue('--fit')) || 1;
  box.style.setProperty('--fit', String(Math.round(size * shrink * 100) / 100));
}

/** So long a word has room in every box. */
const LEAST_WORD = 10;

function textBefore(page: Document, heading: Element, accent: Element): string {
  const texts = page.createTreeWalker(heading, NodeFilter.SHOW_TEXT);
  let before = '';
  for (let text = texts.nextNode(); text && !accent.contains(text); text = texts.nextNode()) {
    before += text.textContent;
  }
  return before.trim();
}
