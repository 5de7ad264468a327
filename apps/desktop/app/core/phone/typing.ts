// Which elements take typed text.

/** Kinds of input that take no typing. */
export const NOT_TYPED: ReadonlySet<string> = new Set([
  'button',
  'checkbox',
  'color',
  'file',
  'hidden',
  'image',
  'radio',
  'range',
  'reset',
  'submit',
]);

/** A field that can be typed in now: not read-only, not disabled. */
export function isTextEntry(element: Element | null): boolean {
  if (element instanceof HTMLTextAreaElement) return !element.readOnly && !element.disabled;
  if (element instanceof HTMLInputElement) {
    return !NOT_TYPED.has(element.type.toLowerCase() || 'text') && !element.readOnly && !element.disabled;
  }
  return element instanceof HTMLElement && element.isContentEditable;
}

/** The same for an element of another window, which is no instance of this one's classes. */
export function isTextEntryElsewhere(element: Element | null): boolean {
  const field = element as (HTMLInputElement & HTMLElement) | null;
  if (!field) return false;
  if (!/^(?:input|textarea)$/i.test(field.tagName)) return field.isContentEditable;
  return !NOT_TYPED.has(field.type) && !field.readOnly && !field.disabled;
}
