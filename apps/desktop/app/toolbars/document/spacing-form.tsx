// The room between the lines of a paragraph, and around it.
import { type ReactNode, useState } from 'react';
import type { DocCaretFormat } from '#shared/frame/formatting-state.ts';
import type { Translate } from '../../core/words/translate.ts';
import { ApplyRow, type FormHead, Num } from './form-fields.tsx';

export interface SpacingFormProps {
  t: Translate;
  caret: Partial<Pick<DocCaretFormat, 'lineSpacing' | 'spaceBeforePt' | 'spaceAfterPt'>>;
  head: FormHead;
  /** A line spacing of null stays as it is. */
  apply(line: number | null, beforePt: number, afterPt: number): void;
}

export function SpacingForm({ t, caret, head, apply }: SpacingFormProps): ReactNode {
  const [line, setLine] = useState(caret.lineSpacing ?? '1.15');
  const [before, setBefore] = useState(String(caret.spaceBeforePt ?? 0));
  const [after, setAfter] = useState(String(caret.spaceAfterPt ?? 0));
  const spacing = Number.parseFloat(line);
  const points = { step: 1, min: 0, max: 96, unit: 'pt' };
  return (
    <div className="dfm">
      {head(t('docfmt.customSpacing'), 'spacing')}
      <Num
        id="line"
        label={t('docfmt.lineSpacing')}
        value={line}
        onChange={setLine}
        step={0.05}
        min={0.5}
        max={5}
      />
      <div className="dfm-pair">
        <Num id="before" label={t('docfmt.before')} value={before} onChange={setBefore} {...points} />
        <Num id="after" label={t('docfmt.after')} value={after} onChange={setAfter} {...points} />
      </div>
      <ApplyRow
        t={t}
        disabled={!(spacing >= 0.5 && spacing <= 5)}
        onApply={() =>
          apply(line === caret.lineSpacing ? null : spacing, halfPoints(before), halfPoints(after))
        }
      />
    </div>
  );
}

/** To the nearest half point, from 0 to 96. */
export function halfPoints(typed: string): number {
  const points = Number.parseFloat(typed) || 0;
  return Math.min(Math.max(Math.round(points * 2) / 2, 0), 96);
}
