/**
 * The menu of what can be put at the caret. "/" or "@" opens it while somebody writes, and what they type on finds something in
 * it. It works in full without any AI.
 */

import type { ElementKindId } from '#shared/page/making/element-kinds.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { writeAt } from '../../core/input/write-at.ts';
import { isAsking, runAsk } from './ask-row.ts';
import { rowKey } from './create-rows.ts';
import { menuSections } from './menu-sections.ts';
import { openView, placeList, scrollToRow } from './menu-view.ts';
import { describeActive, namesKind, rankAgain, rankSpot } from './ranking.ts';
import { fetchSources } from './sources.ts';
import {
  type CloseReason,
  closedMenu,
  type InsertMenuHost,
  type InsertTrigger,
  type Menu,
  newMenu,
  queryOf,
} from './state.ts';
import { askSuggestion, dropSuggestionAtTrigger, takeSuggestion } from './suggestion-row.ts';
import { takeRow, wayBack } from './take-row.ts';
import { textAhead, triggerIn } from './trigger.ts';

/**
 * What the listeners around the editor call. The menu does not listen for keys or selection
 * changes here by itself.
 */
export interface InsertMenu {
  /** Answers whether it took the key; nobody else may have it then. */
  onMenuKey(event: KeyboardEvent): boolean;
  /** The person has written something; `isTyped` when they added to the text. */
  check(isTyped: boolean): void;
  /**
   * Closes the menu when the caret has left the place that it was opened for.
   */
  onSelectionChange(): void;
  /** Opens it at the caret without a trigger; for one kind of element only, where that can be had. */
  open(kind?: ElementKindId): void;
  isOpen(): boolean;
}

/**
 * One Menu object lives as long as the page and is emptied on each close. render, close and
 * setActive are hung on it so that the modules that are handed the menu can call back into this
 * one.
 */
export function initInsertMenu(host: InsertMenuHost): InsertMenu {
  const menu = newMenu(host);
  menu.render = () => render(menu);
  menu.close = (how) => close(menu, how);
  menu.setActive = (index, how) => setActive(menu, index, how);
  const dismissed: Dismissed = { place: null };
  return {
    onMenuKey: (event) => onMenuKey(menu, dismissed, event),
    check: (isTyped) => check(menu, dismissed, isTyped),
    onSelectionChange: () => onSelectionChange(menu, dismissed),
    open(kind) {
      const caret = getSelection();
      // A menu that is open already stays as it is, and without a caret there is no place to put
      // anything.
      if (menu.view || host.readOnly() || !host.surface() || !caret?.rangeCount) return;
      // A kind that the host has no row for becomes an empty query, which opens the full menu.
      menu.openQuery = kind && host.elements()[rowKey({ kind })] ? kind : '';
      // The range of a selection can change with it, so a copy is kept to compare the caret with
      // later.
      open(menu, null, caret.getRangeAt(0).cloneRange());
    },
    isOpen: () => menu.view !== null,
  };
}

/** A trigger of which the person wanted no menu, by its block and the text before it. It opens none again. */
interface Dismissed {
  /**
   * ahead is the text of the block before the trigger. wasEmpty tells a menu that closed because
   * it had nothing to show, which may open again, from one that the person sent away, which may
   * not.
   */
  place: { block: Element; ahead: string; char: string; wasEmpty: boolean } | null;
}

/**
 * text is what its own text node holds up to the caret, not the text of the whole block.
 */
interface CaretText {
  node: Text;
  text: string;
  block: Element;
}

const BLOCKS = 'p, h1, h2, h3, h4, h5, h6, li, blockquote, td, th, figcaption, div, section';

/**
 * Looks for a trigger before the caret and then opens, updates or closes the menu to fit. With no
 * trigger it also forgets a dismissed place whose trigger is gone from the text.
 */
function check(menu: Menu, dismissed: Dismissed, isTyped: boolean): void {
  const { host } = menu;
  if (host.readOnly()) return;
  const caret = caretText(host);
  const found = caret && triggerAt(caret, host);
  if (!found) {
    const { trigger } = menu;
    // A second slash asks for a plain one: "//" becomes "/" and the menu goes. The place is noted
    // before the deletion, because a check that runs after it finds a lone slash again and must
    // not open on it.
    if (menu.view && trigger && caret && trigger.char === '/' && caret.text.endsWith('//')) {
      dismissed.place = placeOf(trigger, caret.block, false);
      close(menu, 'caret');
      document.execCommand('delete');
      return;
    }
    if (menu.view) close(menu, 'caret');
    if (dismissed.place && isGone(dismissed.place)) dismissed.place = null;
    return;
  }
  if (!menu.view) {
    const { place } = dismissed;
    // The same block with the same text before the trigger counts as the same place, whatever has
    // been typed behind it. At a new place the menu opens only when text was added, so moving the
    // caret to an old slash or deleting up to it opens nothing.
    const isKnown =
      place?.block === caret.block && textUpTo(found.node, found.at, caret.block) === place.ahead
        ? place
        : null;
    // It went because nothing was left to show; a letter less may find something again.
    if (isKnown ? !isKnown.wasEmpty : !isTyped) return;
    // open can end without a view when there is nothing worth showing. That is noted as empty, so
    // "/zzz" may be tried again when it is cut down to "/zz".
    open(menu, found, null);
    if (menu.view) dismissed.place = null;
    else dismissed.place = placeOf(found, caret.block, true);
    return;
  }
  // Another query lets go of the row that the person had moved to, so the best one for the new
  // words becomes active. The same query keeps it.
  const isSame = menu.trigger?.query === found.query;
  menu.trigger = found;
  if (found.query) dropSuggestionAtTrigger(menu);
  if (!isSame) menu.moved = false;
  // render may close the menu, which also empties it, so what follows uses found and not
  // menu.trigger.
  render(menu);
  if (!menu.view) {
    dismissed.place = placeOf(found, caret.block, true);
    return;
  }
  // render puts the old scroll position back, so going to the top has to come after it.
  menu.view.list.scrollTop = 0;
  fetchSources(menu);
  rankAgain(menu);
}

/**
 * Fills in the state first, since the ranking and the sections read it, and opens the view only
 * when there is something to show. Sources are fetched last, when there is a view for them to
 * arrive in.
 */
function open(menu: Menu, trigger: InsertTrigger | null, openCaret: Range | null): void {
  const { host } = menu;
  Object.assign(menu, { trigger, openCaret, surface: host.surface() });
  menu.opening = { listed: new Set(), openedAt: performance.now(), ended: false };
  // Only a bare "@" asks for a suggestion, and not in the label of a shape.
  const isAsked = trigger?.char === '@' && !trigger.query && host.forceSuggestion !== undefined;
  if (isAsked && menu.surface !== 'label') menu.sugg = { state: 'waiting', text: '' };
  rankSpot(menu);
  if (!menuSections(menu).isWorthIt) {
    // Without an opening, close reports nothing: a menu that nobody saw was not dismissed.
    menu.opening = null;
    close(menu);
    return;
  }
  menu.view = openView(menu, takeRow);
  // Held until close gives it back with false.
  host.suppress(true);
  host.menuOpen?.(true);
  host.report('opened', { trigger: !trigger ? 'plus' : trigger.char === '@' ? 'at' : 'slash' });
  render(menu);
  fetchSources(menu);
  if (!menu.sugg) return;
  menu.suggAtTrigger = true;
  askSuggestion(menu, 1);
}

/**
 * Builds the rows anew from the state and keeps the active row and the scroll position as far as
 * it can. It closes the menu when nothing is left to show, so callers have to check menu.view
 * afterwards.
 */
function render(menu: Menu): void {
  const { view } = menu;
  if (!view) return;
  const { els, foot, rows, isWorthIt, first } = menuSections(menu);
  if (!isWorthIt) {
    close(menu, 'empty');
    return;
  }
  // Both are read before the list is replaced, which would lose them.
  const before = menu.rows[menu.active]?.el;
  const scrolled = view.list.scrollTop;
  view.list.replaceChildren(...els);
  // A field that has the keyboard would lose it by being put in anew.
  for (const [at, el] of foot.entries())
    if (view.foot.children[at] !== el) view.foot.insertBefore(el, view.foot.children[at] ?? null);
  while (view.foot.childElementCount > foot.length) view.foot.lastElementChild!.remove();
  view.list.scrollTop = scrolled;
  menu.rows = rows;
  const kept = menu.moved ? rows.findIndex(({ el }) => el === before) : -1;
  // A row that the person chose is found again by its element. If it is gone, its index is kept
  // within the list: with index 5 and 4 rows left, row 3 becomes active. Where nobody has moved,
  // the sections say which row is first.
  const next =
    kept >= 0 ? kept : menu.moved && menu.active >= 0 ? Math.min(menu.active, rows.length - 1) : first;
  mark(menu, next);
  placeList(menu);
  noteListed(menu);
}

/**
 * An index past the end means the last row, and one below zero is ignored. With how given the
 * choice is the person's own, and later renders keep it. Only keys scroll and ask for a
 * description; a row under the pointer is in sight already.
 */
function setActive(menu: Menu, index: number, how?: 'keys' | 'pointer'): void {
  if (index < 0 || !menu.rows.length) return;
  if (how) menu.moved = true;
  mark(menu, Math.min(index, menu.rows.length - 1));
  if (how !== 'keys') return;
  scrollToRow(menu);
  describeActive(menu);
}

function mark(menu: Menu, index: number): void {
  const { view } = menu;
  menu.active = index;
  for (const [at, { el }] of menu.rows.entries()) {
    el.toggleAttribute('data-active', at === index);
    if (el.role === 'option') el.setAttribute('aria-selected', String(at === index));
  }
  // An index of -1 gives no row and so empty words. The text is left untouched while it stays the
  // same, so a render with the same active row changes nothing here.
  const words = menu.rows[index]?.el.querySelector('.lxk-im-label')?.textContent ?? '';
  if (view && view.says.textContent !== words) view.says.textContent = words;
}

/**
 * What names nothing that can be made may be the title of a page that is still being looked for. Enter waits a moment for that, and
 * whoever types on doesn't.
 */
function takeOnceFound(menu: Menu): void {
  // The search, the timer and the next key can all call this. The first one clears takeEntered,
  // and the others then find that it is not theirs any more. The active row is read only now, so a
  // page that has just come to the front is the one taken.
  const take = () => {
    if (menu.takeEntered !== take) return;
    menu.takeEntered = null;
    const row = menu.rows[menu.active];
    if (row) takeRow(menu, row);
  };
  menu.takeEntered = take;
  void menu.searching?.then(take);
  setTimeout(take, FOUND_WITHIN_MS);
}

const FOUND_WITHIN_MS = 600;

/**
 * Keys are judged in order: arrows, then the field for a wish, then taking a row, then Escape and
 * Backspace. A false leaves the key to the editor or to the field.
 */
function onMenuKey(menu: Menu, dismissed: Dismissed, event: KeyboardEvent): boolean {
  // Whoever changes their mind has asked for nothing.
  if (event.key === 'Escape') menu.takeEntered = null;
  // A waiting Enter is carried out before the view is read, since taking the row may close the
  // menu. The new key then goes on to the text.
  menu.takeEntered?.();
  const { view, host } = menu;
  const { key, shiftKey, isComposing } = event;
  if (!view || event.ctrlKey || event.metaKey || event.altKey) return false;
  if (key === 'ArrowDown' || key === 'ArrowUp') {
    if (isComposing || shiftKey) return false;
    // With no active row ArrowUp starts behind the end: of 5 rows it takes index 4, and ArrowDown
    // goes from -1 to 0. There is no way round from one end to the other.
    const from = key === 'ArrowUp' && menu.active < 0 ? menu.rows.length : menu.active;
    setActive(menu, Math.max(0, from + (key === 'ArrowDown' ? 1 : -1)), 'keys');
    // The field is left by the way that leads to it.
    if (isAsking(menu)) writeAt(host.editingHost());
    return true;
  }
  if (isAsking(menu)) {
    if (key === 'Enter' && !isComposing) runAsk(menu, menu.askRow!.field.value);
    else if (key === 'Escape') {
      // Fetched before dismiss, which empties the menu that it is made from.
      const goBack = wayBack(menu);
      dismiss(menu, dismissed);
      goBack();
    } else return false;
    return true;
  }
  if ((key === 'Enter' || key === 'Tab') && !shiftKey && !isComposing) {
    // Tab prefers a suggestion and takes the active row when there is none to take.
    if (key === 'Tab' && takeSuggestion(menu)) return true;
    const row = menu.rows[menu.active];
    // Enter waits only for a row that would make something, while the search runs, when nobody has
    // moved and the words name no kind. "Annual plan" waits, "quiz on tides" does not.
    const mayBePage = row?.create && menu.searching && !menu.moved && !namesKind(queryOf(menu));
    if (mayBePage) takeOnceFound(menu);
    else if (row) takeRow(menu, row);
    // With no active row Enter is not taken and ends the line as usual.
    return row !== undefined;
  }
  if (key === 'Escape') {
    dismiss(menu, dismissed);
    return true;
  }
  // In the choice of datasets Backspace goes back to the whole menu and is used up by that, so the
  // trigger is not deleted. Elsewhere it edits the text.
  if (key !== 'Backspace' || !menu.datasetPick) return false;
  menu.datasetPick = null;
  menu.moved = false;
  render(menu);
  return true;
}

/**
 * Closes on the person's wish and remembers the trigger, so that typing on there opens nothing. A
 * menu opened without a trigger has no place to remember.
 */
function dismiss(menu: Menu, dismissed: Dismissed, how: CloseReason = 'escape'): void {
  const { trigger } = menu;
  const block = trigger && blockOf(trigger.node);
  if (block) dismissed.place = placeOf(trigger, block, false);
  close(menu, how);
}

/**
 * Also called when no view was opened; then it just empties the state. An opening that has ended
 * in another way is not reported as dismissed.
 */
function close(menu: Menu, how: CloseReason = 'close'): void {
  const { host, opening, view } = menu;
  if (opening && !opening.ended)
    host.report('dismissed', { how, ms: Math.round(performance.now() - opening.openedAt) });
  // Timers and requests are stopped while the menu still holds them; after the reset there would
  // be no handle left to stop them by.
  for (const timer of [menu.rankTimer, menu.againTimer, menu.descTimer]) clearTimeout(timer);
  for (const asking of [menu.sources, menu.rankAsk, menu.descAsk, menu.suggAsk]) asking?.abort();
  const dropsSuggestion = menu.suggAtTrigger;
  // The state is emptied before the popover and the host are told, so whatever they call back
  // finds a closed menu.
  Object.assign(menu, closedMenu());
  if (!view) return;
  view.popover.close();
  if (dropsSuggestion) host.dropSuggestion?.();
  host.suppress(false);
  host.menuOpen?.(false);
}

/** Once for each kind in an opening. */
function noteListed({ rows, opening, host }: Menu): void {
  // The set belongs to the opening, so the many renders while somebody types report a kind and
  // block only the first time.
  for (const { pick } of rows) {
    const name = pick && `${pick.kind} ${pick.block ?? ''}`;
    if (!name || !opening || opening.listed.has(name)) continue;
    opening.listed.add(name);
    host.report('listed', { kind: pick.kind, ...(pick.block && { block: pick.block }) });
  }
}

function onSelectionChange(menu: Menu, dismissed: Dismissed): void {
  const { trigger, openCaret, view } = menu;
  if (!view || isAsking(menu)) return;
  const selection = getSelection();
  const { anchorNode, anchorOffset = 0 } = selection ?? {};
  // With a trigger at offset 4 the caret may be at 5 or later in the same text node; at 4 it
  // stands before the trigger and the menu closes. Without a trigger it has to stay exactly where
  // the menu was opened.
  const isThere = trigger
    ? anchorNode === trigger.node && anchorOffset > trigger.at
    : anchorNode === openCaret?.startContainer && anchorOffset === openCaret?.startOffset;
  if (!selection?.isCollapsed || !isThere) dismiss(menu, dismissed, 'caret');
}

/**
 * Gives null for a selected stretch, for a caret that is not in a text node, as in an empty
 * paragraph, and for code, where a slash is just a slash.
 */
function caretText(host: InsertMenuHost): CaretText | null {
  const writing = host.editingHost();
  const selection = getSelection();
  if (!writing || !host.surface() || !selection?.isCollapsed || !selection.rangeCount) return null;
  const { anchorNode: node, anchorOffset } = selection;
  if (!(node instanceof Text) || !writing.contains(node)) return null;
  const block = blockOf(node);
  if (!block || elementOf(node)?.closest('pre, code')) return null;
  return { node, text: node.data.slice(0, anchorOffset), block };
}

function triggerAt({ node, text, block }: CaretText, host: InsertMenuHost): InsertTrigger | null {
  // When the node begins with the trigger, perhaps after blanks, what stands before it may be in
  // another node, as in "<b>and</b>/or", and has to be looked up. Otherwise the node itself shows
  // it. A slash counts only where the host leaves it to this menu.
  const found = triggerIn(text, /^[\s\u200B\uFEFF]*[/@]/.test(text) ? textAhead(node, block) : '');
  return found && (found.char === '@' || host.ownsSlash()) ? { ...found, node } : null;
}

/**
 * The nearest block around the node, or its own element when there is none.
 */
function blockOf(node: Node): Element | null {
  return elementOf(node)?.closest(BLOCKS) ?? elementOf(node);
}

function placeOf({ node, at, char }: InsertTrigger, block: Element, wasEmpty: boolean): Dismissed['place'] {
  return { block, ahead: textUpTo(node, at, block), char, wasEmpty };
}

/**
 * With "ask " ahead and "@" the place holds while the block begins with "ask @", whatever follows.
 * A change in the words before the trigger ends it too.
 */
function isGone({ block, ahead, char }: NonNullable<Dismissed['place']>): boolean {
  return !block.isConnected || !(block.textContent ?? '').startsWith(ahead + char);
}

/**
 * A range reads across bold words and links inside the block. The offset is cut to the length of
 * the node, which may have become shorter since; setEnd throws beyond it.
 */
function textUpTo(node: Text, offset: number, block: Element): string {
  const before = document.createRange();
  before.setStart(block, 0);
  before.setEnd(node, Math.min(offset, node.length));
  return before.toString();
}
