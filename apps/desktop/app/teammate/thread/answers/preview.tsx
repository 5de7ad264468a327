// The answer as its asker will see it, before it goes.
import { type ReactNode, type Ref, useId } from 'react';
import { maskRun } from '#shared/asks/sensitive/masks.ts';
import type { OfferAnswer } from '#shared/teammate/records/offers.ts';
import { Switch } from '../../../core/kit/controls/switch.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import './answers.css';
import { previewItem, provenanceLines } from './evidence.ts';
import { fieldLabelKey } from './field-words.ts';
import type { AnswerChoice } from './use-answer-choice.ts';

export interface PreviewProps {
  answer: OfferAnswer;
  /**
   * The preview reads the edit and the hidden name from here, but changes only the latter.
   */
  ch: AnswerChoice;
  requester: string;
  owner: string;
  /** Where the value lands, and what follows it. */
  valueRef?: Ref<HTMLElement>;
  pillRef?: Ref<HTMLDivElement>;
}

/** So much of a delicate value is shown: its owner knows it by that. */
const LAST_SHOWN = 4;

export function Preview({ answer, ch, requester, owner, valueRef, pillRef }: PreviewProps): ReactNode {
  const { t } = useTranslation();
  // Ties the section to its heading by an id that stays unique when several previews are on the
  // page.
  const titleId = useId();
  // The card is drawn from this item and not from `answer`, so an edit or a hidden name shows in
  // it. A delicate value is masked after the edit is applied, so a typed one is covered as well.
  const item = previewItem(answer, ch.edited, ch.hideName);
  // The item carries no computer name, so it comes from the answer; an empty one selects the
  // wordings without a computer. `timeNow` is handed over uncalled because it needs a locale.
  const lines = provenanceLines(item, answer.computer ?? '', owner, timeNow);
  // Used twice: as visible text that screen readers skip, and as the label of the switch.
  const hideName = t('teammate.answer.hideName');
  return (
    <section className="ta-preview" aria-labelledby={titleId}>
      <header>
        <h3 id={titleId}>{t('teammate.answer.preview', { name: requester })}</h3>
        <span className="ta-hide">
          <span aria-hidden="true">{hideName}</span>
          <Switch isOn={ch.hideName} label={hideName} onChange={ch.setHideName} />
        </span>
      </header>
      <div className="ta-card">
        <span className="ta-card-label">{t(fieldLabelKey(item.fieldId))}</span>
        <strong ref={valueRef} className="ta-value" dir="ltr">
          {answer.sensitive ? maskRun(item.value, LAST_SHOWN) : item.value}
        </strong>
        <div ref={pillRef} className="ta-from">
          {lines.map((pieces, at) => (
            <span key={at} dir="auto">
              {pieces.map(({ key, params }) => t(key, params)).join(' · ')}
            </span>
          ))}
        </div>
      </div>
    </section>
  );
}

function timeNow(locale: string): string {
  try {
    return new Date().toLocaleTimeString(locale, { hour: 'numeric', minute: '2-digit' });
  } catch {
    // A malformed locale makes the formatting throw; the line then stands without a time instead
    // of breaking the preview.
    return '';
  }
}
