// All hints, in the order in which they are tried. Each teaches one thing that the person hasn't used yet.
import { looksLikeFileName } from './file-name.ts';
import type { HintStore } from './hint-memory.ts';
import type { HintSituation } from './pick-hint.ts';

/**
 * pickHint checks the fixed conditions first and calls the trigger last. The first hint that
 * passes all of them wins, so a broad one placed early would hide those after it.
 */
export interface HintDef {
  /**
   * Also the key under which shows and dismissals are stored: with a new id, a hint that was
   * dismissed would come back.
   */
  id: string;
  layer: 'line';
  surfaces: readonly HintSurface[];
  /** These must all be true. */
  needs?: readonly string[];
  /** None of these may be true. */
  lacks?: readonly string[];
  /** Whoever has used one of these doesn't need it. */
  usedBy?: readonly string[];
  /** In so many periods it may be shown. */
  sessions?: number;
  /** Only as the first one of a period. */
  general?: true;
  /**
   * The name of the words, not the words themselves. pickHint adds “Touch” to it where the trigger
   * asks for that.
   */
  words: string;
  /**
   * Null means that the hint doesn't fit now, and an empty object is enough to show it. It runs
   * while the panel renders, also for the hint on the screen, so it must not change anything.
   */
  trigger(situation: HintSituation, memory: HintStore): HintSaid | null;
}

export type HintSurface = 'overlay' | 'window' | 'home';

export interface HintSaid {
  vars?: Record<string, string>;
  /** Those of the variables that are keys of the keyboard. */
  caps?: readonly string[];
  /**
   * Without one, the hint can be read and dismissed but not followed.
   */
  act?: HintAct;
  touchWords?: true;
}

export type HintAct =
  | { kind: 'ask-person'; userId: string; text: string }
  | { kind: 'ask-team'; text: string }
  | { kind: 'at' }
  | { kind: 'ask-computers' };

const ALL: readonly HintSurface[] = ['overlay', 'window', 'home'];
/**
 * For “@” this gives the variable key = “@” and names “key” as the one to be drawn as a key.
 */
const key = (name: string): HintSaid => ({ vars: { key: name }, caps: ['key'] });
const found = ({ rows }: HintSituation) => rows > 0;
const said = (isSo: boolean): HintSaid | null => (isSo ? {} : null);

export const HINTS: readonly HintDef[] = [
  {
    id: 'at-person',
    layer: 'line',
    surfaces: ALL,
    needs: ['people'],
    usedBy: ['ask'],
    words: 'atPerson',
    // The person is null when the text names nobody or more than one, and when somebody is already
    // being asked.
    trigger: ({ person }) =>
      person && {
        vars: { name: person.name },
        act: { kind: 'ask-person', userId: person.userId, text: person.text },
      },
  },
  {
    id: 'at-everyone',
    layer: 'line',
    surfaces: ALL,
    needs: ['people'],
    usedBy: ['ask-team'],
    words: 'atEveryone',
    // Unlike the hint for one person, this keeps the whole text, with the words that name the
    // team.
    trigger: ({ team, text }) => (team === null ? null : { vars: { team }, act: { kind: 'ask-team', text } }),
  },
  {
    id: 'computers',
    layer: 'line',
    surfaces: ALL,
    needs: ['computers'],
    lacks: ['mine'],
    usedBy: ['ask-computers'],
    words: 'computers',
    trigger: () => ({ act: { kind: 'ask-computers' } }),
  },
  {
    id: 'missed-ask',
    layer: 'line',
    surfaces: ALL,
    needs: ['people'],
    usedBy: ['ask', 'ask-team'],
    words: 'missedAsk',
    // The misses come from earlier counted searches, so the present one has to be empty as well.
    trigger: ({ rows }, { misses }) =>
      rows === 0 && misses >= 2 ? { ...key('@'), act: { kind: 'at' } } : null,
  },
  {
    id: 'describe',
    layer: 'line',
    surfaces: ALL,
    needs: ['mine'],
    usedBy: ['describe'],
    words: 'describe',
    // Only after an empty result: a file's name that finds its file needs no advice.
    trigger: ({ text, rows }) => said(rows === 0 && looksLikeFileName(text)),
  },
  {
    id: 'preview',
    layer: 'line',
    surfaces: ALL,
    needs: ['mine'],
    lacks: ['touch'],
    usedBy: ['preview'],
    words: 'preview',
    // Whoever opens one file after another is looking for the right one.
    trigger: (situation, { docs }) => (found(situation) && docs >= 2 ? key('␣') : null),
  },
  {
    id: 'send',
    layer: 'line',
    surfaces: ALL,
    needs: ['mine', 'send', 'people'],
    usedBy: ['send'],
    words: 'send',
    // The sum counts, so one reveal and one copy are enough.
    trigger: (situation, { reveals, copies }) => said(found(situation) && reveals + copies >= 2),
  },
  {
    id: 'several',
    layer: 'line',
    surfaces: ALL,
    needs: ['mine'],
    lacks: ['touch'],
    usedBy: ['several'],
    words: 'several',
    // Both have to be three: three files to choose from now, and three opened before.
    trigger: ({ rows }, { docs }) => (rows >= 3 && docs >= 3 ? key('⇧ ↓') : null),
  },
  {
    id: 'video',
    layer: 'line',
    surfaces: ALL,
    needs: ['mine', 'videos'],
    usedBy: ['video'],
    words: 'video',
    trigger: ({ films }) => said(films),
  },
  {
    id: 'all',
    layer: 'line',
    surfaces: ALL,
    needs: ['mine'],
    usedBy: ['all'],
    words: 'all',
    trigger: ({ rows }) => said(rows >= 20),
  },
  {
    id: 'date',
    layer: 'line',
    surfaces: ALL,
    needs: ['mine'],
    usedBy: ['date'],
    general: true,
    words: 'date',
    // With 20 files or more, “all” is tried first, and this one gets its turn when that can't be
    // shown.
    trigger: ({ rows }) => said(rows >= 8),
  },
  {
    id: 'menu',
    layer: 'line',
    surfaces: ALL,
    needs: ['mine'],
    usedBy: ['copy', 'reveal'],
    general: true,
    words: 'menu',
    // One file is enough, so this stands behind the more particular hints. On a touch screen it
    // becomes “menuTouch”.
    trigger: (situation) => (found(situation) ? (situation.caps.touch ? { touchWords: true } : {}) : null),
  },
  {
    id: 'question',
    layer: 'line',
    surfaces: ALL,
    needs: ['mine'],
    usedBy: ['question'],
    general: true,
    words: 'question',
    trigger: (situation) => said(found(situation)),
  },
  {
    id: 'summon-key',
    layer: 'line',
    surfaces: ['home'],
    needs: ['summonKey'],
    general: true,
    words: 'summonKey',
    // The capability of the same name is only true or false. The text of the key comes from the
    // situation, and it is read for the home surface alone.
    trigger: ({ summonKey }) => (summonKey ? key(summonKey) : null),
  },
];
