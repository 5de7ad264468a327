// The campaign for those who have gone. It sends nothing: as long as it is on, its figures move at its pace, as those of real
// mails would.
import { join } from 'node:path';
import { type CampaignState, PACE_LIMITS, WINBACK } from '#shared/service/admin/analytics/lifecycle-email.ts';
import type { World } from '../../../serving/area.ts';
import { oneForEach } from '../../../serving/one-for-each.ts';
import { readKept, writeKept } from '../../../workspaces/kept-record.ts';
import { chancesOf } from '../../history/chance-of.ts';
import { DAY_MS } from '../../history/event-days.ts';
import { historyUntil } from '../../history/history.ts';
import type { SentMail } from '../../history/product-events.ts';

/** Whoever was away for so long is written to. */
const AWAY_MS = 30 * DAY_MS;
const USUAL_PACE = 50;
const HOUR_MS = 3600_000;

/** A time in which it was on. */
interface Span {
  from: number;
  /** Null while it lasts. */
  to: number | null;
  perDay: number;
}

interface Kept {
  perDay: number;
  spans: Span[];
}

export class Winback {
  readonly #path: string;
  #kept: Kept;

  constructor({ options }: World) {
    this.#path = join(options.folder, 'admin', `${WINBACK}.json`);
    this.#kept = readKept<Kept>(this.#path) ?? { perDay: USUAL_PACE, spans: [] };
  }

  /** Another pace, on or off. What is on goes on at its new pace. */
  change({ sending, perDay }: { sending?: boolean; perDay?: number }, now = Date.now()): void {
    const { perDay: before, spans } = this.#kept;
    const pace = perDay ?? before;
    const isOn = spans.at(-1)?.to === null;
    const goesOn = sending ?? isOn;
    if (pace === before && goesOn === isOn) return;
    const ended = spans.map((span) => (span.to === null ? { ...span, to: now } : span));
    // Its pace holds also when it is switched off and on again.
    const lastAt = this.mails(now).at(-1)?.at ?? Number.NEGATIVE_INFINITY;
    const next = { from: Math.max(now, Math.ceil(lastAt + DAY_MS / pace)), to: null, perDay: pace };
    const kept = { perDay: pace, spans: goesOn ? [...ended, next] : ended };
    writeKept(this.#path, kept);
    this.#kept = kept;
  }

  state(now = Date.now()): CampaignState {
    const { perDay, spans } = this.#kept;
    const mails = this.mails(now);
    const count = (when: 'openedAt' | 'clickedAt' | 'returnedAt'): number =>
      mails.filter(({ [when]: at }) => at !== null && at <= now).length;
    return {
      sending: spans.at(-1)?.to === null,
      perDay,
      startedAt: textOf(spans[0]?.from),
      lastSentAt: textOf(mails.at(-1)?.at),
      funnel: {
        audience: this.#audience(now).length,
        sent: mails.length,
        opened: count('openedAt'),
        clicked: count('clickedAt'),
        returned: count('returnedAt'),
      },
    };
  }

  /** One for each of the audience, in order of time. */
  mails(now: number): SentMail[] {
    const audience = this.#audience(now);
    const times = this.#kept.spans.flatMap(({ from, to, perDay }) => {
      const step = DAY_MS / perDay;
      const count = Math.ceil((Math.min(to ?? now, now) - from) / step);
      return Array.from(
        { length: Math.min(count, audience.length) },
        (_, index) => from + Math.floor(index * step),
      );
    });
    return audience.slice(0, times.length).map((person, index) => mailTo(person, times[index]!));
  }

  /** As it was when the campaign began: nobody leaves it by coming back. */
  #audience(now: number) {
    const then = this.#kept.spans[0]?.from ?? now;
    // Of real accounts nobody knows how long they were away.
    const { people, visits } = historyUntil(then);
    const there = new Set(visits(then - AWAY_MS).map(({ person }) => person));
    return people.filter(
      ({ id, kind, email, signedUpAt }) =>
        kind === 'user' && email && signedUpAt < then - AWAY_MS && !there.has(id),
    );
  }
}

export const winbackOf = oneForEach((world: World) => new Winback(world));

function mailTo({ id, country }: { id: string; country: string | null }, at: number): SentMail {
  const next = chancesOf(WINBACK, id);
  const openedAt = next() < 0.31 ? at + Math.floor(next() ** 2 * 30 * HOUR_MS) : null;
  const clickedAt = openedAt && next() < 0.28 ? openedAt + Math.floor(next() * 300_000) : null;
  const returnedAt = clickedAt && next() < 0.7 ? clickedAt + 60_000 : null;
  const unsubscribedAt = openedAt && next() < 0.03 ? openedAt + 60_000 : null;
  const times = { openedAt, clickedAt, returnedAt, unsubscribedAt };
  return { id: `mail-${WINBACK}-${id}`, at, person: id, by: 'user', country, key: WINBACK, ...times };
}

const textOf = (time: number | undefined): string | null =>
  time === undefined ? null : new Date(time).toISOString();

/** What is wrong with such a pace; null when it can be had. */
export function refusedPace(perDay: unknown): string | null {
  const { least, most } = PACE_LIMITS;
  const fits = Number.isInteger(perDay) && Number(perDay) >= least && Number(perDay) <= most;
  return fits ? null : 'The pace is a whole number from 1 to 10,000.';
}
