// For tests: one person with a window of their own, a real page frame beside a real shell, and a line to the service on
// which messages take their time. What the person does goes through the keys and messages that a real one sends.

// biome-ignore lint/style/noRestrictedImports: it plays the page and the shell.
import type * as FlowDrag from '../../../../page-runtime/canvas/dragging/flow-drag.ts';
// biome-ignore lint/style/noRestrictedImports: it plays the page and the shell.
import type * as ReportStamp from '../../../../page-runtime/core/collaboration/report-stamp.ts';
// biome-ignore lint/style/noRestrictedImports: it plays the page and the shell.
import type * as Unheard from '../../../../page-runtime/core/collaboration/unheard-operations.ts';
// biome-ignore lint/style/noRestrictedImports: it plays the page and the shell.
import type * as HostLink from '../../../../page-runtime/core/frame/host-link.ts';
// biome-ignore lint/style/noRestrictedImports: it plays the page and the shell.
import type * as History from '../../../../page-runtime/core/history/undo-history.ts';
// biome-ignore lint/style/noRestrictedImports: it plays the page and the shell.
import type * as IdsOnLoad from '../../../../page-runtime/core/identity/ids-on-load.ts';
// biome-ignore lint/style/noRestrictedImports: it plays the page and the shell.
import type * as SeveralSelected from '../../../../page-runtime/core/multi-selection/multi-selection.ts';
// biome-ignore lint/style/noRestrictedImports: it plays the page and the shell.
import type * as TextEditing from '../../../../page-runtime/core/neighbours/text-editing.ts';
// biome-ignore lint/style/noRestrictedImports: it plays the page and the shell.
import type * as Selection from '../../../../page-runtime/core/selection/element-selection.ts';
// biome-ignore lint/style/noRestrictedImports: it plays the page and the shell.
import type * as OnLoad from '../../../../page-runtime/sheets/cells/on-load.ts';
// biome-ignore lint/style/noRestrictedImports: it plays the page and the shell.
import type * as TableViews from '../../../../page-runtime/sheets/cells/table-views.ts';
// biome-ignore lint/style/noRestrictedImports: it plays the page and the shell.
import type * as UnheardCells from '../../../../page-runtime/sheets/edits/unheard-cells.ts';
// biome-ignore lint/style/noRestrictedImports: it plays the page and the shell.
import type * as SheetEntry from '../../../../page-runtime/sheets/entry/sheet-entry.ts';
import type { TestClock } from './test-clock.ts';
import type { TestLine } from './test-room.ts';
import type * as Shell from './test-shell.ts';

type Realm = Window & typeof globalThis & { eval(code: string): Promise<unknown> };

const RUNTIME = '../../../../page-runtime';

export class TestWriter {
  readonly name: string;
  readonly page: Realm;
  readonly shell: typeof Shell;
  readonly line: TestLine;
  readonly #runtime: typeof ReportStamp &
    typeof Unheard &
    typeof TextEditing &
    typeof History &
    typeof IdsOnLoad &
    typeof UnheardCells &
    typeof SheetEntry &
    typeof OnLoad &
    typeof TableViews &
    typeof FlowDrag &
    typeof Selection &
    typeof SeveralSelected;
  readonly #hear: (channel: string, args: unknown[]) => void;
  readonly #clock: TestClock;
  /** How long a message takes between the page's frame and its shell. */
  frameDelay: () => number = () => 0;
  /** What an input method is writing. */
  #composed: Range | null = null;
  /** Until then, the frame is busy and hears nothing. */
  busyUntil = 0;
  readonly #last = { toFrame: { sentAt: -1, at: 0 }, toShell: { sentAt: -1, at: 0 } };

  static async open(name: string, clock: TestClock, line: TestLine, chance: () => number): Promise<TestWriter> {
    const [page, shell] = [await realm('?mode=edit', clock, chance), await realm('', clock, chance)];
    const [, host, ...runtime] = await Promise.all([
      load(page, `${RUNTIME}/start-runtime.ts`),
      load<typeof HostLink>(page, `${RUNTIME}/core/frame/host-link.ts`),
      load(page, `${RUNTIME}/core/collaboration/report-stamp.ts`),
      load(page, `${RUNTIME}/core/collaboration/unheard-operations.ts`),
      load(page, `${RUNTIME}/core/neighbours/text-editing.ts`),
      load(page, `${RUNTIME}/core/history/undo-history.ts`),
      load(page, `${RUNTIME}/core/identity/ids-on-load.ts`),
      load(page, `${RUNTIME}/sheets/edits/unheard-cells.ts`),
      load(page, `${RUNTIME}/sheets/entry/sheet-entry.ts`),
      load(page, `${RUNTIME}/sheets/cells/on-load.ts`),
      load(page, `${RUNTIME}/sheets/cells/table-views.ts`),
      load(page, `${RUNTIME}/canvas/dragging/flow-drag.ts`),
      load(page, `${RUNTIME}/core/selection/element-selection.ts`),
      load(page, `${RUNTIME}/core/multi-selection/multi-selection.ts`),
    ]);
    return new TestWriter(name, clock, line, page, await load(shell, './test-shell.ts'), host, runtime);
  }

  private constructor(
    name: string,
    clock: TestClock,
    line: TestLine,
    page: Realm,
    shell: typeof Shell,
    host: typeof HostLink,
    runtime: unknown[],
  ) {
    [this.name, this.page, this.shell, this.line, this.#clock] = [name, page, shell, line, clock];
    this.#runtime = Object.assign({}, ...(runtime as object[]));
    keepKeyboard(page);
    // The browser tells of them when it draws next, which no test could foresee.
    for (const name of ['selectionchange', 'scroll'])
      page.addEventListener(name, (event) => event.isTrusted && event.stopImmediatePropagation(), true);
    this.#hear = host.replaceHost((channel, args) => {
      const payload = structuredClone(args[0]);
      this.#carry('toShell', () => shell.takeFrameReport(channel, payload));
    });
    shell.startShell(line as never, (channel, args) => {
      const copy = structuredClone(args);
      this.#carry('toFrame', () => {
        this.#hear(channel, copy);
        this.#tellOfCaret();
      });
    });
  }

  /** The page as it is opened from its file. `runScripts` does what those of the page do when it loads. */
  openPage(html: string, kind: 'doc' | 'deck' | 'web' | 'sheet', runScripts?: () => void): void {
    const { undoManager, textEditing, noteDocumentApplied, frameStanding, assignElementIdsOnLoad } =
      this.#runtime;
    const { bringBackUnheard, forgetHeard, stampReport, recalcAllGridsOnLoad } = this.#runtime;
    const { document } = this.page;
    this.shell.closePage();
    textEditing.stopTextEditing();
    undoManager.undoStack = [];
    undoManager.redoStack = [];
    noteDocumentApplied(0, null);
    // As in a new frame, nothing of the page before is on its way.
    const { reportId } = stampReport(null).collab;
    bringBackUnheard(reportId, () => {});
    forgetHeard(reportId);
    this.page.document.execCommand('styleWithCSS', false, 'false');
    this.#runtime.setMultiSelectedElements([]);
    this.#hear('doc:configure', [{ enabled: false }]);
    this.#hear('deck:configure', [{ enabled: false }]);
    const next = new DOMParser().parseFromString(html, 'text/html');
    document.body.replaceWith(document.importNode(next.body, true));
    this.shell.openPage(html);
    assignElementIdsOnLoad();
    recalcAllGridsOnLoad()();
    runScripts?.();
    this.shell.takeFrameReport('frame:ready', frameStanding());
    if (kind === 'sheet') this.#hear('doc:configure', [{ enabled: true }]);
    else if (kind !== 'web') this.#hear(`${kind}:configure`, [{ enabled: true }]);
  }

  /** The cell of the page's first sheet at that place, which may be a spare one. */
  cellAt(row: number, col: number): HTMLTableCellElement {
    const table = this.page.document.querySelector<HTMLTableElement>('[data-lx-sheet-tab] > table')!;
    return this.#runtime.addressMapOf(table).at[row]![col]!;
  }

  /** Below a long sheet there are rows to write in once one is there. */
  scrollToEnd(): void {
    const { document, Event } = this.page;
    document.scrollingElement!.scrollTop = document.scrollingElement!.scrollHeight;
    document.dispatchEvent(new Event('scroll'));
  }

  fillIn(cell: HTMLTableCellElement, text: string): void {
    this.#runtime.commitSheetEntry(cell, text);
  }

  /** Goes to a cell, as a press of the mouse does. */
  pressCell(cell: HTMLTableCellElement): void {
    const { PointerEvent } = this.page;
    cell.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, button: 0, pointerType: 'mouse' }));
    this.page.dispatchEvent(new PointerEvent('pointerup'));
  }

  /** Presses the mouse on one cell, and lets go on another one: so one selects a block, or carries a row by its number. */
  drawFrom(first: Element, last: Element): void {
    const { PointerEvent } = this.page;
    const { left, top, width, height } = last.getBoundingClientRect();
    const there = { clientX: left + width / 2, clientY: top + height / 2 };
    const mouse = { bubbles: true, button: 0, pointerType: 'mouse', ...there };
    first.dispatchEvent(new PointerEvent('pointerdown', mouse));
    last.dispatchEvent(new PointerEvent('pointermove', mouse));
    this.page.dispatchEvent(new PointerEvent('pointerup', mouse));
  }

  get editing(): HTMLElement | null {
    return this.#runtime.textEditing.editingElement() as HTMLElement | null;
  }

  /** A message of the shell's screens, such as a choice in the rail. */
  tell(channel: string, ...args: unknown[]): void {
    this.#hear(channel, args);
    this.#tellOfCaret();
  }

  /** Puts the caret there, as a press of the mouse would. */
  writeAt(block: HTMLElement, offset: number): void {
    const { textEditing } = this.#runtime;
    this.page.dispatchEvent(new this.page.PointerEvent('pointerdown'));
    const host = this.editing;
    if (!host?.contains(block)) textEditing.startTextEditing(block);
    this.editing?.focus();
    const walker = this.page.document.createTreeWalker(block, NodeFilter.SHOW_TEXT);
    let left = offset;
    let text = walker.nextNode() as Text | null;
    while (text && left > text.length) {
      left -= text.length;
      text = (walker.nextNode() as Text | null) ?? null;
    }
    this.page.getSelection()!.collapse(text ?? block, text ? left : 0);
    this.#tellOfCaret();
  }

  /** Drags a block in front of another one, or behind it. */
  drag(block: HTMLElement, other: HTMLElement, isBehind: boolean): void {
    const [from, to] = [block.getBoundingClientRect(), other.getBoundingClientRect()];
    const drag = this.#runtime.createFlowReorderDrag(block, from.left + 5, from.top + 5);
    drag?.move(to.left + 5, isBehind ? to.bottom - 2 : to.top + 2, new Event('pointermove'));
    drag?.commit();
    this.#tellOfCaret();
  }

  /** Selects whole elements, as a press on each does. */
  select(el: HTMLElement, ...more: HTMLElement[]): void {
    this.#runtime.textEditing.stopTextEditing();
    this.#runtime.setMultiSelectedElements(more.length ? [el, ...more] : []);
    if (!more.length) this.#runtime.selectElementForEdit(el);
  }

  press(key: string, more: KeyboardEventInit = {}): void {
    this.#tellOfCaret();
    const { document, KeyboardEvent, InputEvent } = this.page;
    const at = document.activeElement ?? document.body;
    const whole = { bubbles: true, cancelable: true, composed: true };
    if (!at.dispatchEvent(new KeyboardEvent('keydown', { key, ...whole, ...more })) || more.ctrlKey) return;
    const [inputType, command] = {
      Enter: ['insertParagraph', 'insertParagraph'],
      Backspace: ['deleteContentBackward', 'delete'],
    }[key] ?? ['insertText', 'insertText'];
    const host = this.editing;
    if (!host?.dispatchEvent(new InputEvent('beforeinput', { ...whole, inputType, data: key }))) return;
    document.execCommand(command!, false, command === 'insertText' ? key : undefined);
  }

  /** One stage of a word as an input method writes it, in the place of the one before. The last is `isChosen`. */
  compose(stage: string, isChosen = false): void {
    this.#tellOfCaret();
    const { document, CompositionEvent } = this.page;
    const at = document.activeElement ?? document.body;
    const selection = document.getSelection()!;
    const tell = (type: string, data: string) =>
      at.dispatchEvent(new CompositionEvent(type, { bubbles: true, composed: true, data }));
    if (!this.#composed) tell('compositionstart', '');
    else if (!this.#composed.collapsed) {
      const { startContainer, startOffset, endContainer, endOffset } = this.#composed;
      selection.setBaseAndExtent(startContainer, startOffset, endContainer, endOffset);
    }
    document.execCommand('insertText', false, stage);
    const { focusNode, focusOffset } = selection;
    const composed = document.createRange();
    composed.setStart(focusNode!, Math.max(0, focusOffset - stage.length));
    composed.setEnd(focusNode!, focusOffset);
    this.#composed = isChosen ? null : composed;
    if (isChosen) tell('compositionend', stage);
  }

  #tellOfCaret(): void {
    const { document, Event } = this.page;
    this.#clock.after(16, () => document.dispatchEvent(new Event('selectionchange')));
  }

  /** One road keeps the order of what travels on it, and what is sent in one go arrives in one go. */
  #carry(road: 'toFrame' | 'toShell', arrive: () => void): void {
    const last = this.#last[road];
    const { now } = this.#clock;
    const soonest = road === 'toFrame' ? Math.max(last.at, this.busyUntil) : last.at;
    const at = last.sentAt === now ? last.at : Math.max(soonest, now + this.frameDelay());
    this.#last[road] = { sentAt: now, at };
    this.#clock.after(at - now, arrive);
  }
}

async function realm(search: string, clock: TestClock, chance: () => number): Promise<Realm> {
  const frame = document.createElement('iframe');
  frame.src = `about:blank${search}`;
  frame.style.cssText = 'width: 800px; height: 600px';
  document.body.append(frame);
  const inside = frame.contentWindow as Realm;
  clock.rule(inside, chance);
  // Vitest has modules load others by this when they are needed. Without it, none of them would come.
  Object.assign(inside, { __vitest_browser_runner__: Reflect.get(window, '__vitest_browser_runner__') });
  // The runtime knows its own listeners by the name of its built script.
  Object.assign(inside.Error, {
    prepareStackTrace: (error: unknown, calls: unknown[]) => [error, ...calls, 'iframe-preload.js'].join('\n'),
  });
  return inside;
}

async function load<Module>(realm: Realm, path: string): Promise<Module> {
  return (await realm.eval(`import(${JSON.stringify(new URL(path, import.meta.url).href)})`)) as Module;
}

/** Windows of one browser share a keyboard; each of these people has their own. */
function keepKeyboard(page: Realm): void {
  const { document, HTMLElement } = page;
  let focused: Element | null = null;
  HTMLElement.prototype.focus = function (this: HTMLElement) {
    focused = this;
    const selection = page.getSelection()!;
    if (this.isContentEditable && !this.contains(selection.focusNode)) selection.collapse(this, 0);
  };
  HTMLElement.prototype.blur = () => {
    focused = null;
  };
  Object.defineProperty(document, 'activeElement', {
    get: () => (focused?.isConnected ? focused : document.body),
  });
  document.hasFocus = () => true;
}
