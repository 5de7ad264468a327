// What an element is to a presentation: seen or not, words or a picture, a block or a part of a line. A test that fails
// answers as if the element were nothing special.

/** Can't be written as text, whatever words it shows. */
const RASTER = [
  'img, picture, svg, canvas, video, audio, iframe, object, embed, input, select, textarea, meter, progress, ruby',
  '.katex, .MathJax, mjx-container',
].join(', ');
const SILENT = 'script, style, template, noscript';
const CHROME = 'nav, [role="navigation"], [role="banner"], [role="contentinfo"]';
const CONTENT = 'img, svg, video, canvas, picture, iframe, object';

export function visible(element: Element): boolean {
  const style = getComputedStyle(element);
  if (style.display === 'none' || /^(?:hidden|collapse)$/.test(style.visibility)) return false;
  if (Number(style.opacity) <= 0.05 || Number.parseFloat(style.textIndent) < -900) return false;
  if (/^inset\((?:50%|100%)/.test(style.clipPath)) return false;
  if (style.clip.replace(/\s|px/g, '') === 'rect(0,0,0,0)') return false;
  const { width, height } = element.getBoundingClientRect();
  if (width > 1.5 && height > 1.5) return true;
  // A wrapper can have no size of its own and hold things that do: they float, or are placed.
  return style.display === 'contents' || (style.overflow === 'visible' && element.firstElementChild !== null);
}

export function isSilent(element: Element): boolean {
  return element.matches(SILENT);
}

export function isRasterish(element: Element): boolean {
  return element.matches(RASTER);
}

export function isEquation(element: Element): boolean {
  return element.hasAttribute('data-lx-equation') || element.localName === 'math';
}

/** Its letters look like no file can write them: filled with a picture, outlined, cut off, mirrored or upright. */
export function isPaintedText(element: Element): boolean {
  const style = getComputedStyle(element);
  return (
    /\btext\b/.test(style.backgroundClip) ||
    Number.parseFloat(style.webkitTextStrokeWidth) > 0 ||
    style.writingMode !== 'horizontal-tb' ||
    style.mixBlendMode !== 'normal' ||
    style.maskImage !== 'none' ||
    /(?:blur|invert|hue-rotate|sepia|grayscale)\((?!0(?:px|deg|%)?\))/.test(style.filter) ||
    isWarped(style.transform) ||
    isCutOff(element, style)
  );
}

/** Leaning, mirrored or turned out of the page. */
export function isWarped(transform: string): boolean {
  if (!transform.startsWith('matrix')) return false;
  const { a, b, c, d, m13, m23, m31, m32, m33, m14, m24, m34 } = new DOMMatrixReadOnly(transform);
  if (m33 !== 1 || [m13, m23, m31, m32, m14, m24, m34].some((part) => Math.abs(part) > 1e-6)) return true;
  const size = Math.hypot(a, b) * Math.hypot(c, d);
  return a * d - b * c <= 0 || Math.abs(a * c + b * d) > 0.01 * size;
}

/** Ends in three dots. */
function isCutOff(element: Element, style: CSSStyleDeclaration): boolean {
  if (style.overflow === 'visible') return false;
  if (style.textOverflow === 'ellipsis' && element.scrollWidth > element.clientWidth + 1) return true;
  return style.webkitLineClamp !== 'none' && element.scrollHeight > element.clientHeight + 1;
}

/** Begins a line of its own, or holds something that does. */
export function isBlockLike(element: Element): boolean {
  const { display } = getComputedStyle(element);
  if (display === 'math') return false;
  if (!/^(?:inline|contents|ruby)/.test(display)) return display !== 'none';
  return [...element.children].some((child) => isBlockLike(child) && !isRasterish(child) && holdsText(child));
}

/** Has words that could be lifted, itself or further in. */
export function holdsText(element: Element): boolean {
  return !isSilent(element) && !isRasterish(element) && hasWords(element);
}

function hasWords(element: Element): boolean {
  for (const node of element.childNodes) {
    if (node instanceof Text ? isWorded(node) : node instanceof Element && holdsText(node)) return true;
  }
  return false;
}

/** Its text nodes that say something. */
export function ownTexts(element: Element): Text[] {
  return [...element.childNodes].filter((node) => node instanceof Text && isWorded(node)) as Text[];
}

function isWorded(node: Text): boolean {
  return /\S/.test(node.data);
}

/** The element has content, and all of it belongs to menus, banners and page footers. */
export function isSiteChromeOnly(element: Element): boolean {
  const isChrome = (inside: Element | null): boolean => {
    for (let at = inside; at && element.contains(at); at = at.parentElement) {
      if (at.matches(CHROME) || (at.matches('header, footer') && at.querySelector(CHROME))) return true;
    }
    return false;
  };
  let found = false;
  const all = document.createTreeWalker(element, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT);
  for (let node = all.nextNode(); node; node = all.nextNode()) {
    const isContent =
      node instanceof Element
        ? node.matches(CONTENT)
        : isWorded(node as Text) && !node.parentElement?.closest(SILENT);
    if (!isContent) continue;
    if (!isChrome(node instanceof Element ? node : node.parentElement)) return false;
    found = true;
  }
  return found;
}

export interface ElementEquation {
  mathml: string;
  tex?: string;
  display?: true;
}

/** Where a formula is painted. One on a line of its own is as wide as that. */
export function formulaBox(math: Element): DOMRect {
  const parts = [...math.children].map((part) => part.getBoundingClientRect()).filter(({ width }) => width > 0);
  if (!parts.length) return math.getBoundingClientRect();
  const [left, top] = [Math.min(...parts.map((part) => part.left)), Math.min(...parts.map((part) => part.top))];
  const right = Math.max(...parts.map((part) => part.right));
  return new DOMRect(left, top, right - left, Math.max(...parts.map((part) => part.bottom)) - top);
}

/** Formulas that another script has set stay in the picture. */
export function mathOf(element: Element): ElementEquation | null {
  const isMath = element.localName === 'math';
  const wrapper = element.closest('[data-lx-equation]');
  const ours = isMath ? wrapper : wrapper === element ? element : null;
  if (!ours && (!isMath || element.closest('.katex, .MathJax, mjx-container'))) return null;
  const math = isMath ? element : element.querySelector('math');
  if (!math) return null;
  const tex = ours?.getAttribute('data-lx-tex');
  const isBlock = ours
    ? ours.getAttribute('data-lx-equation') === 'block'
    : math.getAttribute('display') === 'block';
  return {
    mathml: new XMLSerializer().serializeToString(math),
    ...(tex && { tex }),
    ...(isBlock && { display: true }),
  };
}
