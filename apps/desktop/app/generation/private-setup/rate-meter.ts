// How fast a download goes, and how long it will still take. Nothing is said before the speed has settled.

interface Sample {
  time: number;
  done: number;
}

export class RateMeter {
  readonly #alpha: number;
  readonly #warmMs: number;
  readonly #gapMs: number;
  #last: Sample | null = null;
  #rate: number | null = null;
  #steadySince = 0;

  constructor({ alpha = 0.25, warmMs = 4000, gapMs = 8000 } = {}) {
    this.#alpha = alpha;
    this.#warmMs = warmMs;
    this.#gapMs = gapMs;
  }

  /** `done` are the bytes that are here at that time. */
  add(time: number, done: number): void {
    const before = this.#last;
    this.#last = { time, done };
    if (!before || done < before.done || time - before.time > this.#gapMs) {
      this.#rate = null;
      this.#steadySince = time;
      return;
    }
    if (time === before.time) return;
    const slope = ((done - before.done) / (time - before.time)) * 1000;
    this.#rate = this.#rate === null ? slope : this.#rate + this.#alpha * (slope - this.#rate);
  }

  /** In bytes a second; null while nobody can tell. */
  rate(now: number): number | null {
    const isSteady = now - this.#steadySince >= this.#warmMs;
    return this.#rate !== null && this.#rate > 0 && isSteady ? this.#rate : null;
  }

  secondsLeft(bytesLeft: number, now: number): number | null {
    const rate = this.rate(now);
    return rate === null ? null : Math.max(1, Math.round(bytesLeft / rate));
  }
}

/** "40 sec", "12 min", "2 hr 5 min", in the words of the language. */
export function roughDuration(seconds: number, locale: string): string {
  if (seconds < 57.5) return amount(Math.max(5, Math.round(seconds / 5) * 5), 'second', locale);
  const minutes = Math.max(1, Math.round(seconds / 60));
  if (minutes < 60) return amount(minutes, 'minute', locale);
  const hours = amount(Math.floor(minutes / 60), 'hour', locale);
  return minutes % 60 < 5 ? hours : `${hours} ${amount(minutes % 60, 'minute', locale)}`;
}

const SIGNS = { second: 's', minute: 'min', hour: 'h' };

function amount(count: number, unit: keyof typeof SIGNS, locale: string): string {
  try {
    const look = { style: 'unit', unit, unitDisplay: 'short', maximumFractionDigits: 0 } as const;
    return new Intl.NumberFormat(locale, look).format(count);
  } catch {
    return `${count} ${SIGNS[unit]}`;
  }
}
