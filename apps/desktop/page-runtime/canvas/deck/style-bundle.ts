/** The page's stylesheets as one piece of markup, with which its slides look the same in another document. */
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';

const MOST_CHARACTERS = 400_000;

/** In the order of the page; empty when it would be too long to hand around. */
export function deckStyleBundle(): string {
  const sheets = [...document.querySelectorAll<HTMLElement>('link[rel~="stylesheet" i], style')].filter(
    (sheet) => !isOverlayElement(sheet),
  );
  const bundle = sheets.flatMap(markupOf).join('\n');
  return bundle.length > MOST_CHARACTERS ? '' : bundle;
}

function markupOf(sheet: HTMLElement): string[] {
  if (sheet.localName === 'link') {
    const address = sheet.getAttribute('href');
    return address ? [`<link rel="stylesheet" href="${absolute(address).replaceAll('"', '&quot;')}">`] : [];
  }
  const css = sheet.textContent;
  if (!css.trim()) return [];
  return [
    `<style>${css.replace(ADDRESS, (_, quote, address) => `url(${quote}${absolute(address)}${quote})`)}</style>`,
  ];
}

const ADDRESS = /url\(\s*(["']?)(.*?)\1\s*\)/gi;

/** An address within the page, such as that of a gradient, stays one. */
function absolute(address: string): string {
  if (/^(?:#|data:)/i.test(address)) return address;
  try {
    return new URL(address, document.baseURI).href;
  } catch {
    return address;
  }
}
