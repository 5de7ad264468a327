// The beginning of a page as a picture. The page's text brings all that it needs, so the browser draws it without a frame
// and a process for each; a picture runs nothing and loads nothing.

import { lightPage } from '../previews/light-page.ts';

/** An address for the window's life. `width` and `height` are those of the window that the page is drawn in. */
export function pageStill(html: string, width: number, height: number): string {
  const { text, putBack } = lightPage(html);
  const page = new DOMParser().parseFromString(text, 'text/html');
  const css = Array.from(page.querySelectorAll('style'), ({ textContent }) => textContent).join('\n');
  for (const part of page.querySelectorAll('head, style, script, noscript, template, iframe')) part.remove();
  const root = page.documentElement;
  root.setAttribute(ROOT_MARK, '');
  const style = page.createElement('style');
  style.textContent = css.replace(/:root\b/g, `[${ROOT_MARK}]`);
  root.prepend(style);
  const markup = putBack(new XMLSerializer().serializeToString(root).replace(NOT_IN_XML, ''));
  const size = `width="${width}" height="${height}"`;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" ${size} viewBox="0 0 ${width} ${height}" style="font-size: 16px"><foreignObject ${size}>${markup}</foreignObject></svg>`;
  return URL.createObjectURL(new Blob([svg], { type: 'image/svg+xml' }));
}

/** The outermost element is the picture's own. */
const ROOT_MARK = 'data-still-root';
const NOT_IN_XML = /[\0-\x08\v\f\x0e-\x1f\ufffe\uffff]/g;
