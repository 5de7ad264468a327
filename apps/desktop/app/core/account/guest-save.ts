// When a guest is offered to keep their work: whether there is any, and whether this is the moment.
import type { TreeNode } from '#shared/files/tree-node.ts';

export interface GuestWork {
  isGuest: boolean;
  pagesMade?: number;
  /** A generation is on screen. */
  streamOpen: boolean;
  streamBuilding?: boolean;
  /** The person still chooses a design; nothing is built yet. */
  choosingDesign?: boolean;
  /** Set once the generation has ended. */
  streamDone?: { failed?: boolean; failCode?: string | null; openPath?: string | null } | null;
  fileOpen: boolean;
}

export interface GuestOffer {
  /** The offer may show. */
  armed: boolean;
  /** Something else holds the screen. */
  busy: boolean;
  device: 'pointer' | 'touch';
  offered: boolean;
  armedForMs: number;
  awayMs?: number;
}

/** "stay": the person lingers; "intent": they reach for the window's edge; "return": they come back to the tab. */
export type GuestSignal = 'stay' | 'intent' | 'return';

/** An offer in the first moments would be in the way. */
export const SETTLE_MS = 8000;
/** Looking at a message is no absence. */
export const MIN_AWAY_MS = 15_000;

export function guestHasWork(state: GuestWork): boolean {
  if (!state.isGuest) return false;
  if ((state.pagesMade ?? 0) > 0) return true;
  if (!state.streamOpen) return state.fileOpen;
  const { streamDone } = state;
  if (!streamDone) return state.streamBuilding === true && !state.choosingDesign;
  if (streamDone.failCode === 'cancelled') return false;
  return !streamDone.failed || Boolean(streamDone.openPath);
}

/** The pages in all folders that hold something. Names that begin with a dot are the system's. */
export function guestPageCount(folders: readonly { name: string; tree: readonly TreeNode[] }[]): number {
  return folders.filter(isOwn).reduce((count, { tree }) => count + pagesIn(tree), 0);
}

export function shouldOffer(signal: GuestSignal, state: GuestOffer): boolean {
  if (!state.armed || state.busy) return false;
  if (signal === 'stay') return true;
  if (state.offered) return false;
  if (signal === 'intent') return state.device === 'pointer' && state.armedForMs >= SETTLE_MS;
  return signal === 'return' && state.device === 'touch' && (state.awayMs ?? 0) >= MIN_AWAY_MS;
}

function pagesIn(nodes: readonly TreeNode[]): number {
  let count = 0;
  for (const node of nodes.filter(isOwn)) {
    if (node.type === 'folder') count += pagesIn(node.children ?? []);
    else if (/\.html?$/i.test(node.name) && node.size !== 0) count++;
  }
  return count;
}

function isOwn({ name }: { name: string }): boolean {
  return !name.startsWith('.');
}
