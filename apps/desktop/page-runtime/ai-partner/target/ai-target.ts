/**
 * What a request to Vyr would be about now: the selected words, the selected element or the open drawing. The shell shows
 * it, and sends the request back here, where the page still knows exactly what was meant.
 */

import { TARGET_REQUEST_MAX } from '#shared/frame/ai-edit.ts';
import type { MultiContextMenu } from '#shared/frame/element-selection.ts';
import type { AiTarget } from '#shared/frame/frame-channels.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { __EDITOR_MODE_DETECT__, __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { onHostMessage, postToHost } from '../../core/frame/host-link.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { liveElementsByIds } from '../../core/identity/live-elements.ts';
import { aiEditContextFor } from '../../core/input/context-menu.ts';
import { playObjectOf } from '../../core/locks/play-objects.ts';
import { multiSelectedElements } from '../../core/multi-selection/selected-elements.ts';
import { canvas } from '../../core/neighbours/canvas.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { buildElementSelectionDTO } from '../../core/selection/selection-description.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { editingElement } from '../../editing/session/editing-state.ts';
import { noteAskedWords, watchAskedWords } from './asked-words.ts';
import { type SelectedText, selectedText } from './selected-text.ts';

const LABEL_MAX = 80;
const WORDS_MAX = 400;
const REPORT_AFTER_MS = 120;

interface Target {
  el: Element;
  /** When the selected words stand in several elements: these, with the first. */
  all?: Element[];
  range: Range | null;
  kind: AiTarget['kind'];
  label: string;
  since: number;
}

export function installAiTarget(leaveDrawing: () => void): void {
  onHostMessage('ai-target:run', (prompt) => run(prompt, leaveDrawing));
  document.addEventListener('selectionchange', scheduleAiTarget);
  watchAskedWords();
}

/** A moment later, so that a drag over words is told once. */
export function scheduleAiTarget(): void {
  aiTargetTimer ??= setTimeout(reportAiTarget, REPORT_AFTER_MS);
}

export function reportAiTarget(): void {
  clearTimeout(aiTargetTimer);
  aiTargetTimer = undefined;
  if (!__EDITOR_MODE_DETECT__ || __EDITOR_READONLY) return;
  if (isOverlayElement(document.activeElement)) return;
  const next = targetNow();
  // While the shell has the keyboard the target stays, but Vyr may have put other words in its place.
  const isReworded = aiTarget?.kind === 'text' && next?.kind === 'text';
  if (!document.hasFocus() && !isReworded) return;
  const isSame = next?.kind === aiTarget?.kind && next?.el === aiTarget?.el && next?.label === aiTarget?.label;
  if (next && aiTarget && isOnlyChanged(aiTarget, next)) next.since = aiTarget.since;
  aiTarget = next;
  if (isSame) return;
  postToHost(
    'ai-target',
    next && { kind: next.kind, label: next.label, tag: next.el.localName, since: next.since },
  );
}

/** The person has selected nothing else: an edit has put something in the place of what was selected. */
function isOnlyChanged(before: Target, next: Target): boolean {
  const id = elementIdOf(next.el);
  const isSamePlace = before.el === next.el || (id !== null && elementIdOf(before.el) === id);
  // Words that are selected no more still stand, unless they were changed.
  const isReworded = !document.hasFocus() || before.range?.collapsed !== false;
  return before.kind === next.kind && isSamePlace && isReworded;
}

export function aiTargetLabel(el: Element): string {
  if (el.matches('[data-lx-draw]') || el.querySelector(':scope > [data-lx-draw]'))
    return tr('toolDialogs.pending.kind.diagram');
  const own = playObjectOf(el) === el ? el.getAttribute('aria-label')?.trim() : '';
  const words = oneLine(visibleWordsOf(el));
  const pictures = [el, ...el.querySelectorAll('img[alt]')].map((one) => one.getAttribute('alt')?.trim());
  return (own || words || pictures.find(Boolean) || el.localName).slice(0, LABEL_MAX);
}

/** The beginning of what can be read in it. */
export function visibleWordsOf(el: Element): string {
  const walker = document.createTreeWalker(el, NodeFilter.SHOW_TEXT);
  let words = '';
  while (words.length < WORDS_MAX && walker.nextNode()) {
    const { parentElement, nodeValue } = walker.currentNode;
    if (!parentElement?.closest('style, script, template, noscript')) words += ` ${nodeValue}`;
  }
  return words;
}

let aiTarget: Target | null = null;
let aiTargetTimer: ReturnType<typeof setTimeout> | undefined;

function targetNow(): Target | null {
  const drawing = canvas.drawCanvas();
  if (drawing) return elementTarget(drawing.closest('figure') ?? drawing);
  const selection = getSelection();
  const found = selection?.isCollapsed === false ? selectedText(selection.getRangeAt(0)) : null;
  const [first] = found?.els ?? [];
  const label = found && first ? labelOfWords(found, selection!) : '';
  if (found && first && label) {
    const all = found.els.length > 1 ? { all: found.els } : {};
    return { el: first, ...all, range: found.range, kind: 'text', label, since: Date.now() };
  }
  const el = selectedElement;
  const isFree = !editingElement && !multiSelectedElements.length;
  return isFree && el && el !== document.body && document.body.contains(el) ? elementTarget(el) : null;
}

/** How the selected words begin. */
function labelOfWords({ els, count }: SelectedText, selection: Selection): string {
  // The words of a whole book take the browser a while.
  const words = count < MANY ? selection.toString() : visibleWordsOf(els[0]!);
  return words.replace(/\s+/g, ' ').trim().slice(0, LABEL_MAX);
}

const MANY = 500;

function elementTarget(el: Element): Target {
  return { el, range: null, kind: 'element', label: aiTargetLabel(el), since: Date.now() };
}

/** As the menu over several selected elements tells it. */
function contextOfSeveral(all: readonly Element[]): MultiContextMenu {
  const elements = all.filter((one) => one.isConnected).map(buildElementSelectionDTO);
  const place = { groupable: false, mouseX: 0, mouseY: 0 };
  return { multi: true, count: elements.length, elements, pageTitle: document.title, ...place };
}

function run(asked: unknown, leaveDrawing: () => void): void {
  const prompt = typeof asked === 'string' ? asked.trim().slice(0, TARGET_REQUEST_MAX) : '';
  const target = aiTarget && stillThere(aiTarget);
  if (!prompt || !target || __EDITOR_READONLY) {
    console.warn('[ai-target] nothing to run on');
    return;
  }
  try {
    const { el, all, range } = target;
    if (range) {
      const selection = getSelection();
      selection?.removeAllRanges();
      selection?.addRange(range);
    }
    const drawing = canvas.drawCanvas();
    if (drawing && el.contains(drawing)) leaveDrawing();
    const context = all ? contextOfSeveral(all) : aiEditContextFor(el, el, 0, 0);
    if (all && range) noteAskedWords(all, range);
    postToHost('ai-target:run', { prompt, context });
  } catch (error) {
    console.warn('[ai-target] run failed', String(error).slice(0, 160));
  }
}

/**
 * The last edit has put new elements in the place of the old ones, under their ids. Some words of one are gone with it: a request
 * about them is about nothing more.
 */
function stillThere(target: Target): Target | null {
  const { el, all, range } = target;
  const before = all ?? [el];
  if (before.every((one) => one.isConnected)) return target;
  if (range && !all) return null;
  const now = before.flatMap((one) => (one.isConnected ? one : liveElementsByIds([elementIdOf(one) ?? ''])));
  return now[0] ? { ...target, el: now[0], range: null, ...(all && { all: now }) } : null;
}
