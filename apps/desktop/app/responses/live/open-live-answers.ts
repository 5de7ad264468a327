// The way to the live answers of a page, for every screen that has a door to them.
import { replaceAddress } from '../../core/address/address-bar.ts';
import { namedOverlay } from '../../core/overlays/named-overlay.ts';
import { type LiveState, type LiveTarget, liveTargetFromUrl, withLiveState } from './live-target.ts';

export const liveAnswers = namedOverlay<LiveTarget>('liveAnswers');

/** `filePath` is the page's drive path. */
export function openLiveAnswers(filePath: string): void {
  liveAnswers.open({ filePath, present: false, q: 0 });
}

/** At the start: shows the live answers again that the address names. */
export function reopenLiveAnswers(): void {
  const target = liveTargetFromUrl(location.href);
  if (target) liveAnswers.open(target);
}

/** Only the page's own address can lead back to its answers. Over another place, the address stays as it is. */
export function writeLiveState(filePath: string, state: LiveState | null): void {
  const address = withLiveState(location.href, state ?? { present: false, q: 0 });
  if (liveTargetFromUrl(location.origin + address)?.filePath !== filePath) return;
  const next = withLiveState(location.href, state);
  if (next !== location.pathname + location.search + location.hash) replaceAddress(next);
}
