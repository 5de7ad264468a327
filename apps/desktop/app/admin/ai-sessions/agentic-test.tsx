// What the AI has done for a page, step by step: its calls, its tools, and the media that it has looked for.
import { type ReactNode, useRef, useState, useSyncExternalStore } from 'react';
import type { AiSessionDetail, AiSessionList, AiSessionRow } from '#shared/service/admin/ai-sessions.ts';
import { onAddressChange } from '../../core/address/address-bar.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { EmptyNote } from '../../core/kit/figures/empty-note.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { apiErr } from '../../core/service/api-err.ts';
import { useAnswer } from '../../core/service/use-answer.ts';
import { OpenPane } from '../../core/staff/open-pane.tsx';
import '../../core/staff/staff.css';
import { useSteadyRows } from '../../core/staff/steady-rows.ts';
import { LiveHead } from '../kit/live-head.tsx';
import { fmtTime } from '../machines/machine-words.ts';
import { api } from '../requests/api.ts';
import { usePolledFetch } from '../requests/polled-fetch.ts';
import './ai-sessions.css';
import { createSessionIn, readUrlState, writeUrlState } from './session-address.ts';
import { SessionView, StatusBadge } from './session-view.tsx';

const SESSIONS = '/api/v1/sys-admin/agentic-test/sessions';
const AGAIN_MS = 10_000;
const OPEN_AGAIN_MS = 3000;

/**
 * The address alone holds which session is open: `open` writes it, and `useOpenSession` reads it
 * back on a change. `typed` is what stands in the field, `filter` what was last sent as a page, so
 * typing by itself asks the service for nothing.
 */
export function SysAdminAgenticTest(): ReactNode {
  const { sessionId, isFullScreen } = useOpenSession();
  const [typed, setTyped] = useState('');
  const [filter, setFilter] = useState('');
  /** A session that is asked for once more begins anew, too. */
  const [times, setTimes] = useState(0);
  // A count and not a flag: a second press of Step 1 on the same session, from 1 to 2, is still a
  // change that `SessionView` can see.
  const [toFirstStep, setToFirstStep] = useState(0);
  const live = usePolledFetch<AiSessionList>(listAddress(filter), AGAIN_MS);
  // The key is null while no session is open. `times` is part of it, so that showing the same
  // session once more makes a new key.
  const record = useAnswer(
    'AI session',
    sessionId && `${sessionId} ${times}`,
    (signal) => api<AiSessionDetail>('GET', `${SESSIONS}/${encodeURIComponent(sessionId!)}`, undefined, signal),
    apiErr,
    { againMs: ({ session }) => (session.status === 'RUNNING' ? OPEN_AGAIN_MS : null) },
  );

  function open(id: string | null, isFull = isFullScreen): void {
    // Going in or out of the full window keeps the id, and so the count too.
    if (id !== sessionId) setToFirstStep(0);
    writeUrlState(id, isFull);
  }

  // The number of the latest question. A ref gives its present value even after a wait, where
  // state would still be that of the render in which the question began.
  const asked = useRef(0);
  async function showLog(): Promise<void> {
    // Counted before the two ways part, so that a session named outright also outdates a search
    // still under way.
    const ask = ++asked.current;
    const named = createSessionIn(typed);
    const show = (id: string): void => {
      // `open` sets this back for another id only, but here the same session may be shown anew.
      setToFirstStep(0);
      setTimes((before) => before + 1);
      open(id);
    };
    if (named) {
      show(named);
      // The filter has not changed on this way, so the list is told to ask now and not at its next
      // turn, up to 10 s later.
      live.refresh();
      return;
    }
    setFilter(typed.trim());
    try {
      // The hook asks for this list as well, but the first id is needed here. With no match
      // nothing opens, and a session already open stays.
      const { sessions = [] } = await api<Partial<AiSessionList>>('GET', listAddress(typed.trim()));
      // Another question was asked meanwhile.
      if (ask === asked.current && sessions[0]) show(sessions[0].id);
    } catch (failure) {
      if (ask === asked.current) showToast(apiErr(failure), { kind: 'error' });
    }
  }

  return (
    <div className="pst-section">
      <LiveHead title="Agentic tests" live={live} />
      <div
        className="pst-board"
        data-open={sessionId ? '' : undefined}
        data-full={isFullScreen || undefined}
        onKeyDownCapture={(event) => {
          // Caught on the way down, before anything inside the board handles the key. An Escape
          // that ends the composing of a character belongs to the input method and is let through.
          if (!isFullScreen || event.key !== 'Escape' || event.nativeEvent.isComposing) return;
          // The session stays open beside the list.
          event.preventDefault();
          open(sessionId, false);
        }}
      >
        <div className="pst-list">
          <form
            className="pst-buttons"
            onSubmit={(event) => {
              event.preventDefault();
              void showLog();
            }}
          >
            <input
              className="ds-field"
              aria-label="Page, or create session"
              placeholder="Page, or create session"
              value={typed}
              onChange={({ target }) => setTyped(target.value)}
            />
            <Button type="submit" look="outline">
              Show log
            </Button>
          </form>
          {!live.data && live.loading && <Skeleton h={320} r={10} />}
          {live.data && (
            <Sessions
              key={filter}
              sessions={live.data.sessions}
              open={sessionId}
              onOpen={(id) => open(id)}
              onFirstStep={(id) => {
                open(id);
                // Must come after `open`, which may set the count to 0: another session goes from
                // 2 to 0 to 1, the same one from 2 to 3. The other way round, the press would be
                // lost for another session.
                setToFirstStep((before) => before + 1);
              }}
            />
          )}
        </div>
        {sessionId && (
          <OpenPane
            key={`${sessionId} ${times}`}
            name={`Session ${sessionId}`}
            record={record}
            onClose={() => open(null, false)}
          >
            {(detail) => (
              <SessionView
                {...detail}
                isFullScreen={isFullScreen}
                onFullScreen={(isFull) => open(sessionId, isFull)}
                toFirstStep={toFirstStep}
              />
            )}
          </OpenPane>
        )}
      </div>
    </div>
  );
}

function listAddress(filter: string): string {
  return filter ? `${SESSIONS}?${new URLSearchParams({ page: filter })}` : SESSIONS;
}

/** As the address has it. */
function useOpenSession(): ReturnType<typeof readUrlState> {
  // Called for the new render alone; its result is dropped. The snapshot is a string because
  // strings compare by value: `readUrlState` makes a new object at each call, which React would
  // take for a change each time.
  useSyncExternalStore(onAddressChange, () => location.search);
  return readUrlState();
}

const idOf = ({ id }: AiSessionRow): string => id;

interface SessionsProps {
  sessions: readonly AiSessionRow[];
  open: string | null;
  onOpen(id: string): void;
  onFirstStep(id: string): void;
}

function Sessions({ sessions, open, onOpen, onFirstStep }: SessionsProps): ReactNode {
  // What is drawn, and whether the list counts as empty, goes by the rows that the hook hands
  // back, not by `sessions` itself.
  const { rows, whileWithin } = useSteadyRows(sessions, idOf);
  if (rows.length === 0) return <EmptyNote title="There are no sessions here." />;
  return (
    <ul className="pst-rows" aria-label="Sessions" {...whileWithin}>
      {rows.map(({ id, pagePath, person, startedAt, status }) => (
        <li key={id}>
          <div className="pst-row" data-open={id === open || undefined}>
            <button type="button" className="pst-words" aria-current={id === open} onClick={() => onOpen(id)}>
              <strong dir="auto">{pagePath || id}</strong>
              <small>{[person, fmtTime(startedAt)].filter(Boolean).join(' · ')}</small>
            </button>
            <span className="sas-end">
              <StatusBadge status={status} />
              <Button onClick={() => onFirstStep(id)}>Step 1</Button>
            </span>
          </div>
        </li>
      ))}
    </ul>
  );
}
