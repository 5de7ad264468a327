// Requests that type themselves, as examples of what one could ask for: one after the other, each typed by an uneven hand,
// looked at, and taken back. Everything is worked out from the time alone. Lengths count whole characters.

/** In milliseconds. `watch` is the least that an ask takes from its start until it is taken back. */
export const BEAT = {
  charBase: 38,
  charSpread: 34,
  spaceExtra: 26,
  maxType: 2600,
  lead: 500,
  rest: 2200,
  watch: 4200,
  eraseMax: 700,
  eraseChar: 18,
  gap: 350,
} as const;

/** How long an ask stands after what plays beside it is over. */
export const DEMO_REST_MS = 1600;

export interface KindBeat {
  /** The ask's place in the list. */
  index: number;
  start: number;
  typeFrom: number;
  typeTo: number;
  eraseFrom: number;
  eraseTo: number;
  end: number;
  /** When each character is there, counted from `typeFrom`. */
  keys: readonly number[];
}

export interface KindScript {
  beats: readonly KindBeat[];
  total: number;
}

export interface Ghost {
  text: string;
  /** Nothing moves. */
  resting: boolean;
}

/** When each character of the text is typed. */
export function typeKeys(text: string): number[] {
  let time = 0;
  const keys = [...text].map((character, at) => {
    time += BEAT.charBase + ((at * 37) % (BEAT.charSpread + 1)) + (/\s/.test(character) ? BEAT.spaceExtra : 0);
    return time;
  });
  return time > BEAT.maxType ? keys.map((key) => Math.round((key * BEAT.maxType) / time)) : keys;
}

/** `playTimes` says how long something plays beside each ask: so long it stands. */
export function buildKindScript(asks: readonly string[], playTimes?: readonly number[]): KindScript {
  let start = 0;
  const beats = asks.map((ask, index): KindBeat => {
    const keys = typeKeys(ask);
    const typeFrom = start + BEAT.lead;
    const typeTo = typeFrom + (keys.at(-1) ?? 0);
    const plays = playTimes?.[index];
    const eraseFrom =
      plays === undefined ? Math.max(typeTo + BEAT.rest, start + BEAT.watch) : typeTo + plays + DEMO_REST_MS;
    const eraseTo = eraseFrom + Math.min(BEAT.eraseMax, keys.length * BEAT.eraseChar);
    const beat = { index, start, typeFrom, typeTo, eraseFrom, eraseTo, end: eraseTo + BEAT.gap, keys };
    start = beat.end;
    return beat;
  });
  return { beats, total: start };
}

/** The beat that holds the time; the script begins anew when it is over. */
export function beatAt({ beats, total }: KindScript, time: number): KindBeat | undefined {
  const within = withinScript(time, total);
  return beats.find(({ end }) => within < end) ?? beats[0];
}

export function kindGhostAt(script: KindScript, asks: readonly string[], time: number): Ghost {
  const beat = beatAt(script, time);
  if (!beat) return { text: '', resting: true };
  const now = withinScript(time, script.total);
  const letters = [...(asks[beat.index] ?? '')];
  const first = (count: number): string => letters.slice(0, Math.max(0, count)).join('');
  if (now < beat.typeFrom) return { text: '', resting: true };
  if (now < beat.typeTo) {
    return { text: first(beat.keys.filter((key) => key <= now - beat.typeFrom).length), resting: false };
  }
  if (now < beat.eraseFrom) return { text: first(letters.length), resting: true };
  if (now >= beat.eraseTo) return { text: '', resting: true };
  const left = 1 - (now - beat.eraseFrom) / (beat.eraseTo - beat.eraseFrom);
  return { text: first(Math.round(letters.length * left)), resting: false };
}

/** For how long from that time on nothing moves. */
export function kindRestAt(script: KindScript, time: number): number {
  const beat = beatAt(script, time);
  const now = withinScript(time, script.total);
  if (!beat || (now >= beat.typeFrom && now < beat.typeTo)) return 0;
  if (now >= beat.eraseFrom && now < beat.eraseTo) return 0;
  return [beat.typeFrom, beat.eraseFrom, beat.end].find((next) => next > now)! - now;
}

/** Any time, as a place in a script that repeats. */
export function withinScript(time: number, total: number): number {
  return total > 0 ? ((time % total) + total) % total : 0;
}
