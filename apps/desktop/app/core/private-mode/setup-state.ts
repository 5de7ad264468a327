// What Private Mode finds on this computer, and whether the person has been told what it is.
import type { PrivateSetupStatus } from '#shared/device-ai/device-states.ts';
import { privateSetupBridge } from '../ai/ai-fetch.ts';
import { createLogger } from '../log/logger.ts';

/** In the order in which they are told. */
export interface IntroLists {
  yes: string[];
  no: string[];
}

const INTRO_SEEN_KEY = 'lx_private_intro_seen';
const log = createLogger('private-mode');

/** This program can fetch models for this computer. */
export function privateSetupAvailable(): boolean {
  return privateSetupBridge() !== null;
}

/** Null when it can't be told. */
export async function readPrivateSetup(): Promise<PrivateSetupStatus | null> {
  try {
    return (await privateSetupBridge()?.status()) ?? null;
  } catch (error) {
    log.warn('setup status failed', error);
    return null;
  }
}

/** There is a text model for this computer, and it isn't here yet. */
export function privateSetupNeeded(status: PrivateSetupStatus | null): boolean {
  const text = packIn(status, 'text');
  return text !== undefined && text.state !== 'unsupported' && text.state !== 'installed';
}

export function packIn(status: PrivateSetupStatus | null, id: string) {
  return status?.packs.find((pack) => pack.id === id)?.state;
}

export function privateIntroSeen(): boolean {
  try {
    return localStorage.getItem(INTRO_SEEN_KEY) !== null;
  } catch {
    return false;
  }
}

export function markPrivateIntroSeen(): void {
  try {
    localStorage.setItem(INTRO_SEEN_KEY, '1');
  } catch {
    // It is told once more.
  }
}

/** What works on this computer and what doesn't. */
export function introLists(status?: PrivateSetupStatus | null): IntroLists {
  const lists: IntroLists = {
    yes: ['chat', 'create', 'docs', 'share', 'slidesVideo'],
    no: ['forms', 'web', 'explainer'],
  };
  for (const id of ['pictures', 'audio']) {
    const pack = packIn(status ?? null, id);
    lists[pack && pack.state !== 'unsupported' ? 'yes' : 'no'].push(id);
  }
  return lists;
}
