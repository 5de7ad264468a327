// What happens in the panel: which file or name is chosen, what lies over the list, and what each press does.
import { type RefObject, useCallback, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { openFailureWords } from '../answers/open-failure.ts';
import { type DriveChips, useDriveChips } from '../drives/drive-places.ts';
import { useKeptPresses } from '../drives/kept-presses.ts';
import { type Placing, usePlacing } from '../finds/placing.tsx';
import { type Finds, useFinds } from '../finds/use-finds.ts';
import type { ResultActs } from '../learning/result-acts.ts';
import { useResultActs } from '../learning/use-result-acts.ts';
import { type Picked, usePicked } from '../menu/use-picked.ts';
import type { SpellChoices } from '../notes/spell.tsx';
import { useSpellChoice } from '../notes/spell.tsx';
import { homeFiles } from '../opening/home-files.ts';
import { useRecent, useStillOpening } from '../opening/recent.ts';
import type { SummonScreen } from '../opening/summon-memory.ts';
import { isMyself } from '../people/destination.ts';
import { type ResolvedName, suggest } from '../people/name-reading.ts';
import { type SendFlow, useSendFlow } from '../sending/flow/use-send-flow.ts';
import { searchedWords } from '../sentence/searched-words.ts';
import { type SummonState, useSummon } from '../session/use-summon.ts';
import { type DirectSend, useDirectSend } from './direct-send.ts';
import { type Layers, NO_LAYERS, withoutTop } from './layers.ts';
import { keyOfName } from './list/name-rows.tsx';
import { moved, useRowChoice } from './list/row-choice.ts';
import { useStillWhilePressed } from './list/still-while-pressed.ts';
import { viewerRequest } from './preview/viewer-request.ts';
import type { SummonPanelProps } from './summon-panel.tsx';

export interface PanelState {
  summon: SummonState;
  spell: SpellChoices;
  /** The words go to somebody, if only to the person's own computers, where no files can be searched here. */
  asks: boolean;
  /** Nothing is typed. */
  isHome: boolean;
  /** In place of files, while a name is typed. */
  nameRows: readonly ResolvedName[];
  files: readonly FindRow[];
  /** The drives on which they lie, one of which may be picked. */
  places: DriveChips;
  /** The rows are those of the text as it stands. */
  isAnswered: boolean;
  /** The computer's program has been opening for a while. */
  isOpening: boolean;
  /** The ref of a file, or the key of a name. */
  chosen: string | null;
  choose(key: string | null): void;
  /** By key: a blank shows the chosen file then. `isMore` picks the ones on the way, too. */
  step(by: 1 | -1, isMore?: boolean): void;
  picked: Picked;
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
  type(text: string): void;
  /** What Enter does. */
  go(): void;
  /** As a press on a file begins, which may become a drag; null where none leaves the window. */
  grab: ((ref: string) => void) | undefined;
  open(...refs: string[]): Promise<void>;
  reveal(ref: string): Promise<void>;
  /** One layer, then the text, then the panel. */
  back(): void;
}

/** A name that is being typed, at the end of the text. */
const NAME_AT_END = /(?<!\S)@([^\s@]*)$/;
const log = createLogger('summon');

export function usePanel(
  props: SummonPanelProps,
  input: RefObject<HTMLInputElement | null>,
  t: Translate,
): PanelState {
  const { host, open: isOpen, away = false, onClose, seed, onView } = props;
  const again = useRef(() => {});
  const spell = useSpellChoice(() => again.current());
  const summon = useSummon(host, {
    open: isOpen && !away,
    options: spell.opts,
    ...(host.mine?.send && { wordsOf: searchedWords }),
  });
  again.current = summon.searchAgain;
  const { text, setText, query, mine, dest, d, isSentShown, ask, pick } = summon;
  const { starting, long } = useStillOpening(host);

  const asks = !host.mine || !isMyself(dest);
  const isHome = query === '';
  const recent = useRecent(host, isOpen && !away && isHome, starting);
  const partial = NAME_AT_END.exec(text)?.[1];
  const nameRows = useMemo(() => (partial === undefined ? [] : suggest(partial, d, dest)), [partial, d, dest]);
  const places = useDriveChips(mine?.rows ?? NONE, query);
  const found = isSentShown ? NONE : isHome ? recent : places.rows;
  const isNaming = nameRows.length > 0;
  const keys = useMemo(() => nameRows.map((name) => ({ ref: keyOfName(name) })), [nameRows]);
  // With somebody to ask, Enter asks: no file is chosen before the person goes to one.
  const asked = isNaming ? `@${partial}` : isHome || asks ? null : (mine?.q ?? '');
  const { files, list } = useStillWhilePressed({ files: found, list: asked });
  const rows = isNaming ? keys : files;
  const { ref: chosen, choose, release } = useRowChoice(rows, list);
  const isAnswered = isHome || mine?.q === query;
  const picked = usePicked(files, list, chosen, choose);

  const [layers, setLayers] = useState(NO_LAYERS);
  const [armed, setArmed] = useState(false);
  const acts = useResultActs(mine, { text, open: isOpen && !away, conversing: isSentShown });
  const finds = useFinds(host.mine?.finds, {
    open: isOpen && !away,
    rows: isAnswered && mine?.complete ? mine.rows : NONE,
    me: !asks,
    q: query,
  });
  const placing = usePlacing(host, text);
  const direct = useDirectSend(
    host,
    useCallback((ref) => acts.act('send', ref), [acts]),
  );
  const { setLine } = direct;

  const flow = useSendFlow({
    host,
    share: props.share,
    d,
    text,
    isOff: !isMyself(dest),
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
  letGo.current = () => {
    release();
    picked.clear();
  };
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
    if (isOpen && !away) input.current?.focus({ preventScroll: true });
  }, [isOpen, away, input]);
  const { screenRef, earlierRef } = props;
  useEffect(() => {
    if (earlierRef) earlierRef.current = summon.sent;
    if (screenRef) screenRef.current = { text, isAtWork: isSentShown } satisfies SummonScreen;
  });

  const [desktop] = useState(homeFiles);
  function grab(ref: string): void {
    void desktop!.dragOut(ref).then((landing) => acts.dragEnded(landing, [ref]));
    // Only a press that takes the keyboard can become a drag.
    setTimeout(() => input.current?.focus({ preventScroll: true }));
  }

  async function open(...refs: string[]): Promise<void> {
    for (const ref of refs) if (!(await isOpened(ref))) return;
    onClose();
  }

  /** A viewer of the surrounding window leaves the panel open. */
  async function isOpened(ref: string): Promise<boolean> {
    const at = files.findIndex((row) => row.ref === ref);
    if (onView && at >= 0) {
      const from = document.querySelector(`[data-ref="${CSS.escape(ref)}"]`);
      onView(viewerRequest(files, at, summon, from));
      return false;
    }
    try {
      await host.mine?.view(ref);
      acts.act('open', ref);
      return true;
    } catch (error) {
      const drive = files.find((row) => row.ref === ref)?.drive;
      if (drive && errCode(error) === 'DRIVE_OFFLINE') keepPress(drive, ref);
      notDone('view', ref, error);
      return false;
    }
  }
  const keepPress = useKeptPresses(mine?.drives, (ref) => void open(ref));

  async function reveal(ref: string): Promise<void> {
    try {
      await host.mine?.reveal?.(ref);
      acts.act('reveal', ref);
    } catch (error) {
      notDone('reveal', ref, error);
    }
  }

  function notDone(act: string, ref: string, error: unknown): void {
    log.warn('[summon] not opened', { act, err: errCode(error) });
    const name = files.find((row) => row.ref === ref)?.name;
    showToast(openFailureWords(error, t, name), { kind: 'error' });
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
    asks,
    isHome,
    nameRows,
    files,
    places,
    isAnswered,
    isOpening: long,
    chosen,
    choose,
    step(by, isMore = false) {
      if (isMore && !isNaming) picked.step(by);
      else {
        picked.clear();
        choose(moved(rows, chosen, by));
      }
      setArmed(!isNaming);
    },
    picked,
    armed,
    layers,
    setLayers,
    direct,
    acts,
    finds,
    placing,
    flow,
    type,
    go,
    grab: desktop ? grab : undefined,
    open,
    reveal,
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

const NONE: readonly FindRow[] = [];
