// Signing up and signing in, each with how many try it and how many get there.
import type { ReactNode } from 'react';
import type { SignInFlowStats } from '#shared/service/admin/analytics/sign-in-flow.ts';
import type { AuthMode } from '#shared/telemetry/auth-flow.ts';
import { fmtNum } from '../../kit/numbers.ts';
import { Segmented } from '../../kit/segmented.tsx';
import { finishTone, rate } from '../sheet/rates.ts';
import '../sheet/sheet.css';
import { MODE_COPY } from './group-labels.ts';

export interface ModeTabsProps {
  /**
   * The tabs stand in this order, and each needs an entry in MODE_COPY.
   */
  modes: readonly AuthMode[];
  /** Missing while it loads. */
  answer: SignInFlowStats | undefined;
  mode: AuthMode;
  setMode(mode: AuthMode): void;
}

/**
 * Each tab gets the whole answer and finds its own numbers in it, so the mode that isn't chosen
 * shows its figures too.
 */
export function ModeTabs({ modes, answer, mode, setMode }: ModeTabsProps): ReactNode {
  const options = modes.map((id) => ({ id, label: <ModeTab mode={id} answer={answer} /> }));
  return <Segmented label="What people try" value={mode} options={options} onChange={setMode} />;
}

function ModeTab({ mode, answer }: Pick<ModeTabsProps, 'mode' | 'answer'>): ReactNode {
  const { tab, finishedVerb } = MODE_COPY[mode];
  // Undefined both while the answer loads and when it has no entry for this mode. Either way the
  // tab shows “…” instead of a count.
  const found = answer?.modes.find((one) => one.mode === mode);
  // The zeros merely let rate run when nothing was found, and its result isn't shown then. An
  // entry with no attempts does count as found, and a dash stands in where it has no percentage.
  const { value, pct } = rate(found?.completed ?? 0, found?.attempts ?? 0);
  return (
    <span className="sh-tab">
      {tab}
      <small>
        {found ? (
          <>
            <b>{fmtNum(found.attempts)}</b> {found.attempts === 1 ? 'attempt' : 'attempts'} ·{' '}
            <b style={{ color: finishTone(value) }}>{pct ?? '—'}</b> {finishedVerb}
          </>
        ) : (
          '…'
        )}
      </small>
    </span>
  );
}
