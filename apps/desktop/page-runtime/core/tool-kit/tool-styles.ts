/**
 * Styles of tools: a tool's stylesheet, put into the document once; inline styles that no rule of the page can
 * override; and icons that keep their paint.
 */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { viewUiZoom } from '../input/view-zoom.ts';
import { isolatedCss, TOOL_ROOT_ATTR } from './isolated-css.ts';
import { kitCss } from './tool-look.ts';

export { TOOL_ROOT_ATTR };

/** Puts a tool's stylesheet into the document, unless it is there. Its rules hold inside tools only. */
export function defineToolCss(toolId: string, css: string, doc: Document = document): void {
  ensureKitCss(doc);
  addStyle(doc, `lx-tool-css-${toolId}`, () => isolatedCss(css));
}

/** The styles that all tools share. Every tool root asks for them. */
export function ensureKitCss(doc: Document = document): void {
  addStyle(doc, 'lx-tool-kit-css', kitCss);
}

/**
 * Writes inline styles by their names in script (`maxHeight`) or, for custom properties, in CSS. Null and empty values
 * take a property away. Places are given in pixels of the frame, whatever the view's zoom.
 */
export function tkCss(el: Element, styles: Record<string, string | number | null | undefined>): void {
  const { style } = el as HTMLElement;
  if (!style) return;
  for (const [key, value] of Object.entries(styles)) {
    const name = key.startsWith('--') ? key : key.replace(/[A-Z]/g, (capital) => `-${capital.toLowerCase()}`);
    if (value === null || value === undefined || value === '') style.removeProperty(name);
    else style.setProperty(name, inToolPixels(el, name, String(value)), 'important');
  }
}

/** The size at which a tool is drawn, in pixels of the frame. Its entrance, which may scale it, doesn't count. */
export function toolSize(el: HTMLElement): { width: number; height: number } {
  return { width: el.offsetWidth * viewUiZoom(), height: el.offsetHeight * viewUiZoom() };
}

/** The page's rules for drawings no longer repaint or resize this one. */
export function tkHardenSvg<E extends Element>(svg: E): E {
  try {
    for (const el of [svg, ...svg.querySelectorAll('*')]) {
      for (const name of PAINT) {
        const value = el.getAttribute(name);
        if (value) (el as unknown as SVGElement).style.setProperty(name, value, 'important');
      }
    }
    for (const side of ['width', 'height']) {
      const value = svg.getAttribute(side) ?? '';
      if (/^\d+(\.\d+)?$/.test(value))
        (svg as unknown as SVGElement).style.setProperty(side, `${value}px`, 'important');
    }
  } catch {
    // It is drawn as the page would have it.
  }
  return svg;
}

const PLACES = /^(?:top|right|bottom|left|inset(?:-\w+)*)$/;
const PAINT = [
  'fill',
  'fill-rule',
  'stroke',
  'stroke-width',
  'stroke-linecap',
  'stroke-linejoin',
  'stroke-miterlimit',
  'opacity',
];

/** A tool that is drawn smaller than the page around it has smaller pixels of its own. */
function inToolPixels(el: Element, name: string, value: string): string {
  const factor = viewUiZoom();
  if (factor === 1 || !el.hasAttribute(TOOL_ROOT_ATTR) || el.classList.contains('lxk-scrim')) return value;
  if (!PLACES.test(name) || !/^-?\d+(\.\d+)?px$/.test(value)) return value;
  return `${Math.round((Number.parseFloat(value) / factor) * 100) / 100}px`;
}

function addStyle(doc: Document, id: string, css: () => string): void {
  if (doc.getElementById(id)) return;
  const style = doc.createElement('style');
  style.id = id;
  style.setAttribute(OVERLAY_ATTR, 'tool-kit-style');
  style.textContent = css();
  (doc.head ?? doc.documentElement).append(style);
}
