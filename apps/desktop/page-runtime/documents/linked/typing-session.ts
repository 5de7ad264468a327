/**
 * While somebody types in one place of a linked value, its other places follow: those near the window at each letter, the
 * others when what was typed becomes an undo step. Either way the step holds them all, so that one undo takes all back.
 *
 * Each time the change is carried from where the typing began, and a state that can't be carried, such as a figure that is
 * half deleted, leaves the places as they were. A pause ends the session, but whoever then goes on in the same words goes on
 * from the same beginning: half a figure tells nothing of the notation that a place is written in.
 *
 * A cell with a formula says what its table comes to: it hands that on, and takes nothing from anywhere else.
 */
import { chipsOf } from '#shared/documents/dom/chips.ts';
import { carryValue } from '#shared/documents/linked/figures.ts';
import { LINKED_LABEL_ATTR, LINKED_VALUE_ATTR } from '#shared/documents/linked/markup.ts';
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { postToHost } from '../../core/frame/host-link.ts';
import { isTyping } from '../../core/history/cut-typing.ts';
import { addUndoFollowers } from '../../core/history/undo-history.ts';
import { buildElementReplaceOp } from '../../core/identity/element-operations.ts';
import { emitOperation } from '../../core/operations/emit-operation.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { editingElement } from '../../editing/session/editing-state.ts';
import { typing } from '../../editing/session/live-typing.ts';
import { isCaretTextHost } from '../../editing/session/text-hosts.ts';
import { chipAtCaret, setWords, wordsOf } from './chip-words.ts';
import { type LinkedValuesHost, type RecordedBlock, recordedBlocks } from './host.ts';
import { glow } from './look.ts';

export interface LinkedSession {
  /** The chip that is typed in. */
  chip: HTMLElement;
  id: string;
  /** Its words when the session began. */
  base: string;
  /** What the shell was last told of them. */
  told: string;
  /** The other chips of the value, with their words at that time. */
  others: Map<HTMLElement, string>;
  /** Those that are rewritten at each letter. */
  near: HTMLElement[];
  /** The markup of the blocks around the others, as the shell knows it. */
  befores: Map<Element, string>;
  lastGlow: Map<HTMLElement, number>;
}

export interface LinkedTyping {
  current(): LinkedSession | null;
  /** Something was typed in the chip, whose words were others before. */
  typedIn(chip: HTMLElement, before: string): void;
  /** Something was typed elsewhere: perhaps the chip has gone. */
  typedElsewhere(): void;
  /** Something else than typing has rewritten the chip: a recalculation, say. */
  rewritten(chip: HTMLElement, was: string): void;
  /** Carries the change to all places. Afterwards there is no session. */
  end(): void;
  /** The page has changed under the session, which knows it no more. */
  drop(): void;
  dispose(): void;
}

export function linkedTyping(host: LinkedValuesHost): LinkedTyping {
  let session: LinkedSession | null = null;
  let idle: ReturnType<typeof setTimeout> | undefined;
  let paused: Paused | null = null;
  /** Whoever types in this chip knows that a table keeps its own result. */
  let warnedIn: HTMLElement | null = null;
  /** Chips that were rewritten by something else than typing, and whose copies have not heard of it, with their words before. */
  const rewritten = new Map<HTMLElement, string>();
  const stopFollowing = addUndoFollowers((entry) => {
    const isOfSession = entry.type === 'sheetCells' || isTyping(entry);
    if (!isOfSession && !rewritten.size) return [];
    return asSteps(() => [...(session && isOfSession ? followEverywhere(session) : []), ...followRewritten()]);
  });

  function sessionOf(chip: HTMLElement, base: string): LinkedSession {
    const id = chip.getAttribute(LINKED_VALUE_ATTR) ?? '';
    const others = chipsOf(document, id).filter((other) => other !== chip);
    return {
      chip,
      id,
      base,
      told: base,
      others: new Map(others.map((other) => [other, wordsOf(other)])),
      near: others.filter((other) => isNear(other) || isTypedWhole(other)),
      befores: new Map(recordedBlocks(host, others).map(({ el, before }) => [el, before])),
      lastGlow: new Map(),
    };
  }

  function follow({ near, lastGlow, ...rest }: LinkedSession, glows: boolean): void {
    for (const copy of near) {
      if (!copy.isConnected || !carry(rest, copy) || !glows) continue;
      const now = performance.now();
      if (now - (lastGlow.get(copy) ?? Number.NEGATIVE_INFINITY) < GLOWS_AGAIN_MS) continue;
      lastGlow.set(copy, now);
      glow(copy);
    }
  }

  /** Brings every place up to date and answers the blocks that typing itself doesn't record. */
  function followEverywhere(of: LinkedSession): RecordedBlock[] {
    const copies = chipsOf(document, of.id).filter((copy) => copy !== of.chip);
    const blocks = recordedBlocks(host, copies).map(({ el, before }) => ({
      el,
      before: editingElement?.contains(el) ? before : (of.befores.get(el) ?? before),
    }));
    for (const copy of copies) carry(of, copy);
    const changed = blocks.filter(({ el, before }) => el.outerHTML !== before);
    for (const { el } of changed) of.befores.set(el, el.outerHTML);
    return changed;
  }

  function followRewritten(): RecordedBlock[] {
    const all = [...rewritten];
    rewritten.clear();
    return all.flatMap(([chip, was]) => {
      const of = sessionOf(chip, was);
      const changed = followEverywhere(of);
      if (changed.length) report(of);
      return changed;
    });
  }

  /** The changes are part of a step that is being made, and not of what is typed next. */
  function asSteps(follow: () => RecordedBlock[]): UndoEntry[] {
    if (!session && !rewritten.size) return [];
    const steps: UndoEntry[] = [];
    const change = () => {
      steps.push(...follow().map(({ el, before }) => buildElementReplaceOp(el, before)));
    };
    if (typing) typing.passOver(change);
    else change();
    for (const step of steps) emitOperation(step);
    return steps;
  }

  function end(): void {
    clearTimeout(idle);
    if (!session) return;
    host.besideTyping(() => finish(() => true));
  }

  /** Within an input, which takes down itself what changes in the element that is open. */
  function endWithinInput(): void {
    clearTimeout(idle);
    finish(({ el }) => !editingElement?.contains(el));
  }

  function finish(isOurs: (block: RecordedBlock) => boolean): void {
    const ending = session;
    if (!ending) return;
    const rest = followEverywhere(ending).filter(isOurs);
    session = null;
    if (rest.length) host.commit(rest);
    report(ending);
    if (ending.chip !== warnedIn && chipsOf(document, ending.id).some((copy) => isKept(ending, copy))) {
      warnedIn = ending.chip;
      host.toast(tr('toolDialogs.linked.calculated'));
    }
  }

  function drop(): void {
    clearTimeout(idle);
    session = null;
    paused = null;
  }

  function pause(): void {
    const pausing = session;
    end();
    if (!pausing?.chip.isConnected) return;
    const places = [pausing.chip, ...pausing.others.keys()];
    paused = { ...pausing, words: new Map(places.map((place) => [place, wordsOf(place)])) };
  }

  /** Of a value that somebody has changed meanwhile, another change begins. */
  function begin(chip: HTMLElement, before: string): LinkedSession {
    const next = sessionOf(chip, before);
    const last = paused;
    paused = null;
    if (last?.chip !== chip || last.words.get(chip) !== before) return next;
    const isAsLeft = [...next.others].every(([other, words]) => last.words.get(other) === words);
    return isAsLeft ? { ...next, base: last.base, others: last.others } : next;
  }

  function endWhenIdle(): void {
    clearTimeout(idle);
    idle = setTimeout(() => {
      // Emptied, with the caret in it: what it says next is still to come.
      if (session && !wordsOf(session.chip) && chipAtCaret() === session.chip) endWhenIdle();
      else pause();
    }, IDLE_MS);
  }

  return {
    current: () => session,
    typedIn(chip, before) {
      if (session?.chip !== chip) {
        endWithinInput();
        session = begin(chip, before);
      }
      endWhenIdle();
      follow(session!, true);
    },
    typedElsewhere() {
      paused = null;
      warnedIn = null;
      if (session && !session.chip.isConnected) follow(session, false);
    },
    rewritten(chip, was) {
      if (!rewritten.has(chip)) rewritten.set(chip, was);
      // The step that it belongs to takes them along. What no step has taken by then is one of its own.
      setTimeout(() => {
        if (!rewritten.size) return;
        end();
        host.besideTyping(() => {
          const changed = followRewritten();
          if (changed.length) host.commit(changed);
        });
      });
    },
    end,
    drop,
    dispose() {
      drop();
      stopFollowing();
    },
  };
}

/** A session that a pause has ended, with what each place said then. */
type Paused = LinkedSession & { words: Map<HTMLElement, string> };

const IDLE_MS = 1500;
const GLOWS_AGAIN_MS = 700;

function report({ chip, told: was }: LinkedSession): void {
  const now = wordsOf(chip);
  if (!chip.isConnected || !now.trim() || now === was) return;
  postToHost('linked:changed', { label: chip.getAttribute(LINKED_LABEL_ATTR) ?? '', was, now });
}

/** Answers whether the copy says something else now. */
function carry(session: Carried, copy: HTMLElement): boolean {
  const carried = isCalculated(copy) ? null : carriedTo(session, copy);
  if (carried === null) return false;
  setWords(copy, carried);
  return true;
}

type Carried = Omit<LinkedSession, 'near' | 'lastGlow'>;

/** What the copy is to say; null where that is what it says, or where nobody can tell. */
function carriedTo({ chip, base, others }: Carried, copy: HTMLElement): string | null {
  const began = others.get(copy) ?? wordsOf(copy);
  const now = chip.isConnected ? wordsOf(chip) : '';
  // Somebody who deletes one mention doesn't want the others gone.
  const carried = now.trim() ? (carryValue(base, now, began) ?? (isSameText(base, began) ? now : null)) : began;
  return carried === wordsOf(copy) ? null : carried;
}

/** A result that would have followed, were it no result. */
function isKept(session: LinkedSession, copy: HTMLElement): boolean {
  return copy !== session.chip && isCalculated(copy) && carriedTo(session, copy) !== null;
}

function isCalculated(copy: HTMLElement): boolean {
  return copy.closest(`[${GRID_ATTRS.formula}]`) !== null;
}

/** Some of the spaces may keep the words on one line. */
function isSameText(one: string, other: string): boolean {
  return one.replace(/\s+/g, ' ') === other.replace(/\s+/g, ' ');
}

/** From one window height above the window to one below it. */
function isNear(copy: HTMLElement): boolean {
  const { top, bottom, width, height } = copy.getBoundingClientRect();
  return width > 0 && height > 0 && bottom > -innerHeight && top < 2 * innerHeight;
}

/** An element that is edited as one block is recorded whole, so nothing in it may wait. */
function isTypedWhole(copy: HTMLElement): boolean {
  return editingElement !== null && !isCaretTextHost(editingElement) && editingElement.contains(copy);
}
