/** After "@", the first row is how Vyr would go on writing. Tab takes it, in the place of the "@". */

import { elementKind } from '#shared/page/making/element-kinds.ts';
import { lineText } from '#shared/page/suggestion/lines.ts';
import { parseSuggestion } from '#shared/page/suggestion/parse-suggestion.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { liveLine, rowElement, sectionTitle } from './rows.ts';
import type { Menu, MenuRow } from './state.ts';
import { leaveForText, tellChosen } from './take-row.ts';

/** `skip` is how many characters before the caret are no part of the text. */
export function askSuggestion(menu: Menu, skip: number): void {
  const { host } = menu;
  if (!host.forceSuggestion) return;
  menu.suggAsk?.abort();
  const asking = new AbortController();
  menu.suggAsk = asking;
  menu.sugg = { state: 'waiting', text: '' };
  const isCurrent = () => menu.suggAsk === asking && !asking.signal.aborted && menu.view !== null;
  const onText = (text: string) => {
    if (!isCurrent() || !menu.sugg || !text.trim()) return;
    const isFirst = menu.sugg.state !== 'shown';
    menu.sugg = { state: 'shown', text };
    if (isFirst) menu.render();
    else {
      const label = menu.view!.list.querySelector('.lxk-im-sugg .lxk-im-label');
      if (label) label.textContent = suggestionPreview(text);
    }
    menu.view?.popover.place();
    requestAnimationFrame(() => menu.view?.popover.place());
  };
  const end = () => {
    if (!isCurrent() || menu.sugg?.state !== 'waiting') return;
    menu.sugg = { state: 'none', text: '' };
    menu.render();
  };
  host.forceSuggestion(onText, asking.signal, skip).then(end, end);
}

/** What is typed behind the "@" asks for something else. */
export function dropSuggestionAtTrigger(menu: Menu): void {
  if (!menu.suggAtTrigger) return;
  menu.suggAsk?.abort();
  menu.suggAsk = null;
  menu.sugg = null;
  menu.suggAtTrigger = false;
  menu.host.dropSuggestion?.();
}

/** What stands first in the menu, and its row once there is one to take. */
export function suggestionSection(menu: Menu): { els: HTMLElement[]; rows: MenuRow[] } {
  const { sugg } = menu;
  if (!sugg) return { els: [], rows: [] };
  const title = sectionTitle('suggested');
  if (sugg.state !== 'shown') {
    const isNone = sugg.state === 'none';
    return {
      els: [title, liveLine('lxk-im-sugg-wait', isNone ? 'noSuggestion' : 'writing', isNone)],
      rows: [],
    };
  }
  const sub = tr('toolDialogs.autocomplete.tabToAccept', { key: tr('toolDialogs.autocomplete.tab') });
  const el = rowElement({ label: suggestionPreview(sugg.text), sub, icon: 'sparkle', ai: true });
  el.classList.add('lxk-im-sugg');
  return { els: [title, el], rows: [{ el, act: () => void land(menu), pick: { kind: 'suggested' } }] };
}

/** Answers whether there was one to take. */
export function takeSuggestion(menu: Menu): boolean {
  if (!isTakeable(menu)) return false;
  tellChosen(menu, { kind: 'suggested' }, 0);
  land(menu);
  return true;
}

/** The suggestion in one line. */
export function suggestionPreview(text: string): string {
  return parseSuggestion(text, true)
    .map((line) => {
      const words = oneLine(lineText(line));
      if (!line.special) return words;
      const { kind } = line.special;
      return [elementKind(kind)?.label ?? kind, words].filter(Boolean).join(': ');
    })
    .filter(Boolean)
    .join(' · ');
}

function isTakeable({ sugg }: Menu): boolean {
  return sugg?.state === 'shown' && sugg.text !== '';
}

function land(menu: Menu): void {
  const { host } = menu;
  if (menu.suggAtTrigger && host.acceptSuggestionReplacing) {
    // Closing would drop what is about to land.
    menu.suggAtTrigger = false;
    host.acceptSuggestionReplacing(() => leaveForText(menu));
    if (menu.opening) menu.close();
  } else {
    menu.close();
    host.acceptSuggestion?.();
  }
}
