// The stylesheets of a deck, made ready for the isolated place in which the shell draws one of its slides.
import { useEffect, useState } from 'react';
import { CSS_ADDRESS } from '#shared/page/css-address.ts';
import { createLogger } from '../../core/log/logger.ts';
import { viewSheetHref } from '../frame/stylesheet-address.ts';

const log = createLogger('deck-rail');

/** Makes the relative addresses in an element and all that it holds absolute. */
export function resolveUrls(root: Element, base: string | null | undefined): void {
  if (!base) return;
  const resolve = (address: string) => resolved(address, base);
  const change = (el: Element, name: string, by: (value: string) => string) => {
    const value = el.getAttribute(name);
    if (value !== null) el.setAttribute(name, by(value));
  };
  for (const el of [root, ...root.querySelectorAll('*')]) {
    const tag = el.localName;
    if (tag === 'img' || tag === 'source') {
      change(el, 'src', resolve);
      change(el, 'srcset', (set) => resolvedSet(set, resolve));
    } else if (tag === 'video') {
      change(el, 'poster', resolve);
    } else if (tag === 'image' || tag === 'use') {
      change(el, 'href', resolve);
      change(el, 'xlink:href', resolve);
    }
    if (el.getAttribute('style')?.includes('url(')) {
      change(el, 'style', (css) =>
        css.replace(CSS_ADDRESS, (_all, quote, address) => url(quote, resolve(address))),
      );
    }
  }
}

const sheets = new Map<string, Promise<string | null>>();

/** The sheet's text for a slide drawn on its own; null when it can't be had. Each address is asked for once. */
export function fetchSheet(address: string): Promise<string | null> {
  const known = sheets.get(address) ?? loadSheet(address);
  sheets.set(address, known);
  return known;
}

/** The same styles, with the sheets that the shell can read written into them once they are there. */
export function useShadowStyles(styles: string): string {
  const [inlined, setInlined] = useState<{ of: string; text: string } | null>(null);
  useEffect(() => {
    let isCurrent = true;
    void withSheetsInside(styles).then((text) => {
      if (isCurrent && text !== styles) setInlined({ of: styles, text });
    });
    return () => {
      isCurrent = false;
    };
  }, [styles]);
  return inlined?.of === styles ? inlined.text : styles;
}

/** Slides are laid out at this size, whatever the window's is, and drawn smaller. */
export const SLIDE_WIDTH = 1280;
export const SLIDE_HEIGHT = 720;

/**
 * A slide is drawn in a place that is neither a page of its own nor as large as the window: `html` stands there for the
 * page's root, and shares of the window are those of the slide.
 */
export function forIsolatedScope(css: string): string {
  return css
    .replace(/:root(?![\w-])/g, ':is(html, .lx-root)')
    .replace(
      /(?<![\w#.-])(\d*\.?\d+)[dsl]?v([wh])(?![\w-])/g,
      (_all, share, side) => `${(Number(share) / 100) * (side === 'w' ? SLIDE_WIDTH : SLIDE_HEIGHT)}px`,
    );
}

const SHEET_LINK = /<link rel="stylesheet" href="([^"]*)">/g;
const STAYS_IN_SHEET = /^(?:data:|https?:|\/\/|#)/i;

async function loadSheet(address: string): Promise<string | null> {
  try {
    const answer = await fetch(address, { credentials: 'include' });
    const type = answer.headers.get('content-type');
    if (!answer.ok || (type && !/css/i.test(type))) return null;
    const base = new URL(address, location.href).href;
    const css = (await answer.text()).replace(CSS_ADDRESS, (all, quote, target) =>
      STAYS_IN_SHEET.test(target) ? all : url(quote, resolved(target, base)),
    );
    return forIsolatedScope(css);
  } catch {
    log.warn('[deck-rail] sheet fetch failed');
    return null;
  }
}

async function withSheetsInside(styles: string): Promise<string> {
  const links = new Map<string, string | null>();
  const wanted = Array.from(styles.matchAll(SHEET_LINK), async ([link, href]) => {
    const address = readableAddress(href!.replaceAll('&quot;', '"').replaceAll('&amp;', '&'));
    links.set(link, address && (await fetchSheet(address)));
  });
  await Promise.all(wanted);
  return styles.replace(SHEET_LINK, (link) => {
    const css = links.get(link);
    return css ? `<style>${css.replace(/<\/style/gi, '<\\/style')}</style>` : link;
  });
}

/** Pages name the program's own sheets by their path alone. */
function readableAddress(href: string): string | null {
  const address = /^\/(?!\/)/.test(href) ? location.origin + href : href;
  return viewSheetHref(address, location.origin);
}

function resolved(address: string, base: string): string {
  const trimmed = address.trim();
  if (!trimmed || /^(?:#|data:|blob:)/i.test(trimmed) || !URL.canParse(trimmed, base)) return address;
  return new URL(trimmed, base).href;
}

function resolvedSet(set: string, resolve: (address: string) => string): string {
  // Pictures written into the page hold commas of their own, and are complete.
  if (set.includes('data:')) return set;
  return set
    .split(',')
    .map((candidate) => {
      const [address = '', ...descriptors] = candidate.trim().split(/\s+/);
      return [resolve(address), ...descriptors].join(' ');
    })
    .join(', ');
}

function url(quote: string, address: string): string {
  return `url(${quote}${address}${quote})`;
}
