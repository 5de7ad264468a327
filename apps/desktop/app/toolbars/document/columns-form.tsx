// How many columns a text has, and what stands between them.
import { type ReactNode, useState } from 'react';
import type { DocCaretFormat } from '#shared/frame/formatting-state.ts';
import type { Translate } from '../../core/words/translate.ts';
import { ApplyRow, Choices, type FormHead } from './form-fields.tsx';

/**
 * The caret part may be an empty object, which is what SpacingTool passes when no caret is known;
 * the form then falls back to its own starting values.
 */
export interface ColumnsFormProps {
  t: Translate;
  caret: Partial<Pick<DocCaretFormat, 'columns'>>;
  head: FormHead;
  apply(columns: { count: number; gap: string; rule: boolean }): void;
}

const COUNTS = [1, 2, 3].map((value) => ({ value, label: String(value) }));

export function ColumnsForm({ t, caret, head, apply }: ColumnsFormProps): ReactNode {
  // The caret only seeds these three states when the form mounts, so a caret that changes later
  // does not overwrite what was picked.
  const [count, setCount] = useState(caret.columns?.count ?? 2);
  const [gap, setGap] = useState(caret.columns?.gap ?? '0.5in');
  // The tick is kept as it was set even while one column is chosen, but it is sent only for more
  // than one: count 1 with the box ticked applies rule false.
  const [rule, setRule] = useState(caret.columns?.rule ?? false);
  // The values are the lengths that get sent. A caret gap outside these three presses no button,
  // and is sent back unchanged unless another is picked.
  const gaps = [
    { value: '0.25in', label: t('docfmt.narrow') },
    { value: '0.5in', label: t('docfmt.normal') },
    { value: '0.75in', label: t('docfmt.wide') },
  ];
  return (
    <div className="dfm">
      {head(t('docfmt.columnOptions'))}
      <Choices<number>
        label={t('docfmt.columnCount')}
        values={COUNTS}
        chosen={count}
        testId="docfmt-colcount"
        onPick={setCount}
      />
      <Choices<string>
        label={t('docfmt.columnSpacing')}
        values={gaps}
        chosen={gap}
        testId="docfmt-colgap"
        onPick={setGap}
      />
      <label className="dfm-check">
        <input
          type="checkbox"
          checked={rule}
          data-testid="docfmt-colrule"
          onChange={(event) => setRule(event.target.checked)}
        />
        {t('docfmt.lineBetween')}
      </label>
      <ApplyRow t={t} onApply={() => apply({ count, gap, rule: rule && count > 1 })} />
    </div>
  );
}
