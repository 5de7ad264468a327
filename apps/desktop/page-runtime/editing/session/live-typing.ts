/**
 * The road of what is typed, out of the frame and into the undo history. While an element is open, what was typed is
 * posted 150 ms after the first letter that the shell has not seen, and becomes an undo step of its own once the person
 * pauses for a second, goes to another place, applies a format, or is done.
 *
 * A caret text host posts the blocks that changed (`host-typing`); any other element is posted whole.
 */
import { noteChangedElement } from '../../core/collaboration/own-changes.ts';
import { stayApart } from '../../core/collaboration/word-ahead.ts';
import { sendContentChanged, sendWrittenBeside } from '../../core/frame/content-report.ts';
import { drawsItself } from '../../core/frame/drawing-scripts.ts';
import { endTypingHere } from '../../core/history/cut-typing.ts';
import { beginToWrite } from '../../core/history/written-selection.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { buildCssSelector, buildDomPath } from '../../core/identity/element-selectors.ts';
import { playingObjectOf } from '../../core/locks/play-objects.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { emitOperation } from '../../core/operations/emit-operation.ts';
import { pushTextEdit } from '../../core/operations/record-edit.ts';
import { nearestListBlock } from '../blocks/chosen-blocks.ts';
import { withSelectionPreserved } from '../blocks/inline-format.ts';
import { normalizeDocInlineTags } from '../blocks/inline-tags.ts';
import {
  editingElement,
  editingOriginalHTML,
  hooksOf,
  setEditingOriginalHTML,
  setFlushWritingNow,
} from './editing-state.ts';
import { dropFormatHolder } from './format-holder.ts';
import { HostTyping } from './host-typing.ts';
import { type ConjuredText, isBlank, isCaretTextHost } from './text-hosts.ts';
import { healTypedIdCopies } from './typed-ids.ts';
import { easeTypedSpace, holdSpaceAtEnd, keepSpaceAhead, noteSpaceAhead } from './typed-spaces.ts';

export const LIVE_EMISSION_MS = 150;
export const CHECKPOINT_MS = 1000;

/** What a session keeps of the typing in its element. */
export interface TypingRecord {
  /** A change begins that is a step of its own. What changed up to now was not written. */
  begin(): void;
  /** What changed since then was written. */
  end(): void;
  /** What changed just now was written; answers the elements that came with it. */
  take(): Element[];
  /** What changed just now leaves the frame only together with what is written next. */
  prepare(): void;
  /** Runs a change of what the runtime draws in the element. It is neither posted nor undone. */
  draw(change: () => void): void;
  /** Runs a change that another step holds. What was written before it can still be taken. */
  passOver(change: () => void): void;
  /** What changed up to now was not written. */
  forget(): void;
  /** Posts what the shell has not heard of. */
  emit(): void;
  /** Makes one undo step of what was written since the last one; answers whether there was any. */
  commit(label?: string): boolean;
  /** The element as it is now is what later typing is measured against. */
  takeBaseline(): void;
  stop(): void;
}

type Timer = ReturnType<typeof setTimeout> | undefined;

/** The record of the element that is open. Null when nothing is being edited. */
export let typing: TypingRecord | null = null;

/** Runs a change that another step holds, or none. */
export function passOver(change: () => void): void {
  if (typing) typing.passOver(change);
  else change();
}

/** Runs when the shell asks for everything that was typed, before the last of it is posted. */
export function beforeTypingLeaves(finish: () => void): void {
  finishing.push(finish);
}

const finishing: (() => void)[] = [];

/** While it answers true, a pause makes no undo step: what was typed last may yet give way to what it stands for. */
export function holdTypingSteps(isHeld: () => boolean): void {
  stepsAreHeld = isHeld;
}

let stepsAreHeld = (): boolean => false;

/** Starts streaming and recording what is typed in the element, which has just been opened. */
export function startLiveTyping(el: HTMLElement): void {
  const record = recordFor(el);
  typing = record;
  beginToWrite();
  let emission: Timer;
  let checkpoint: Timer;
  /** What came into the page with the word that an input method is writing. Until it is done, the word is left alone. */
  let composed: Element[] | null = null;

  const stillOpen = () => editingElement === el;
  const emit = () => {
    clearTimeout(emission);
    emission = undefined;
    if (stillOpen()) record.emit();
  };
  const commitCheckpoint = () => {
    clearTimeout(checkpoint);
    checkpoint = undefined;
    if (stillOpen() && !record.commit()) beginToWrite();
  };
  // The sliders and fields of a game or simulation in the text are played with, not written.
  const isPlayed = ({ target }: Event) => {
    const object = playingObjectOf(target as Element);
    return object !== null && object !== el && el.contains(object);
  };
  const rest = () => {
    if (stepsAreHeld()) checkpoint = setTimeout(rest, CHECKPOINT_MS);
    else commitCheckpoint();
  };
  const onMove = () => {
    if (composed) return;
    endTypingHere();
    if (checkpoint && !stepsAreHeld()) commitCheckpoint();
  };
  const onKey = ({ key }: KeyboardEvent) => {
    if (/^(?:Arrow|Page|Home|End)/.test(key)) onMove();
  };
  const onBeforeInput = (event: Event) => {
    if (isPlayed(event)) return;
    noteSpaceAhead();
    record.forget();
    // An input method begins its word with an event of its own, and can't go on where its text is changed.
    if (!composed && !event.defaultPrevented && meetsSpaceBehind(event as InputEvent)) holdSpaceAtEnd();
  };
  const onInput = (event: Event) => {
    if (isPlayed(event)) return;
    const added = record.take();
    if (composed) composed.push(...added);
    else settle(added, event as InputEvent);
    emission ||= setTimeout(emit, LIVE_EMISSION_MS);
  };
  const settle = (added: readonly Element[], input: Pick<InputEvent, 'inputType' | 'data'>) => {
    if (settleTyped(el, added, input)) record.take();
    clearTimeout(checkpoint);
    checkpoint = setTimeout(rest, CHECKPOINT_MS);
  };
  const onComposing = () => {
    record.forget();
    holdSpaceAtEnd();
    record.prepare();
    composed = [];
    clearTimeout(checkpoint);
  };
  const onComposed = ({ data }: CompositionEvent) => {
    settle(composed ?? [], { inputType: 'insertCompositionText', data });
    composed = null;
    emission ||= setTimeout(emit, LIVE_EMISSION_MS);
  };

  el.addEventListener('pointerdown', onMove, true);
  el.addEventListener('keydown', onKey, true);
  el.addEventListener('beforeinput', onBeforeInput, true);
  el.addEventListener('input', onInput);
  el.addEventListener('compositionstart', onComposing);
  el.addEventListener('compositionend', onComposed);
  setFlushWritingNow(() => {
    for (const finish of finishing) finish();
    emit();
  });
  const hooks = hooksOf(el);
  hooks.__veskaruneCheckpointFlush = commitCheckpoint;
  hooks.__veskaruneCheckpointCancel = () => {
    clearTimeout(checkpoint);
    checkpoint = undefined;
    emit();
    record.takeBaseline();
  };
  hooks.__veskaruneLiveStreamCleanup = () => {
    clearTimeout(emission);
    clearTimeout(checkpoint);
    el.removeEventListener('pointerdown', onMove, true);
    el.removeEventListener('keydown', onKey, true);
    el.removeEventListener('beforeinput', onBeforeInput, true);
    el.removeEventListener('input', onInput);
    el.removeEventListener('compositionstart', onComposing);
    el.removeEventListener('compositionend', onComposed);
    setFlushWritingNow(null);
    record.stop();
    typing = null;
  };
}

function recordFor(el: HTMLElement): TypingRecord {
  if (isCaretTextHost(el)) return new HostTyping(el);
  if (el === document.body) return besideParagraphs();
  if (el.closest('[data-lx-sheet]')) return RECORDED_BY_SHEET;
  // Scripts may draw in the line, too: only what changes with the person's keys is theirs.
  return drawsItself() && !(el as ConjuredText).__lxConjuredIn ? new HostTyping(el, true) : new BlockTyping(el);
}

/** The cells of a sheet are recorded and posted by the sheet, once their text is whole. */
const RECORDED_BY_SHEET: TypingRecord = {
  begin: () => {},
  end: () => {},
  take: () => [],
  prepare: () => {},
  draw: (change) => change(),
  passOver: (change) => change(),
  forget: () => {},
  emit: () => {},
  commit: () => false,
  takeBaseline: () => {},
  stop: () => {},
};

/** Words right in the page, until a paragraph takes them in. A step of the whole page would take back what others have done. */
function besideParagraphs(): TypingRecord {
  let isTold = true;
  return {
    ...RECORDED_BY_SHEET,
    take() {
      isTold = false;
      return [];
    },
    end() {
      isTold = false;
    },
    emit() {
      if (isTold) return;
      isTold = true;
      noteChangedElement(document.body);
      if (drawsItself()) sendWrittenBeside();
      else sendContentChanged('body');
    },
  };
}

/** An element that is posted whole: a paragraph or a cell of a free page. */
class BlockTyping implements TypingRecord {
  readonly #el: HTMLElement;
  /** The element whose markup is posted: the box, for a paragraph that the shell does not know yet. */
  readonly #liveUnit: HTMLElement;
  #liveLastEmittedHTML: string;
  /** The shell has heard of letters that no step holds yet. */
  #isAhead = false;
  #innerCount: number;

  constructor(el: HTMLElement) {
    this.#el = el;
    this.#liveUnit = (el as ConjuredText).__lxConjuredIn?.box ?? el;
    this.#liveLastEmittedHTML = this.#liveUnit.outerHTML;
    this.#innerCount = el.querySelectorAll('*').length;
  }

  begin(): void {}

  end(): void {
    this.take();
  }

  take(): Element[] {
    const inner = this.#el.querySelectorAll('*');
    const grown = inner.length > this.#innerCount;
    this.#innerCount = inner.length;
    return grown ? [...inner] : [];
  }

  prepare(): void {}

  draw(change: () => void): void {
    change();
  }

  passOver(change: () => void): void {
    change();
  }

  forget(): void {}

  emit(): void {
    const unit = this.#liveUnit;
    if (!unit.isConnected || unit.outerHTML === this.#liveLastEmittedHTML) return;
    const elementId = getOrAssignElementId(unit);
    const html = unit.outerHTML;
    const previous = this.#liveLastEmittedHTML;
    this.#liveLastEmittedHTML = html;
    this.#isAhead = true;
    emitOperation({
      type: 'textEdit',
      timestamp: Date.now(),
      elementId,
      domPath: buildDomPath(unit),
      cssSelector: buildCssSelector(unit),
      previousOuterHTML: stripTransientEditorChrome(previous),
      newOuterHTML: stripTransientEditorChrome(html),
    });
    sendContentChanged(buildCssSelector(unit), { elements: [unit] });
  }

  commit(): boolean {
    // A paragraph that nobody knows yet is recorded with its box at the end, unless it has no words then.
    if ((this.#el as ConjuredText).__lxConjuredIn) {
      if (this.#isAhead && isBlank(this.#el)) this.emit();
      return false;
    }
    if (!editingOriginalHTML) return false;
    const isAsBefore = this.#isAsBefore();
    // Whoever deletes them again and leaves at once leaves none of them in the saved page.
    if (!isAsBefore) pushTextEdit(this.#el, editingOriginalHTML);
    else if (this.#isAhead) this.emit();
    this.#isAhead = false;
    if (!isAsBefore) setEditingOriginalHTML(this.#el.outerHTML);
    return !isAsBefore;
  }

  /** The break that holds the caret in an empty line is none that somebody has written. */
  #isAsBefore(): boolean {
    const isEmpty = isBlank(this.#el);
    const [before, now] = [editingOriginalHTML, this.#el.outerHTML].map((html) =>
      isEmpty ? html.replace('<br>', '') : html,
    );
    return before === now;
  }

  takeBaseline(): void {
    setEditingOriginalHTML(this.#el.outerHTML);
    this.#liveLastEmittedHTML = this.#liveUnit.outerHTML;
  }

  stop(): void {}
}

/**
 * Puts right what the browser's editing left around the caret: copied ids, tags that documents don't keep, and the
 * invisible letter that held a format until something was typed. Answers whether it looked at anything.
 */
function settleTyped(
  el: HTMLElement,
  added: readonly Element[],
  input: Pick<InputEvent, 'inputType' | 'data'>,
): boolean {
  const block = nearestListBlock(getSelection()?.anchorNode ?? null);
  if (!block || !el.contains(block)) return false;
  const emptyStyle = block.getAttribute('style') === '';
  if (emptyStyle) block.removeAttribute('style');
  const eased = [stayApart(input), easeTypedSpace(input), keepSpaceAhead(input)].includes(true);
  const dropped = dropFormatHolder();
  if (!added.length) return emptyStyle || eased || dropped;
  healTypedIdCopies(block);
  if (added.some((each) => each.matches(BROWSER_TAGS) || each.querySelector(BROWSER_TAGS))) {
    withSelectionPreserved(() => normalizeDocInlineTags(block));
  }
  return true;
}

/** Of two spaces, one is enough. */
function meetsSpaceBehind({ inputType, data }: InputEvent): boolean {
  if (inputType === 'insertText') return /^\S/.test(data ?? '');
  return inputType === 'insertFromPaste' || inputType === 'deleteContentBackward';
}

const BROWSER_TAGS = 'b, i, strike, font';
