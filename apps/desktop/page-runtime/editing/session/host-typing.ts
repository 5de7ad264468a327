/**
 * Typing in a caret text host, which may be a whole book. Only the blocks that changed are cleaned, posted and kept
 * for undo; the host itself is never read. On a page whose scripts draw, a single line is such a host, too.
 *
 * What the person types is told from what the page's own scripts do by when it happens: between the browser's
 * `beforeinput` and `input` events, or in a change that was announced here.
 */
import { COL_SPLIT_ATTR } from '#shared/documents/document-markup.ts';
import type { ElementDeleteEntry, ElementInsertEntry, UndoEntry } from '#shared/page/edit-operation.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import {
  ELEMENT_ID_ATTR,
  ELEMENT_ID_ATTRS,
  IDENTIFIED_SELECTOR,
  quotedForSelector,
} from '#shared/page/element-id.ts';
import { knownPieces } from '../../core/collaboration/followed-markup.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { drawsItself } from '../../core/frame/drawing-scripts.ts';
import { noteRemovedTogether } from '../../core/history/removed-place.ts';
import { undoManager } from '../../core/history/undo-history.ts';
import {
  assignIdsToDescendants,
  getOrAssignElementId,
  UNIDENTIFIED_TAGS,
} from '../../core/identity/element-ids.ts';
import { buildCssSelector, buildDomPath } from '../../core/identity/element-selectors.ts';
import { noteClean, stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { emitOperations } from '../../core/operations/emit-operation.ts';
import { joinPieces, opInnerHTML, type Piece } from '../../core/operations/inner-markup.ts';
import { opOuterHTML } from '../../core/operations/outer-markup.ts';
import { pushComposite } from '../../core/operations/record-edit.ts';
import { type HostChange, HostLedger, LEDGER_OBSERVES } from './host-changes.ts';

export class HostTyping {
  readonly #host: HTMLElement;
  readonly #selector: string;
  readonly #isLine: boolean;
  /** Changes that the shell has not heard of, and changes that no undo step holds. */
  readonly #unsent: HostLedger;
  readonly #unrecorded: HostLedger;
  readonly #observer = new MutationObserver((records) => this.#setAside(records));
  #aside: MutationRecord[] = [];
  #forgetting: ReturnType<typeof setTimeout> | undefined;
  #written = false;
  /** Whether the shell has heard of a part of the step that comes next. */
  #isPartlySent = false;
  /** What the host held when the step began that is under way. Null when something else has changed since. */
  #piecesBefore: readonly Piece[] | null = null;

  /** A single line is told whole. */
  constructor(host: HTMLElement, isLine = false) {
    this.#host = host;
    this.#isLine = isLine;
    this.#selector = buildCssSelector(host);
    this.#unsent = new HostLedger(host);
    this.#unrecorded = new HostLedger(host);
    this.#observer.observe(host, LEDGER_OBSERVES);
  }

  /** Everything that changed since `forget` counts as written. Answers the elements that came with it. */
  take(): Element[] {
    this.#written = true;
    const added: Element[] = [];
    for (const { type, addedNodes } of this.prepare()) {
      if (type !== 'childList') continue;
      for (const node of addedNodes) if (node instanceof Element) added.push(node);
    }
    return added;
  }

  /**
   * A change begins that is a step of its own. It may be for a whole book, of which the shell's report knows each block:
   * then nobody has to put together afterwards what it was like.
   */
  begin(): void {
    this.forget();
    if (this.#unsent.empty && this.#unrecorded.empty) this.#piecesBefore = this.#pieces();
  }

  end(): void {
    this.#written = true;
    this.prepare();
  }

  /** Null where it takes more than one piece to clean them: a column section that is parted. */
  #pieces(): readonly Piece[] | null {
    return this.#host.querySelector(PARTED) ? null : knownPieces(this.#host);
  }

  /** What changed just now leaves the frame only together with what is written next. */
  prepare(): MutationRecord[] {
    const records = [...this.#aside, ...this.#observer.takeRecords()];
    this.#aside = [];
    this.#unsent.note(records);
    this.#unrecorded.note(records);
    return records;
  }

  /** What was typed before is told by its neighbours, and drawn elements can be among them. */
  draw(change: () => void): void {
    this.forget();
    change();
    if (this.#unsent.empty && this.#unrecorded.empty) this.forget();
    else this.prepare();
  }

  /** Runs a change that another step holds. What was written before it can still be taken. */
  passOver(change: () => void): void {
    this.#piecesBefore = null;
    this.#setAside(this.#observer.takeRecords());
    change();
    this.#observer.takeRecords();
  }

  /** What changed up to now was not written by the person. */
  forget(): void {
    this.#piecesBefore = null;
    this.#aside = [];
    this.#observer.takeRecords();
  }

  /** Posts what the shell has not heard of. */
  emit(): void {
    if (!this.#written || this.#unsent.empty || !this.#host.isConnected) return;
    const changes = this.#changesOf(this.#unsent);
    this.#post(
      changes,
      changes.map((change) => this.#operation(change, NOWHERE, drawsItself())),
    );
    this.#isPartlySent = true;
  }

  #post(changes: readonly HostChange[], operations: readonly UndoEntry[]): void {
    this.#unsent.clear();
    emitOperations(operations);
    const written = changes.filter((change) => change.kind === 'edit' || change.kind === 'insert');
    this.#report(written.map(({ element }) => element));
  }

  /** Each block is reported by itself, so that whoever looks at it need not look at the whole host. */
  #report(written: Element[]): void {
    if (written.length > FEW) {
      sendContentChanged(this.#selector, { elements: written });
      return;
    }
    for (const el of written) {
      // Counting the siblings, as other selectors do, takes longer than everything else here.
      const id = quotedForSelector(getOrAssignElementId(el));
      sendContentChanged(`[${ELEMENT_ID_ATTR}=${id}]`, { elements: [el] });
    }
  }

  /** Makes one undo step of everything written since the last one. */
  commit(label?: string): boolean {
    if (this.#isPartlySent) this.emit();
    if (!this.#written || this.#unrecorded.empty || !this.#host.isConnected) {
      this.#piecesBefore = null;
      return false;
    }
    const place = placeMemory();
    const changes = this.#changesOf(this.#unrecorded);
    const operations = changes.map((change) => this.#operation(change, place, true, label));
    noteRemovals(changes, operations);
    // A command may have changed a whole book: what it made is worked out once, for the shell and for the step.
    if (!this.#isPartlySent) this.#post(changes, operations.map(asTyped));
    this.#written = false;
    const steps = operations.filter(changesAnything);
    this.#clearStep();
    if (steps.length === 1) undoManager.push(steps[0]!);
    else if (steps.length) pushComposite(steps, label);
    return steps.length > 0;
  }

  /** The host as it is now is what later typing is measured against. What was typed before still leaves the frame. */
  takeBaseline(): void {
    this.forget();
    this.emit();
    this.#written = false;
    this.#clearStep();
  }

  #clearStep(): void {
    this.#piecesBefore = null;
    this.#unrecorded.clear();
    // What is not sent by now belongs to no step any more.
    this.#isPartlySent = !this.#unsent.empty;
  }

  stop(): void {
    this.#observer.disconnect();
    clearTimeout(this.#forgetting);
  }

  /** Everything that an operation names or brings needs an id. */
  #changesOf(ledger: HostLedger): HostChange[] {
    const changes = this.#isLine ? ledger.asOne() : ledger.changes();
    for (const change of changes) {
      const el = 'element' in change ? change.element : change.parent;
      getOrAssignElementId(el);
      if (change.kind === 'insert') getOrAssignElementId(change.parent);
      const isInside = change.kind !== 'attribute' && change.kind !== 'delete';
      if (isInside && el.querySelector(UNNAMED_ELEMENT)) assignIdsToDescendants(el);
    }
    return changes;
  }

  #operation(change: HostChange, place: PlaceOf, withBefore: boolean, label?: string): UndoEntry {
    const timestamp = Date.now();
    const labelled = label === undefined ? {} : { label };
    if (change.kind === 'insert' || change.kind === 'delete') {
      const { domPath, cssSelector } = place(change.parent);
      const at = {
        elementId: getOrAssignElementId(change.parent),
        timestamp,
        parentDomPath: domPath,
        parentCssSelector: cssSelector,
        childIndex: change.index,
      };
      if (change.kind === 'delete') {
        const deletedOuterHTML = stripTransientEditorChrome(change.before());
        return { type: 'elementDelete', ...at, deletedOuterHTML } satisfies ElementDeleteEntry;
      }
      const insertedOuterHTML = stripTransientEditorChrome(opOuterHTML(change.element));
      return { type: 'elementInsert', ...at, insertedOuterHTML } satisfies ElementInsertEntry;
    }
    const { element } = change;
    const at = { elementId: getOrAssignElementId(element), timestamp, ...place(element) };
    switch (change.kind) {
      case 'attribute':
        return {
          type: 'attributeChange',
          ...at,
          attribute: change.name,
          previousValue: change.before,
          newValue: element.getAttribute(change.name),
        };
      case 'inside': {
        const isHost = element === this.#host;
        const before = () => (isHost && namedMarkup(this.#piecesBefore)) || change.before();
        const after = (isHost && wholeMarkup(this.#pieces())) || opInnerHTML(element);
        return {
          type: 'formatChange',
          ...at,
          previousInnerHTML: withBefore ? stripTransientEditorChrome(before()) : '',
          newInnerHTML: stripTransientEditorChrome(after),
          ...labelled,
        };
      }
      case 'edit': {
        const sides = {
          previousOuterHTML: withBefore ? stripTransientEditorChrome(opOuterHTML(change.before())) : '',
          newOuterHTML: stripTransientEditorChrome(opOuterHTML(element)),
        };
        return label === undefined
          ? { type: 'textEdit', ...at, ...sides }
          : { type: 'elementReplace', ...at, ...sides, label };
      }
    }
  }

  /**
   * Records reach the observer before the `input` event's listener when another listener ran first, so they are kept
   * until the task is over.
   */
  #setAside(records: MutationRecord[]): void {
    this.#aside.push(...records);
    clearTimeout(this.#forgetting);
    this.#forgetting = setTimeout(() => {
      this.#aside = [];
    });
  }
}

/** Others may put something in beside them, or take something out, before the step is taken back. */
function noteRemovals(changes: readonly HostChange[], operations: readonly UndoEntry[]): void {
  const removed = new Map<Element, ElementDeleteEntry[]>();
  for (const [at, change] of changes.entries()) {
    if (change.kind !== 'delete') continue;
    const entries = removed.get(change.parent) ?? [];
    removed.set(change.parent, entries);
    entries.push(operations[at] as ElementDeleteEntry);
  }
  const arrived = new Set(changes.flatMap((change) => (change.kind === 'insert' ? [change.element] : [])));
  for (const [parent, entries] of removed) noteRemovedTogether(entries, parent, arrived);
}

const FEW = 4;

function wholeMarkup(pieces: readonly Piece[] | null): string | null {
  return pieces && noteClean(joinPieces(pieces));
}

/** The same as it was. Null where an element had no id: it has one by now, and is to keep that when the step is undone. */
function namedMarkup(pieces: readonly Piece[] | null): string | null {
  const markup = wholeMarkup(pieces);
  return markup && !UNNAMED.test(markup) ? markup : null;
}

const PARTED = `[${COL_SPLIT_ATTR}]`;
const WITHOUT_ID = [...UNIDENTIFIED_TAGS];
const UNNAMED = new RegExp(
  `<(?![/!]|(?:${WITHOUT_ID.join('|')})[\\s>])(?![^>]*\\s(?:${ELEMENT_ID_ATTRS.join('|')})=)`,
);
/** The browser finds the few in a whole book many times faster than a walk over all elements. */
const UNNAMED_ELEMENT = `:not(${IDENTIFIED_SELECTOR}, ${WITHOUT_ID.join(', ')}, [${OVERLAY_ATTR}], [${OVERLAY_ATTR}] *), [${ELEMENT_ID_ATTR}=""]`;

interface Place {
  domPath: readonly number[];
  cssSelector: string;
}

type PlaceOf = (el: Element) => Place;

/** A posted operation names its element by id alone. */
const NOWHERE: PlaceOf = () => ({ domPath: [], cssSelector: '' });

/** Many changes of one step share a parent, and finding a place walks all its siblings. */
function placeMemory(): PlaceOf {
  const known = new Map<Element, Place>();
  return (el) => {
    const place = known.get(el) ?? { domPath: buildDomPath(el), cssSelector: buildCssSelector(el) };
    known.set(el, place);
    return place;
  };
}

/** Whatever changed a block, the shell hears of it as of typing. */
function asTyped(step: UndoEntry): UndoEntry {
  return step.type === 'elementReplace' ? { ...step, type: 'textEdit' } : step;
}

function changesAnything(step: UndoEntry): boolean {
  if (step.type === 'textEdit' || step.type === 'elementReplace')
    return step.previousOuterHTML !== step.newOuterHTML;
  if (step.type === 'formatChange') return step.previousInnerHTML !== step.newInnerHTML;
  return true;
}
