/** The rows of the insert menu, and the line that stands there while Vyr is still finding. */
import { h } from '../../core/tool-kit/tool-elements.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { type CreateRow, isBlankDrawing } from './create-rows.ts';
import { icon } from './look.ts';

export interface RowLook {
  label: string | HTMLElement;
  sub?: string | undefined;
  icon: string;
  /** A small picture in the icon's place. */
  thumbnail?: string;
  ai?: boolean;
}

export function rowElement({ label, sub, icon: name, thumbnail, ai }: RowLook): HTMLButtonElement {
  const row = h('button', 'lxk-im-row');
  row.type = 'button';
  // The keys stay with the text.
  row.tabIndex = -1;
  row.setAttribute('role', 'option');
  row.setAttribute('aria-selected', 'false');
  if (ai) row.setAttribute('data-ai', '');
  const tile = h('span', 'lxk-im-tile');
  tile.append(thumbnail ? pictureOr(thumbnail, name) : icon(name));
  const text = h('span', 'lxk-im-text');
  const words = h('span', 'lxk-im-label');
  words.append(label);
  text.append(words);
  row.append(tile, text);
  if (sub) setSub(row, sub);
  return row;
}

export function createRowElement(row: CreateRow, sub?: string): HTMLButtonElement {
  return rowElement({
    label: tr(`toolDialogs.insertMenu.${row.label}`),
    sub,
    icon: isBlankDrawing(row) ? 'pen' : row.source === 'search' ? 'search' : row.kind,
    ai: !isBlankDrawing(row),
  });
}

/** It can't be made here; taking it says why. */
export function offRow(row: CreateRow): HTMLButtonElement {
  const el = createRowElement(row);
  el.setAttribute('aria-disabled', 'true');
  el.title = tr('toolDialogs.ai.notAvailablePrivateMode');
  return el;
}

/** A description that comes after its row fades in. */
export function setSub(row: Element, text: string): void {
  let sub = row.querySelector('.lxk-im-sub');
  if (!sub) {
    sub = h('span', 'lxk-im-sub');
    if (row.isConnected) sub.setAttribute('data-fresh', '');
    row.querySelector('.lxk-im-text')?.append(sub);
  }
  if (sub.textContent !== text) sub.textContent = text;
}

export function sectionTitle(key: string): HTMLElement {
  return h('span', 'lxk-im-sec', tr(`toolDialogs.insertMenu.${key}`));
}

export function status(): HTMLElement {
  return liveLine('lxk-im-finding', 'finding');
}

export function liveLine(className: string, key: string, isIdle = false): HTMLElement {
  const line = h('span', className);
  line.setAttribute('aria-live', 'polite');
  const dot = h('span', 'lxk-im-finding-dot');
  if (isIdle) dot.setAttribute('data-none', '');
  line.append(dot, h('span', '', tr(`toolDialogs.insertMenu.${key}`)));
  return line;
}

function pictureOr(address: string, name: string): HTMLElement {
  const picture = h('img');
  picture.alt = '';
  picture.addEventListener('error', () => picture.replaceWith(icon(name)), { once: true });
  picture.src = address;
  return picture;
}
