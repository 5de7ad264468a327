// The state behind the summon panel: what is typed, what it finds among one's own files, and whom it would ask.
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import type { MineSearchOptions } from '#shared/teammate/records/mine.ts';
import { useStore } from '../../../core/store.ts';
import { activeWorkspace } from '../../../core/workspace/active-workspace.ts';
import { playHaptic } from '../../companion/sensory/browser-haptics.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { type AskDestination, MYSELF } from '../people/destination.ts';
import { type DirectoryTeam, NOBODY, type PeopleDirectory } from '../people/directory.ts';
import { absorb, defaultTeam, type ResolvedName, withName } from '../people/name-reading.ts';
import { type TypedName, typedName } from '../people/typed-name.ts';
import { type KnownPeople, loadDirectory } from './people-cache.ts';
import { type MineSearch, useMineSearch } from './use-mine-search.ts';
import { type PanelAsk, usePanelAsk } from './use-panel-ask.ts';

export interface SummonState
  extends Pick<MineSearch, 'mine' | 'isFailed' | 'expand'>,
    Pick<PanelAsk, 'sent' | 'busy' | 'error'> {
  text: string;
  /** Names that are meant in it join the destination. */
  setText(text: string): void;
  /** A name in it that isn't settled yet. */
  naming: TypedName | null;
  /** What of the text is searched for. */
  query: string;
  /** The same text once more, such as after it is to be read in another way. */
  searchAgain(): void;
  dest: AskDestination;
  changeDest(dest: AskDestination): void;
  d: PeopleDirectory;
  /** Everybody in it could be asked. */
  team: DirectoryTeam | null;
  ask(): Promise<boolean>;
  /** One of the suggestions for the name that is being typed. */
  pick(name: ResolvedName): void;
  /** The answers to the last ask are shown in place of the files. */
  isSentShown: boolean;
  showSent(): void;
  hideSent(): void;
}

export interface SummonOptions {
  /** People are read when the panel is opened. */
  open: boolean;
  /** Of a text, what is searched for; all of it unless this says otherwise. */
  wordsOf?(text: string): string;
  options?(query: string): MineSearchOptions | undefined;
}

export function useSummon(host: TeammateHost, { open, wordsOf = same, options }: SummonOptions): SummonState {
  const [text, setTyped] = useState('');
  const [dest, setDest] = useState(MYSELF);
  const [isSentShown, setSentShown] = useState(false);
  const { dir, selfWs } = usePeople(host, open);
  const { mine, isFailed, search, expand } = useMineSearch(host, options);
  const { ask: askThem, sent, busy, error } = usePanelAsk(host);
  const now = useRef({ text, dest });
  now.current = { text, dest };
  const naming = useMemo(() => typedName(text, dir, dest), [text, dir, dest]);
  const queryOf = useCallback(
    (typed: string, to: AskDestination) => wordsOf(typedName(typed, dir, to)?.rest ?? typed).trim(),
    [wordsOf, dir],
  );

  const change = useCallback(
    (next: string, to: AskDestination, typed: boolean): void => {
      now.current = { text: next, dest: to };
      setTyped(next);
      setDest(to);
      search(queryOf(next, to), { typed });
    },
    [search, queryOf],
  );
  const setText = useCallback(
    (typed: string): void => {
      const read = absorb(typed, now.current.dest, dir, false);
      if (typed.trim()) setSentShown(false);
      change(read.text, read.dest, true);
    },
    [change, dir],
  );
  const pick = useCallback(
    (name: ResolvedName): void => {
      setSentShown(false);
      playHaptic('alignment');
      const { text: typed, dest: chosen } = now.current;
      change(typedName(typed, dir, chosen)?.rest ?? typed, withName(chosen, name), false);
    },
    [change, dir],
  );
  const ask = useCallback(async (): Promise<boolean> => {
    const { text: typed, dest: chosen } = now.current;
    const read = absorb(typed, chosen, dir, true);
    if (!(await askThem(read.text, read.dest, selfWs))) return false;
    setSentShown(true);
    // What was typed while it went out isn't part of it.
    if (now.current.text === typed) change('', read.dest, false);
    return true;
  }, [askThem, change, dir, selfWs]);

  return {
    text,
    setText,
    naming,
    query: wordsOf(naming?.rest ?? text).trim(),
    searchAgain: useCallback(() => search(queryOf(now.current.text, now.current.dest)), [search, queryOf]),
    mine,
    isFailed,
    expand,
    dest,
    changeDest: useCallback((to: AskDestination) => {
      now.current = { ...now.current, dest: to };
      setDest(to);
    }, []),
    d: dir,
    team: dest.team ? null : defaultTeam(dir, dest),
    ask,
    pick,
    sent,
    isSentShown: isSentShown && sent !== null,
    showSent: useCallback(() => setSentShown(true), []),
    hideSent: useCallback(() => setSentShown(false), []),
    busy,
    error,
  };
}

const same = (text: string) => text;

/** Read in time for the first name, and with each new connection; without them, only oneself can be asked. */
function usePeople(host: TeammateHost, open: boolean): Pick<KnownPeople, 'dir' | 'selfWs'> {
  const [known, setKnown] = useState<Pick<KnownPeople, 'dir' | 'selfWs'>>({ dir: NOBODY, selfWs: null });
  const current = useStore(activeWorkspace, (workspace) => workspace?.id);
  useEffect(() => {
    if (!open) return;
    let isCurrent = true;
    let isReading = false;
    const read = async (): Promise<void> => {
      // A host tells of the connection that it has as soon as somebody listens.
      if (isReading) return;
      isReading = true;
      try {
        const { dir, selfWs } = await loadDirectory(host);
        if (isCurrent) setKnown({ dir: { ...dir, ...(current && { current }) }, selfWs });
      } catch {
        // The next connection is another try.
      }
      isReading = false;
    };
    void read();
    const off = host.subscribe((event) => {
      if (event.type === 'resync' || (event.type === 'connection' && event.connected)) void read();
    });
    return () => {
      isCurrent = false;
      off();
    };
  }, [host, open, current]);
  return known;
}
