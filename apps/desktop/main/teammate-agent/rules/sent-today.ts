// How many files each rule has sent today, by the calendar of this computer. A place is taken before anything goes, so that two
// asks at the same moment can't share the last one.
import type { AgentCore } from '../agent-core.ts';

export interface SentToday {
  /** Answers the first of these rules that has room for all of the files, once that is on disk; null when none has. */
  take(rules: readonly { id: string; dailyCap?: number | undefined }[], files: number): Promise<string | null>;
}

/** The clock may be set back. */
const DAYS_KEPT = 7;

/** A day, to what each rule has sent on it. */
type Days = Record<string, Record<string, number>>;

export async function makeSentToday(core: AgentCore, now: () => Date = () => new Date()): Promise<SentToday> {
  const kept = await core.store<Days>('sent-today', {});
  return {
    async take(rules, files) {
      const day = dayOf(now());
      const sent = kept.value[day] ?? {};
      const found = rules.find(({ id, dailyCap = Infinity }) => (sent[id] ?? 0) + files <= dailyCap);
      if (!found) return null;
      const days = Object.entries({
        ...kept.value,
        [day]: { ...sent, [found.id]: (sent[found.id] ?? 0) + files },
      });
      kept.value = Object.fromEntries(days.sort(([a], [b]) => (a < b ? 1 : -1)).slice(0, DAYS_KEPT));
      await kept.keep();
      return found.id;
    },
  };
}

function dayOf(date: Date): string {
  const two = (part: number) => String(part).padStart(2, '0');
  return `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())}`;
}
