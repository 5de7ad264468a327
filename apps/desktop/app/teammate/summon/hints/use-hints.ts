// Which hint the search panel shows. A new one comes when the person pauses, and goes when it no longer fits.
import { type RefObject, useEffect, useRef, useState } from 'react';
import { playHaptic } from '../../companion/sensory/browser-haptics.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import type { PanelState } from '../panel/use-panel.ts';
import { isMyself } from '../people/destination.ts';
import {
  changeHints,
  type HintStore,
  noteDismissed,
  noteSearch,
  noteShown,
  noteUsed,
  readHints,
} from './hint-memory.ts';
import { saysEveryone, spanOf, typedWords } from './names-in-text.ts';
import { anyHintLeft, type Hint, type HintSituation, pickHint } from './pick-hint.ts';
import { readSlow, type SlowCaps } from './slow-caps.ts';
import type { HintAct, HintSurface } from './table.ts';

export interface ShownHint {
  hint: Hint;
  /**
   * The hint is on its way out but still has to be drawn.
   */
  leaving: boolean;
  onDo?: () => void;
  onDismiss(): void;
}

export interface HintOptions {
  host: TeammateHost;
  surface: HintSurface;
  input: RefObject<HTMLInputElement | null>;
}

/**
 * The pause before a hint appears, and also the one before a settled search is counted.
 */
const PAUSE_MS = 700;
const LEAVE_MS = 160;
/**
 * From the name of an act to the counter in the memory that the triggers read.
 */
const COUNTED = { reveal: 'reveals', copy: 'copies', open: 'docs' } as const;
const LEARNED_BY_ACT = ['preview', 'send', 'copy', 'reveal'];

/**
 * Each render asks pickHint which hint would fit now, but that one isn't shown at once. What is on
 * the screen is kept apart in “shown”, and a timer moves it towards the wanted hint by way of an
 * empty place, so one hint doesn't turn straight into another. What the person does is noted in
 * the memory, which in turn decides the next pick.
 */
export function useHints(panel: PanelState, { host, surface, input }: HintOptions): ShownHint | null {
  const { summon, acts, isAnswered } = panel;
  const { mine, text, dest, isSentShown } = summon;
  const [memory, setMemory] = useState(readHints);
  const [slow, setSlow] = useState<SlowCaps | null>(null);
  const [shown, setShown] = useState<Hint | null>(null);
  const [isLeaving, setLeaving] = useState(false);
  // The text of the search counted last. noteSearch compares with it to tell a new search from one
  // that is still being typed.
  const before = useRef<string | null>(null);
  // The function of the first render is kept, so the effects that depend on it don't start again
  // with each render.
  const change = useRef((by: (memory: HintStore) => HintStore) => setMemory(changeHints(by))).current;

  useEffect(() => {
    // Whoever has seen them all waits for nothing.
    if (!anyHintLeft(surface, null, readHints())) return;
    // The answer may come after the panel has gone or the host has changed, and is then dropped.
    let isCurrent = true;
    void readSlow(host, surface === 'home').then((caps) => isCurrent && setSlow(caps));
    return () => {
      isCurrent = false;
    };
  }, [host, surface]);
  useEffect(() => {
    // There is one place for a listener, so the clean-up has to empty it again.
    acts.onAct = (act) => {
      const counted = Object.hasOwn(COUNTED, act) ? COUNTED[act as keyof typeof COUNTED] : null;
      // “copy” adds to its counter here and is noted as used below, while “open” only counts.
      if (counted) change((now) => ({ ...now, [counted]: now[counted] + 1 }));
      if (LEARNED_BY_ACT.includes(act)) change((now) => noteUsed(now, act, Date.now()));
    };
    return () => {
      acts.onAct = null;
    };
  }, [acts, change]);
  const used = featureInUse(panel, isSentShown);
  useEffect(() => {
    if (used) change((now) => noteUsed(now, used, Date.now()));
  }, [used, change]);

  // The search counts once the person has stopped to look at it.
  const isSettled = isAnswered && mine?.stage === 'refined' && mine.complete;
  // A new result or a new letter clears the timer, so a search that was only passed through isn't
  // counted.
  useEffect(() => {
    if (!isSettled || !mine?.q) return;
    const { q, rows } = mine;
    const timer = setTimeout(async () => {
      // Loaded only when a search is about to be counted, so the panel doesn't wait for it.
      const { readWhen } = await import('#shared/asks/time/read-when.ts');
      const { askTokens } = await import('#shared/asks/time/tokens.ts');
      const dated = readWhen(askTokens(q), { now: Date.now() }).when.length > 0;
      const moment = rows.some(({ look }) => look?.moment);
      const search = {
        text: q,
        prevText: before.current,
        rows: rows.length,
        home: surface === 'home',
        dated,
        moment,
      };
      // Must come after the search was put together, or each text would be compared with itself.
      before.current = q;
      change((now) => noteSearch(now, search, Date.now()));
    }, PAUSE_MS);
    return () => clearTimeout(timer);
  }, [isSettled, mine, surface, change]);

  // Until the slow capabilities are known there is no hint. The id on the screen is passed on
  // because that hint is exempt from the limits: once noted as shown, it would otherwise be
  // refused at the next render.
  const next =
    slow && pickHint(situationOf(panel, { host, surface, slow }), memory, Date.now(), shown?.id ?? null);
  const fits = shown !== null && next?.id === shown.id;
  const nextId = next?.id;
  // biome-ignore lint/correctness/useExhaustiveDependencies: with each letter the pause begins anew.
  useEffect(() => {
    // Nothing to do when the hint on the screen still fits, or when there is none and none is
    // wanted.
    if (fits || (!shown && !nextId)) return;
    setLeaving(shown !== null);
    const timer = setTimeout(
      () => {
        setLeaving(false);
        // A hint that no longer fits is only taken away here. That changes “shown”, the effect
        // runs again, and the next hint waits out its own full pause.
        setShown(shown ? null : (next ?? null));
        // Noted when it really appears, so a hint that was picked but typed away costs none of its
        // shows.
        if (!shown && nextId) change((now) => noteShown(now, nextId, Date.now()));
      },
      shown ? LEAVE_MS : PAUSE_MS,
    );
    return () => clearTimeout(timer);
  }, [fits, nextId, shown, text, change]);

  if (!shown) return null;
  // The fresh pick has the same id but may carry newer words: what is typed after the hint
  // appeared has to be in its act, too.
  const hint = fits ? next! : shown;
  const { act } = hint;
  return {
    hint,
    leaving: isLeaving && !fits,
    ...(act && { onDo: () => follow(act) }),
    onDismiss() {
      change((now) => noteDismissed(now, hint.id, Date.now()));
      // The click took the focus from the field, and the person should be able to type on.
      input.current?.focus({ preventScroll: true });
    },
  };

  function follow(wanted: HintAct): void {
    playHaptic('alignment');
    if (wanted.kind === 'ask-person') {
      // Looked up again by id, as the hint holds only that. If the person is no longer in the
      // list, nothing is moved.
      const person = summon.d.people.find(({ userId }) => userId === wanted.userId);
      if (person) move({ people: [person], team: null }, wanted.text);
    } else if (wanted.kind === 'ask-team') {
      if (summon.team) move({ people: [], team: summon.team }, wanted.text);
    } else if (wanted.kind === 'at') panel.type(`${text.trimEnd()} @`);
    else void summon.ask();
    input.current?.focus({ preventScroll: true });
  }

  /** The same search, with somebody to ask. */
  function move(to: typeof dest, words: string): void {
    // Set before the text changes, so that the shortened text is compared with itself and doesn't
    // count as another search.
    before.current = words;
    summon.changeDest(to);
    panel.type(words);
  }
}

/**
 * A sent ask goes before what is picked or listed. One sent to oneself counts as asking one's own
 * computers.
 */
function featureInUse({ summon, picked }: PanelState, isSentShown: boolean): string | null {
  if (isSentShown) {
    if (summon.dest.team) return 'ask-team';
    return isMyself(summon.dest) ? 'ask-computers' : 'ask';
  }
  if (picked.refs.length > 1) return 'several';
  return summon.mine?.allOf ? 'all' : null;
}

function situationOf(
  panel: PanelState,
  { host, surface, slow }: Omit<HintOptions, 'input'> & { slow: SlowCaps },
): HintSituation {
  const { summon } = panel;
  const { mine, text, dest, d, team } = summon;
  const rows = mine?.rows ?? [];
  return {
    layer: 'line',
    surface,
    text,
    caps: {
      mine: Boolean(host.mine),
      send: Boolean(host.mine?.send),
      people: d.people.length > 0,
      videos: slow.videos,
      computers: slow.computers,
      summonKey: Boolean(slow.summonKey),
      touch: matchMedia('(pointer: coarse)').matches,
    },
    firstRun: slow.firstRun,
    otherLine: saysMore(panel),
    asks: !isMyself(dest),
    rows: rows.length,
    films: rows.some(({ kind }) => kind === 'video'),
    person: isMyself(dest) ? namedIn(text, d.people) : null,
    team: isMyself(dest) && saysEveryone(text, team) ? team!.name : null,
    summonKey: slow.summonKey,
  };
}

/** Something else has to be said now. */
function saysMore({ summon, direct, flow, layers, nameRows }: PanelState): boolean {
  const isBusy = summon.error || summon.isSentShown || direct.line || flow.plan || flow.line;
  return Boolean(isBusy || flow.sends.progress || nameRows.length > 0 || layers.menu || layers.sendFor);
}

/** Null where two people are called that: nobody is picked by their order. */
function namedIn(text: string, people: PanelState['summon']['d']['people']): HintSituation['person'] {
  const words = typedWords(text);
  // Whoever isn't named adds nothing to the list, so a second entry means that two people fit.
  const [span, another] = people.flatMap((person) => spanOf(words, person) ?? []);
  if (!span || another) return null;
  const { person, from, to } = span;
  // “lease from Ben today” is cut at 6 and 14, and the spaces left in the middle shrink to one:
  // “lease today”.
  const rest = `${text.slice(0, from)} ${text.slice(to)}`.replace(/\s+/g, ' ').trim();
  return { userId: person.userId, name: person.name, text: rest };
}
