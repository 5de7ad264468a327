/** One inline style of an element, read and written as its author spelled the others. */
import { cssName, declarationIn, withDeclaration } from '../style-text.ts';

/** The written value; the empty text when the element doesn't set the property itself. */
export function writtenStyle(el: Element, property: string): string {
  return declarationIn(el.getAttribute('style') ?? '', property) ?? '';
}

/** The empty text takes the declaration away. What the browser doesn't understand is not written. */
export function writeStyle(el: Element, property: string, value: string): void {
  if (value && !property.startsWith('--') && !isUnderstood(cssName(property), value)) return;
  const before = el.getAttribute('style') ?? '';
  const after = withDeclaration(before, property, value);
  if (after === before) return;
  if (after.trim()) el.setAttribute('style', after);
  else el.removeAttribute('style');
}

function isUnderstood(name: string, value: string): boolean {
  return CSS.supports(name, value.replace(/(?<!\s)\s*!\s*important\s*$/i, ''));
}
