// Changes what a draft does without saying it anew: whether its files go, wait or stay, and how many may go in a day.
import { type ReactNode, useState } from 'react';
import { Segments } from '../../../core/kit/controls/segments.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import type { RuleDraft, RuleEffect } from '../reading/rule-draft.ts';

export interface AdjustDraftProps {
  draft: RuleDraft;
  t: Translate;
  onChange(draft: RuleDraft): void;
}

const EFFECTS: readonly RuleEffect[] = ['auto', 'hold', 'lock'];

export function AdjustDraft({ draft, t, onChange }: AdjustDraftProps): ReactNode {
  const { effect, lockAsked, dailyCap } = draft;
  /** As it stands in the field while somebody types: empty, too. */
  const [typed, setTyped] = useState<string | null>(null);
  return (
    <div className="ru-adjust">
      <Segments
        name={t('teammate.w3.ruleux.adjust.effect')}
        options={EFFECTS.map((id) => ({ id, label: t(`teammate.w3.ruleux.adjust.${id}`) }))}
        chosen={lockAsked ? 'lock' : effect}
        onChoose={(chosen) => {
          const { lockAsked: _, ...others } = draft;
          onChange({ ...others, effect: chosen });
        }}
      />
      {effect === 'auto' && (
        <label>
          {t('teammate.w3.ruleux.adjust.cap')}
          <input
            className="ds-field"
            type="number"
            min={1}
            max={200}
            value={typed ?? dailyCap}
            onChange={({ target }) => {
              setTyped(target.value);
              if (target.valueAsNumber >= 1) onChange({ ...draft, dailyCap: target.valueAsNumber });
            }}
            onBlur={() => setTyped(null)}
          />
        </label>
      )}
    </div>
  );
}
