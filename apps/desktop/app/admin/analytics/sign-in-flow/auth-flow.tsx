// How attempts to sign up and to sign in go.
import type { ReactNode } from 'react';
import type { SignInFlowStats, SignInMode } from '#shared/service/admin/analytics/sign-in-flow.ts';
import type { AuthMode } from '#shared/telemetry/auth-flow.ts';
import { fmtNum, shortAge } from '../../kit/numbers.ts';
import { enumCodec, useUrlState } from '../../requests/url-state.ts';
import { Kpi, Tiles } from '../sheet/figures.tsx';
import { ChosenCountry, RangeControls } from '../sheet/range-controls.tsx';
import { rangeLabel, rate } from '../sheet/rates.ts';
import { useFigures } from '../sheet/read-figures.ts';
import { Sheet } from '../sheet/sheet.tsx';
import { useSheetAddress } from '../sheet/sheet-address.ts';
import { MODE_COPY } from './group-labels.ts';
import { Groups } from './groups.tsx';
import { ModeTabs } from './mode-tabs.tsx';
import { Totals } from './totals.tsx';

/**
 * The order matters to the keyboard: the right arrow leads from signing up to signing in.
 */
const MODES: readonly AuthMode[] = ['signup', 'signin'];
const modeCodec = enumCodec(MODES, 'signup');

export function SysAdminAuthFlow(): ReactNode {
  const address = useSheetAddress();
  // The mode is kept in the address but not in `address.query`, so changing tabs picks another
  // part of the same answer and asks for nothing.
  const [mode, setMode] = useUrlState('mode', modeCodec);
  const figures = useFigures('analytics/sign-in-flow', address.query);
  // The sheet draws its controls in every state, so the tabs must cope with an answer that is
  // still undefined.
  const controls = (
    <>
      <ModeTabs modes={MODES} answer={figures.answer} mode={mode} setMode={setMode} />
      <RangeControls {...address} />
      <ChosenCountry {...address} />
    </>
  );
  // Relies on the answer having an entry for each of `MODES`, also for one that nobody has tried;
  // the sentence and the cards both read its fields straight away.
  const ofMode = ({ modes }: SignInFlowStats): SignInMode => modes.find((one) => one.mode === mode)!;
  return (
    <Sheet
      question="Do people get in?"
      figures={figures}
      controls={controls}
      lede={(answer) => lede(ofMode(answer), answer.window.days)}
    >
      {(answer) => <Figures {...ofMode(answer)} />}
    </Sheet>
  );
}

/**
 * The days are those of the answer, not of the controls, so the sentence stays true of old figures
 * while others are asked for. With 8 attempts, 4 completed and 30 days it gives "of 8 attempts in
 * the last 30 days, 4 … (50%)". The percentage is null only without attempts, which gets a
 * sentence of its own.
 */
export function lede({ mode, attempts, completed }: SignInMode, days: number): string {
  const { tab, finishedVerb } = MODE_COPY[mode];
  const { pct } = rate(completed, attempts);
  if (pct === null) return `${tab}: nobody has tried in ${rangeLabel(days)}.`;
  const tries = `${fmtNum(attempts)} ${attempts === 1 ? 'attempt' : 'attempts'}`;
  return `${tab}: of ${tries} in ${rangeLabel(days)}, ${fmtNum(completed)} ${finishedVerb} (${pct}).`;
}

function Figures({ attempts, completed, medianMs, groups, errors, leftAt }: SignInMode): ReactNode {
  const finished = rate(completed, attempts);
  // 1,200 attempts with 900 completed leave 300, or 25%. Without attempts `pct` is null, and the
  // note about unfinished ones is dropped.
  const left = rate(attempts - completed, attempts);
  return (
    <>
      <Tiles>
        <Kpi label="Attempts" value={fmtNum(attempts)} sub="each time somebody opens the screen" />
        <Kpi label="Finished" value={finished.pct ?? '—'} sub={`${fmtNum(completed)} of ${fmtNum(attempts)}`} />
        <Kpi
          label="Time it takes"
          value={medianMs === null ? '—' : shortAge(medianMs / 1000)}
          sub="half of those who finish are faster"
        />
      </Tiles>
      <Groups groups={groups} index={1} />
      <Totals
        title="Where the others stop"
        counts={leftAt}
        extra={left.pct && `${left.pct} of all attempts aren’t finished.`}
        index={2}
      />
      <Totals
        title="What goes wrong"
        counts={errors}
        extra="Attempts that met an error. Many are finished all the same."
        index={3}
      />
    </>
  );
}
