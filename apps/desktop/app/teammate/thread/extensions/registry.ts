// The areas that add something to the thread screen, in the order in which they came. `teammate/areas.ts` registers them.
import type { ReviewLog } from '#shared/teammate/learning/review-log.ts';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import type { DriveMenuItem } from '../../../core/kit/menus/menu-rows.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { createStore } from '../../../core/store.ts';
import type { ThreadEnv } from '../thread-env.ts';
import type { TeammateThread, ThreadExtItem } from '../view-model/thread.ts';
import type { AskToIntercept, ExtContext, PhoneMedia, TeammateMoments, W3Extension } from './extension.ts';

export const W3_EXTS: [area: string, extension: W3Extension][] = [];

/** Counts up whenever the areas' items may be others. */
export const threadExtVersion = createStore(0);

/** Until the function that it answers is called. An area that registers again takes its former place. */
export function registerExtension(area: string, extension: W3Extension): () => void {
  const entry: [string, W3Extension] = [area, extension];
  const at = W3_EXTS.findIndex(([name]) => name === area);
  if (at < 0) W3_EXTS.push(entry);
  else W3_EXTS[at] = entry;
  notifyThreadExtChanged();
  return () => {
    const place = W3_EXTS.indexOf(entry);
    if (place < 0) return;
    W3_EXTS.splice(place, 1);
    notifyThreadExtChanged();
  };
}

/** The thread screen asks the areas for their items anew. */
export function notifyThreadExtChanged(): void {
  threadExtVersion.update((version) => version + 1);
}

/** An area that fails costs only its own items. */
export function threadExtItems(thread: TeammateThread, context: ExtContext): ThreadExtItem[] {
  return W3_EXTS.flatMap(([area, extension]) => {
    try {
      return (extension.threadItems?.(thread, context) ?? []).filter(isItem);
    } catch (error) {
      const { code, name } = Object(error) as { code?: string; name?: string };
      log.warn('[w3-thread] provider failed', { area, code: code ?? name ?? 'ERROR' });
      return [];
    }
  });
}

/** True when an area has taken the words as a standing rule. */
export function w3InterceptAsk(ask: AskToIntercept): boolean {
  return W3_EXTS.some(([, extension]) => extension.interceptAsk?.(ask) ?? false);
}

export function readsAsRule(words: string): boolean {
  return W3_EXTS.some(([, extension]) => extension.readsAsRule?.(words) ?? false);
}

export function noteRememberable(
  ask: ReceivedAsk,
  row: OfferCandidate | null,
  agentDeviceId: string | null,
): void {
  for (const [, extension] of W3_EXTS) extension.noteRememberable?.(ask, row, agentDeviceId);
}

export function repeatAsks(...given: Parameters<NonNullable<W3Extension['repeatAsks']>>): ReceivedAsk[] {
  return W3_EXTS.flatMap(([, extension]) => extension.repeatAsks?.(...given) ?? []);
}

/** False when no area keeps what is learned. */
export async function recordReview(review: ReviewLog): Promise<boolean> {
  const kept = W3_EXTS.map(([, extension]) => extension.recordReview?.(review) ?? false);
  return (await Promise.all(kept)).includes(true);
}

export function personMenu(env: ThreadEnv): DriveMenuItem[] {
  return W3_EXTS.flatMap(([, extension]) => extension.personMenu?.(env) ?? []);
}

export function phoneMedia(): PhoneMedia | undefined {
  return W3_EXTS.find(([, extension]) => extension.phoneMedia)?.[1].phoneMedia;
}

/** Sounds and haptics, where an area has them. */
export const teammateMoments: TeammateMoments = {
  init: () => eachMoments((moments) => moments.init()),
  reset: () => eachMoments((moments) => moments.reset()),
  observeThread: (snapshot) => eachMoments((moments) => moments.observeThread(snapshot)),
  liftOff: (...given) => eachMoments((moments) => moments.liftOff(...given)),
  releaseLiftOff: (targetId) => eachMoments((moments) => moments.releaseLiftOff(targetId)),
};

function eachMoments(act: (moments: TeammateMoments) => void): void {
  for (const [, { moments }] of W3_EXTS) if (moments) act(moments);
}

function isItem(item: ThreadExtItem): boolean {
  const { type, key, at } = Object(item) as Partial<Record<string, unknown>>;
  return typeof type === 'string' && typeof key === 'string' && Number.isFinite(at);
}

const log = createLogger('w3-thread');
