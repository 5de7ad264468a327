// What happens in the panel: what lies over the list, and what each press does.
import { type RefObject, useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { Translate } from '../../../core/words/translate.ts';
import { useKeptPresses } from '../drives/kept-presses.ts';
import { type Placing, usePlacing } from '../finds/placing.tsx';
import { type Finds, useFinds } from '../finds/use-finds.ts';
import type { ResultActs } from '../learning/result-acts.ts';
import { useResultActs } from '../learning/use-result-acts.ts';
import type { SpellChoices } from '../notes/spell.tsx';
import { useSpellChoice } from '../notes/spell.tsx';
import { useWhoseMemory, type WhoseMemory } from '../notes/whose.tsx';
import { homeFiles } from '../opening/home-files.ts';
import type { SummonScreen } from '../opening/summon-memory.ts';
import { isMyself } from '../people/destination.ts';
import { type SendFlow, useSendFlow } from '../sending/flow/use-send-flow.ts';
import { useCanSend } from '../sending/share-acts.ts';
import { searchedWords } from '../sentence/searched-words.ts';
import { type SummonState, useSummon } from '../session/use-summon.ts';
import { type DirectSend, useDirectSend } from './direct-send.ts';
import { type Layers, NO_LAYERS, withoutTop } from './layers.ts';
import { keyOfName } from './list/name-rows.tsx';
import { NO_ROWS, type PanelRows, usePanelRows } from './list/use-panel-rows.ts';
import { type OpenFound, useOpenFound } from './open-found.ts';
import type { SummonPanelProps } from './summon-panel.tsx';

export interface PanelState extends Omit<PanelRows, 'step' | 'release'>, OpenFound {
  summon: SummonState;
  spell: SpellChoices;
  whose: WhoseMemory;
  /** By key: a blank shows the chosen file then. `isMore` picks the ones on the way, too. */
  step(by: 1 | -1, isMore?: boolean): void;
  armed: boolean;
  layers: Layers;
  setLayers(layers: Layers): void;
  direct: DirectSend;
  /** Hears what is done with a found file. */
  acts: ResultActs;
  finds: Finds;
  placing: Placing;
  /** Of a sentence that sends something. */
  flow: SendFlow;
  /** Found files can be sent, or handed on. */
  canSend: boolean;
  type(text: string): void;
  /** What Enter does. */
  go(): void;
  /** As a press on a file begins, which may become a drag; null where none leaves the window. */
  grab: ((ref: string) => void) | undefined;
  /** The same words once more, with another name to come. */
  askSomeoneElse(): void;
  /** One layer, then the text, then the panel. */
  back(): void;
}

export function usePanel(
  props: SummonPanelProps,
  input: RefObject<HTMLInputElement | null>,
  t: Translate,
): PanelState {
  const { host, open: isOpen, away = false, onClose, seed, onView } = props;
  const isShown = isOpen && !away;
  const again = useRef(() => {});
  const spell = useSpellChoice(() => again.current());
  const summon = useSummon(host, {
    open: isShown,
    options: spell.opts,
    ...(host.mine?.send && { wordsOf: searchedWords }),
  });
  again.current = summon.searchAgain;
  const { text, setText, query, mine, dest, d, isSentShown, ask, pick } = summon;
  const { step, release, ...rows } = usePanelRows(host, summon, isShown);
  const { asks, nameRows, files, isAnswered, chosen, picked } = rows;
  const isNaming = nameRows.length > 0;

  const [layers, setLayers] = useState(NO_LAYERS);
  const [armed, setArmed] = useState(false);
  const acts = useResultActs(mine, { text, open: isShown, conversing: isSentShown });
  const whose = useWhoseMemory(host.mine, query, mine?.whoseKnown);
  const keepPress = useKeptPresses(mine?.drives);
  const { open, reveal } = useOpenFound({
    host,
    summon,
    files,
    acts,
    keepPress(press) {
      // Only the newest press is done: a file that was to be sent isn't.
      if (direct.line?.kind === 'away') setLine(null);
      keepPress(press);
    },
    onView,
    // "My dad's passport": it says who that is.
    onOpened: (row) => void (!whose.known && row?.holder && whose.remember(query, row.holder)),
    onClose,
  });
  const finds = useFinds(host.mine?.finds, {
    open: isShown,
    rows: isAnswered && mine?.complete ? mine.rows : NO_ROWS,
    me: !asks,
    q: query,
  });
  const placing = usePlacing(host, text);
  const direct = useDirectSend(host, {
    t,
    isShown,
    keepPress,
    onSent: useCallback((ref) => acts.act('send', ref), [acts]),
  });
  const { setLine } = direct;

  const flow = useSendFlow({
    host,
    share: props.share,
    d,
    text,
    isOff: !isMyself(dest),
    isShown,
    mine,
    chosen: picked.refs.length > 0 ? picked.refs : armed && chosen !== null ? [chosen] : [],
    onClose,
    onActs: useCallback((act, refs) => acts.acts(act, refs), [acts]),
  });
  const looked = layers.preview ? chosen : null;
  useEffect(() => {
    if (looked !== null) acts.preview(looked);
    return () => acts.settle();
  }, [acts, looked]);

  const letGo = useRef(release);
  letGo.current = release;
  const type = useCallback(
    (typed: string): void => {
      letGo.current();
      setArmed(false);
      setLayers(NO_LAYERS);
      setLine(null);
      setText(typed);
    },
    [setText, setLine],
  );
  useLayoutEffect(() => {
    if (seed) type(seed.text);
  }, [seed, type]);
  useLayoutEffect(() => {
    if (isShown) input.current?.focus({ preventScroll: true });
  }, [isShown, input]);
  const { screenRef, earlierRef } = props;
  useEffect(() => {
    if (earlierRef) earlierRef.current = summon.sent;
    const isAtWork = isSentShown || direct.line?.kind === 'sending' || (flow.sends.progress?.going ?? 0) > 0;
    if (screenRef) screenRef.current = { text, isAtWork } satisfies SummonScreen;
  });

  const canSend = useCanSend(host, props.share, d.people.length > 0);
  const [desktop] = useState(homeFiles);
  function grab(ref: string): void {
    void desktop!.dragOut(ref).then((landing) => acts.dragEnded(landing, [ref]));
    // Only a press that takes the keyboard can become a drag.
    setTimeout(() => input.current?.focus({ preventScroll: true }));
  }

  // Enter before the answer opens what was chosen at that moment, if it still is then.
  const early = useRef<string | null>(null);
  useEffect(() => {
    const ref = early.current;
    if (ref === null || !isAnswered) return;
    early.current = null;
    if (ref === chosen) void open(ref);
  });

  function go(): void {
    if (isNaming) {
      const name = nameRows.find((one) => keyOfName(one) === chosen);
      if (name) pick(name);
    } else if (chosen === null) {
      if (asks) void ask();
    } else if (isAnswered) void open(...(picked.refs.length > 0 ? picked.refs : [chosen]));
    else early.current = chosen;
  }

  return {
    summon,
    spell,
    whose,
    ...rows,
    step(by, isMore = false) {
      step(by, isMore);
      setArmed(!isNaming);
    },
    armed,
    layers,
    setLayers,
    direct,
    acts,
    finds,
    placing,
    flow,
    canSend,
    type,
    go,
    grab: desktop ? grab : undefined,
    open,
    reveal,
    askSomeoneElse() {
      summon.hideSent();
      summon.changeDest({ people: [], team: null });
      type(`${summon.sent?.text ?? ''} @`);
      input.current?.focus({ preventScroll: true });
    },
    back() {
      const below = withoutTop(layers);
      if (below) setLayers(below);
      else if (picked.refs.length > 0) picked.clear();
      else if (isSentShown) summon.hideSent();
      else if (text || !isMyself(dest)) {
        summon.changeDest({ people: [], team: null });
        type('');
      } else onClose('esc');
    },
  };
}
