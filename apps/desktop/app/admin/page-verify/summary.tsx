// How far verifications go, and what has come of them in the last week.
import type { ReactNode } from 'react';
import { VERIFY_MODES, type VerifyMode, type VerifySummary } from '#shared/service/admin/page-verify.ts';
import { Segments } from '../../core/kit/controls/segments.tsx';
import { fmt } from '../charts/numbers.ts';
import { fmtUsd } from '../generation/usage.ts';
import { fmtNum } from '../kit/numbers.ts';
import { StatTile } from '../kit/pieces.tsx';
import './page-verify.css';

/**
 * Typed by VerifyMode, so a new mode doesn't compile until it has a label here and a text in
 * MODE_ABOUT.
 */
const MODE_LABELS: Readonly<Record<VerifyMode, string>> = { off: 'Off', shadow: 'Shadow', repair: 'Repair' };

export interface VerifySummaryTilesProps {
  /**
   * Has to cover the last 7 days: the first tile says so in fixed words, whatever the caller has
   * asked for.
   */
  summary: VerifySummary;
  /**
   * It only sets aria-busy around the choice. It isn't handed to the segments, so onMode has to
   * cope with a second choice meanwhile.
   */
  isBusy: boolean;
  onMode(mode: VerifyMode): void;
}

export function VerifySummaryTiles({ summary, isBusy, onMode }: VerifySummaryTilesProps): ReactNode {
  // The mode comes from the summary and no copy is kept here, so its description changes once the
  // caller passes a new summary.
  const { mode, jobs, withFindings, written, failed, tokens, costUsd } = summary;
  return (
    <>
      <div className="sapv-mode" aria-busy={isBusy}>
        <Segments
          name="How far it goes"
          options={VERIFY_MODES.map((id) => ({ id, label: MODE_LABELS[id] }))}
          chosen={mode}
          onChoose={onMode}
        />
        <p>{MODE_ABOUT[mode]}</p>
      </div>
      <div className="sapv-tiles">
        <StatTile label="Pages checked" value={fmtNum(jobs)} sub="in the last 7 days" />
        <StatTile label="With findings" value={fmtNum(withFindings)} />
        <StatTile label="Repaired" value={fmtNum(written)} tone="good" />
        <StatTile label="Failed" value={fmtNum(failed)} tone={failed > 0 ? 'bad' : undefined} />
        <StatTile label="Cost" value={fmtUsd(costUsd)} sub={`${fmt(tokens)} tokens`} />
      </div>
    </>
  );
}

const MODE_ABOUT: Readonly<Record<VerifyMode, string>> = {
  off: 'Saved pages aren’t checked.',
  shadow: 'Saved pages are checked and repairs are tried, but none is written.',
  repair: 'Saved pages are checked, and proven repairs are written.',
};
