/**
 * An AI edit of whole elements. Its replies land on the page as they come, under one session; when the shell ends the
 * session, everything that it did becomes one undo step, and when the shell cancels it, the page is as before.
 */
import { DEFAULT_AI_SESSION } from '#shared/frame/ai-edit.ts';
import { authoredChildren, authoredParent } from '#shared/page/dom/authored-tree.ts';
import { elementIdOf, removeElementIds } from '#shared/page/dom/id-marks.ts';
import { oneElement } from '#shared/page/dom/one-element.ts';
import { keepSlideNotes } from '#shared/page/dom/slide-notes.ts';
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { ELEMENT_ID_ATTR, ELEMENT_ID_ATTRS } from '#shared/page/element-id.ts';
import { sendContentChanged, sendUntold } from '../frame/content-report.ts';
import { __EDITOR_READONLY } from '../frame/frame-state.ts';
import { onHostMessage } from '../frame/host-link.ts';
import { reconcileEditorChromeAfterHistory } from '../history/editor-chrome.ts';
import { ON_STAGE_ATTR, restoreDocumentFromSnapshot } from '../history/page-snapshot.ts';
import { undoManager } from '../history/undo-history.ts';
import { assignIdsToDescendants, dedupeElementIds, getOrAssignElementId } from '../identity/element-ids.ts';
import { buildElementReplaceOp } from '../identity/element-operations.ts';
import { buildCssSelector } from '../identity/element-selectors.ts';
import { documents } from '../neighbours/documents.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { stripTransientEditorChrome } from '../operations/clean-markup.ts';
import { emitInsertion, emitOperation } from '../operations/emit-operation.ts';
import { opOuterHTML } from '../operations/outer-markup.ts';
import { elementInsertOp } from '../operations/record-edit.ts';
import { AI_EDIT_LABEL, type AiEditSteps } from './ai-edit-entry.ts';
import { sanitizeAIHtml } from './ai-html.ts';
import { aiEditExtraNodes, aiLockTargets, releaseAILockBySession } from './ai-locks.ts';
import { landAroundTyping } from './around-typing.ts';
import { reportOverflow } from './fit-check.ts';
import { AI_LOCK_ATTR, elementAt } from './lock-look.ts';

export interface AiEditSession {
  selector: string;
  /** The target's markup before the edit; empty when the session changed several elements or the whole page. */
  targetBefore: string;
  /** The whole page before the edit; empty when only elements changed. */
  fullSnapshotBefore: string;
  touchedSelectors: Set<string>;
  lockTimeoutId: ReturnType<typeof setTimeout>;
  /** What the changed elements held before, by the elements that stand there now. */
  changed: Map<Element, string>;
}

export const aiEditSessions = new Map<string, AiEditSession>();

/** The target of a session whose run fell silent, so that a late cancel can still put it back. `left` is what the run had made of it. */
export const aiStalledBefore = new Map<string, { html: string; live: Element; left: string }>();

export function installElementEdits(): void {
  onHostMessage('apply-ai-edit', ({ cssSelector, newHtml, sessionId }) => {
    landEdits([{ selector: cssSelector, newHtml }], sessionId || DEFAULT_AI_SESSION, false);
  });
  onHostMessage('apply-ai-edit-multi', ({ edits, sessionId }) => {
    if (Array.isArray(edits)) landEdits(edits, sessionId || DEFAULT_AI_SESSION, true);
  });
  onHostMessage('apply-ai-edit-done', (run) => endRun(run?.sessionId || DEFAULT_AI_SESSION));
  onHostMessage('cancel-ai-edit', (run) => cancelRun(run?.sessionId || DEFAULT_AI_SESSION));
}

/** Whether a reply is a new version of the element itself, and not what is to stand in it. */
export function aiOutputReplacesWholeElement(target: Element, sanitizedHtml: string): boolean {
  try {
    if (!sanitizedHtml.trim().startsWith('<')) return false;
    const template = document.createElement('template');
    template.innerHTML = sanitizedHtml;
    const root = seenRoot(template.content);
    if (!root) return false;
    if (target.id && root.id === target.id) return true;
    return ELEMENT_ID_ATTRS.some((name) => {
      const id = target.getAttribute(name);
      return Boolean(id) && root.getAttribute(name) === id;
    });
  } catch {
    return false;
  }
}

/** Takes the AI's own edit back, as long as nothing was done after it. */
export function undoOwnAiEdit(sessionId: string): void {
  if (sessionId === DEFAULT_AI_SESSION) return;
  const newest = undoManager.undoStack.at(-1);
  if (newest?.type !== 'aiEdit' || newest.sessionId !== sessionId) return;
  try {
    undoManager.undo();
    reconcileEditorChromeAfterHistory();
    console.warn('[webview] [ai-cancel] took back the AI edit through undo', sessionId.slice(0, 8));
  } catch (error) {
    console.error('[webview] [ai-cancel] undo of the AI edit failed:', error);
  }
}

/** A run that says nothing for this long has lost its shell: its work stays, and its lock goes. */
const SILENT_MS = 120_000;

function landEdits(
  edits: readonly { selector: string; newHtml: string }[],
  sessionId: string,
  several: boolean,
): void {
  if (__EDITOR_READONLY) return;
  const session = sessionFor(sessionId, edits[0]?.selector ?? 'body');
  for (const { selector, newHtml } of edits) {
    if (typeof newHtml !== 'string') continue;
    const target = (several ? null : liveTarget(sessionId)) ?? elementAt(selector || 'body');
    if (!target) continue;
    session.touchedSelectors.add(selector);
    if (target === document.body) {
      textEditing.stopTextEditing();
      landPage(session, newHtml);
    } else {
      const before = session.changed.get(target) ?? markupNow(target);
      if (!several) session.targetBefore ||= before;
      const landed = landAroundTyping(target, () => landElement(target, newHtml, sessionId));
      session.changed.delete(target);
      session.changed.set(landed, before);
      if (!several) aiLockTargets.set(sessionId, landed);
    }
  }
}

function sessionFor(sessionId: string, selector: string): AiEditSession {
  const session = aiEditSessions.get(sessionId) ?? {
    selector,
    targetBefore: '',
    fullSnapshotBefore: '',
    touchedSelectors: new Set(),
    lockTimeoutId: 0 as unknown as AiEditSession['lockTimeoutId'],
    changed: new Map(),
  };
  clearTimeout(session.lockTimeoutId);
  session.lockTimeoutId = setTimeout(() => giveUpOn(sessionId), SILENT_MS);
  aiEditSessions.set(sessionId, session);
  return session;
}

function landPage(session: AiEditSession, newHtml: string): void {
  session.fullSnapshotBefore ||= pageNow();
  restoreDocumentFromSnapshot(sanitizeAIHtml(newHtml, { keepScripts: true }));
  assignIdsToDescendants(document.body);
  sendUntold('body');
}

/** Puts the reply in the place of the element or into it. Answers the element that stands there now. */
function landElement(target: Element, newHtml: string, sessionId: string): Element {
  const html = sanitizeAIHtml(newHtml, { keepScripts: true });
  const id = getOrAssignElementId(target);
  const name = target.getAttribute('id');
  const keepNotes = keepSlideNotes(target);
  const template = document.createElement('template');
  template.innerHTML = html;
  const root = seenRoot(template.content);
  const others = [...template.content.children].filter((el) => el !== root);
  const alone = root && !others.length && root.localName === target.localName;
  const whole = root && (alone || aiOutputReplacesWholeElement(target, html));
  const now = whole ? (oneElement(document, others.length ? root.outerHTML : html) ?? root) : target;
  if (whole) {
    takePlace(target, now, id);
    dropExtraNodes(sessionId);
    addExtraNodes(now, others, sessionId);
  } else now.innerHTML = html;
  // Links lead to it by this name, and the chart of a table finds it.
  if (name && !now.hasAttribute('id') && !document.getElementById(name)) now.setAttribute('id', name);
  keepNotes(now);
  dedupeElementIds(now);
  assignIdsToDescendants(now);
  documents.hydrateEmbedsIn(now);
  emitOperation(buildElementReplaceOp(now, '', AI_EDIT_LABEL));
  sendContentChanged(buildCssSelector(now), { elements: [now] });
  return now;
}

/** Styles can stand before the element that they are for. */
function seenRoot(content: DocumentFragment): Element | null {
  const isSeen = (el: Element) => !el.matches('style, script, link, meta');
  return [...content.children].find(isSeen) ?? content.firstElementChild;
}

/** What the runtime knows of the old element holds for the new one. */
function takePlace(old: Element, now: Element, id: string): void {
  removeElementIds(now);
  now.setAttribute(ELEMENT_ID_ATTR, id);
  for (const name of [ON_STAGE_ATTR, AI_LOCK_ATTR]) {
    const value = old.getAttribute(name);
    if (value !== null) now.setAttribute(name, value);
  }
  old.replaceWith(now);
}

function addExtraNodes(after: Element, extras: readonly Element[], sessionId: string): void {
  let last = after;
  extras.forEach((extra, n) => {
    last.after(extra);
    last = extra;
    aiEditExtraNodes.set(`${sessionId}|${n}`, extra);
    const parent = authoredParent(extra);
    if (parent) emitInsertion(insertionOf(extra, parent), parent, extra);
  });
}

function dropExtraNodes(sessionId: string): void {
  for (const [key, node] of aiEditExtraNodes) {
    if (!key.startsWith(`${sessionId}|`)) continue;
    aiEditExtraNodes.delete(key);
    const parent = node instanceof Element ? authoredParent(node) : null;
    if (!(node instanceof Element && parent)) continue;
    const { insertedOuterHTML: deletedOuterHTML, ...place } = insertionOf(node, parent);
    node.remove();
    emitOperation({ ...place, type: 'elementDelete', deletedOuterHTML });
  }
}

function insertionOf(el: Element, parent: Element) {
  return elementInsertOp(parent, authoredChildren(parent).indexOf(el), el.outerHTML);
}

/** "apply-ai-edit-done" */
function endRun(sessionId: string): void {
  aiStalledBefore.delete(sessionId);
  const target = aiLockTargets.get(sessionId);
  if (aiEditSessions.has(sessionId) && target) reportOverflow(target, sessionId);
  finalizeAiEditSession(sessionId);
  releaseAILockBySession(sessionId);
}

/** Makes one undo step of what the session did, and forgets it. */
function finalizeAiEditSession(sessionId: string): void {
  const session = aiEditSessions.get(sessionId);
  if (!session) return;
  clearTimeout(session.lockTimeoutId);
  aiEditSessions.delete(sessionId);
  const entry: AiEditSteps = { type: 'aiEdit', timestamp: Date.now(), sessionId, label: AI_EDIT_LABEL };
  if (session.fullSnapshotBefore) {
    undoManager.push({
      ...entry,
      fullSnapshotBefore: session.fullSnapshotBefore,
      fullSnapshotAfter: pageNow(),
    });
    return;
  }
  const steps: UndoEntry[] = [];
  for (const [el, before] of session.changed) {
    const step = el.isConnected ? buildElementReplaceOp(el, before, AI_EDIT_LABEL) : null;
    if (step && step.previousOuterHTML !== step.newOuterHTML) steps.push(step);
  }
  for (const [key, node] of aiEditExtraNodes) {
    const parent = key.startsWith(`${sessionId}|`) && node instanceof Element ? authoredParent(node) : null;
    if (parent) steps.push(insertionOf(node as Element, parent));
  }
  if (steps.length) undoManager.push({ ...entry, steps } as AiEditSteps);
}

/** "cancel-ai-edit": the lock stays until the shell ends the run. */
function cancelRun(sessionId: string): void {
  const stalled = aiStalledBefore.get(sessionId);
  aiStalledBefore.delete(sessionId);
  const session = aiEditSessions.get(sessionId);
  const targetBefore = session ? session.targetBefore : stalled?.html;
  if (targetBefore === undefined) return;
  // The person could write there again, and has: the edit is a step that they can undo.
  if (!session && stalled && markupNow(stalled.live) !== stalled.left) return;
  if (!targetBefore) {
    finalizeAiEditSession(sessionId);
    undoOwnAiEdit(sessionId);
    return;
  }
  clearTimeout(session?.lockTimeoutId);
  aiEditSessions.delete(sessionId);
  dropExtraNodes(sessionId);
  const live = aiLockTargets.get(sessionId) ?? stalled?.live;
  if (!live?.isConnected) return;
  try {
    const restored = oneElement(document, targetBefore);
    if (!restored) return;
    landAroundTyping(live, () => {
      takePlace(live, restored, elementIdOf(restored) ?? getOrAssignElementId(live));
      return restored;
    });
    aiLockTargets.set(sessionId, restored);
    documents.hydrateEmbedsIn(restored);
    sendUntold(buildCssSelector(restored), [restored]);
  } catch (error) {
    console.error('[webview] [ai-cancel] restore failed:', error);
  }
}

/** The shell may have gone in the middle of a run. The person can go on, and a late cancel still finds the old text. */
function giveUpOn(sessionId: string): void {
  const html = aiEditSessions.get(sessionId)?.targetBefore;
  const live = aiLockTargets.get(sessionId);
  if (html && live) aiStalledBefore.set(sessionId, { html, live, left: markupNow(live) });
  finalizeAiEditSession(sessionId);
  releaseAILockBySession(sessionId);
}

function liveTarget(sessionId: string): Element | null {
  const target = aiLockTargets.get(sessionId);
  return target?.isConnected && target !== document.body ? target : null;
}

function markupNow(el: Element): string {
  return stripTransientEditorChrome(opOuterHTML(el));
}

function pageNow(): string {
  return stripTransientEditorChrome(document.documentElement.outerHTML);
}
