// What the inference server's states and times are called.
import type { Translate } from '../../core/words/translate.ts';

/**
 * Turns the server's raw state and a count of seconds into words, through the translate function
 * that the caller hands in. The states are in a Map, so that a state such as "constructor" finds
 * nothing inherited and is called unknown.
 */
const STATES = new Map([
  ['running', 'sysadmin.inference.stateRunning'],
  ['pending', 'sysadmin.inference.stateStarting'],
  ['stopping', 'sysadmin.inference.stateStopping'],
  ['stopped', 'sysadmin.inference.stateStopped'],
  ['shutting-down', 'sysadmin.inference.stateShuttingDown'],
  ['terminated', 'sysadmin.inference.stateTerminated'],
]);

export const stateLabel = (state: string, t: Translate): string =>
  t(STATES.get(state) ?? 'sysadmin.inference.stateUnknown');

/** In its two largest units, the second also when it is 0. */
export function formatDuration(sec: number, t: Translate): string {
  const units = [
    t('sysadmin.inference.unitDay', { n: String(Math.floor(sec / 86_400)) }),
    t('sysadmin.inference.unitHour', { n: String(Math.floor((sec % 86_400) / 3600)) }),
    t('sysadmin.inference.unitMinute', { n: String(Math.floor((sec % 3600) / 60)) }),
    t('sysadmin.inference.unitSecond', { n: String(sec % 60) }),
  ];
  // Finds the largest unit that fits: 3600 s gives index 1, so hours and minutes, "1h 0m". Below
  // 60 s none fits, and the seconds stand alone.
  const first = [86_400, 3600, 60].findIndex((length) => sec >= length);
  return first === -1 ? units[3]! : units.slice(first, first + 2).join(' ');
}
