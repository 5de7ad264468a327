// What an element of a laid-out page is, for a document that is read from it. Where a style or a box can't be read, the
// answer is no.
import type { DocxWalkArgs } from '../../capture-routines.ts';
import { paintedColor } from '../painted-color.ts';

export function visible(element: Element): boolean {
  return tryTo(() => {
    const style = getComputedStyle(element);
    if (!isShown(style)) return false;
    const { width, height } = element.getBoundingClientRect();
    return width > 1.5 && height > 1.5 && !isCutAway(style);
  });
}

/** It has no box of its own, but what is in it can be seen: only floating or placed children, or none of its own at all. */
export function isOpenWrapper(element: Element): boolean {
  return tryTo(() => {
    const style = getComputedStyle(element);
    if (!isShown(style)) return false;
    if (style.display === 'contents') return true;
    return style.overflowX === 'visible' && style.overflowY === 'visible' && !isCutAway(style);
  });
}

function isShown({ display, visibility, opacity }: CSSStyleDeclaration): boolean {
  return display !== 'none' && visibility !== 'hidden' && Number(opacity) !== 0;
}

function isCutAway({ clipPath, clip, textIndent }: CSSStyleDeclaration): boolean {
  return (
    /^inset\((?:50|100)%/.test(clipPath) ||
    clip.replace(/\s|px/g, '') === 'rect(0,0,0,0)' ||
    Number.parseFloat(textIndent) < -900
  );
}

/** Makes a display formula as wide as its ink, for its picture. */
export function inkOf(element: Element): Element {
  try {
    const isDisplay =
      /katex-display/.test(element.getAttribute('class') ?? '') ||
      (element.localName === 'mjx-container' && element.getAttribute('display') === 'true');
    if (isDisplay) Object.assign((element as HTMLElement).style, { display: 'inline-block', width: 'auto' });
  } catch {}
  return element;
}

export function paintedBg(style: CSSStyleDeclaration | null | undefined): boolean {
  if (!style) return false;
  if (style.backgroundImage && style.backgroundImage !== 'none') return true;
  const [, parts] = /^rgba?\(([^)]+)\)/.exec(paintedColor(style.backgroundColor)) ?? [];
  return parts !== undefined && Number(parts.split(/[\s,/]+/)[3] ?? 1) >= 0.04;
}

/** A framed panel that would be pictured whole. */
export function isComposedVisual(element: Element, { composeVisuals }: DocxWalkArgs): boolean {
  return tryTo(() => {
    if (!composeVisuals || element.childElementCount < 2) return false;
    const { width, height } = element.getBoundingClientRect();
    if (width < 120 || height < 60 || height > 620) return false;
    const style = getComputedStyle(element);
    const around = element.parentElement && getComputedStyle(element.parentElement).backgroundColor;
    const isFramed =
      Number.parseFloat(style.borderTopWidth) > 0 ||
      Number.parseFloat(style.borderTopLeftRadius) > 0 ||
      style.boxShadow !== 'none';
    return isFramed || (paintedBg(style) && style.backgroundColor !== around);
  });
}

/** What is there to be clicked, and looks like it. */
export function isAffordance(element: Element, args: DocxWalkArgs): boolean {
  return tryTo(() => {
    if (!composesAffordances(args) || !element.matches('button, a, [role="button"]')) return false;
    const style = getComputedStyle(element);
    const { width, height } = element.getBoundingClientRect();
    const isDressed =
      paintedBg(style) ||
      Number.parseFloat(style.borderTopWidth) >= 1 ||
      Number.parseFloat(style.borderTopLeftRadius) >= 6;
    return isDressed && width >= 40 && height >= 22 && height <= 120;
  });
}

export function isFormField(element: Element, args: DocxWalkArgs): boolean {
  return tryTo(() => {
    if (!composesAffordances(args) || !element.matches('select, textarea, input:not([type="hidden"])'))
      return false;
    const { width, height } = element.getBoundingClientRect();
    return width >= 10 && height >= 10;
  });
}

function composesAffordances({ composeAffordances, composeVisuals }: DocxWalkArgs): boolean {
  return composeAffordances ?? composeVisuals ?? false;
}

export interface Formula {
  mathml: string;
  tex?: string;
}

/** The formula that an element speaks for. */
export function mathOf(node: Node): Formula | null {
  if (!(node instanceof Element)) return null;
  const isEquation = node.hasAttribute('data-lx-equation');
  if (!isEquation && node.localName !== 'math') return null;
  if (!isEquation && node.closest('[data-lx-equation], .katex, mjx-container, .MathJax')) return null;
  const math = node.localName === 'math' ? node : node.querySelector('math');
  if (!math) return null;
  const tex = isEquation ? node.getAttribute('data-lx-tex') : null;
  return { mathml: new XMLSerializer().serializeToString(math), ...(tex && { tex }) };
}

/** Whether a picture stands among the words of a line. */
export function isInlinePicture(element: Element): boolean {
  return tryTo(() => getComputedStyle(element).display.startsWith('inline') && isLow(element));
}

/** No higher than a few lines. */
export function isLow(element: Element): boolean {
  return tryTo(() => {
    const { height } = element.getBoundingClientRect();
    const letters = Number.parseFloat(getComputedStyle(document.body).fontSize) || 16;
    return height > 0 && height <= letters * 3;
  });
}

function tryTo(test: () => boolean): boolean {
  try {
    return test();
  } catch {
    return false;
  }
}
