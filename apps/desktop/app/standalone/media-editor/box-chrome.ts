// What a media box shows while the pointer is over it or the keyboard in it: an outline, and a pill with which the
// person gives it another source. None of it is saved.
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';

/** `change` answers whether the address could be taken. */
export function attachChrome(
  box: HTMLElement,
  playable: HTMLElement,
  change: (box: Element, address: string) => boolean,
): void {
  const outline = part('div', 'lx-outline');
  const pill = part('form', 'lx-handle') as HTMLFormElement;
  const button = document.createElement('button');
  button.type = 'button';
  button.textContent = 'Change source';
  const field = document.createElement('input');
  field.type = 'url';
  field.hidden = true;
  field.placeholder = 'Paste an address';
  field.setAttribute('aria-label', 'Address of the new source');
  outline.style.cssText = OUTLINE;
  pill.style.cssText = PILL;
  button.style.cssText = CONTROL;
  field.style.cssText = `${CONTROL}; width: 260px; cursor: text`;
  pill.append(button, field);
  box.append(outline, pill);

  // Measures the player, not the box, since a picture's box has display: contents and so no
  // rectangle of its own. The numbers are relative to the window, as the fixed position needs, and
  // are taken anew each time.
  const show = (): void => {
    const { left, top, width, height } = playable.getBoundingClientRect();
    Object.assign(outline.style, {
      left: `${left}px`,
      top: `${top}px`,
      width: `${width}px`,
      height: `${height}px`,
    });
    // With the player's top at -30 the pill would stand at -22, out of sight. It stays at 8
    // instead.
    Object.assign(pill.style, { left: `${left + 8}px`, top: `${Math.max(8, top + 8)}px` });
    outline.hidden = pill.hidden = false;
  };
  // Does nothing while the pointer or the focus is in the box, so an address being typed survives
  // the pointer leaving.
  const hide = (): void => {
    if (box.contains(document.activeElement) || box.matches(':hover')) return;
    outline.hidden = pill.hidden = true;
    setAsking(false);
  };
  const setAsking = (isAsking: boolean): void => {
    button.hidden = isAsking;
    field.hidden = !isAsking;
    // Only after the field is shown, because a hidden one can't take the focus.
    if (isAsking) field.focus();
  };
  hide();
  box.addEventListener('pointerover', show);
  box.addEventListener('focusin', show);
  box.addEventListener('pointerleave', hide);
  // During focusout the next element doesn't have the focus yet. Waiting a turn keeps the pill
  // open when the focus moves from the button to the field.
  box.addEventListener('focusout', () => setTimeout(hide));
  button.addEventListener('click', () => {
    field.value = '';
    field.setCustomValidity('');
    setAsking(true);
  });
  // The message goes as soon as the address is edited, and comes back only if the next try fails,
  // too.
  field.addEventListener('input', () => field.setCustomValidity(''));
  field.addEventListener('keydown', (event) => {
    // The page's own shortcuts are not for this field.
    event.stopPropagation();
    if (event.key === 'Escape') setAsking(false);
  });
  pill.addEventListener('submit', (event) => {
    event.preventDefault();
    // After a success the box has been replaced, this pill with it, so nothing is left to tidy up.
    if (change(box, field.value)) return;
    field.setCustomValidity('There is no picture, sound or film at this address.');
    field.reportValidity();
  });
  // Otherwise the browser would hold back an address without "https:", or one with the message
  // still set, and change would never see it.
  pill.noValidate = true;
}

const INK = 'color: #fff; background: #1c2321';
/**
 * Lies one layer below the pill and lets clicks through to the player.
 */
const OUTLINE =
  'position: fixed; z-index: 9998; outline: 2px solid #0c716b; border-radius: 4px; pointer-events: none';
const PILL = `position: fixed; z-index: 9999; margin: 0; padding: 2px; border-radius: 8px; ${INK}`;
const CONTROL = `min-height: 28px; padding: 0 10px; border: 0; border-radius: 6px; font: 500 13px system-ui, sans-serif; cursor: pointer; ${INK}`;

/**
 * The mark also makes enhance pass over these parts. They begin hidden, so nothing shows even when
 * the first hide returns early.
 */
function part(tag: string, className: string): HTMLElement {
  const element = document.createElement(tag);
  element.className = className;
  element.setAttribute(OVERLAY_ATTR, 'media');
  element.hidden = true;
  return element;
}
