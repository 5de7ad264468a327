// How what generations cost fits into all that is spent on the AI.
import type { ReactNode } from 'react';
import type { GenerationStats } from '#shared/service/admin/analytics/generations.ts';
import { fmtInt, fmtUsd } from '../sheet/numbers.ts';
import { rangeLabel } from '../sheet/rates.ts';
import { editCostOf } from './gen-figures.ts';

/**
 * The remainder is the whole AI spending less the cost of generations, held at 0 from below: 3 of
 * 5 leaves 2, while 3 of 2 leaves 0 and not a negative sum.
 */
export function Reconcile({ d }: { d: GenerationStats }): ReactNode {
  const { costUsd, allAiUsd } = d.totals;
  // There may be no row for edits. That reads the same as a row with none made: the part in
  // brackets is left out.
  const edits = d.kinds.find(({ kind }) => kind === 'edit');
  return (
    <p>
      Generations
      {edits && edits.made > 0 && (
        <>
          {' (with '}
          <b>{fmtInt(edits.made)}</b> AI {edits.made === 1 ? 'edit' : 'edits'} of existing work,{' '}
          {fmtUsd(editCostOf(d))})
        </>
      )}
      {' cost '}
      <b>{fmtUsd(costUsd)}</b> of the <b>{fmtUsd(allAiUsd)}</b> everyone counted here spent on AI in{' '}
      {rangeLabel(d.window.days)} — whether or not they generated anything. The other{' '}
      <b>{fmtUsd(Math.max(0, allAiUsd - costUsd))}</b> is AI that makes no generation: chat answers, intake
      questions, suggestions, translations, re-voicing and edits inside the editor.
    </p>
  );
}
