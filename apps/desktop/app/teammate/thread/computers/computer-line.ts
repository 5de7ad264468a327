// Whether a computer is on, and else since when it is off.
import { toBcp47 } from '../../../core/words/locales.ts';

export interface ComputerLine {
  key: string;
  params: { name: string };
  /** How long it has been off, in milliseconds; never below 0. */
  ago?: number;
}

const MINUTE = 60_000;
const UNITS = [
  ['day', 24 * 60 * MINUTE],
  ['hour', 60 * MINUTE],
  ['minute', MINUTE],
] as const;

export function computerLine(
  { name, online, lastSeenAt }: { name: string; online: boolean; lastSeenAt: string | null },
  now: number,
): ComputerLine {
  const params = { name };
  if (online) return { key: 'teammateStandalone.computer.on', params };
  const seenAt = Date.parse(lastSeenAt ?? '');
  if (Number.isNaN(seenAt)) return { key: 'teammateStandalone.computer.off', params };
  return { key: 'teammateStandalone.computer.offSince', params, ago: Math.max(0, now - seenAt) };
}

/** "2 hours ago": the past is negative. */
export function relTime(difference: number, locale: string): string {
  const size = Math.abs(difference);
  const [unit, length] = UNITS.find(([, least]) => size >= least) ?? ['minute', Infinity];
  try {
    const format = new Intl.RelativeTimeFormat(toBcp47(locale), { numeric: 'auto' });
    return format.format(Math.sign(difference) * Math.round(size / length), unit);
  } catch {
    return `${Math.round(size / MINUTE)}m`;
  }
}
