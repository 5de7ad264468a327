// Asks what the person is adding. A device says itself what it is; whoever wants to slip in among theirs may say what is
// expected, or not.
import { type ReactNode, useId } from 'react';
import type { ConfirmedKind } from '#shared/teammate/records/trust.ts';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { declaredKindOf } from '../../../devices/device-kinds.ts';

export const KINDS: readonly { as: ConfirmedKind; key: string }[] = [
  { as: 'phone', key: 'teammate.mydev.kind.phone' },
  { as: 'browser', key: 'teammate.mydev.kind.browser' },
  { as: 'computer', key: 'teammate.mydev.kind.computer' },
];

/** By what the device says that it is. */
export const SAYS_KEY: Readonly<Record<ConfirmedKind, string>> = {
  phone: 'teammate.mydev.says.phone',
  browser: 'teammate.mydev.says.browser',
  computer: 'teammate.mydev.says.computer',
};

interface Declared {
  kind: string;
  platform: string;
}

/** What the device says that it is, where that isn't what the person has answered. */
export function kindMismatch(device: Declared, answer: ConfirmedKind | null): ConfirmedKind | null {
  const says = declaredKindOf(device);
  return answer === null || says === answer ? null : says;
}

export interface KindQuestionProps {
  device: Declared;
  answer: ConfirmedKind | null;
  onAnswer(answer: ConfirmedKind): void;
}

export function KindQuestion({ device, answer, onAnswer }: KindQuestionProps): ReactNode {
  const { t } = useTranslation();
  const [name, askId, whyId] = [useId(), useId(), useId()];
  const says = kindMismatch(device, answer);
  return (
    <div className="td-kind">
      <div role="radiogroup" aria-labelledby={askId} aria-describedby={whyId}>
        <h4 id={askId}>{t('teammate.mydev.kindAsk')}</h4>
        {KINDS.map(({ as, key }) => (
          <label key={as}>
            <input type="radio" name={name} checked={as === answer} onChange={() => onAnswer(as)} />
            {t(key)}
          </label>
        ))}
      </div>
      <small id={whyId}>{t('teammate.mydev.kindWhy')}</small>
      <p className="ds-problem" role="status">
        {says && t(SAYS_KEY[says])}
      </p>
    </div>
  );
}
