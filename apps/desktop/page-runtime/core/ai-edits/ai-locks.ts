/**
 * Which parts of the page AI edits hold at the moment. A lock covers an element with everything in it, or the whole
 * page; two locks never overlap. Whoever asks for one that would is told who is there, and nobody waits in line.
 */
import { type AiEditLock, DEFAULT_AI_SESSION } from '#shared/frame/ai-edit.ts';
import { onHostMessage, postToHost } from '../frame/host-link.ts';
import { getElementId } from '../identity/element-ids.ts';
import { documents } from '../neighbours/documents.ts';
import { elementAt, removeAILockIndicator, showAILockIndicator } from './lock-look.ts';

/** By selector, in the order in which they were taken; "body" holds the whole page. */
export const aiEditLocks = new Map<string, AiEditLock>();

/** The live element that a session's lock covers, or that stands there after a cancelled edit. */
export const aiLockTargets = new Map<string, Element>();

/** Nodes that a session added beside its target, by the session, "|" and a part of its own. */
export const aiEditExtraNodes = new Map<string, ChildNode>();

export function installAiLocks(): void {
  onHostMessage('acquire-ai-lock', ({ selector, sessionId }) => acquire(selector || 'body', sessionId));
  onHostMessage('ai-lock:release', ({ sessionId }) => releaseAILockBySession(sessionId || DEFAULT_AI_SESSION));
}

/** True when the element is, or lies in, something that an AI edit holds. */
export function isElementLockedByAI(el: Element): boolean {
  for (const lock of aiEditLocks.values()) {
    if (lock.selector === 'body' || heldBy(lock)?.contains(el)) return true;
  }
  return false;
}

/** Gives up the lock of a session. What the session added to the page stays. */
export function releaseAILockBySession(sessionId: string): void {
  aiLockTargets.delete(sessionId);
  for (const key of aiEditExtraNodes.keys()) if (key.startsWith(`${sessionId}|`)) aiEditExtraNodes.delete(key);
  const lock = [...aiEditLocks.values()].find((held) => held.sessionId === sessionId);
  if (!lock) return;
  removeAILockIndicator(sessionId, lock.selector);
  aiEditLocks.delete(lock.selector);
  postToHost('ai-lock-released', { selector: lock.selector, sessionId });
  requestAnimationFrame(() => {
    try {
      documents.armDocumentWritingSurface();
    } catch {
      // A click arms it as well.
    }
  });
}

function acquire(selector: string, sessionId: string): void {
  const lockedBy = conflictWith(selector);
  if (lockedBy) {
    postToHost('ai-lock-conflict', { lockedBy, requestedSelector: selector, sessionId });
    return;
  }
  const startedAt = Date.now();
  aiEditLocks.set(selector, { selector, userId: 'local-user', userName: 'You', startedAt, sessionId });
  showAILockIndicator(selector, sessionId);
  const target = elementAt(selector);
  if (target) aiLockTargets.set(sessionId, target);
  const elementId = (selector !== 'body' && target && getElementId(target)) || undefined;
  postToHost('ai-lock-acquired', { selector, sessionId, ...(elementId && { elementId }) });
}

function conflictWith(selector: string): AiEditLock | null {
  const wholePage = aiEditLocks.get('body');
  if (wholePage && selector !== 'body') return wholePage;
  const held = [...aiEditLocks.values()];
  if (selector === 'body') return held[0] ?? null;
  const wanted = elementAt(selector);
  return (
    held.find((lock) => {
      if (lock.selector === selector) return true;
      const el = heldBy(lock);
      return Boolean(wanted && el && (el.contains(wanted) || wanted.contains(el)));
    }) ?? null
  );
}

/** An edit can have put another element in the place of the one that was locked. */
function heldBy(lock: AiEditLock): Element | null {
  const target = aiLockTargets.get(lock.sessionId);
  return target?.isConnected ? target : elementAt(lock.selector);
}
