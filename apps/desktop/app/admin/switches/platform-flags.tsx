// What can be switched on and off for everybody at once.
import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react';
import { FLAG_NAMES, type FlagName, type FlagState, type FlagStates } from '#shared/service/admin/switches.ts';
import { useMeantPress } from '../../core/kit/controls/meant-press.ts';
import { Switch } from '../../core/kit/controls/switch.tsx';
import { showConfirmOverlay } from '../../core/kit/notices/notices.ts';
import { Unread } from '../../core/kit/notices/unread.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { createLogger } from '../../core/log/logger.ts';
import { apiErr } from '../../core/service/api-err.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { Panel } from '../kit/pieces.tsx';
import { adminFetch } from '../requests/admin-fetch.ts';
import { api } from '../requests/api.ts';
import '../../core/staff/staff.css';
import { SysAdminAiResultCacheCard } from './result-cache.tsx';
import './switches.css';

/**
 * Read as a whole with GET; a change of one flag is posted to this path with its name after it.
 */
const FLAGS = '/api/v1/sys-admin/platform-flags';
const log = createLogger('sys-admin-platform-flags');

interface FlagWords {
  label: string;
  about: string;
  /** Keys of what is asked before it is turned off. */
  title: string;
  body: string;
  confirm: string;
}

/**
 * A flag added to `FlagName` doesn't compile until it has words here. `label` and `about` are
 * shown as they stand, the other three go through `t`.
 */
const WORDS: Readonly<Record<FlagName, FlagWords>> = {
  'site-gallery': {
    label: 'Site gallery',
    about: 'Visitors to the home page and /demos see other people’s pages.',
    title: 'sysadmin.flags.hideGalleryTitle',
    body: 'sysadmin.flags.hideGalleryBody',
    confirm: 'sysadmin.flags.hideGalleryConfirm',
  },
  'content-gen-auto-media': {
    label: 'Automatic media',
    about: 'New pages come with photos, video and audio that were looked for by themselves.',
    title: 'sysadmin.flags.autoMediaOffTitle',
    body: 'sysadmin.flags.autoMediaOffBody',
    confirm: 'sysadmin.flags.autoMediaOffConfirm',
  },
  'page-validation': {
    label: 'Page validation',
    about: 'New pages are checked and repaired before they are saved.',
    title: 'sysadmin.flags.pageValidationOffTitle',
    body: 'sysadmin.flags.pageValidationOffBody',
    confirm: 'sysadmin.flags.pageValidationOffConfirm',
  },
  'gen-wait-game-experiment': {
    label: 'Experiment with the waiting game',
    about: 'Only half of the people are offered a game while their page is made.',
    title: 'sysadmin.flags.waitGameOffTitle',
    body: 'sysadmin.flags.waitGameOffBody',
    confirm: 'sysadmin.flags.waitGameOffConfirm',
  },
};

interface ShownFlag extends FlagState {
  /** How often it has turned by itself. */
  turns: number;
}

/**
 * Holds the state of all flags, null until a first reading succeeds. Each `Flag` sends its own
 * change and reports it through `onTouched` and `onState`. Two counters settle what happens at the
 * same time: `reading` lets only the newest reading count, and `changes` keeps that one from
 * overwriting a flag that was changed while it was on its way.
 */
export function SysAdminPlatformFlags(): ReactNode {
  const [flags, setFlags] = useState<Partial<Record<FlagName, ShownFlag>> | null>(null);
  const [failure, setFailure] = useState<string | null>(null);
  /** Counts what is done to each here: a reading that was on its way meanwhile tells of it as it was before. */
  const changes = useRef<Partial<Record<FlagName, number>>>({});
  // The number of the newest reading; an older one finds a higher number here and leaves without a
  // trace, even when it has failed.
  const reading = useRef(0);
  const load = useCallback(async () => {
    const own = ++reading.current;
    // A copy, because the counters are changed in place: the object itself would later be compared
    // with itself.
    const before = { ...changes.current };
    try {
      const read = await api<FlagStates>('GET', FLAGS);
      if (own !== reading.current) return;
      setFlags((now) => {
        const next = FLAG_NAMES.map((name) => {
          const shown = now?.[name];
          // If the count was 2 when the reading began and a change has raised it to 4, the shown
          // state stays. A flag that isn't shown yet is taken from the reading in any case.
          if (shown && changes.current[name] !== before[name]) return [name, shown];
          // Only a difference from a state already shown counts as a turn, so the first reading
          // gives 0. Changes made here don't count, since `onState` carries the number over.
          const hasTurned = shown && shown.enabled !== read[name]?.enabled;
          return [name, { ...read[name], turns: (shown?.turns ?? 0) + (hasTurned ? 1 : 0) }];
        });
        return Object.fromEntries(next);
      });
      setFailure(null);
    } catch (error) {
      if (own !== reading.current) return;
      // `flags` isn't cleared, so switches that were read before stay on the screen, with the
      // failure below them.
      setFailure(`The switches can’t be read: ${apiErr(error)}`);
    }
  }, []);
  // Colleagues switch, too: whoever looks at the window again sees how it is by now.
  useEffect(() => {
    void load();
    const stop = new AbortController();
    // `visibilitychange` also fires when the page is hidden, and then nothing is read.
    const again = () => void (document.hidden || load());
    // The controller itself serves as the options: the browser finds its `signal` there, and one
    // `abort` removes both listeners.
    window.addEventListener('focus', again, stop);
    document.addEventListener('visibilitychange', again, stop);
    return () => stop.abort();
  }, [load]);
  return (
    <div className="pst-section">
      <header>
        <h1>Platform flags</h1>
      </header>
      {!flags && <Unread failure={failure} again={load} />}
      {!flags && !failure && <Skeleton h={240} r={10} />}
      {flags && (
        <Panel title="For everybody" subtitle="Each takes effect at once.">
          <ul className="sas-flags">
            {FLAG_NAMES.map((name) => (
              <Flag
                key={name}
                name={name}
                isOn={flags[name]?.enabled === true}
                onTouched={() => {
                  changes.current[name] = (changes.current[name] ?? 0) + 1;
                }}
                turns={flags[name]?.turns ?? 0}
                onState={(state) =>
                  setFlags((now) => now && { ...now, [name]: { ...state, turns: now[name]?.turns ?? 0 } })
                }
                load={load}
              />
            ))}
          </ul>
        </Panel>
      )}
      {flags && <Unread failure={failure} again={load} />}
      <SysAdminAiResultCacheCard />
    </div>
  );
}

interface FlagProps {
  name: FlagName;
  isOn: boolean;
  /** How often it has turned by itself. */
  turns: number;
  /** A change is sent, or answered. */
  onTouched(): void;
  onState(state: FlagState): void;
  /** Reads all of them anew. */
  load(): Promise<void>;
}

/**
 * The switch shows `isOn` from above and never its own guess: it moves when the service's answer
 * or a new reading has reached the parent.
 */
function Flag({ name, isOn, turns, onTouched, onState, load }: FlagProps): ReactNode {
  const { t } = useTranslation();
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState('');
  // It may have turned right before the press, which then was for the opposite.
  const isMeant = useMeantPress(turns);
  const { label, about, title, body, confirm } = WORDS[name];

  async function turn(enabled: boolean): Promise<void> {
    if (isBusy || !isMeant()) return;
    const question = { title: t(title), confirmLabel: t(confirm) };
    // Only turning off is confirmed. Whoever declines leaves before `setBusy`, so there is nothing
    // to undo.
    if (!enabled && !(await showConfirmOverlay(t(body), question))) return;
    setBusy(true);
    setError('');
    // From here on, a reading that began earlier may carry the old state and is ignored for this
    // flag.
    onTouched();
    try {
      const answer = await adminFetch(`${FLAGS}/${name}`, {
        method: 'POST',
        body: JSON.stringify({ enabled }),
      });
      // `adminFetch` resolves for a refusal, too, so it is made an error here to end in the same
      // `catch` as a lost connection.
      if (!answer.ok) throw new Error(`set ${name} ${answer.status}`);
      const state = (await answer.json()) as FlagState;
      // Counted again, for a reading that began after the first count but may have been answered
      // before the change was made.
      onTouched();
      onState(state);
    } catch (failure) {
      log.warn(`set ${name} flag failed`, failure);
      setError(t('sysadmin.flags.saveFailed'));
      // This has to come before `load`, which copies the counts as it starts: counted afterwards,
      // its own result would be ignored for this flag.
      onTouched();
      // The change may have been made although its answer was lost, so the state is read rather
      // than assumed. `load` catches its own failures, so `setBusy(false)` is still reached.
      await load();
    }
    setBusy(false);
  }
  return (
    <li aria-busy={isBusy}>
      <div>
        <strong>{label}</strong>
        <p>{about}</p>
        {error && <p role="alert">{error}</p>}
      </div>
      <Switch label={label} isOn={isOn} onChange={(next) => void turn(next)} />
    </li>
  );
}
