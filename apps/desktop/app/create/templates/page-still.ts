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
  const filled = `\n[${ROOT_MARK}] > body { min-height: ${height}px }`;
  style.textContent = inWindow(css, width, height).replace(/:root\b/g, `[${ROOT_MARK}]`) + filled;
  root.prepend(style);
  const markup = putBack(new XMLSerializer().serializeToString(root).replace(NOT_IN_XML, ''));
  const size = `width="${width}" height="${height}"`;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" ${size} viewBox="0 0 ${width} ${height}" style="font-size: 16px"><foreignObject ${size}>${markup}</foreignObject></svg>`;
  return URL.createObjectURL(new Blob([svg], { type: 'image/svg+xml' }));
}

/** A picture that is shown small takes itself for a small window. So its widths and heights are worked out before. */
function inWindow(css: string, width: number, height: number): string {
  const pixels = (size: string, unit: string) => Number(size) * (unit === 'px' ? 1 : 16);
  const always = (holds: boolean) => (holds ? '(min-width: 0px)' : '(max-width: 0px)');
  return css
    .replace(/\((min|max)-width:\s*([\d.]+)(px|r?em)\)/g, (_all, bound, size, unit) =>
      always(bound === 'min' ? width >= pixels(size, unit) : width <= pixels(size, unit)),
    )
    .replace(/\(width\s*([<>])(=?)\s*([\d.]+)(px|r?em)\)/g, (_all, sign, orEqual, size, unit) => {
      const limit = pixels(size, unit);
      return always((sign === '>' ? width > limit : width < limit) || (orEqual === '=' && width === limit));
    })
    .replace(
      /(?<![\w#])(\d*\.?\d+)[sdl]?v([wh])\b/g,
      (_all, share, side) => `${(Number(share) * (side === 'w' ? width : height)) / 100}px`,
    );
}

/** The outermost element is the picture's own. */
const ROOT_MARK = 'data-still-root';
const NOT_IN_XML = /[\0-\x08\v\f\x0e-\x1f\ufffe\uffff]/g;
