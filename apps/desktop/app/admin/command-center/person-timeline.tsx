// What a person has done and met lately. Their account can be stopped from here.
import { type ReactNode, useState } from 'react';
import type { PersonTimeline, Severity, TimelineRow } from '#shared/service/admin/command-center.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { showConfirmOverlay, showToast } from '../../core/kit/notices/notices.ts';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { formatDateTime } from '../../core/words/dates.ts';
import { detectLocale } from '../../core/words/translate.ts';
import { Panel, Pill } from '../kit/pieces.tsx';
import { api } from '../requests/api.ts';
import './command-center.css';
import { PollFreshness } from './freshness.tsx';
import { useNudgedFetch } from './nudged-fetch.ts';
import { TONE_OF } from './severity.ts';

const POLL_MS = 8000;

/**
 * Keys are in lower case because `rowTone` lowers the outcome before it looks here. Whatever isn't
 * listed, a whole type or a single outcome, comes out neutral, so only what went wrong needs an
 * entry.
 */
const OUTCOMES: Partial<Record<TimelineRow['type'], Readonly<Record<string, Severity>>>> = {
  gen: { failed: 'err' },
  ai: { error: 'err', rate_limit: 'warn' },
  event: { failed: 'warn' },
};

/**
 * A row of type "error" is bad whatever its outcome, even an empty one. For the others the outcome
 * decides: "ai" with "RATE_LIMIT" finds `rate_limit` and gives "warn", while "gen" with
 * "COMPLETED" finds nothing and gives "neutral".
 */
export function rowTone({ type, outcome }: Pick<TimelineRow, 'type' | 'outcome'>): Severity | 'neutral' {
  return type === 'error' ? 'err' : (OUTCOMES[type]?.[outcome.toLowerCase()] ?? 'neutral');
}

/** Asks before it stops somebody. Rejects never: it says how it went. */
export async function suspendOrReinstate(
  { id, displayName, suspended }: PersonTimeline['person'],
  reload: () => void,
): Promise<void> {
  // Without an id there is no account to act on: no question, no request and no toast.
  if (!id) return;
  const body = `${displayName} is signed out everywhere at once, and can’t sign in until somebody reinstates them. Nothing of theirs is lost.`;
  const options = { title: `Suspend ${displayName}?`, confirmLabel: 'Suspend', danger: true };
  // Only suspending asks, since `&&` skips the question for somebody suspended already. Saying no
  // ends it here, before any request.
  if (!suspended && !(await showConfirmOverlay(body, options))) return;
  const route = `/api/v1/sys-admin/accounts/${encodeURIComponent(id)}`;
  try {
    // The `suspended` taken from the argument decides the route, the toast and the word for a
    // failure alike, so all three speak of the same action even if the account changes during the
    // request.
    if (suspended) await api('POST', `${route}/reinstate`, {});
    else await api('POST', `${route}/suspend`, { reason: 'Suspended from command-center drill' });
    showToast(suspended ? 'Account reinstated ✓' : 'Account suspended ✓', { kind: 'success' });
    // Only after success: the new answer is what swaps the pill and the buttons, as nothing here
    // changes the person locally.
    reload();
  } catch (failure) {
    const action = suspended ? 'Reinstate' : 'Suspend';
    // A failure ends in this toast and isn't thrown on, so the caller can go on and free its
    // buttons.
    showToast(`${action} failed: ${(failure as Error).message}`, { kind: 'error' });
  }
}

export interface SysAdminUserTimelineProps {
  /** Their id. */
  person: string;
  /** Asks at once whenever it changes. */
  signal: number;
  onClose(): void;
}

/**
 * Shows what the last poll said about the person, including whether they are suspended. The
 * buttons hand that person to `suspendOrReinstate` with `refresh`, so a change shows with the next
 * answer rather than by a guess.
 */
export function SysAdminUserTimeline({ person: id, signal, onClose }: SysAdminUserTimelineProps): ReactNode {
  const url = `/api/v1/sys-admin/command-center/people/${encodeURIComponent(id)}`;
  const polled = useNudgedFetch<PersonTimeline>(url, POLL_MS, signal);
  const { data, error, refresh } = polled;
  const { user } = useStore(session);
  const [busy, setBusy] = useState(false);
  // Busy spans the question as well as the request, so the buttons show it while the dialog is
  // open. It ends after a refusal or a failure too, since both return normally.
  const act = async (person: PersonTimeline['person']): Promise<void> => {
    setBusy(true);
    await suspendOrReinstate(person, refresh);
    setBusy(false);
  };
  const locale = detectLocale();
  const person = data?.person;
  // Nobody gets buttons for their own account here: suspending it would sign them out of the very
  // place where it could be undone.
  const isOwn = user?.id === id;
  return (
    <div className="cc-section">
      <div>
        <Button onClick={onClose}>← Command center</Button>
      </div>
      <Panel
        title={person?.displayName ?? 'Timeline'}
        subtitle={person?.email}
        pad={false}
        actions={
          <>
            <PollFreshness polled={polled} />
            {person?.suspended && <Pill tone="bad">Suspended</Pill>}
            {/* A colleague may suspend them meanwhile: "Reinstate", which doesn’t ask, never stands where "Suspend" did. */}
            {person?.suspended && !isOwn && (
              <Button look="outline" busy={busy} onClick={() => void act(person)}>
                Reinstate
              </Button>
            )}
            {person && !isOwn && (
              <Button
                look="danger"
                busy={busy && !person.suspended}
                aria-disabled={person.suspended || busy}
                onClick={() => {
                  // `aria-disabled` only tells of the state and doesn't stop a click as `disabled`
                  // would. Without this check, pressing "Suspend" on a suspended person would
                  // reinstate them, because `act` goes by `person.suspended`.
                  if (!person.suspended) void act(person);
                }}
              >
                Suspend
              </Button>
            )}
          </>
        }
      >
        {!data && <p className="cc-none">{error ? `The timeline can’t be read: ${error}` : 'Loading…'}</p>}
        {data?.rows.length === 0 && <p className="cc-none">Nothing has happened in the last days.</p>}
        <ol className="cc-timeline">
          {data?.rows.map((row, index) => {
            // "neutral" is no `Severity` and has no entry in `TONE_OF`, so the pill below handles
            // it apart.
            const tone = rowTone(row);
            // The index is in the key because two rows may carry the same time.
            return (
              <li key={`${row.at} ${index}`}>
                <time dateTime={row.at}>{formatDateTime(row.at, locale)}</time>
                <Pill tone={tone === 'neutral' ? 'neutral' : TONE_OF[tone]}>
                  {row.type} · {row.outcome.toLowerCase().replaceAll('_', ' ')}
                </Pill>
                <span dir="auto">{row.text}</span>
              </li>
            );
          })}
        </ol>
      </Panel>
    </div>
  );
}
