// Writes the files of a page into it: styles, pictures, sounds, scripts, and those of the program's typefaces that it is
// set in. Then it looks the same wherever it is opened. What it shows from elsewhere on the web keeps its address.
import { PLAYED_ADDRESS } from '#shared/crypto/share/package-addresses.ts';
import type { FetchedPicture } from '#shared/exports/model/doc-model.ts';
import { CSS_ADDRESS } from '#shared/page/css-address.ts';
import { parsePage } from '#shared/page/dom/parsed-html.ts';
import { addressOfPage, withLaidOutPage } from '../reading/laid-out-page.ts';
import { docPictureFetcher } from '../reading/picture-fetcher.ts';

export interface PageWithFiles {
  html: string;
  /** Pictures of the workspace that couldn't be read. */
  lostPictures: number;
  /** Its sounds and films that couldn't be read, or are too large. */
  lostMedia: number;
}

export async function inlinePageFiles(html: string, filePath: string): Promise<PageWithFiles> {
  const typeset = html.replace(
    /<head(?:\s[^>]*)?>/i,
    (head) => `${head}<link rel="stylesheet" href="${TYPEFACES}">`,
  );
  const fonts = await withLaidOutPage(typeset, filePath, fontsOf).catch(() => new Set<string>());
  const doc = parsePage(typeset);
  const files = new PageFiles(filePath, fonts);
  const page = addressOfPage(filePath);

  // One after the other, so that a typeface is written where the page names it first.
  for (const el of doc.querySelectorAll('link[rel~="stylesheet" i][href], style')) {
    const isLink = el.localName === 'link';
    const css = isLink
      ? await files.sheet(el.getAttribute('href')!, page)
      : await files.css(el.textContent ?? '', page);
    if (css === null) continue;
    const style = isLink ? doc.createElement('style') : el;
    const media = el.getAttribute('media');
    if (media) style.setAttribute('media', media);
    style.textContent = css.replace(/<\/(?=style)/gi, '<\\/');
    if (isLink && css.trim()) el.replaceWith(style);
    else if (isLink) el.remove();
  }
  for (const el of doc.querySelectorAll('[style*="url("]')) {
    el.setAttribute('style', await files.css(el.getAttribute('style')!, page));
  }
  for (const el of doc.querySelectorAll('link[rel~="preload" i], link[rel~="modulepreload" i], source[srcset]'))
    el.remove();
  const lost = { pictures: new Set<string>(), media: new Set<string>() };
  const inline = async (el: Element, name: string): Promise<void> => {
    const address = el.getAttribute(name)!;
    const data = await files.data(address, page);
    if (data) el.setAttribute(name, data);
    if (data) el.removeAttribute('srcset');
    else if (data === null && (name === 'poster' || el.matches('img, image'))) lost.pictures.add(address);
    else if (data === null && el.matches('video, audio, source')) lost.media.add(address);
  };
  const named = ['src', 'poster'].flatMap((name) =>
    [
      ...doc.querySelectorAll(
        `:is(img, source, track, video, audio, script, input)[${name}]:not([${name}=""])`,
      ),
    ].map((el) => [el, name] as const),
  );
  const drawn = [...doc.querySelectorAll('svg image[href]')].map((el) => [el, 'href'] as const);
  await Promise.all([...named, ...drawn].map(([el, name]) => inline(el, name)));
  for (const record of doc.querySelectorAll('script[data-lxm-data]')) {
    record.textContent = await replaced(
      record.textContent,
      PLAYED_ADDRESS,
      async (whole, [, name, address]) => {
        const data = address && (await files.data(address, page));
        if (data === null) (name!.includes('poster') ? lost.pictures : lost.media).add(address!);
        return data ? name + data : whole;
      },
    );
  }
  return {
    html: `<!doctype html>\n${doc.documentElement.outerHTML}\n`,
    lostPictures: lost.pictures.size,
    lostMedia: lost.media.size,
  };
}

/** The program adds them to every page that it shows. */
const TYPEFACES = '/static/fonts.css';
const FONT_FILE = /\.(?:woff2?|ttf|otf)(?:[?#]|$)/i;

/** A browser loads the faces that the page's letters are set in, and no others. */
async function fontsOf({ defaultView }: Document): Promise<Set<string>> {
  const loaded = defaultView!.performance.getEntriesByType('resource').map(({ name }) => name);
  return new Set(loaded.filter((name) => FONT_FILE.test(name)));
}

class PageFiles {
  readonly #read: (address: string) => Promise<FetchedPicture | undefined>;
  readonly #known = new Map<string, Promise<string | null>>();
  /** Each is written once. */
  readonly #fonts: Set<string>;

  constructor(filePath: string, fonts: Set<string>) {
    this.#read = docPictureFetcher(filePath);
    this.#fonts = fonts;
  }

  /** As a data URL. Null for a file that couldn't be read, undefined for what isn't the workspace's. */
  async data(address: string, base: string): Promise<string | null | undefined> {
    const url = ownUrl(address, base);
    if (!url) return undefined;
    const known = this.#known.get(url.href) ?? this.#shown(url).then((file) => (file ? dataUrl(file) : null));
    this.#known.set(url.href, known);
    return known;
  }

  /** Null for one that keeps its address. */
  async sheet(address: string, base: string): Promise<string | null> {
    const url = ownUrl(address, base);
    const file = url && (await this.#shown(url));
    return file ? this.css(new TextDecoder().decode(file.bytes), url.href) : null;
  }

  /** `base` is the address of the file that the rules stand in. */
  async css(text: string, base: string): Promise<string> {
    const withImports = await replaced(text, IMPORT, async (whole, [, address, media]) => {
      const sheet = await this.sheet(address!, base);
      if (sheet === null) return whole;
      return media?.trim() ? `@media ${media} {${sheet}}` : sheet;
    });
    const withFonts = await replaced(withImports, FACE, async (whole) => {
      const font = ownUrl([...whole.matchAll(CSS_ADDRESS)][0]?.[2] ?? '', base);
      return !font || this.#fonts.delete(font.href) ? whole : '';
    });
    return replaced(withFonts, CSS_ADDRESS, async (whole, [, , address]) => {
      if (/^(?:data:|#)/i.test(address!)) return whole;
      const data = await this.data(address!, base);
      return data ? `url("${data}")` : whole;
    });
  }

  async #shown({ href, pathname }: URL): Promise<FetchedPicture | undefined> {
    const file = FILES.test(pathname) ? await this.#read(href) : undefined;
    return file && SHOWN_IN_PAGES.test(file.type) ? file : undefined;
  }
}

function ownUrl(address: string, base: string): URL | null {
  const url = URL.parse(address, base);
  return url?.origin === location.origin ? url : null;
}

/**
 * A page can have come from anywhere, and its scripts run beside what is written into it: it gets what documents may show,
 * and nothing else that the person could read.
 */
const FILES = /^\/(?:static|api\/v1\/(?:preview|media\/raw))\//;
const SHOWN_IN_PAGES = /^(?:image|audio|video|font)\/|^(?:text|application)\/(?:css|javascript|vtt)/;

/** The address is taken whole or not at all: a page may have come from anywhere, and none is to hold up the window. */
const IMPORT = /@import\s+(?:url\(\s*)?["']?(?=([^"')\s;]+))\1["']?(?:\s*\))?([^;@]*);/g;
const FACE = /@font-face\s*\{[^{}]*\}/g;

async function replaced(
  text: string,
  pattern: RegExp,
  replace: (whole: string, groups: RegExpExecArray) => Promise<string>,
): Promise<string> {
  let written = '';
  let from = 0;
  for (const found of text.matchAll(pattern)) {
    written += text.slice(from, found.index) + (await replace(found[0], found as RegExpExecArray));
    from = found.index + found[0].length;
  }
  return written + text.slice(from);
}

function dataUrl({ bytes, type }: FetchedPicture): string {
  return `data:${type || 'application/octet-stream'};base64,${bytes.toBase64()}`;
}
