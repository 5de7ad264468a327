// A page's small picture and its name, for dialogs that are built directly as page elements.
import { flyHash } from '#shared/text/content-hash.ts';
import { apiResourceUrl } from '../../service/api-address.ts';
import './page-identifier-chip.css';

/** Without a picture, or when it doesn't load, the first letter of the name stands in its place. */
export function _buildPageIdentifierChip(displayName: string, thumbnailUrl?: string | null): HTMLElement {
  const chip = part('div', 'qzq-chip', 'draft-page-identifier');
  const slot = part('span', 'qzq-thumb', 'page-thumbnail');
  slot.setAttribute('aria-hidden', 'true');
  const letter = part('span', 'qzq-letter');
  const { bg, fg } = _thumbTint(displayName);
  letter.textContent = _thumbLetter(displayName);
  letter.style.cssText = `background: ${bg}; color: ${fg}`;
  slot.append(letter);
  if (thumbnailUrl) slot.append(thumbnail(thumbnailUrl));
  else slot.dataset.thumb = 'fallback';
  const name = part('span', 'qzq-name');
  name.textContent = displayName;
  chip.append(slot, name);
  return chip;
}

/** The same name always has the same colours. */
export function _thumbTint(displayName: string): { bg: string; fg: string } {
  const hash = [...flyHash(displayName)].reduce((sum, letter) => sum + letter.charCodeAt(0), 0);
  const hue = (hash * 47) % 360;
  return {
    bg: `light-dark(oklch(0.92 0.04 ${hue}), oklch(0.34 0.05 ${hue}))`,
    fg: `light-dark(oklch(0.42 0.09 ${hue}), oklch(0.88 0.06 ${hue}))`,
  };
}

/** The first letter or digit of the name, large. */
export function _thumbLetter(displayName: string): string {
  return (/[\p{L}\p{N}]/u.exec(displayName)?.[0] ?? '•').toLocaleUpperCase();
}

function thumbnail(address: string): HTMLImageElement {
  const image = document.createElement('img');
  Object.assign(image, { alt: '', loading: 'lazy', decoding: 'async', draggable: false });
  image.dataset.thumb = 'image';
  image.addEventListener('error', () => image.remove());
  image.src = apiResourceUrl(address);
  return image;
}

function part(tag: string, className: string, testId?: string): HTMLElement {
  const element = document.createElement(tag);
  element.className = className;
  if (testId) element.dataset.testid = testId;
  return element;
}
