// What the phone shows of the teammate outside the app: two numbers in its widgets, and the people to share with.
import { shownText } from '#shared/teammate/clean/values.ts';
import { nativeBridge, type PhoneBridge } from './capabilities.ts';
import { personHandle } from './person-handle.ts';
import { orElse } from './phone-log.ts';

const COUNT_MAX = 99;
const PEOPLE_MAX = 200;
const NAME_MAX = 80;

export async function updateWidgets(
  counts: { needsYou: unknown; arrived: unknown },
  bridge: PhoneBridge = nativeBridge,
): Promise<void> {
  if (!bridge.has('widget.update')) return;
  const shown = { needsYou: shownCount(counts.needsYou), arrived: shownCount(counts.arrived) };
  await orElse(undefined, 'widget update failed', () => bridge.call('widget.update', shown));
}

/** Answers how many were handed over. */
export async function rememberPeople(
  people: readonly { userId: string; displayName: string }[],
  bridge: PhoneBridge = nativeBridge,
): Promise<number> {
  if (!bridge.has('people.remember')) return 0;
  // Keyed by handle, so a person listed twice takes one place and keeps the first name. The limit
  // counts these entries, not the people passed in.
  const names = new Map<string, string>();
  for (const { userId, displayName } of people) {
    if (names.size === PEOPLE_MAX) break;
    const name = cleanName(displayName);
    // An empty `userId` stays empty here and is dropped below, without a handle being made for it.
    const handle = userId && (await personHandle(userId));
    if (handle && name && !names.has(handle)) names.set(handle, name);
  }
  // With nobody left to name, the phone isn't called at all.
  if (names.size === 0) return 0;
  return orElse(0, 'people cache failed', async () => {
    await bridge.call('people.remember', { people: Array.from(names, ([p, name]) => ({ p, name })) });
    return names.size;
  });
}

function cleanName(name: unknown): string {
  return shownText(name, NAME_MAX).replace(/\s+/g, ' ').trim();
}

/**
 * What is no number becomes 0, fractions are cut and the rest is held within 0 to 99: 4.7 gives 4,
 * -3 gives 0, 150 gives 99 and "x" gives 0.
 */
function shownCount(value: unknown): number {
  return Math.min(COUNT_MAX, Math.max(0, Math.floor(Number(value) || 0)));
}
