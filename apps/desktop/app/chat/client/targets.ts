// Where each conversation builds, for as long as the tab lives.
import type { SentTarget } from '#shared/chat/chat-events.ts';
import type { ChatTarget } from '#shared/chat/chat-target.ts';
import { afterMove } from '#shared/files/drive-path.ts';
import { createStore } from '../../core/store.ts';

type Targets = Readonly<Record<string, ChatTarget>>;

const KEY = 'lx_chat_targets';
const MOST = 50;

/** By thread, the latest last. */
export const targets = createStore<Targets>(kept());

export function targetOf(threadId: string): ChatTarget | null {
  return targets.get()[threadId] ?? null;
}

/** Null forgets it. */
export function rememberTarget(threadId: string, target: ChatTarget | null): void {
  const { [threadId]: _, ...others } = targets.get();
  const all = Object.entries(target ? { ...others, [threadId]: target } : others);
  keep(Object.fromEntries(all.slice(-MOST)));
}

/** Where something is being made at this moment. */
const making = new Set<{ path: string }>();

/** The place gets the path of now whenever it is moved, until the function is called that this answers. */
export function followMaking(place: { path: string }): () => void {
  making.add(place);
  return () => void making.delete(place);
}

/** A folder has another path: what is asked for there is built there all the same. */
export function moveTargets(from: string, to: string): void {
  for (const place of making) place.path = afterMove(place.path, from, to);
  const all = Object.entries(targets.get());
  keep(Object.fromEntries(all.map(([threadId, target]) => [threadId, movedTarget(target, from, to)])));
}

export function movedTarget(target: ChatTarget, from: string, to: string): ChatTarget {
  return { ...target, folderPath: afterMove(target.folderPath, from, to) };
}

function keep(all: Targets): void {
  targets.set(all);
  try {
    sessionStorage.setItem(KEY, JSON.stringify(targets.get()));
  } catch {
    // It is known until the page is loaded again.
  }
}

/** A target as a message carries it: its folder is named within the workspace. */
export function sentTarget({ folderPath, kind, mode, entry }: ChatTarget, slug: string): SentTarget {
  const isInside = folderPath === slug || folderPath.startsWith(`${slug}/`);
  const folder = isInside ? folderPath.slice(slug.length + 1) : folderPath;
  return { folder, ...(kind && { kind }), ...(mode && { mode }), ...(entry && { entry }) };
}

function kept(): Targets {
  try {
    const read: unknown = JSON.parse(sessionStorage.getItem(KEY) ?? '{}');
    return read && typeof read === 'object' && !Array.isArray(read) ? (read as Targets) : {};
  } catch {
    return {};
  }
}
