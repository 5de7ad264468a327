// The room between the lines of a paragraph, and around it.
import { type ReactNode, useState } from 'react';
import type { DocCaretFormat } from '#shared/frame/formatting-state.ts';
import type { Translate } from '../../core/words/translate.ts';
import { ApplyRow, type FormHead, Num } from './form-fields.tsx';

export interface SpacingFormProps {
  t: Translate;
  caret: Partial<Pick<DocCaretFormat, 'lineSpacing' | 'spaceBeforePt' | 'spaceAfterPt'>>;
  head: FormHead;
  /** What is left out, and a line spacing of null, stay as they are: the selected paragraphs may differ. */
  apply(line: number | null, beforePt: number | undefined, afterPt: number | undefined): void;
}

export function SpacingForm({ t, caret, head, apply }: SpacingFormProps): ReactNode {
  // Undefined means the field was not touched, which is kept apart from anything typed. The field
  // then shows the caret's value, but that value is not what gets applied.
  const [line, setLine] = useState<string>();
  const [before, setBefore] = useState<string>();
  const [after, setAfter] = useState<string>();
  // An emptied field parses to NaN. That is not null and fails both comparisons below, so the
  // button stays disabled until the number lies between 0.5 and 5.
  const spacing = line === undefined ? null : Number.parseFloat(line);
  // An untouched field stays undefined, while an emptied one counts as 0 points.
  const points = (typed: string | undefined) => (typed === undefined ? undefined : halfPoints(typed));
  const inPoints = { step: 1, min: 0, max: 96, unit: 'pt' };
  return (
    <div className="dfm">
      {head(t('docfmt.customSpacing'), 'spacing')}
      <Num
        id="line"
        label={t('docfmt.lineSpacing')}
        value={line ?? caret.lineSpacing ?? '1.15'}
        onChange={setLine}
        step={0.05}
        min={0.5}
        max={5}
      />
      <div className="dfm-pair">
        <Num
          id="before"
          label={t('docfmt.before')}
          value={before ?? String(caret.spaceBeforePt ?? 0)}
          onChange={setBefore}
          {...inPoints}
        />
        <Num
          id="after"
          label={t('docfmt.after')}
          value={after ?? String(caret.spaceAfterPt ?? 0)}
          onChange={setAfter}
          {...inPoints}
        />
      </div>
      <ApplyRow
        t={t}
        disabled={spacing !== null && !(spacing >= 0.5 && spacing <= 5)}
        onApply={() => apply(spacing, points(before), points(after))}
      />
    </div>
  );
}

/** To the nearest half point, from 0 to 96. */
export function halfPoints(typed: string): number {
  // Text that holds no number gives NaN, which becomes 0 here. Otherwise it would pass through the
  // rounding and both limits as NaN.
  const points = Number.parseFloat(typed) || 0;
  // Doubling before the rounding makes steps of a half: 8.3 becomes 16.6, then 17, then 8.5. The
  // limits come last, so 200 gives 96.
  return Math.min(Math.max(Math.round(points * 2) / 2, 0), 96);
}
