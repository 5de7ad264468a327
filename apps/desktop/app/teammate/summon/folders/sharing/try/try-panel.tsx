// Somebody's words, tried out on one's own sharing: what would they get?
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { TryHit } from '#shared/teammate/records/tried-search.ts';
import { createLogger } from '../../../../../core/log/logger.ts';
import type { Translate } from '../../../../../core/words/translate.ts';
import type { TeammateHost } from '../../../../hosts/teammate-host.ts';
import type { Named } from '../../mine/folder-rows.ts';
import './try-panel.css';
import { useRise } from './use-rise.ts';
import { verdictLine } from './verdict-line.ts';

/**
 * Lets a person type words and shows which files a search on behalf of a team, or of one person in
 * it, would bring, each with its verdict. The typed text goes trimmed into `useTried`, which waits
 * for a pause, asks `host.trySearch` and holds the last answer. The hits then feed both the list
 * and `useRise`, which slides and marks rows by their `ref`. Clearing the field clears the answer
 * at once.
 */
export interface TryPanelProps {
  t: Translate;
  host: Pick<TeammateHost, 'trySearch'>;
  team: Named;
  /** Anybody of the team, without one. */
  person: { userId: string; name: string } | null;
  /** Counts up when the sharing has changed: the same words may bring something else. */
  version: unknown;
}

/**
 * Counted from the last change of the text: with keys at 0, 100 and 200 ms, one search starts at
 * about 450 ms.
 */
const PAUSE_MS = 250;
const log = createLogger('teammate');

export function TryPanel({ t, host, team, person, version }: TryPanelProps): ReactNode {
  const [text, setText] = useState('');
  // Trimmed before it becomes a dependency, so a space typed at the end starts no new search.
  const found = useTried({ host, team, person, version }, text.trim());
  const list = useRef<HTMLUListElement>(null);
  const hits = found?.hits ?? NONE;
  const risen = useRise(
    list,
    hits.map(({ ref }) => ref),
  );
  // Kept as a boolean so that the effect below runs when results appear or vanish, and not each
  // time that one list of hits replaces another, which would move the sheet while somebody types.
  const isFound = hits.length > 0;
  // The field stands at the end of a sheet, and what it finds below it.
  useEffect(() => {
    if (isFound) list.current!.scrollIntoView({ block: 'nearest' });
  }, [isFound]);
  const name = person?.name ?? team.name;
  return (
    <section className="fo-try" data-testid="try-panel">
      <label>
        <span>{t('teammate.try.label', { name })}</span>
        <input
          type="text"
          className="ds-field"
          dir="auto"
          autoComplete="off"
          value={text}
          placeholder={t('teammate.try.placeholder')}
          onChange={({ target }) => setText(target.value)}
        />
      </label>
      <ul ref={list} aria-label={t('teammate.try.results', { name })}>
        {hits.map((hit) => {
          // A null person makes `verdictLine` choose the words for the whole team.
          const line = verdictLine(hit, person?.name ?? null, team.name);
          return (
            <li
              key={hit.ref}
              data-ref={hit.ref}
              data-verdict={hit.verdict}
              data-risen={risen.has(hit.ref) || undefined}
            >
              <strong dir="auto">{hit.name}</strong>
              <small>{t(line.key, line.params)}</small>
            </li>
          );
        })}
      </ul>
      <p className="fo-note" role="status">
        {found === null
          ? ''
          : found.isFailed
            ? t('teammate.try.failed')
            : hits.length === 0
              ? t('teammate.try.nothing')
              : ''}
      </p>
    </section>
  );
}

interface Tried {
  hits: readonly TryHit[];
  isFailed: boolean;
}

/**
 * One shared empty list for no answer and for a failed one.
 */
const NONE: readonly TryHit[] = [];

/** The last answer stands until the next one is there; null while there is nothing to try. */
function useTried({ host, team, person, version }: Omit<TryPanelProps, 't'>, text: string): Tried | null {
  const [tried, setTried] = useState<Tried | null>(null);
  // The effect depends on the id and not on the `person` object, so a new object for the same
  // person doesn't search again.
  const userId = person?.userId;
  // biome-ignore lint/correctness/useExhaustiveDependencies: another sharing has other answers.
  useEffect(() => {
    if (!text) return setTried(null);
    // Clearing the timer can't call back a search that is already under way. This flag makes a
    // late answer to older words, or for another person, fall away instead of replacing the newer
    // one.
    let isCurrent = true;
    const timer = setTimeout(() => {
      const whose = { workspaceId: team.id, ...(userId && { asUserId: userId }) };
      // The panel may only be shown where the host has `trySearch`; nothing here tests for it.
      host.trySearch!(text, whose).then(
        ({ hits }) => isCurrent && setTried({ hits, isFailed: false }),
        (error) => {
          // Logs how long the text was, and not the words. It does so even when the answer is no
          // longer wanted.
          log.warn('[share-try] failed', { code: errCode(error), len: text.length });
          if (isCurrent) setTried({ hits: NONE, isFailed: true });
        },
      );
    }, PAUSE_MS);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [host, text, team.id, userId, version]);
  // On the render in which the field becomes empty, the effect hasn't run yet and `tried` still
  // holds the old hits. Testing `text` here hides them without that delay.
  return text ? tried : null;
}
