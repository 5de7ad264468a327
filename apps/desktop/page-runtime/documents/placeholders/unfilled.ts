/**
 * Placeholders stand in a page where the person still has to supply a text or a picture.
 *
 *   <span data-lumivex-placeholder="text" data-lumivex-placeholder-text="✎ Your name">✎ Your name</span>
 *   <div data-lumivex-placeholder="image"></div>
 */
import { oneLine } from '#shared/text/one-line.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';

/** Its value names what is wanted. */
export const PLACEHOLDER_ATTR = 'data-lumivex-placeholder';
/** The text that the placeholder was written with. */
export const PLACEHOLDER_ORIG_ATTR = 'data-lumivex-placeholder-text';
export const PLACEHOLDER_CLASS_TOKEN = 'lumivex-placeholder';
/** A text that begins with it says what is wanted here. */
export const PLACEHOLDER_PENCIL = '✎';
export const MEDIA_PLACEHOLDER_IMAGE_KINDS: ReadonlySet<string> = new Set([
  'image',
  'picture',
  'photo',
  'logo',
]);

/** Whether nobody has written over it yet. */
export function looksLikeUnfilledAffordance(el: Element): boolean {
  const text = oneLine(el.textContent);
  if (!text) return true;
  if (!text.startsWith(PLACEHOLDER_PENCIL)) return false;
  const original = el.getAttribute(PLACEHOLDER_ORIG_ATTR);
  return !original || oneLine(original) === text;
}

export function mediaPlaceholderKind(el: Element | null): 'image' | 'video' | 'any' | null {
  const wanted = el?.getAttribute(PLACEHOLDER_ATTR)?.trim().toLowerCase() ?? '';
  if (MEDIA_PLACEHOLDER_IMAGE_KINDS.has(wanted)) return 'image';
  if (wanted === 'video') return 'video';
  return wanted === 'media' ? 'any' : null;
}

/** In document order. What is counted, jumped to and told to the shell is this list. */
export function listUnfilledPlaceholders(): HTMLElement[] {
  return [...document.querySelectorAll<HTMLElement>(`[${PLACEHOLDER_ATTR}]`)].filter(
    (el) => !isOverlayElement(el) && looksLikeUnfilledAffordance(el),
  );
}
