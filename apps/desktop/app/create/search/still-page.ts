// What a page needs to be looked at in a small frame: nothing in it moves, scrolls or waits.

/** Places that nobody has written in are quiet bars, and no requests to write there. */
export function calmSkeleton(html: string): string {
  return /\sdata-lx-sk(?=[\s=>])/.test(html) ? withStyle(html, SKELETON) : html;
}

/** All movement is at its end already. */
export function stillFace(html: string): string {
  return withStyle(html, STILL);
}

/** A document is shown by its page alone, without the desk that it lies on. */
export function docPreview(html: string): string {
  return withStyle(html, DOCUMENT);
}

export function isDocPreview(address: string): boolean {
  return /\/preview(?:$|[?#])/.test(address) && !/[?&]face=(?!doc\b)/.test(address);
}

const SKELETON = `[data-lx-sk]:empty::before { content: ""; display: block; inline-size: 70%; block-size: 0.6em; border-radius: 3px; background: color-mix(in srgb, currentColor 17%, transparent); }
[data-lx-placeholder]::before { color: transparent !important; }`;
const STILL = `*, *::before, *::after { animation-duration: 1ms !important; animation-delay: -1ms !important; animation-iteration-count: 1 !important; animation-fill-mode: both !important; transition: none !important; caret-color: transparent !important; }
html { overflow: hidden !important; scrollbar-width: none; }`;
const DOCUMENT = '[data-lx-doc] { margin-block: 0 !important; box-shadow: none !important; }';

/** After the page's own styles. */
function withStyle(html: string, css: string): string {
  const end = html.search(/<\/head>/i);
  const at = end < 0 ? html.length : end;
  return `${html.slice(0, at)}<style>${css}</style>${html.slice(at)}`;
}
