// Which hint is worth the person's time now: few, never the same again and again, and none that they don't want.
import { type HintStore, liveSession } from './hint-memory.ts';
import { HINTS, type HintDef, type HintSaid, type HintSurface } from './table.ts';

export interface HintSituation {
  layer: 'line' | 'other';
  surface: HintSurface;
  /** As it is typed. */
  text: string;
  /** By name, what this computer and its person have. */
  caps: Readonly<Record<string, boolean>>;
  firstRun: boolean;
  /** Another line has the place. */
  otherLine: boolean;
  /** The text is an ask. */
  asks: boolean;
  /** How many files were found. */
  rows: number;
  /** Whether there are films among the files. */
  films: boolean;
  /** The teammate whom the text names, and the text without them. */
  person: { userId: string; name: string; text: string } | null;
  /** Whose people the text asks. */
  team: string | null;
  summonKey: string | null;
}

export interface Hint extends HintSaid {
  id: string;
  words: string;
}

const MAX_DISMISSALS = 3;
const MIN_SEARCHES = 3;
const MAX_IN_SESSION = 2;
const DEFAULT_SESSIONS = 3;
/** These help somebody who is asking others. */
const FOR_ASKS = ['at-person', 'at-everyone'];

export function pickHint(
  situation: HintSituation,
  memory: HintStore,
  now: number,
  onScreen: string | null,
  defs: readonly HintDef[] = HINTS,
): Hint | null {
  const { firstRun, otherLine, layer, text, surface, caps, asks } = situation;
  if (firstRun || otherLine || layer === 'other') return null;
  if (memory.dismissals >= MAX_DISMISSALS || now < memory.quietUntil) return null;
  if (!text.trim() || memory.searches < MIN_SEARCHES) return null;
  const shown = liveSession(memory, now)?.shown ?? [];
  for (const def of defs) {
    const { id, words, general } = def;
    if (def.layer !== layer || !def.surfaces.includes(surface) || !fits(def, caps)) continue;
    if (isLearned(def, memory) || (asks && !FOR_ASKS.includes(id))) continue;
    const isFull = shown.includes(id) || shown.length >= MAX_IN_SESSION || (general && shown.length > 0);
    if (id !== onScreen && (isFull || isWornOut(def, memory))) continue;
    const said = def.trigger(situation, memory);
    if (said) return { id, ...said, words: said.touchWords ? `${words}Touch` : words };
  }
  return null;
}

/** Without capabilities, they aren't looked at. */
export function anyHintLeft(
  surface: HintSurface,
  caps: HintSituation['caps'] | null,
  memory: HintStore,
  defs: readonly HintDef[] = HINTS,
): boolean {
  if (memory.dismissals >= MAX_DISMISSALS) return false;
  return defs.some(
    (def) =>
      def.layer === 'line' &&
      def.surfaces.includes(surface) &&
      (!caps || fits(def, caps)) &&
      !isLearned(def, memory) &&
      !isWornOut(def, memory),
  );
}

function fits({ needs = [], lacks = [] }: HintDef, caps: HintSituation['caps']): boolean {
  return needs.every((name) => caps[name] === true) && !lacks.some((name) => caps[name] === true);
}

function isLearned({ id, usedBy = [] }: HintDef, { used, hints }: HintStore): boolean {
  return usedBy.some((feature) => used[feature]) || hints[id]?.dismissed === true;
}

function isWornOut({ id, sessions = DEFAULT_SESSIONS }: HintDef, { hints }: HintStore): boolean {
  return (hints[id]?.shows ?? 0) >= sessions;
}
