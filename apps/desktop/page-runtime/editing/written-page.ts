/**
 * For tests: a document that is open for writing, in a page without a shell. Places are marked in its markup: "^" is the
 * caret, or the two ends of a selection.
 *
 *   const page = openPage('<p>one^ two</p>');
 *   await userEvent.keyboard('{Enter}');
 *   page.shown()   // '<p>one</p><p>^ two</p>'
 */
import { texToMathML } from '#shared/math/tex-to-mathml.ts';
import { refreshDeckShell } from '../canvas/deck-shell.ts';
import { setDocShellOn } from '../core/frame/frame-state.ts';
import { replaceHost } from '../core/frame/host-link.ts';
import { beginFrame } from '../core/frame/test-mode.ts';
import { installHistoryChrome } from '../core/history/editor-chrome.ts';
import { undoManager } from '../core/history/undo-history.ts';
import { deselectElement } from '../core/selection/element-selection.ts';
import { convertTexWith } from './clipboard/live-equation.ts';
import { editingElement } from './session/editing-state.ts';
import { holdTypingSteps } from './session/live-typing.ts';
import { stopTextEditing } from './session/text-session.ts';
import { startEditing } from './start-editing.ts';

export interface Posted {
  channel: string;
  payload: Record<string, unknown>;
}

export interface WrittenPage {
  tab: HTMLElement;
  posted: Posted[];
  /** The tab's markup without ids, with the caret marked. */
  shown(): string;
  /** Sends a message of the shell. */
  hear(channel: string, ...args: unknown[]): void;
}

let started = false;

export function openPage(inner: string): WrittenPage {
  const posted: Posted[] = [];
  const hear = replaceHost((channel, args) => posted.push({ channel, payload: args[0] as Posted['payload'] }));
  stopTextEditing();
  deselectElement();
  beginFrame();
  setDocShellOn(true);
  if (!started) {
    installHistoryChrome();
    startEditing();
  }
  started = true;
  convertTexWith(texToMathML);
  // A busy machine may take a second from one letter to the next: that is no pause, and its words are one step. A test that pauses takes
  // this back.
  holdTypingSteps(() => true);
  undoManager.undoStack = [];
  undoManager.redoStack = [];
  document.body.innerHTML = `<article data-lx-visual="doc@v1" data-lx-doc><section data-lx-doc-tab data-lumivex-ele-id="tab">${inner}</section></article>`;
  const tab = document.querySelector<HTMLElement>('[data-lx-doc-tab]')!;
  const places = takeMarks(tab);
  refreshDeckShell();
  tab.focus();
  if (places.length) {
    const [from, to = from] = places as [Place, Place?];
    getSelection()!.setBaseAndExtent(from.node, from.offset, to!.node, to!.offset);
  }
  posted.length = 0;
  return { tab, posted, hear: (channel, ...args) => hear(channel, args), shown: () => shown(tab) };
}

interface Place {
  node: Node;
  offset: number;
}

function takeMarks(root: Node): Place[] {
  const places: Place[] = [];
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  const texts: Text[] = [];
  while (walker.nextNode()) texts.push(walker.currentNode as Text);
  for (const text of texts) {
    for (let at = text.data.indexOf('^'); at >= 0; at = text.data.indexOf('^')) {
      text.deleteData(at, 1);
      places.push({ node: text, offset: at });
    }
    if (text.length) continue;
    const parent = text.parentNode!;
    const index = [...parent.childNodes].indexOf(text);
    for (const place of places) if (place.node === text) Object.assign(place, { node: parent, offset: index });
    text.remove();
  }
  return places;
}

function shown(tab: HTMLElement): string {
  const copy = tab.cloneNode(true) as HTMLElement;
  const selection = getSelection()!;
  if (selection.rangeCount && editingElement === tab) {
    const { startContainer, startOffset, endContainer, endOffset } = selection.getRangeAt(0);
    const mark = (node: Node, offset: number) => {
      const twin = pathTo(tab, node).reduce((at, index) => at.childNodes[index]!, copy as Node);
      const place = document.createRange();
      place.setStart(twin, offset);
      place.insertNode(new Text('^'));
    };
    if (tab.contains(endContainer) && !selection.isCollapsed) mark(endContainer, endOffset);
    if (tab.contains(startContainer)) mark(startContainer, startOffset);
  }
  return copy.innerHTML.replace(
    / data-(?:lumivex-ele-id|lx-list-continues)="[^"]*"| spellcheck="false" data-lx-editor-nospell=""/g,
    '',
  );
}

function pathTo(root: Node, node: Node): number[] {
  const path: number[] = [];
  for (let at = node; at !== root; at = at.parentNode!)
    path.unshift([...at.parentNode!.childNodes].indexOf(at as ChildNode));
  return path;
}
