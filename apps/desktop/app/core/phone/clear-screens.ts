// What the phone itself shows of a person, outside the app: it would stay there after they have left.
import { LIVE_ASKS_KEY } from '../session/kept-of-person.ts';
import { hasNativeCap, nativeCall } from './bridge.ts';

/** Ends their asks on the lock screen, as long as the record of them is there, empties the widgets and forgets whom they know. */
export function clearPhoneScreens(): void {
  for (const id of shownAsks()) tell('liveActivity.end', { id, phase: 'ended' });
  tell('widget.update', { needsYou: 0, arrived: 0 });
  tell('people.remember', { people: [] });
}

function tell(name: string, args: unknown): void {
  // The bridge logs a failure.
  if (hasNativeCap(name)) nativeCall(name, args).catch(() => {});
}

function shownAsks(): string[] {
  try {
    return Object.keys(JSON.parse(localStorage.getItem(LIVE_ASKS_KEY) ?? '{}'));
  } catch {
    return [];
  }
}
