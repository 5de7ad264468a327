/** Tells which key takes a suggestion, and lets a finger or the mouse take it. */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { h, tkIcon } from '../../core/tool-kit/tool-elements.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { ensureCss } from './look.ts';

/** The text stands under the key, with `{key}` where the key's chip goes. */
export function keyHint(
  className: string,
  key: string,
  withOptions = false,
  acceptLabel?: string,
): HTMLElement {
  const hint = h('span', className);
  const [before = '', after = ''] = tr(key).split('{key}');
  if (before.trim()) hint.append(before.trim());
  hint.append(h('span', 'ac-k', tr('toolDialogs.autocomplete.tab')));
  if (after.trim()) hint.append(after.trim());
  if (acceptLabel) hint.append(acceptButton(acceptLabel));
  if (withOptions) {
    const options = h('span', 'ac-more', '⋯');
    options.setAttribute(OVERLAY_ATTR, 'ac-more');
    options.title = tr('toolDialogs.autocomplete.options');
    hint.append(options);
  }
  return hint;
}

export function acceptButton(labelKey: string): HTMLElement {
  const label = tr(labelKey);
  const button = h('span', 'ac-ok');
  button.setAttribute('role', 'button');
  button.setAttribute(OVERLAY_ATTR, 'ac-accept');
  button.setAttribute('aria-label', label);
  button.title = `${label} (${tr('toolDialogs.autocomplete.tab')})`;
  button.append(tkIcon('check', 12, 2.6));
  return button;
}

/** For boxes on a slide. */
export function boxKeyHint(key: string): HTMLElement {
  ensureCss();
  const hint = keyHint('ac-box-k', key, false, 'toolDialogs.autocomplete.addIt');
  hint.querySelector<HTMLElement>('.ac-k')!.style.borderRadius = '999px';
  return hint;
}

/** Whoever has taken a few suggestions knows the key: the hint says less from then on. */
export function noteHintSeen(): void {
  taken = Math.min(KNOWN_AFTER, timesTaken() + 1);
  try {
    localStorage.setItem(STORAGE_KEY, String(taken));
  } catch {
    // It is known until the page is opened again.
  }
}

export function isKeyKnown(): boolean {
  return timesTaken() >= KNOWN_AFTER;
}

const STORAGE_KEY = 'lx-ac-taken';
const KNOWN_AFTER = 3;

let taken: number | null = null;

function timesTaken(): number {
  if (taken !== null) return taken;
  try {
    taken = Number(localStorage.getItem(STORAGE_KEY)) || 0;
  } catch {
    taken = 0;
  }
  return taken;
}
