// The state behind the choice of places. What comes back once the step has gone changes nothing.
import { useEffect, useRef, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { OwnFolder } from '#shared/teammate/records/own-folders.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import { useIsShown } from '../../../../core/service/use-is-shown.ts';
import { pickFailure } from '../../../hosts/pick-failure.ts';
import type { TeammateHost } from '../../../hosts/teammate-host.ts';
import {
  addPicked,
  initialChoice,
  outside,
  type PlaceChoice,
  readsPictures,
  startPlan,
  togglePlace,
} from './place-choice.ts';
import { readPlaces } from './read-places.ts';

/**
 * What the step draws and what it can set off. The hook holds the state, and the rules for each
 * change lie in place-choice.ts as functions that return a new choice.
 */
export interface ChosenPlaces {
  /** Null until the computer has said what there is. */
  choice: PlaceChoice | null;
  /**
   * Moves one way only: "starting" while the changes are being made, then "reading", even if some
   * of them failed. Picking and starting are refused outside "choosing".
   */
  phase: 'choosing' | 'starting' | 'reading';
  /** The key of the text that says it. */
  problem: string | null;
  isPicking: boolean;
  /** The path of the folder that has just come. */
  added: string | null;
  toggle(path: string): void;
  toggleWhole(): void;
  pick(): Promise<void>;
  start(): Promise<void>;
  goOn(): void;
  /** How far the reading there is; null where nothing is read. */
  progress(path: string): OwnFolder | null;
}

const log = createLogger('tm-onboard');

/** Folders within `shared` aren't offered, and stay as they are. */
export function useChosenPlaces(
  host: TeammateHost,
  chosenBefore: boolean,
  shared: readonly string[],
  /** The places are with the computer, whether or not the person still looks on. */
  onStarted: (() => void) | undefined,
  onEnd: (added: number, pictures: boolean) => void,
): ChosenPlaces {
  const { mine } = host;
  const [choice, setChoice] = useState<PlaceChoice | null>(null);
  const [kept, setKept] = useState<readonly OwnFolder[]>([]);
  const [read, setRead] = useState<readonly OwnFolder[]>([]);
  const [phase, setPhase] = useState<ChosenPlaces['phase']>('choosing');
  const [problem, setProblem] = useState<ChosenPlaces['problem']>(null);
  const [isPicking, setPicking] = useState(false);
  const [added, setAdded] = useState<string | null>(null);
  // Folders added so far, by picking or by starting. It is a ref since nothing drawn depends on
  // it, and `start` may still raise it after the step has gone.
  const count = useRef(0);
  const isShown = useIsShown();

  // Each of the two questions falls back to an empty list when it fails or can't be asked, so the
  // choice is set even then and doesn't stay null.
  useEffect(() => {
    const asked = [mine?.suggestions?.(), mine?.folders?.()] as const;
    void Promise.all(asked.map((one) => one?.catch(() => []) ?? [])).then(([offered, own]) => {
      if (!isShown()) return;
      const folders = (own ?? []) as OwnFolder[];
      setKept(folders);
      setRead(folders);
      const places = outside(shared, offered ?? []);
      // A choice that is already there wins, so a second run of this effect doesn't undo the
      // person's ticks. With "/a/Work" in `shared`, "/a/Work/x" is left out, while "/a/Workshop"
      // stays.
      setChoice((now) => now ?? initialChoice(places, outside(shared, folders), chosenBefore));
    });
    // Events renew `read` alone, which `progress` looks into. `kept` stays the list that `start`
    // compares the choice with.
    return host.subscribe((event) => event.type === 'mine-folders' && setRead(event.folders));
  }, [host, mine, chosenBefore, shared, isShown]);

  async function pick(): Promise<void> {
    if (phase !== 'choosing' || isPicking) return;
    setPicking(true);
    setProblem(null);
    try {
      const folder = await mine!.add!();
      if (!folder || !isShown()) return;
      log.info('[choose] folder added', { place: folder.place ?? 'picked' });
      count.current += 1;
      // Put in once, in place of an older entry with the same path. Being in `kept`, it isn't
      // added a second time by `start`, and it is dropped there if the person unticks it again.
      setKept((now) => [...now.filter(({ path }) => path !== folder.path), folder]);
      setChoice((now) => now && addPicked(now, folder));
      setAdded(folder.path);
    } catch (error) {
      log.warn('[choose] add failed', { code: errCode(error) });
      setProblem(pickFailure(error, 'tmo.choose.problem.pick'));
    } finally {
      // Runs after a cancelled pick and after an error too; otherwise `start` and the next `pick`
      // would stay refused.
      setPicking(false);
    }
  }

  async function start(): Promise<void> {
    if (phase !== 'choosing' || isPicking || !choice || !mine) return;
    setPhase('starting');
    setProblem(null);
    // `kept` is needed twice: the plan finds in it what to drop, and `readPlaces` what needn't be
    // added. With A and B kept and A and C ticked, C is added and B removed.
    const done = await readPlaces(mine, startPlan(choice, kept), kept);
    count.current += done.added;
    // Comes before the check whether the step is still shown, because the changes have been made
    // either way.
    onStarted?.();
    if (!isShown()) return;
    setProblem(done.failed > 0 ? 'tmo.choose.problem.start' : null);
    setPhase('reading');
  }

  return {
    choice,
    phase,
    problem,
    isPicking,
    added,
    toggle: (path) => setChoice((now) => now && togglePlace(now, path)),
    toggleWhole: () => setChoice((now) => now && { ...now, whole: !now.whole }),
    pick,
    start,
    goOn: () => onEnd(count.current, choice !== null && readsPictures(choice)),
    progress: (path) => read.find((folder) => folder.path === path) ?? null,
  };
}
