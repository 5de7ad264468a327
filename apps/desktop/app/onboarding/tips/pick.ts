// Which tip a person is shown where they are, if any.
import type { CoachKey } from '../coach/coach-ids.ts';
import type { TIP_ORDER, TIPS, TipContext, TipDef, TipPlace } from './catalogue.ts';
import type { Known } from './facts.ts';
import type { TipKey } from './tip.ts';

/**
 * Decides where a person is and which tip they get there. What is on screen becomes a place, the
 * order of that place is walked until a tip passes each test, and the title is worded to suit who
 * else is in the editor. A walk can also end in waiting, when a fact it needs isn't known yet.
 * Nothing is kept between calls: the caller passes in the time, the last tip and what was seen.
 */
export interface ScreenFacts {
  /** The path of the address. */
  route?: string;
  previewOrSource: boolean;
  viewerIsImage: boolean;
  editorOnScreen: boolean;
  homeVisible: boolean;
}

/**
 * Compared with the start of the lower-cased route. '/settings' therefore covers
 * '/settings/profile' as well, while '/s/' with its closing slash leaves '/search' alone.
 */
const NO_PLACES = ['/sys-admin', '/sysadmin', '/support', '/settings', '/account', '/s/', '/p/', '/pub/'];

export function tipPlaceOf(screen: ScreenFacts): TipPlace | null {
  const route = (screen.route ?? '').toLowerCase();
  if (NO_PLACES.some((start) => route.startsWith(start)) || screen.previewOrSource) return null;
  // The order decides when several are true: an image viewer with an editor behind it gives
  // 'image-viewer'.
  if (screen.viewerIsImage) return 'image-viewer';
  if (screen.editorOnScreen) return 'editor';
  return screen.homeVisible ? 'home' : null;
}

export type TipPick =
  | { verdict: 'none' }
  /** Nobody knows yet whether this one should come. */
  | { verdict: 'wait'; key: TipKey }
  | { verdict: 'pick'; def: TipDef };

/** With the lane, only the guides are considered. */
export function pickTip(
  catalogue: typeof TIPS,
  order: Readonly<Partial<typeof TIP_ORDER>>,
  context: TipContext,
  isSeen: (coach: CoachKey) => Known,
  lane?: 'jit',
): TipPick {
  const { place, account, now, lastTipAt, gapMs } = context;
  let awaited: TipKey | null = null;
  for (const key of (place && order[place]) ?? []) {
    const def = catalogue[key];
    if (!def || (lane && def.lane !== lane) || !def.available(context)) continue;
    const seen = isSeen(def.coach);
    // Stops the whole walk, so that no later tip overtakes one that may turn out to be due.
    if (seen === 'unknown') return { verdict: 'wait', key };
    if (seen || tipUsed(def, context.used)) continue;
    if (def.coveredBy?.some((id) => account.seenAnnouncements.includes(id))) continue;
    const minAge = context.minAgeOverrideMs ?? def.minAccountAgeMs;
    // An age that isn't known (null) holds no tip back.
    if (account.ageMs !== null && account.ageMs < minAge) continue;
    // With a gap of 1000 and the last tip at 5000, a tip that isn't rare is passed over at 5999
    // and considered again at 6000.
    if (!def.rare && lastTipAt !== null && now - lastTipAt < gapMs) continue;
    const relevant = def.relevant(context);
    // Unlike an unknown seen state, this lets the walk go on. A later tip can still be picked; the
    // first key kept here counts only if the walk reaches its end.
    if (relevant === 'unknown') awaited ??= key;
    else if (relevant && def.moment(context)) return { verdict: 'pick', def };
  }
  return awaited ? { verdict: 'wait', key: awaited } : { verdict: 'none' };
}

export function tipUsed({ usedBy }: TipDef, used: ReadonlySet<string>): boolean {
  return usedBy.some((feature) => used.has(feature));
}

export interface TipTitle {
  key: string;
  params?: Record<string, string>;
}

export function tipTitle(def: TipDef, { editor }: Pick<TipContext, 'editor'>): TipTitle {
  const { count, firstName } = editor.others;
  if (def.key !== 'together') return { key: def.copy.titleKey };
  if (count > 1) return { key: 'tips.together.titleMany', params: { count: String(count) } };
  if (firstName) return { key: 'tips.together.title', params: { name: firstName } };
  return { key: 'tips.together.titleSomeone' };
}
