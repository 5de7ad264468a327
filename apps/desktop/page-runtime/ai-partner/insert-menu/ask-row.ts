/** The field at the foot of the menu, in which the person asks Vyr for whatever they want at this place. */
import { h } from '../../core/tool-kit/tool-elements.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { vyrMark } from '../../core/tool-kit/vyr-mark.ts';
import { type Menu, queryOf } from './state.ts';
import { leaveForText } from './take-row.ts';

/** Built once for an opening: a field that has the keyboard is never drawn anew. */
export function askRowField(menu: Menu, query: string): HTMLElement {
  menu.askRow ??= build(menu);
  const { el, field } = menu.askRow;
  if (document.activeElement !== field) field.value = query;
  return el;
}

export function isAsking({ askRow }: Menu): boolean {
  return askRow !== null && document.activeElement === askRow.field;
}

/** Carries out what the field says, or else the query. */
export function askFromRow(menu: Menu): void {
  runAsk(menu, menu.askRow?.field.value.trim() || queryOf(menu));
}

export function runAsk(menu: Menu, wanted: string): void {
  const { host } = menu;
  const text = wanted.trim();
  if (!text || !host.askHere) return;
  const rank = menu.rows.findIndex(({ el }) => el === menu.askRow?.el);
  if (menu.opening) menu.opening.ended = true;
  host.report('asked', { kind: 'ask', rank: Math.max(0, rank) });
  leaveForText(menu);
  void host.askHere(text).catch(() => {});
}

function build(menu: Menu): NonNullable<Menu['askRow']> {
  const el = h('span', 'lxk-im-row lxk-im-ask');
  el.setAttribute('data-ai', '');
  // An option can't hold a field.
  el.setAttribute('role', 'group');
  el.setAttribute('aria-label', tr('toolDialogs.insertMenu.askSection'));
  const tile = h('span', 'lxk-im-tile');
  tile.append(vyrMark({ size: 18 }), h('span', 'lxk-im-ask-who', tr('toolDialogs.insertMenu.askWho')));
  const field = h('input', 'lxk-im-ask-input');
  field.type = 'text';
  field.autocomplete = 'off';
  field.placeholder = tr('toolDialogs.insertMenu.askHint');
  field.setAttribute('aria-label', tr('toolDialogs.insertMenu.askSection'));
  const go = h('span', 'lxk-im-ask-go', '↵');
  go.setAttribute('aria-hidden', 'true');
  el.append(tile, field, go);
  field.addEventListener('focus', () => menu.setActive(menu.rows.findIndex((row) => row.el === el)));
  go.addEventListener('click', (event) => {
    event.stopPropagation();
    askFromRow(menu);
  });
  return { el, field };
}
