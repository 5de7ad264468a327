// What a visitor began before they signed up, and goes on with afterwards: a request that they ran on the public feed,
// and what they wanted to do with a result of the chat. Each is taken once.

export interface FeedRun {
  prompt: string;
  kind: string | null;
}

export type CarryOnAction = 'save' | 'publish' | 'share';

export interface ChatCarryOn {
  then: CarryOnAction;
  threadId: string;
  /** The result in that thread. */
  artifactId: string;
}

export interface ChatArtifact {
  id: string;
  /** It is a file by now. */
  saved: boolean;
}

export interface OpenThread {
  id: string;
  artifacts: readonly ChatArtifact[];
}

export type CarryOnStep =
  | { step: 'wait' }
  | { step: 'drop'; why: 'other-thread' | 'gone' }
  | { step: 'done' }
  /** The dialog that saves it; `after` waits behind it. */
  | { step: 'dialog'; artifact: ChatArtifact; after?: 'publish' | 'share' }
  | { step: 'publish' | 'share'; artifact: ChatArtifact };

export const HELD_RUN = 'lx_held_feed_run';
export const HELD = 'lx_held_chat_action';
const FEED_RUN_LIFE_MS = 24 * 60 * 60_000;
export const HELD_CARRY_ON_LIFE_MS = 60 * 60_000;

export function isFeedRunHeld(): boolean {
  try {
    return sessionStorage.getItem(HELD_RUN) !== null;
  } catch {
    return false;
  }
}

export function takeFeedRun(now = Date.now()): FeedRun | null {
  const { prompt, kind, at } = take(HELD_RUN);
  if (typeof prompt !== 'string' || !prompt.trim()) return null;
  if (typeof at === 'number' && now - at > FEED_RUN_LIFE_MS) return null;
  return { prompt, kind: typeof kind === 'string' ? kind : null };
}

/** The materials that were given along with that request. To be asked for before it is taken. */
export function feedRunMaterials(): readonly string[] {
  try {
    const { materialIds } = JSON.parse(sessionStorage.getItem(HELD_RUN) ?? '{}') ?? {};
    return Array.isArray(materialIds) ? materialIds.filter((id) => typeof id === 'string') : [];
  } catch {
    return [];
  }
}

export function holdChatCarryOn(carryOn: ChatCarryOn, at = Date.now()): void {
  try {
    sessionStorage.setItem(HELD, JSON.stringify({ ...carryOn, at }));
  } catch {
    // The person presses the button again.
  }
}

export function takeHeldChatCarryOn(now = Date.now()): ChatCarryOn | null {
  const { then, threadId, artifactId, at } = take(HELD);
  const isFresh = typeof at === 'number' && at <= now && now - at < HELD_CARRY_ON_LIFE_MS;
  if (!isFresh || typeof threadId !== 'string' || typeof artifactId !== 'string') return null;
  const action = (['save', 'publish', 'share'] as const).find((known) => known === then);
  // biome-ignore lint/suspicious/noThenProperty: the stored record's own field; nobody awaits it.
  return action ? { then: action, threadId, artifactId } : null;
}

/** What to do now to carry an action on; `open` is the chat thread on screen. */
export function carryOnStep(
  { then, threadId, artifactId }: ChatCarryOn,
  { open }: { open: OpenThread | null },
): CarryOnStep {
  if (!open) return { step: 'wait' };
  if (open.id !== threadId) return { step: 'drop', why: 'other-thread' };
  const artifact = open.artifacts.find(({ id }) => id === artifactId);
  if (!artifact) return { step: 'drop', why: 'gone' };
  if (then === 'save') return artifact.saved ? { step: 'done' } : { step: 'dialog', artifact };
  return artifact.saved ? { step: then, artifact } : { step: 'dialog', artifact, after: then };
}

/** Reads a record of the tab's session store and removes it, whatever it holds. */
function take(key: string): Record<string, unknown> {
  try {
    const text = sessionStorage.getItem(key);
    sessionStorage.removeItem(key);
    return JSON.parse(text ?? '{}') ?? {};
  } catch {
    return {};
  }
}
