// The head of a section that is asked for again and again: how old its figures are, and why the newest ones are missing.
import { type ReactNode, useEffect, useReducer } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { Unread } from '../../core/kit/notices/unread.tsx';
import type { PolledFetch } from '../requests/polled-fetch.ts';
import '../../core/staff/staff.css';
import './pieces.css';

/** Younger is now. */
const NOW_SEC = 3;
const TELLS_AGAIN_MS = 5000;

export interface LiveHeadProps {
  title: string;
  live: Pick<PolledFetch<unknown>, 'ageMs' | 'error' | 'refresh'>;
  /** Its controls. */
  children?: ReactNode;
}

export function LiveHead({ title, live, children }: LiveHeadProps): ReactNode {
  const [, tellAgain] = useReducer((times: number) => times + 1, 0);
  useEffect(() => {
    const timer = setInterval(tellAgain, TELLS_AGAIN_MS);
    return () => clearInterval(timer);
  }, []);
  const { ageMs, error, refresh } = live;
  return (
    <>
      <header>
        <h1>{title}</h1>
        <div className="sa-actions">
          {ageMs !== null && (
            <small title={error ?? undefined}>
              {ageText(ageMs) + (error ? `, not refreshed: ${error}` : '')}
            </small>
          )}
          {children}
          <Button look="outline" onClick={refresh}>
            Refresh
          </Button>
        </div>
      </header>
      {/* What is there doesn’t move: somebody may be about to press. */}
      <Unread failure={ageMs === null && error ? `This can’t be read now: ${error}` : null} again={refresh} />
    </>
  );
}

function ageText(ageMs: number): string {
  const seconds = Math.floor(ageMs / 1000);
  if (seconds < NOW_SEC) return 'As of now';
  return seconds < 60 ? `${seconds} s old` : `${Math.floor(seconds / 60)} min old`;
}
